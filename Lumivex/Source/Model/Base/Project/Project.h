#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>

#include "Core/IO/File.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Model/Base/Dmx/UniversePatchProperty.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Media/ImageStore.h"
#include "Model/Base/Media/ImageStoredImage.h"
#include "Model/Base/Project/UISettings.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Communication::Base {
class CommunicationManager;
}

namespace Model::Plots {
class Plot;
class PlotStyle;
}  // namespace Model::Plots

namespace Model::Reports {
class Report;
}

namespace Model::Wizards {
class PanelMaskTextureCache;
}

namespace Model::Base {

class BodyModelStore;
class CameraPosition;
class CameraPositionCatalog;
class DmxUniverse;
class RecordVisitor;
class Filter;
class FilterSet;
class FixtureGroup;
class FrameList;
class Gobo;
class Layer;
class LuminosityImageCache;
class MappingRegion;
class Material;
class MediaPlayer;
class Object;
class PlotSymbol;
class ProjectDeserializationContext;
class ProjectSerializationContext;
class ProjectVisitor;
class RenderingSettings;
class Scene;
class SimulatorView;
class Snapshot;
class TextureGenerator;
class VideoCapture;

// The document that the user works on: the root of everything in it.
class Project : public Document {
public:
    // Something that a view draws has changed, told once for each transaction.
    static constexpr uint32_t contentChanged = 0x6F001;

    Project();
    ~Project() override;

    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;

    // Takes the objects through a visitor and, as far as its scope goes, the views and, unless
    // `objectsOnly`, the other lists.
    void Accept(ProjectVisitor& visitor, bool objectsOnly = false);

    // While suspended, changes of the content add up; they are told when it ends.
    void SetChangeNotificationSuspended(bool suspended);

    // Has fixtures and materials look for their streams in the Network, or leave a former one.
    void RecreateVideoStreams();

    void CreateDefaultSimulatorViews();
    ImageStore* GetImageStore() const { return imageStore.Get(); }
    BodyModelStore* GetBodyModelStore() const { return bodyModelStore.Get(); }
    LuminosityImageCache& GetLuminosityImageCache() const { return *luminosityImages; }
    Wizards::PanelMaskTextureCache& GetPanelMaskTextureCache() const { return *panelMasks; }

    enum class LoadCode : uint32_t {
        Loaded = 0,
        Missing = 1,  // or a folder
        Locked = 2,
        WrongSize = 3,
        Damaged = 5,
        ChecksumMismatch = 6,
        Foreign = 8,
        TooNew = 11,
        ContentIsStream,  // no failure: DeserializeBlockTree leaves the file to Deserialize
    };
    struct LoadResult {
        LoadCode Code = LoadCode::Loaded;
        Core::Types::String Message;  // for some failures
        // What was mended in a file that gave two fixtures one identifier.
        uint32_t DuplicateFixtureIdentifiers = 0, DroppedFixtureGroupEntries = 0;
    };
    // Null for a failure. An interrupted save leaves a file beside the project, which is offered
    // when the project itself cannot be read, and takes its place. Where it cannot, the recovered
    // project has no file.
    static std::unique_ptr<Project> Open(ProjectDeserializationContext& context,
                                         const Core::Types::String& path,
                                         const std::function<bool()>& wantsRecovery,
                                         LoadResult& result);
    static std::unique_ptr<Project> Load(ProjectDeserializationContext& context,
                                         const Core::Types::String& path, LoadResult& result);
    // The old file stays whole until the new one is complete and on the disk.
    bool Save(ProjectSerializationContext& context, const Core::Types::String& path);
    static Core::Types::String GetTemporaryFileName(const Core::Types::String& path);

    // The content of newer files, behind their header, and all of an older file.
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    static std::unique_ptr<Project> Deserialize(ProjectDeserializationContext& context,
                                                Core::IO::StreamReader& reader, LoadResult& result);
    static std::unique_ptr<Project> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                         const Core::IO::BlockTree& root,
                                                         bool isObjectFile, LoadCode& code);

    DocumentProperty<Core::Types::String> ProjectName{this, 0x60001, U""};
    DocumentProperty<Core::Types::String> ProjectLocation{this, 0x60002, U""};
    DocumentProperty<Core::Types::String> ProjectDate{this, 0x60003, U""};
    DocumentProperty<Core::Types::String> LightingDesigner{this, 0x60061, U""};
    DocumentProperty<Core::Types::String> SetDesigner{this, 0x60062, U""};
    DocumentProperty<Core::Types::String> Director{this, 0x60063, U""};
    DocumentProperty<Core::Types::String> TechnicalDirector{this, 0x60064, U""};
    DocumentProperty<Core::Types::String> MasterElectrician{this, 0x60065, U""};
    DocumentProperty<Core::Types::String> ClientName{this, 0x60004, U""};
    DocumentProperty<Core::Types::Ref<ImageStoredImage>> DrawingLogo{this, 0x60005};
    DocumentProperty<Core::Types::String> DrawingAuthor{this, 0x60006, U""};
    DocumentProperty<Core::Types::String> DrawingVersion{this, 0x60007, U""};

    DocumentNodeProperty<Base::RenderingSettings> RenderingSettings{this, 0x60022};
    DocumentNodeList<Filter> Filters{this, 0x60011};
    DocumentNodeList<FrameList> FrameLists{this, 0x60012};
    DocumentNodeList<Gobo> Gobos{this, 0x60013};
    DocumentNodeList<Layer> Layers{this, 0x60014};
    DocumentNodeList<FilterSet> LayerSets{this, 0x60015};
    DocumentNodeList<Material> Materials{this, 0x60016};
    DocumentNodeList<Scene> Scenes{this, 0x6001A};
    DocumentNodeList<Object> Objects{this, 0x6001B};  // groups hold their members
    DocumentNodeList<FixtureGroup> FixtureGroups{this, 0x60056};
    DocumentNodeList<SimulatorView> SimulatorViews{this, 0x6001C};
    DocumentNodeList<CameraPosition> CameraPositions{this, 0x60051};
    DocumentNodeList<CameraPositionCatalog> CameraPositionCatalogs{this, 0x60068};
    DocumentNodeList<MappingRegion> MappingRegions{this, 0x60057};
    DocumentNodeList<Model::Plots::PlotStyle> PlotStyles{this, 0x60017};
    DocumentNodeList<PlotSymbol> PlotSymbols{this, 0x60058};
    DocumentNodeList<Model::Plots::Plot> Plots{this, 0x60018};
    DocumentNodeList<Model::Reports::Report> Reports{this, 0x60019};
    DocumentNodeList<TextureGenerator> TextureGenerators{this, 0x60053};
    DocumentNodeList<MediaPlayer> MediaPlayers{this, 0x6001F};
    DocumentNodeList<VideoCapture> VideoCaptures{this, 0x60052};
    DocumentNodeList<Snapshot> Snapshots{this, 0x6001D};
    DocumentNodeList<DmxUniverse> DmxUniverses{this, 0x6001E};
    DocumentNodeReferenceProperty<Scene> CurrentScene{this, 0x60020};
    DocumentNodeReferenceProperty<Layer> CurrentDrawingLayer{this, 0x60021};

    // What the dialogs for these commands begin with.
    using Vector3f = Core::Types::Composite::Vector3f;
    DocumentProperty<Vector3f> InsertionPointOffset{this, 0x60030};
    DocumentProperty<Vector3f> TransformOffset{this, 0x60033};
    DocumentProperty<Vector3f> TransformAngle{this, 0x60036};
    DocumentProperty<Vector3f> CloneOffset{this, 0x60039};
    DocumentProperty<Vector3f> CloneAngle{this, 0x6003A};
    DocumentProperty<uint32_t> CloneCount{this, 0x6003B, 1};
    DocumentProperty<bool> Option1{this, 0x60066, true};
    DocumentProperty<bool> Option2{this, 0x60067};
    UniversePatchProperty PatchStartAddress{this, 0x60040, this};
    DocumentProperty<uint32_t> PatchFixtureOverlap{this, 0x60041, 1};
    DocumentProperty<uint32_t> PatchNumber{this, 0x60042};
    DocumentProperty<Core::Types::String> SequentialUnitPrefix{this, 0x60043, U""};
    DocumentProperty<Core::Types::String> SequentialUnitPostfix{this, 0x60044, U""};
    DocumentProperty<uint32_t> SequentialUnitStart{this, 0x60045, 1};
    DocumentProperty<uint32_t> SequentialUnitOverlap{this, 0x60046, 1};
    DocumentProperty<uint32_t> SequentialUnitGap{this, 0x60047};
    DocumentProperty<Core::Types::String> SequentialCircuitPrefix{this, 0x60048, U""};
    DocumentProperty<Core::Types::String> SequentialCircuitPostfix{this, 0x60049, U""};
    DocumentProperty<uint32_t> SequentialCircuitStart{this, 0x6004A, 1};
    DocumentProperty<uint32_t> SequentialCircuitOverlap{this, 0x6004B, 1};
    DocumentProperty<uint32_t> SequentialCircuitGap{this, 0x6004C};
    DocumentProperty<uint32_t> SequentialChannelStart{this, 0x6004D, 1};
    DocumentProperty<uint32_t> SequentialChannelOverlap{this, 0x6004E, 1};
    DocumentProperty<uint32_t> SequentialChannelGap{this, 0x6004F};
    DocumentProperty<uint32_t> OutputWidth{this, 0x60054, 1920};
    DocumentProperty<uint32_t> OutputHeight{this, 0x60055, 1080};

    // Where fixtures and materials find their sources; null while the project is not connected.
    Communication::Base::CommunicationManager* Network = nullptr;
    UISettings WindowSettings;
    uint32_t FileVersion = 0;  // of the file that it was read from
    Core::Types::Ref<Core::IO::File> File;
    uint32_t SelectionCounter = 0;  // the stamp of the object selected last
    // A linked console has made the selection. Set after selecting: any change of it takes this
    // back.
    bool SelectedByConsole = false;
    // The universes may have to follow others of the network. Whoever connects them takes it back.
    std::atomic<bool> DmxBindingsOutdated{true};
    std::atomic<bool> DmxOverridesChanged{false};  // of some universe
    std::atomic<bool> MotionsChanged{false};  // of some motion fixture; SourceInput takes it back
    // How often a fixture has come or gone, and when last, by Core::Clock. For linked consoles.
    std::atomic<uint32_t> FixtureListChangeCount{0};
    std::atomic<int64_t> FixtureListChangeTime{0};

protected:
    void OnTransactionEnd(bool committed, bool replay) override;

private:
    void TellContentChanged();
    void VisitTitles(RecordVisitor&& fields);
    void VisitInformation(RecordVisitor&& fields);
    void WriteContent(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    void ReadContent(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    void ReadTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& root,
                  bool isObjectFile);
    void SetCurrent(const Core::Types::Uuid& scene, const Core::Types::Uuid& layer,
                    const ProjectDeserializationContext& context, bool scenesHoldStates);
    // For universes of older files, which need not have a number, and are in all layer sets.
    void NumberDmxUniverses();
    void AddToLayerSets(const DmxUniverse& universe);
    // Sets the references that a file gives before it gives their targets.
    void ResolveReferences(const ProjectDeserializationContext& context);
    void ApplySceneStates(const ProjectDeserializationContext& context);

    const Core::Types::Ref<ImageStore> imageStore{new ImageStore};
    const std::unique_ptr<LuminosityImageCache> luminosityImages;
    const Core::Types::Ref<BodyModelStore> bodyModelStore;
    const std::unique_ptr<Wizards::PanelMaskTextureCache> panelMasks;
    bool hasChangedContent = false;
    bool isSuspended = false;
};

}  // namespace Model::Base
