/*
 * Stores snapshots in a binary stream and reads them back, and also reads them from a block tree.
 * The binary path nests: a snapshot holds frames, a frame holds three lists of records, and each
 * list is preceded by its count. The stream carries no field names, so each reader has to take the
 * fields in the order and under the version conditions of its writer. The block tree path finds
 * fields by name instead and fills the same structures. Failures gather in the context, and the
 * finished snapshot is handed out only if there were none.
 */
#include "Model/Base/Dmx/Snapshot.h"

#include <algorithm>

#include "Core/IO/BlockTree.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Imaging/ImageData.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::IO::BlockTree;
using Core::IO::StreamReader;
using Core::IO::StreamWriter;
using Core::Types::Ref;
using Core::Types::String;
using Context = ProjectDeserializationContext;

namespace {

// Writers and readers compare the context's version with these same limits. If only one side
// changed its test, everything behind that field would be read from the wrong position.
constexpr uint32_t firstVersionWithCameraPictures = 2021000008;
constexpr uint32_t firstVersionWithFrameRate = 2021000019;
constexpr uint32_t firstVersionWithCameraSwitch = 2022000015;

// Stands in where the source gives no frame rate: in binary data below firstVersionWithFrameRate
// and in block trees.
constexpr uint32_t defaultFrameRate = 25;

void Write(StreamWriter& writer, const Core::Types::Collections::ValBuffer<uint8_t>& bytes) {
    // An empty buffer is stored as its count of 0 alone; three bytes take the count 3 and then the
    // bytes.
    writer.WriteUInt32(bytes.GetCount());
    if (!bytes.IsEmpty())
        writer.Write(bytes.GetData(), bytes.GetCount());
}

void Write(ProjectSerializationContext& context, StreamWriter& writer,
           const Snapshot::CameraRecord& record) {
    writer.WriteUuid(record.Camera);
    // The matrix goes out as its bytes in memory, so the layout of Matrix4f is part of the format.
    writer.Write(&record.Transformation, sizeof record.Transformation);
    // For a lower target version these three values are left out. Read back from there, they keep
    // their initial notRecorded.
    if (context.Version >= firstVersionWithCameraPictures) {
        for (const float value :
             {record.VerticalFieldOfView, record.AmbientLighting, record.Exposure})
            writer.Write(&value, sizeof value);
    }
}

void Write(ProjectSerializationContext&, StreamWriter& writer,
           const Snapshot::DmxLevelsRecord& record) {
    // The mode is kept beside the levels because the bytes have a meaning only for the channel
    // layout of that mode.
    writer.WriteUuid(record.Fixture);
    writer.WriteUuid(record.Mode);
    Write(writer, record.Levels);
}

void Write(ProjectSerializationContext&, StreamWriter& writer,
           const Snapshot::MediaStreamRecord& record) {
    writer.WriteString(record.RecreationData);
    Write(writer, record.VideoFrameData);
    Write(writer, record.LaserFrameData);
}

void Write(ProjectSerializationContext& context, StreamWriter& writer,
           const Snapshot::Frame& frame);

template <typename Record>
void WriteAll(ProjectSerializationContext& context, StreamWriter& writer,
              const std::vector<Record>& records) {
    // The count goes first, as ReadAll needs it to know where the list ends; an empty list is just
    // a 0.
    writer.WriteUInt32(uint32_t(records.size()));
    for (const Record& record : records)
        Write(context, writer, record);
}

void Write(ProjectSerializationContext& context, StreamWriter& writer,
           const Snapshot::Frame& frame) {
    writer.WriteUInt32(frame.TimeOffset);
    WriteAll(context, writer, frame.CameraRecords);
    WriteAll(context, writer, frame.DmxLevelsRecords);
    WriteAll(context, writer, frame.MediaStreamRecords);
}

void Read(Context& context, StreamReader& reader, Snapshot::CameraRecord& record) {
    record.Camera = reader.ReadUuid();
    reader.Read(&record.Transformation, sizeof record.Transformation);
    // The bytes were copied in unchecked and may form any floats, so the matrix is put right
    // before anything can use it.
    record.Transformation.ResetIfInvalid();
    // Below this version the stream holds no such values, and reading them would swallow the start
    // of the next record.
    if (context.Version >= firstVersionWithCameraPictures) {
        RecordVisitor fields(context, reader);
        fields.Visit(record.VerticalFieldOfView);
        fields.Visit(record.AmbientLighting);
        fields.Visit(record.Exposure);
    }
}

void Read(Context& context, StreamReader& reader, Snapshot::DmxLevelsRecord& record) {
    record.Fixture = reader.ReadUuid();
    record.Mode = reader.ReadUuid();
    Core::IO::ReadBuffer(context, reader, record.Levels);
}

void Read(Context& context, StreamReader& reader, Snapshot::MediaStreamRecord& record) {
    record.RecreationData = reader.ReadString();
    Core::IO::ReadBuffer(context, reader, record.VideoFrameData);
    Core::IO::ReadBuffer(context, reader, record.LaserFrameData);
}

// ReadAll is also used for whole frames, so this overload has to be declared before that template.
// Argument-dependent lookup would not find it later, because it does not look into an unnamed
// namespace.
void Read(Context& context, StreamReader& reader, Snapshot::Frame& frame);

template <typename Record>
void ReadAll(Context& context, StreamReader& reader, std::vector<Record>& records) {
    // The count comes from the data and may be damaged, so nothing is reserved for it and the loop
    // ends at the first failure. A count of four billion in a short stream therefore stops once
    // reading fails. The record begun last stays in the list, half filled; Deserialize discards
    // the whole snapshot in that case.
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left)
        Read(context, reader, records.emplace_back());
}

void Read(Context& context, StreamReader& reader, Snapshot::Frame& frame) {
    frame.TimeOffset = reader.ReadUInt32();
    ReadAll(context, reader, frame.CameraRecords);
    ReadAll(context, reader, frame.DmxLevelsRecords);
    ReadAll(context, reader, frame.MediaStreamRecords);
}

// Goes through the children once and sorts them by element name, so the three kinds may be mixed
// in any order while each list keeps the order of its own. Children of other names are passed
// over.
Snapshot::Frame ReadFrame(Context& context, const BlockTree& element) {
    Snapshot::Frame frame;
    element.ReadUInt32(context, U"TimeOffset", frame.TimeOffset);
    for (const auto& child : element.GetChildren()) {
        if (child->GetName() == U"CR") {
            // Only the matrix and the identifier are read here; field of view, lighting and
            // exposure stay notRecorded, so playback leaves those of the camera alone.
            Snapshot::CameraRecord& record = frame.CameraRecords.emplace_back();
            child->ReadUuid(context, U"CI", record.Camera);
            child->ReadMatrix4(context, U"T", record.Transformation);
            record.Transformation.ResetIfInvalid();
        } else if (child->GetName() == U"FCR") {
            Snapshot::DmxLevelsRecord& record = frame.DmxLevelsRecords.emplace_back();
            child->ReadUuid(context, U"FI", record.Fixture);
            child->ReadUuid(context, U"AMLI", record.Mode);
            child->ReadArray(U"LV", record.Levels);
        } else if (child->GetName() == U"MSFR") {
            Snapshot::MediaStreamRecord& record = frame.MediaStreamRecords.emplace_back();
            child->ReadString(context, U"MSRD", record.RecreationData);
            child->ReadArray(U"VFD", record.VideoFrameData);
            child->ReadArray(U"LFD", record.LaserFrameData);
        }
    }
    return frame;
}

}  // namespace

// Gives the first record with that key, or null. The pointer leads into the frame's own vector and
// holds only as long as that vector is neither changed nor destroyed.
const Snapshot::MediaStreamRecord* Snapshot::Frame::FindMediaStreamRecord(const String& key) const {
    const auto found =
        std::ranges::find(MediaStreamRecords, key, &MediaStreamRecord::RecreationData);
    return found == MediaStreamRecords.end() ? nullptr : &*found;
}

Snapshot::Snapshot(Project* project, uint32_t frameRate, std::vector<Frame> frames,
                   uint32_t duration, bool useCameraRecords)
    : DocumentNode(project, NodeType::Snapshot),
      FrameRate(frameRate),
      frames(std::move(frames)),
      duration(duration),
      useCameraRecords(useCameraRecords) {}

// The order of the fields is the format: any change here needs its counterpart in Deserialize,
// with a new version limit if stored projects are to stay readable.
void Snapshot::Serialize(ProjectSerializationContext& context, StreamWriter& writer) const {
    if (context.Version >= firstVersionWithFrameRate)
        writer.WriteUInt32(FrameRate);
    if (context.Version >= firstVersionWithCameraSwitch)
        writer.WriteUInt8(useCameraRecords);
    writer.WriteString(Name);
    // This flag tells the reader whether image data follows; without it, an absent thumbnail could
    // not be told from the frame count.
    writer.WriteUInt8(bool(Thumbnail.Get()));
    // A failed image is noted in the context and writing goes on, so the caller has to look at the
    // context to learn of it.
    if (Thumbnail.Get() && !Thumbnail.Get()->Serialise(writer))
        context.SetError(U"Snapshot thumbnail image serialisation.");
    writer.WriteUInt32(uint32_t(frames.size()));
    for (const Frame& frame : frames)
        Write(context, writer, frame);
    writer.WriteUInt32(duration);
}

std::unique_ptr<Snapshot> Snapshot::Deserialize(Context& context, StreamReader& reader,
                                                Project* project) {
    // FrameRate is const and set by the constructor, so it has to be read before the snapshot can
    // be made.
    const uint32_t frameRate =
        context.Version >= firstVersionWithFrameRate ? reader.ReadUInt32() : defaultFrameRate;
    auto snapshot = std::make_unique<Snapshot>(project, frameRate);
    // The short circuit matters: below that version there is no such byte, so none is read and the
    // camera records count. From that version on, the stored byte decides.
    snapshot->useCameraRecords =
        context.Version < firstVersionWithCameraSwitch || reader.ReadUInt8() != 0;
    snapshot->Name.Edit() = reader.ReadString();
    if (reader.ReadUInt8() != 0) {
        // Without image data the snapshot merely has no thumbnail; whether that spoils the whole
        // is left to the check at the end.
        if (const Ref<ImageData> data = ImageData::Deserialise(context, reader))
            snapshot->Thumbnail.Edit() = Image::CreateFromImageData(data, true);
    }
    ReadAll(context, reader, snapshot->frames);
    snapshot->duration = reader.ReadUInt32();
    // One check covers all the reads above. After a failure the partly filled snapshot is
    // destroyed here and never reaches the caller.
    return context.HasFailedWith(reader) ? nullptr : std::move(snapshot);
}

std::unique_ptr<Snapshot> Snapshot::DeserializeBlockTree(Context& context, const BlockTree& element,
                                                         Project* project) {
    // Another element is no error: the context is left as it is, which tells this null from the
    // one for damaged data.
    if (element.GetName() != U"Snapshot")
        return nullptr;
    auto snapshot = std::make_unique<Snapshot>(project, defaultFrameRate);
    // The constructor's default is false, but this format is treated like binary data from before
    // the camera switch, where the records count.
    snapshot->useCameraRecords = true;
    element.ReadString(context, U"Name", snapshot->Name.Edit());
    if (const BlockTree* thumbnail = element.FindChild(U"Thumbnail"))
        snapshot->Thumbnail.Edit() = Image::Deserialise(context, *thumbnail, U"Thumbnail");
    element.ForEachChildNamed(U"Frame", [&](const BlockTree& child) {
        snapshot->frames.push_back(ReadFrame(context, child));
        return true;
    });
    element.ReadUInt32(context, U"Duration", snapshot->duration);
    return context.HasFailed() ? nullptr : std::move(snapshot);
}

}  // namespace Model::Base
