#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Lighting/Gimbal.h"
#include "Model/Base/Lighting/Housing.h"
#include "Model/Base/Media/MediaStreamBroker.h"
#include "Model/Base/Optics/FilterColor.h"
#include "Model/Base/Optics/LightBeam.h"
#include "Model/RealTime/OpticalState.h"

namespace Model::Base {

class FixtureAnnotation;
class LightingFixtureAccessoryBody;
class LightingFixtureLightSource;
class LightingFixtureOptics;
class LightingFixtureOutput;
class LightingFixturePart;
class LightingFixtureWheel;
struct LampStatus;

// A lamp of any make: parts that turn on each other, light sources on the parts, and wheels in
// front of the first source. At rest it hangs from its origin and shines towards -Y.
//
// To build a type of fixture, fill the plain fields, add parts, light sources, wheels and a
// controller with its modes, and call Complete. Then attach it, or clones of it.
//
// A part is drawn with
//
//   MountOffset * LivePoseTransformation * scene transformation * MotionTransformation
//
// and the accessory body with MountTransformation in place of the first two.
//
// Its code is in several files, named after the headings below.
class LightingFixture final : public Fixture {
public:
    // Files may hold other codes, here and below.
    enum class Types : int32_t {
        Plain = 0,
        Conventional = 10,  // is turned by hand, and may carry accessories
        Mirror = 20,
        MovingHead = 30,
        FrontMountAccessory = 40,  // a scroller, or a mirror in front of the lens
        YokeAccessory = 50,
    };
    enum class AccessoryTypes : uint32_t {
        No = 0,
        Iris = 100,  // inside
        GoboRotator = 101,
        TopHat = 200,  // outside
        HalfHat = 201,
        ColorExtender = 202,
        Barndoors = 203,
        Donut = 204,
        SoftBox = 205,
        Gitter = 206,
    };
    enum class FramingShutterTypes : int32_t { None = 0, Manual = 1, Direct = 4 };
    // The angles at which its symbol may stand in a plot.
    enum class PlotSymbolSnaps : uint32_t {
        None,
        Every30,
        Every45,
        Every90,
        Diagonals,
        UpOrDown,
        LeftOrRight,
    };

    // News for labels: the symbol of an accessory, that of the host, or a frame has changed.
    static constexpr uint32_t accessorySymbolChanged = 0x5F001;
    static constexpr uint32_t hostSymbolChanged = 0x5F002;
    static constexpr uint32_t framesChanged = 0x5F003;
    // News for renderers: its parts have turned, and no lightChanged tells them so.
    static constexpr uint32_t posesChanged = 0x5F004;

    static constexpr uint32_t maxCellCount = 65535;  // commands address no more

    LightingFixture(Project* project, Types type);
    ~LightingFixture() override;

    // Derives beams, poses, lenses and the simulated state from its type. Before it is attached.
    void Complete();

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;

    std::unique_ptr<Object> Clone(Project* target) const override;
    void RemoveSelectedParts() override;
    void Accept(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor, bool matches) override;
    void WalkParts(Visitor& visitor) override;
    void Assign(const Object& source, uint32_t flags) override;
    void Transform(TransformationTarget target, const Matrix4f& matrix, TransformationMode mode,
                   bool recordUndo) override;  // an accessory goes only with its host
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;
    void CollectTriangles(TriangleCollector& collector) const override;
    Core::Types::BoundingBox GetPartsExtent(const Matrix4f& matrix) const override;
    void RefreshMediaStream() override;

    // One for each light source, in their order.
    std::span<const std::unique_ptr<LightBeam>> GetBeams() const;
    const LampStatus& GetStatus() const;
    MediaStreamBroker& GetMediaBroker() { return mediaBroker; }
    LightingFixturePart* FindPart(int32_t index) const;  // null for no such index
    LightingFixtureOptics* GetActiveOptics(uint32_t lightSource = 0) const;  // null for none
    bool AcceptsAccessories() const;  // internal and external ones
    bool HasBarndoors() const { return ExternalAccessory == AccessoryTypes::Barndoors; }
    bool CanMove() const { return PanRange != 0 || TiltRange != 0; }

    // Record, Tree.
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    // Behind the byte that names the kind of fixture. Null, and a failed context, when damaged.
    static std::unique_ptr<LightingFixture> Deserialize(ProjectDeserializationContext& context,
                                                        Core::IO::StreamReader& reader,
                                                        Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<LightingFixture> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
        Project* project);
    // The oldest files have its accessories behind it in the element that holds it.
    void ReadAccessoriesBeside(ProjectDeserializationContext& context,
                               const Core::IO::BlockTree& parent);

    // Description.
    void ResetRealTimeState() override;

    // Features.
    RealTime::ApplyResult ApplyChannelFunction(RealTime::MechanicalStateScope& scope,
                                               const RealTime::ChannelFunction& command,
                                               float value) override;
    uint32_t GetFeatureMaximumIndex(Feature feature) const override;
    std::optional<Core::Types::Color> GetFeatureColour(Feature feature) const override;
    std::optional<float> GetFeatureValue(Feature feature, uint32_t index) const override;
    bool SetFeatureValue(Feature feature, uint32_t index, float value,
                         DmxUniverseFeedbackBuffer* buffer = nullptr,
                         bool noFeedback = false) override;
    bool SetFeatureValueForEmitter(Feature feature, bool secondEmitter, uint32_t index, float value,
                                   DmxUniverseFeedbackBuffer* buffer = nullptr,
                                   bool noFeedback = false) override;

    // Beams.
    void RefreshSlotFrames() override;
    LightingFixturePart* GetFrontMountHostPart() const;  // null when it takes no front mount

    // Pose. Values run from -1 to 1; angles and ranges are degrees.
    float PanAngleFromValue(float value, float range) const;
    float TiltAngleFromValue(float value, float range) const;
    struct PanReference {
        Vector3f Pivot;  // of the head, in the frame of the fixture
        bool Mirrored;   // a rising value turns it the other way
        float Angle;     // at which the tilt axis stands at the middle of the pan, radians
    };
    PanReference GetPanReference() const;
    Vector3f GetPanReferenceAngles() const;  // Euler angles of that in the scene, for consoles

    // Aiming. The target is a point of the world.
    using AimValues = Gimbal::Values;
    // For a head, a mirror or an accessory that moves. As near as it gets, when out of reach.
    std::optional<AimValues> ComputeAimValues(const Vector3f& target) const;
    // Sets pan and tilt of whatever moves the beam; a conventional lamp is turned as a whole.
    void AimAt(const Vector3f& target, DmxUniverseFeedbackBuffer* buffer, bool recordUndo);

    // Labels.
    AnnotationFields GetAnnotationFields() const override;
    bool ChangesLabels(PropertyChange change) const override;
    Matrix4f GetAnnotationOrientation(ViewClass view, const Scene* scene = nullptr) const override;
    Vector3f GetFirstAnnotationAnchor(ViewClass view, const Scene* scene = nullptr) const override;
    Vector3f GetSecondAnnotationAnchor(ViewClass view, const Scene* scene = nullptr) const override;
    Vector3f GetPlotBlockAnchor(ViewClass view, const Scene* scene = nullptr) const override;
    bool IsDrawnAsSymbol(ViewClass view) const;  // in plots

    // What its type brings. Angles are degrees; times are seconds, for the whole range.
    const Types Type;
    uint32_t CellCount = 1;
    float PanRange = 0, PanTrim = 0, PanMinTime = 0;
    float TiltRange = 0, TiltTrim = 0, TiltMinTime = 0;
    float PitchRange = 0, PitchMinTime = 0;
    bool PanInverse = false, TiltInverse = false, PitchInverse = false;
    float MinStrobeFrequency = 1, MaxStrobeFrequency = 11;
    float MinStrobeDuration = 1, MaxStrobeDuration = 11;
    std::array<Core::Types::String, 3> FrostNames;
    std::array<float, 3> FrostWeights{1, 1, 1};
    std::array<FilterColor, RealTime::OpticalState::FlagCount> FlagColors;
    bool HasFilterSlot = false, HasGoboSlot = false;
    FramingShutterTypes FramingShutters = FramingShutterTypes::None;
    float FramingShutterPlaneAngle = 45;
    RealTime::FixtureDescription::BladeArrangement FramingShutterArrangement{};
    float FramingShutterOverlap = 0;
    bool IsManuallyFocusable = false, AcceptsFrontMount = false, AcceptsYoke = false;
    ConnectorLocation PowerConnectorLocation = ConnectorLocation::None;
    static constexpr uint32_t internalAccessoryId = 0x5001A, externalAccessoryId = 0x5001B,
                              mountId = 0x50003, plotSymbolUseId = 0x5001C;
    DocumentNodeList<LightingFixturePart> Parts{this, 0x50001};
    DocumentNodeList<LightingFixtureLightSource> LightSources{this, 0x50007};
    DocumentNodeList<LightingFixtureWheel> Wheels{this, 0x50009};

    // What it is fitted with. An accessory finds its host and its place when it is set here.
    DocumentNodeProperty<FrameList> SlotFrames{this, 0x50008};  // never null
    DocumentNodeProperty<LightingFixture> FrontMount{this, 0x50005};
    DocumentNodeProperty<LightingFixture> Yoke{this, 0x50006};
    DocumentNodeReferenceProperty<LightingFixture> Host{this, 0x50004};  // of an accessory
    DocumentProperty<AccessoryTypes> InternalAccessory{this, internalAccessoryId};
    DocumentProperty<AccessoryTypes> ExternalAccessory{this, externalAccessoryId};
    DocumentNodeProperty<LightingFixtureAccessoryBody> AccessoryBody{this, 0x50002};  // never null
    DocumentProperty<Matrix4f> MountTransformation{this, mountId};  // how a yoke has turned it

    // What the user sets. Limits are degrees from either end of the range.
    DocumentProperty<MediaStreamBinding> VideoStream{this, 0x5000A};
    DocumentProperty<bool> DisplayTestCard{this, 0x5000B, true};
    DocumentProperty<bool> InvertPan{this, 0x5000C};
    DocumentProperty<float> LimitPanStart{this, 0x5000D};
    DocumentProperty<float> LimitPanEnd{this, 0x5000E};
    DocumentProperty<bool> InvertTilt{this, 0x5000F};
    DocumentProperty<float> LimitTiltStart{this, 0x50010};
    DocumentProperty<float> LimitTiltEnd{this, 0x50011};
    DocumentProperty<bool> InvertPitch{this, 0x50012};
    DocumentProperty<float> IntensityScale{this, 0x50013, 1};
    DocumentProperty<bool> InvertZoom{this, 0x50014};
    DocumentProperty<bool> InvertIris{this, 0x50015};
    DocumentProperty<bool> InvertColorMix{this, 0x50016};
    DocumentProperty<bool> SimulateFocus{this, 0x50017, true};
    DocumentProperty<bool> ThrowsLightOverride{this, 0x50018, true};
    DocumentProperty<bool> Photometry{this, 0x50019, true};

    // What the user has set by hand where no channel drives it. SetFeatureValue keeps them, without
    // undo.
    float SlotFramesAngle = 0, FilamentAngle = 0;
    float Zoom = 0, Iris = 0, Focus = 1;
    float MediaSegment1 = 0, MediaSegment2 = 0;
    float XScale = 1, YScale = 1, XKeystone = 0, YKeystone = 0, XShift = 0, YShift = 0;
    std::array<float, 4> FramingShutterDepths{}, FramingShutterAngles{};
    float FramingShuttersAngle = 0;

    // How plots show it. The labels are never null.
    DocumentProperty<PlotSymbolUses> PlotSymbolUse{this, plotSymbolUseId, PlotSymbolUses::TopView};
    DocumentProperty<bool> PlotSymbolColorByFilter{this, 0x5001D};
    DocumentProperty<Core::Types::String> PlotSymbolFocus{this, 0x5001E, U""};
    DocumentProperty<PlotSymbolSnaps> PlotSymbolSnap{this, 0x5001F, PlotSymbolSnaps::Every30};
    DocumentProperty<bool> PlotSymbolShowOptics{this, 0x50020, true};
    DocumentProperty<bool> PlotSymbolShowWattage{this, 0x50021};
    DocumentNodeProperty<FixtureAnnotation> FirstAnnotation{this, 0x50032};   // in front
    DocumentNodeProperty<FixtureAnnotation> SecondAnnotation{this, 0x50033};  // on it
    DocumentNodeProperty<FixtureAnnotation> PlotBlock{this, 0x50034};         // behind

private:
    friend LightingFixtureOutput;

    void ForEachLabel(const LabelFunction& function) const override;
    using Parameters = LightBeamRealTimeParameters;
    using Motions = std::span<const RealTime::OpticalState::MotionPart>;

    bool IsAccessory() const;
    std::array<LightingFixture*, 2> GetAccessories() const {
        return {FrontMount.Get(), Yoke.Get()};
    }
    std::array<FixtureAnnotation*, 3> GetAnnotations() const;
    void SetSlotFrames(std::unique_ptr<FrameList> frames);
    void UpdateDerived();
    void RequestFullUpdate();
    void HandleMechanicalStateChanged(RealTime::MechanicalState& state) override;
    void ReactToFittings(PropertyChange change);
    void ReactToSettings(PropertyChange change);
    void HandleExternalAccessoryChanged();
    void TellAccessories(PropertyChange change);
    void TellViews(PropertyChange change);
    void AdoptAccessories(PropertyChange change);
    void FollowHostPlacement(bool recordUndo);
    void AssignContentFrom(const LightingFixture& source);
    void AssignFittingsFrom(const LightingFixture& source);

    // Record, Tree.
    void VisitMechanics(RecordVisitor& record);
    void VisitFittings(RecordVisitor& record);
    void VisitSettings(RecordVisitor& record);
    void VisitManualSettings(RecordVisitor& record);
    void VisitRecord(RecordVisitor& record);
    Core::Types::Collections::ValBuffer<Core::Types::XyyColor> VisitOldColors(
        RecordVisitor& record);
    void ReadTaggedType(ProjectDeserializationContext& context, const Core::IO::BlockTree& element);
    void ReadTaggedLists(ProjectDeserializationContext& context,
                         const Core::IO::BlockTree& element);
    void ReadTaggedSettings(ProjectDeserializationContext& context,
                            const Core::IO::BlockTree& element);
    void ReadTaggedPlotSettings(ProjectDeserializationContext& context,
                                const Core::IO::BlockTree& element);
    void NormaliseAccessories();
    bool FinishReading(ProjectDeserializationContext& context);

    // Description.
    void BuildFixtureDescription();

    // Features.
    float* FindManualSetting(Feature feature, uint32_t index);
    void ApplyManualSettings();
    void SetShutter(uint32_t cell, float value, DmxUniverseFeedbackBuffer* buffer);
    RealTime::ChannelFunction GetZoomRequest(uint32_t lightSource) const;
    std::optional<float> GetZoom(uint32_t lightSource, bool asAngle) const;
    bool SetZoomAngle(uint32_t lightSource, float angle, DmxUniverseFeedbackBuffer* buffer);
    void SetZoom(uint32_t lightSource, float zoom, DmxUniverseFeedbackBuffer* buffer);
    void SetWheelSlot(uint32_t wheel, float slot, DmxUniverseFeedbackBuffer* buffer);
    std::optional<float> GetWheelSlotCountFromMode(uint32_t wheel) const;
    uint32_t GetScrollerFrameCount(uint32_t wheel) const;  // 0 for what is no scroller

    // Beams.
    void UpdateLightBeamSettings();
    void UpdateLensBodies();
    void UpdateAccessoryBody();
    void UpdateBarndoorLeaves(const Housing& housing);

    // Pose.
    struct Head {
        const LightingFixturePart *panning = nullptr, *tilting = nullptr;
    };
    Head FindHead() const;                     // the parts that turn the first light source
    LightingFixturePart* GetYokeArms() const;  // null unless this is a yoke
    const LightingFixture* GetMirror() const;  // this, its front mount, or null
    Vector3f GetMirrorPanAxis() const;
    bool OrderParts();  // false when they hang on each other in a ring
    Matrix4f GetPartRotation(const LightingFixturePart& part, Motions motions) const;
    void UpdateRestPoseTransforms();
    bool UpdateLivePoseTransforms(Motions motions);
    void UpdatePose();
    void MountOnHost();

    // Aiming.
    std::optional<Gimbal> GetGimbal(const LightingFixture& lamp, Matrix4f& frame) const;
    void TurnTowards(const Vector3f& target, bool recordUndo);
    void RecordAim(const AimValues& values, DmxUniverseFeedbackBuffer& buffer) const;

    // Labels.
    Core::Types::BoundingBox GetExtentUnderLabel(ViewClass view, const Scene* scene,
                                                 const Matrix4f& orientation) const;

    MediaStreamBroker mediaBroker;
    std::vector<LightingFixturePart*> carriedParts;  // each behind the part that carries it
    const std::unique_ptr<LightingFixtureOutput> output;
};

}  // namespace Model::Base
