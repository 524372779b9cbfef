#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "Core/Types/Color.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Fixtures/AnnotationFields.h"
#include "Model/Base/Fixtures/Feature.h"
#include "Model/Base/Objects/Object.h"
#include "Model/RealTime/MechanicalState.h"

namespace Model::RealTime {
class MechanicalStateScope;
struct OpticalState;
}  // namespace Model::RealTime

namespace Model::Base {

class DmxUniverse;
class DmxUniverseFeedbackBuffer;
class FixtureController;
class PlotSymbol;
struct SourceBinding;

// Base of the devices that DMX drives. Values take one of two ways into its simulated state:
//
//   universe --> controller --> active mode --> ApplyChannelFunction --> MechanicalState
//       ^                                                                  ^      |
//       +-- feedback buffer <-- patched -- SetFeatureValue -- unpatched ---+     tick
//                                                                                 v
//                           beams, parts, jets, what it carries <-- HandleMechanicalStateChanged
class Fixture : public Object, protected RealTime::MechanicalHandler {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Matrix4f = Core::Types::Composite::Matrix4f;

    // The numbers that name the classes in files.
    enum class FixtureKinds : uint8_t { Lighting, Motion, Effect, Shape };

    static constexpr uint32_t patchTextChanged = 0xDF001;
    static constexpr uint32_t noConsoleIdentifier = 0xFFFFFFFF;

    ~Fixture() override;

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;

    void Accept(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor, bool matches) override;
    // The content is what the type of fixture brings; the settings include mode and patch. Numbers
    // and patch are taken only with the identity or from another project.
    void Assign(const Object& source, uint32_t flags) override;
    bool IsInLayerSet(const FilterSet& layerSet) const override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;  // of the symbol
    // Of its bodies; the matrix takes the frame of the fixture to that of the box.
    virtual Core::Types::BoundingBox GetPartsExtent(const Matrix4f& matrix) const;

    // A fixture of any kind. Null, and a failed context, when the data is damaged.
    static std::unique_ptr<Fixture> Deserialize(ProjectDeserializationContext& context,
                                                Core::IO::StreamReader& reader, Project* project);
    // Null also for an element that is no fixture.
    static std::unique_ptr<Fixture> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                         const Core::IO::BlockTree& element,
                                                         Project* project);

    // Patch.
    FixtureController& AddController();  // without undo, for who builds a type of fixture
    // True when the test holds for a universe that it is patched to, or it is patched to none.
    bool TestPatchedUniverses(const std::function<bool(const DmxUniverse&)>& test) const;
    Core::Types::String FormatPatchAddresses(bool includeUnpatched) const;
    Core::Types::String FormatMakeAndName() const;
    // The colour channels that drive a cell (from 1), as bits of EmitterColorimetry::Channels.
    uint16_t GetCellFunctions(uint16_t cell, bool allModes) const;
    void ForEachActiveCommand(
        const std::function<void(const RealTime::ChannelFunction&)>& function) const;

    // Simulation.
    Matrix4f GetWorldTransformation() const;  // in the current scene, and where it has been carried
    RealTime::MechanicalState& GetMechanicalState() { return mechanicalState; }
    const RealTime::MechanicalState& GetMechanicalState() const { return mechanicalState; }
    virtual void ResetRealTimeState() = 0;  // describes the fixture anew, and puts all at rest
    void RedecodeDmx();                     // applies all levels, also those that have not changed
    virtual void RefreshSlotFrames() {}
    virtual void RefreshMediaStream() {}  // looks for its source in the project's network
    virtual RealTime::ApplyResult ApplyChannelFunction(RealTime::MechanicalStateScope& scope,
                                                       const RealTime::ChannelFunction& command,
                                                       float value);
    // Into the buffer as levels where the patch has a channel for it, else straight into the state.
    // True for the latter.
    bool SetChannelFunctionValue(const RealTime::ChannelFunction& request, float value,
                                 DmxUniverseFeedbackBuffer* buffer);

    // Features. None, or false, for one that this kind of fixture lacks. With `noFeedback` those
    // that can be set by hand go past the buffer.
    virtual uint32_t GetFeatureMaximumIndex(Feature /*feature*/) const { return 0; }
    virtual std::optional<Core::Types::Color> GetFeatureColour(Feature feature) const;
    virtual std::optional<float> GetFeatureValue(Feature feature, uint32_t index) const;
    std::optional<float> GetFeatureValueForEmitter(Feature feature, bool secondEmitter,
                                                   uint32_t index) const;
    virtual bool SetFeatureValue(Feature feature, uint32_t index, float value,
                                 DmxUniverseFeedbackBuffer* buffer = nullptr,
                                 bool noFeedback = false) = 0;
    virtual bool SetFeatureValueForEmitter(Feature feature, bool secondEmitter, uint32_t index,
                                           float value, DmxUniverseFeedbackBuffer* buffer = nullptr,
                                           bool noFeedback = false);

    // Plots. Anchors are where the front, centre and tail labels sit. A null scene is the current.
    virtual AnnotationFields GetAnnotationFields() const;
    virtual bool ChangesLabels(PropertyChange change) const;  // whether it moves them or their text
    virtual Matrix4f GetAnnotationOrientation(ViewClass view, const Scene* scene = nullptr) const;
    virtual Vector3f GetFirstAnnotationAnchor(ViewClass view, const Scene* scene = nullptr) const;
    virtual Vector3f GetSecondAnnotationAnchor(ViewClass view, const Scene* scene = nullptr) const;
    virtual Vector3f GetPlotBlockAnchor(ViewClass view, const Scene* scene = nullptr) const;

    const FixtureKinds FixtureKind;

    static constexpr uint32_t makeId = 0xD0001, nameId = 0xD0002, channelId = 0xD0006,
                              plotSymbolId = 0xD0009;
    DocumentProperty<Core::Types::String> Make{this, makeId};
    DocumentProperty<Core::Types::String> Name{this, nameId};
    DocumentProperty<float> Rating{this, 0xD0004};       // watts
    DocumentProperty<float> Weight{this, 0xD0005};       // kilograms
    DocumentProperty<int32_t> Channel{this, channelId};  // the user's number for it; 0 for none
    DocumentProperty<Core::Types::String> Circuit{this, 0xD0007};
    DocumentProperty<Core::Types::String> Purpose{this, 0xD0008};
    DocumentNodeProperty<Base::PlotSymbol> PlotSymbol{this, plotSymbolId};  // may be null
    DocumentProperty<float> PlotSymbolScale{this, 0xD000A, 1};
    DocumentProperty<uint32_t> ConsoleIdentifier{this, 0xD000B, noConsoleIdentifier};
    DocumentProperty<Core::Types::String> ExternalIdentifier{this, 0xD000E};
    DocumentNodeList<FixtureController> Controllers{this, 0xD000F};

    // Its type in the library.
    Core::Types::Uuid LibraryIdentifier;
    DocumentProperty<uint32_t> LibraryRevision{this, 0xD0003};
    uint32_t LibrarySchemeRevision = 0;
    uint32_t LibrarySchemeRevisionRecognizedAtSave = 0;

protected:
    static constexpr float frontLabelGap = 0.02f, tailLabelGap = 0.09f;  // metres

    Fixture(Project* project, FixtureKinds kind, NodeType type);

    void VisitRecord(RecordVisitor& record);
    // From the child of that name; false without one. A damaged symbol fails the context.
    bool ReadPlotSymbol(ProjectDeserializationContext& context, const Core::IO::BlockTree& element,
                        const Core::Types::String& name);
    static void VisitBinding(RecordVisitor& fields, DocumentProperty<SourceBinding>& binding,
                             const Core::Types::String& tag);

    // Has HandleMechanicalStateChanged called: by the next tick, or at once where none will come.
    void RequestUpdate();
    // False when the value is left to go straight into the state.
    bool OfferToControllers(const RealTime::ChannelFunction& request, float value,
                            DmxUniverseFeedbackBuffer* buffer);
    std::optional<float> GetCurrentValue(const RealTime::ChannelFunction& request) const;
    static std::optional<float> GetShutterValue(const RealTime::OpticalState& outputs);
    RealTime::FunctionAttribute GetColorMode(uint32_t cellIndex, int emitter) const;  // at rest

    static bool IsPlan(const ExtentQuery& query);  // a plot from the top, the front or the side
    Matrix4f GetFrameOfExtent(const ExtentQuery& query) const;  // without the plot's adjustment
    static float GetAngleInView(ViewClass view, const Matrix4f& placement);
    static Matrix4f MakeRotationInView(ViewClass view, float angle);

    RealTime::MechanicalState mechanicalState;

private:
    void VisitControllers(RecordVisitor& record);
    IdentifierPolicy GetIdentifierPolicy(ProjectDeserializationContext& context);
    void AssignContentFrom(const Fixture& source);
    void AssignSettingsFrom(const Fixture& source, bool withIdentity);
    void UpdateRealTimeRegistration();
    void StampFixtureList();
};

}  // namespace Model::Base
