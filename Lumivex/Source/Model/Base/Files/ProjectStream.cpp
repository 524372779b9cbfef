// The content of a project since version 220000000 of the program:
//
//   u8 | u32 version | [checksummed blocks: [text, u8] [one zlib stream:] content ]
//
// What stands in brackets came with later versions.

#include <memory>
#include <optional>
#include <utility>

#include "Core/IO/AsyncStreamReader.h"
#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MtDeflateStreamWriter.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Dmx/Snapshot.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Media/MediaPlayer.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Media/VideoCapture.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/CameraPositionCatalog.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"

namespace Model::Base {

using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

// Stored versions are compared as plain numbers. The later numbers, which begin with a year, are
// larger than those that begin with 22 to 24, so one comparison orders both kinds.
constexpr uint32_t firstVersionWithCameraPositions = 220000004;
constexpr uint32_t firstVersionWithVideoCaptures = 230000001;
constexpr uint32_t firstVersionWithTextureGenerators = 230000014;
constexpr uint32_t firstVersionWithUniversesInLayerSets = 240000000;
constexpr uint32_t firstVersionWithUniverseNumbers = 240000003;
constexpr uint32_t firstVersionWithOutputSize = 240000004;
constexpr uint32_t firstVersionWithCompression = 2019000003;
constexpr uint32_t firstVersionWithPatchNumber = 2019000008;
constexpr uint32_t firstVersionWithFixtureGroups = 2020000001;
constexpr uint32_t firstVersionWithMappingRegions = 2020000014;
constexpr uint32_t firstVersionWithCrewNames = 2021000002;
constexpr uint32_t firstVersionWithOptionFlags = 2021000006;
constexpr uint32_t firstVersionWithoutSpareWord = 2023000003;

// On zlib's scale of 1 to 9 this favours speed over size. The level matters only for writing; a
// file packed at another level is read just the same.
constexpr int compressionLevel = 3;

// What came into a late build of one year while the next year's first builds were out already.
struct Backported {
    uint32_t firstVersion;
    uint32_t firstVersionOfNextYear;

    // A single threshold would not do, since the first builds of the next year have higher numbers
    // but lack the feature. With headerText, 2019002005 has it (same year, late enough),
    // 2020000003 does not (2020 is not 2019, and it is below 2020000006), and 2020000006 has it
    // again.
    constexpr bool IsIn(uint32_t version) const {
        constexpr uint32_t buildsOfYear = 1'000'000;
        return version >= firstVersionOfNextYear ||
               (version >= firstVersion && version / buildsOfYear == firstVersion / buildsOfYear);
    }
};
constexpr Backported headerText{2019002000, 2020000006};
constexpr Backported checksums{2023000014, 2024000002};
constexpr Backported spareOptions{2023000015, 2024000003};

// Serialize and Deserialize both ask here, so that they agree on whether the content is packed.
constexpr bool IsCompressed(uint32_t version) {
    return version >= firstVersionWithCompression;
}

// The lists of a project in the order of the file.
struct ListFormat {
    // For an older version the list is left out altogether, its count included. With 0 the list is
    // in every stream.
    uint32_t since;  // the first version that has the list
    void (*write)(Project&, ProjectSerializationContext&, StreamWriter&);
    // The caller has read the count already, and has checked that reading it did not fail.
    void (*read)(Project&, ProjectDeserializationContext&, StreamReader&, uint32_t count);
};

// Objects are made by the context, the other nodes by the static function of their own class. The
// result may be null, which the caller has to expect.
template <typename Node>
std::unique_ptr<Node> ReadNode(ProjectDeserializationContext& context, StreamReader& reader,
                               Project& project) {
    if constexpr (std::is_same_v<Node, Object>)
        return context.DeserializeObject(reader, &project);
    else
        return Node::Deserialize(context, reader, &project);
}

// Makes the table entry for one list from a pointer to the member. The lambdas capture nothing, so
// they turn into plain function pointers and the whole table can be constexpr.
template <auto member>
constexpr ListFormat List(uint32_t since = 0) {
    return {since,
            [](Project& project, ProjectSerializationContext& context, StreamWriter& writer) {
                // A node type without CanSerialize is written in every case. The others decide by
                // the version in the context, as an older format may have no way to express a
                // node.
                const auto isWritten = [&](auto& node) {
                    if constexpr (requires { node.CanSerialize(context); })
                        return node.CanSerialize(context);
                    else
                        return true;
                };
                // The count goes before the nodes, so they are passed twice with the same test.
                // Counting a node that is then not written would make the reader take the
                // following bytes for it.
                uint32_t count = 0;
                for (auto* node : project.*member)
                    count += isWritten(*node);
                writer.WriteUInt32(count);
                for (auto* node : project.*member) {
                    if (isWritten(*node))
                        node->Serialize(context, writer);
                }
            },
            [](Project& project, ProjectDeserializationContext& context, StreamReader& reader,
               uint32_t count) {
                using Node = std::remove_pointer_t<decltype((project.*member)[0])>;
                // The check before each node ends the loop soon after a failure, even if a damaged
                // file gives a count of billions. A node that comes back null still uses up one of
                // the count but is not added.
                for (; count > 0 && !context.HasFailedWith(reader); --count) {
                    if (auto node = ReadNode<Node>(context, reader, project))
                        (project.*member).AddWithoutUndo(std::move(node));
                }
            }};
}

// The order is part of the file format: WriteContent and ReadContent both walk this table, and
// nothing in the stream names a list. Moving an entry makes existing files unreadable, and a new
// one needs the first version that has it, or older files are read as if they held it.
constexpr ListFormat lists[] = {
    List<&Project::Layers>(),
    List<&Project::LayerSets>(),
    List<&Project::DmxUniverses>(),
    List<&Project::PlotStyles>(),
    List<&Project::SimulatorViews>(),
    List<&Project::CameraPositions>(firstVersionWithCameraPositions),
    List<&Project::CameraPositionCatalogs>(firstVersionWithCameraPositionCatalogs),
    List<&Project::MappingRegions>(firstVersionWithMappingRegions),
    List<&Project::Scenes>(),
    List<&Project::VideoCaptures>(firstVersionWithVideoCaptures),
    List<&Project::MediaPlayers>(),
    List<&Project::TextureGenerators>(firstVersionWithTextureGenerators),
    List<&Project::Materials>(),
    List<&Project::Objects>(),
    List<&Project::FixtureGroups>(firstVersionWithFixtureGroups),
    List<&Project::Filters>(),
    List<&Project::Gobos>(),
    List<&Project::FrameLists>(),
    List<&Project::PlotSymbols>(firstVersionWithPlotSymbols),
    List<&Project::Snapshots>(),
    List<&Project::Plots>(),
    List<&Project::Reports>(),
};

}  // namespace

// One function serves for writing, for reading a stream and for reading a tree, depending on the
// visitor passed in. In a stream the order of the visits is the order of the bytes, so a new field
// needs a version check and one fixed place.
void Project::VisitInformation(RecordVisitor&& fields) {
    const uint32_t version = fields.GetVersion();
    const auto visitVector = [&](DocumentProperty<Vector3f>& property, const String& x,
                                 const String& y, const String& z) {
        fields.Visit(property.Edit().x, x);
        fields.Visit(property.Edit().y, y);
        fields.Visit(property.Edit().z, z);
    };
    visitVector(InsertionPointOffset, U"InsertionPointOffsetX", U"InsertionPointOffsetY",
                U"InsertionPointOffsetZ");
    // These four bytes mean nothing to the project, but they must be passed in versions before
    // 2023000003, or each field after them would be read from the wrong place. Writing puts a 0
    // there.
    uint32_t unused = 0;
    if (version < firstVersionWithoutSpareWord)
        fields.Visit(unused);
    visitVector(TransformOffset, U"TransformOffsetX", U"TransformOffsetY", U"TransformOffsetZ");
    visitVector(TransformAngle, U"TransformAngleX", U"TransformAngleY", U"TransformAngleZ");
    visitVector(CloneOffset, U"CloneOffsetX", U"CloneOffsetY", U"CloneOffsetZ");
    visitVector(CloneAngle, U"CloneAngleX", U"CloneAngleY", U"CloneAngleZ");
    fields.Visit(CloneCount, U"CloneCount");
    // Older files leave both options as the new project set them.
    if (version >= firstVersionWithOptionFlags) {
        fields.Visit(Option1);
        fields.Visit(Option2);
    }
    fields.Visit(SequentialUnitPrefix, U"SequentialUnitPrefix");
    fields.Visit(SequentialUnitPostfix, U"SequentialUnitPostfix");
    fields.Visit(SequentialUnitStart, U"SequentialUnitStart");
    fields.Visit(SequentialUnitOverlap, U"SequentialUnitOverlap");
    fields.Visit(SequentialUnitGap, U"SequentialUnitGap");
    fields.Visit(SequentialCircuitPrefix, U"SequentialCircuitPrefix");
    fields.Visit(SequentialCircuitPostfix, U"SequentialCircuitPostfix");
    fields.Visit(SequentialCircuitStart, U"SequentialCircuitStart");
    fields.Visit(SequentialCircuitOverlap, U"SequentialCircuitOverlap");
    fields.Visit(SequentialCircuitGap, U"SequentialCircuitGap");
    fields.Visit(SequentialChannelStart, U"SequentialChannelStart");
    fields.Visit(SequentialChannelOverlap, U"SequentialChannelOverlap");
    fields.Visit(SequentialChannelGap, U"SequentialChannelGap");
    if (version >= firstVersionWithOutputSize) {
        fields.Visit(OutputWidth);
        fields.Visit(OutputHeight);
    }
    // Like the spare word above, this only keeps the position right: two bytes that are dropped on
    // reading and are 0 on writing.
    uint16_t unusedOptions = 0;
    if (spareOptions.IsIn(version))
        fields.Visit(unusedOptions);
}

// Shared by all formats in the same way as VisitInformation.
void Project::VisitTitles(RecordVisitor&& fields) {
    fields.Visit(ProjectName, U"ProjectName");
    fields.Visit(ProjectLocation, U"ProjectLocation");
    fields.Visit(ProjectDate, U"ProjectDate");
    // The crew names lie between the date and the client, not at the end, so in a stream they have
    // to be visited at just this point.
    if (fields.GetVersion() >= firstVersionWithCrewNames) {
        fields.Visit(LightingDesigner);
        fields.Visit(SetDesigner);
        fields.Visit(Director);
        fields.Visit(TechnicalDirector);
        fields.Visit(MasterElectrician);
    }
    fields.Visit(ClientName, U"ClientName");
}

// Has to match ReadContent step by step, because the stream carries no marks by which a reader
// could find its place again. The writer passed in may compress or compute checksums; nothing here
// depends on that.
void Project::WriteContent(ProjectSerializationContext& context, StreamWriter& writer) {
    VisitTitles(RecordVisitor(context, writer));
    // One byte tells whether a logo follows: 0 for none, 1 for one.
    writer.WriteUInt8(bool(DrawingLogo.Get()));
    if (DrawingLogo.Get())
        DrawingLogo.Get()->Serialize(context, writer);
    writer.WriteString(DrawingAuthor);
    writer.WriteString(DrawingVersion);
    RenderingSettings->Serialize(context, writer);
    VisitInformation(RecordVisitor(context, writer));
    WindowSettings.Serialize(writer);
    for (const ListFormat& list : lists) {
        if (context.Version >= list.since)
            list.write(*this, context, writer);
    }
    PatchStartAddress.Serialize(writer);
    writer.WriteUInt32(PatchFixtureOverlap);
    // The word is there in every version, but before 2019000008 it is written as 0, and
    // ReadContent ignores it.
    writer.WriteUInt32(context.Version < firstVersionWithPatchNumber ? 0 : PatchNumber);
    // A nil identifier stands for no current scene or layer; SetCurrent leaves the project as it
    // is for those.
    writer.WriteUuid(CurrentScene ? CurrentScene->Identifier : Uuid());
    writer.WriteUuid(CurrentDrawingLayer ? CurrentDrawingLayer->Identifier : Uuid());
}

// Returns nothing on failure. It just stops, and Deserialize then learns of the failure from the
// context and the reader. References are resolved only once everything has been read without
// error.
void Project::ReadContent(ProjectDeserializationContext& context, StreamReader& reader) {
    const uint32_t version = context.Version;
    const DocumentWriteTransactionLock lock(this);
    VisitTitles(RecordVisitor(context, reader));
    if (reader.ReadUInt8() != 0)
        DrawingLogo.Edit() = ImageStoredImage::Deserialize(context, reader, GetImageStore());
    DrawingAuthor.Edit() = reader.ReadString();
    DrawingVersion.Edit() = reader.ReadString();
    RenderingSettings->Deserialize(context, reader);
    VisitInformation(RecordVisitor(context, reader));
    WindowSettings.Deserialize(context, reader);
    for (const ListFormat& list : lists) {
        // No count was written for a list that the version lacks, so none may be read.
        if (version < list.since)
            continue;
        const uint32_t count = reader.ReadUInt32();
        // After a failed read the count is worthless and must not reach the list.
        if (context.HasFailedWith(reader))
            return;
        list.read(*this, context, reader, count);
    }
    PatchStartAddress.Deserialize(reader);
    PatchFixtureOverlap.Edit() = reader.ReadUInt32();
    // Read in every version to keep the position, but used only where it has a meaning; otherwise
    // PatchNumber keeps its initial value.
    const uint32_t patchNumber = reader.ReadUInt32();
    if (version >= firstVersionWithPatchNumber)
        PatchNumber.Edit() = patchNumber;
    const Uuid scene = reader.ReadUuid();
    const Uuid layer = reader.ReadUuid();
    if (context.HasFailedWith(reader))
        return;
    // Content that was read correctly ends exactly here. Bytes left over show that reading and
    // writing disagree somewhere, so the project is refused although each read succeeded. A four
    // byte field that was forgotten, for example, shows up as 4.
    if (const uint32_t left = reader.GetRemaining(); left != 0) {
        context.SetError(
            String::FormatWithUnsigned(U"{0} trailing project bytes.", left).ToString());
        return;
    }
    // Files before 240000000 do not say which universes belong to the layer sets, so each universe
    // is added now. This has to wait until both lists are complete.
    if (version < firstVersionWithUniversesInLayerSets) {
        for (DmxUniverse* universe : DmxUniverses)
            AddToLayerSets(*universe);
    }
    if (version < firstVersionWithUniverseNumbers)
        NumberDmxUniverses();
    ResolveReferences(context);
    SetCurrent(scene, layer, context, version < firstVersionWithStatesInObjects);
}

// Runs after all objects are read, since an object may name a fixture that comes later in the
// file. ReadTree uses it too.
void Project::ResolveReferences(const ProjectDeserializationContext& context) {
    ObjectVisitor([&](Object& object) {
        // The exchange empties the pending identifier whether or not a fixture is found, so none
        // is left over after loading. The type is checked as well, because the identifier may
        // belong to a fixture of another type; the link then stays unset.
        const auto found = context.Fixtures.find(std::exchange(object.PendingMotionFixture, {}));
        if (found != context.Fixtures.end() && found->second->GetType() == NodeType::MotionFixture)
            object.MotionFixture.Set(found->second, false);
    }).Walk(*this);
    for (Model::Plots::Plot* plot : Plots)
        plot->ResolveReferences();
}

// Where scenes hold the states, these are applied after the current scene is set and before the
// current layer.
void Project::SetCurrent(const Uuid& scene, const Uuid& layer,
                         const ProjectDeserializationContext& context, bool scenesHoldStates) {
    if (!scene.IsNil())
        CurrentScene.Set(Scenes.FindByIdentifier(scene), false);
    if (scenesHoldStates)
        ApplySceneStates(context);
    if (!layer.IsNil())
        CurrentDrawingLayer.Set(Layers.FindByIdentifier(layer), false);
}

// Builds a chain of writers from the outside in: the plain writer, then checksums, then
// compression, each only if the version has it. Errors end up in the context, where Save looks for
// them.
void Project::Serialize(ProjectSerializationContext& context, StreamWriter& writer) {
    const DocumentReadTransactionLock lock(this);
    // An earlier file may have had the same context.
    context.WrittenImages.clear();
    context.WrittenBodyModels.clear();
    context.BodyModelHashes.clear();
    const uint32_t version = context.Version;
    // The byte and the version stay outside checksums and compression, because a reader needs the
    // version to know which of the two to expect.
    writer.WriteUInt8(0);
    writer.WriteUInt32(version);
    StreamWriter* target = &writer;
    std::optional<Core::IO::CrcStreamWriter> checked;
    // The optional keeps the checksum writer alive to the end of the function, while target now
    // leads through it.
    if (checksums.IsIn(version))
        target = &checked.emplace(*target);
    if (headerText.IsIn(version)) {
        target->WriteString(context.Text);
        target->WriteUInt8(context.Flag);
    }
    if (IsCompressed(version)) {
        Core::IO::MtDeflateStreamWriter compressed(*target, compressionLevel);
        WriteContent(context, compressed);
        // Finishing pushes out what the compressor still holds, so its failures are known only
        // afterwards. It must also come before the checksum writer finishes, which would otherwise
        // miss the last bytes.
        compressed.Finish();
        if (compressed.HasFailed())
            context.SetError(U"Project compression error.");
    } else {
        WriteContent(context, *target);
    }
    if (checked)
        checked->Finish();
    if (writer.HasFailed())
        context.SetError();
}

// Load calls this with the reader just behind the tree. It undoes the layers that Serialize put
// on, in the same order.
std::unique_ptr<Project> Project::Deserialize(ProjectDeserializationContext& context,
                                              StreamReader& reader, LoadResult& result) {
    reader.ReadUInt8();
    const uint32_t version = reader.ReadUInt32();
    // Refused before anything else is read, as the layout of a newer version is unknown. For
    // TooNew, Open does not offer the temporary file.
    if (version > ProjectSerializationContext::newestVersion) {
        result.Code = LoadCode::TooNew;
        return nullptr;
    }
    // Must be set before the content is read, since ReadContent and the records choose their
    // fields by it.
    context.Version = version;
    auto project = std::make_unique<Project>();
    project->FileVersion = version;

    StreamReader* source = &reader;
    std::optional<Core::IO::CrcStreamReader> checked;
    if (checksums.IsIn(version))
        source = &checked.emplace(*source);
    if (headerText.IsIn(version)) {
        source->ReadString();
        source->ReadUInt8();
    }
    // Kept outside the lambda because the readers for compressed content are gone by the time the
    // result is judged.
    bool streamFailed = false;
    const auto read = [&](StreamReader& content) {
        project->ReadContent(context, content);
        context.EndRead();
        streamFailed = content.HasFailed();
    };
    if (IsCompressed(version)) {
        Core::IO::InflateStreamReader inflated(*source);
        // Declared after the reader it draws from, so it is destroyed first and never outlives its
        // source.
        Core::IO::AsyncStreamReader ahead(inflated);
        read(ahead);
    } else {
        read(*source);
    }

    // A mismatch is logged but does not by itself refuse the project: if the content was read
    // without error, the project is still returned.
    const String mismatch = checked ? checked->GetMessage() : String();
    if (!mismatch.IsNull())
        Core::Log::Write(
            Core::Log::error, U"Model::Base::Project::Deserialize",
            String::FormatWithString(U"Integrity check on Project stream failed: {0}", mismatch)
                .ToString());
    // Copied before success is decided, so the caller gets both figures for a failed load too.
    result.DuplicateFixtureIdentifiers = context.DuplicateFixtureIdentifiers;
    result.DroppedFixtureGroupEntries = context.DroppedFixtureGroupEntries;
    if (!context.HasFailed() && !streamFailed)
        return project;

    // A failed checksum is named as the cause ahead of what the content reported, since damaged
    // bytes may well have led to those errors. Without one, the message is that of the context,
    // put behind "Stream error." if the stream failed too.
    result.Code = mismatch.IsNull() ? LoadCode::Damaged : LoadCode::ChecksumMismatch;
    result.Message = context.GetMessage();
    if (!mismatch.IsNull())
        result.Message = mismatch;
    else if (streamFailed && context.GetMessage().IsNull())
        result.Message = U"Stream error.";
    else if (streamFailed)
        result.Message =
            String::FormatWithString(U"Stream error. {0}", context.GetMessage()).ToString();
    return nullptr;
}

}  // namespace Model::Base
