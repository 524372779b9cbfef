/*
 * Gives fixtures their shared behaviour: real-time state, values, copying and plot drawing. The
 * mechanical state is registered while the fixture is in a project and its layer, if it has one,
 * simulates fixtures; attaching and layer changes both lead to the one method that keeps this
 * true. A value to be set is first offered to the controllers, which may encode it for their
 * universe, and goes straight into the mechanical state only when they leave it. Values are read
 * back from that state under its lock. Changes to the symbol, patch or layer are passed on under
 * ids of the fixture's own, which drawings and labels can follow.
 */
#include "Model/Base/Fixtures/Fixture.h"

#include <algorithm>

#include "Core/Clock.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/RealTime/MechanicalStateScope.h"
#include "Model/RealTime/OpticalState.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using RealTime::ChannelFunction;
using Code = RealTime::FunctionCode;

namespace {

// The fixture gets a symbol of its own rather than sharing the source's. A source without one
// gives null, which clears the target's.
std::unique_ptr<PlotSymbol> CloneSymbol(const Fixture& source, Project* target) {
    return source.PlotSymbol ? source.PlotSymbol->Clone(target) : nullptr;
}

// Both tests are ranges, so they depend on the order in which the codes are declared.
bool IsMixingFunction(Code code) {
    return (code >= Code::Mix1 && code <= Code::Mix3) || (code >= Code::Hue && code <= Code::CieY);
}

// The others are left to the kinds of fixture that have them.
bool IsReadFromState(Feature feature) {
    // The ranges follow the numbers of Feature: 2 to 25 and 38 to 52. A feature inserted within
    // them becomes readable here without further change. Shutter, zoom and the motion features
    // fall outside and give no value.
    return feature == Feature::Blinder || feature == Feature::Iris ||
           (feature >= Feature::Intensity && feature <= Feature::Pitch) ||
           (feature >= Feature::BladeInsertion && feature <= Feature::WheelSlot);
}

}  // namespace

Fixture::Fixture(Project* project, FixtureKinds kind, NodeType type)
    : Object(project, ObjectKind::Fixture, true, type),
      FixtureKind(kind),
      mechanicalState(*this, project == nullptr) {}

Fixture::~Fixture() = default;

// The base goes first because the steps below need the project. Registration comes before the
// update, since RequestUpdate chooses its path by whether the state is registered. A silent attach
// skips all of this, so the state stays unregistered until something else calls for it.
void Fixture::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    Object::Attach(newParent, replayed, silent);
    if (silent)
        return;
    UpdateRealTimeRegistration();
    RequestUpdate();
    StampFixtureList();
}

// The state leaves the real-time side while the fixture is still in its place in the document.
void Fixture::Detach(bool replayed) {
    mechanicalState.Unregister();
    Object::Detach(replayed);
    StampFixtureList();
}

void Fixture::StampFixtureList() {
    if (Project* project = GetProject()) {
        project->FixtureListChangeTime = Core::Clock::GetMilliseconds();
        // The count tells apart two changes that fall within the same millisecond.
        ++project->FixtureListChangeCount;
    }
}

void Fixture::NotifyPropertyChanged(PropertyChange change) {
    // The universes hear of a new channel before the base class passes the change on.
    if (IsAttached() && change.id == Channel.GetId()) {
        for (FixtureController* controller : Controllers)
            controller->Patch.TellUniverses(change);
    }
    Object::NotifyPropertyChanged(change);
    if (!IsAttached())
        return;
    if (change.IsOneOf(PlotSymbol, PlotSymbolScale))
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
    else if (change.id == Layer.GetId())
        UpdateRealTimeRegistration();
}

// Turns changes inside the symbol and the controllers into changes of the fixture, so that a
// listener need not know its children.
void Fixture::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    Object::NotifyChildPropertyChanged(child, change);
    if (!IsAttached())
        return;
    if (change.id == PlotSymbol::appearanceChanged) {
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
    } else if (change.id == FixtureController::patchTextChanged) {
        // The unqualified id is the fixture's own, the one that ChangesLabels looks for.
        NotifyPropertyChanged(change.WithId(patchTextChanged));
    } else if (child.GetType() == NodeType::FixtureController) {
        // The cast relies on the node type tested just above.
        const auto& controller = static_cast<const FixtureController&>(child);
        if (change.IsOneOf(controller.Patch, controller.ActiveMode))
            NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
    }
}

void Fixture::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Object::NotifyReferencedNodeChanged(node, change);
    // A node is never null, so passing this test also proves that Layer is set and can be
    // dereferenced below.
    if (!IsAttached() || &node != Layer.Get())
        return;
    if (change.id == Layer->FixtureInformation.GetId())
        NotifyPropertyChanged(change.WithId(drawingChanged));
    else if (change.id == Layer->FixtureSimulation.GetId())
        UpdateRealTimeRegistration();
}

void Fixture::Accept(ProjectVisitor& visitor) {
    // A visitor that returns true has dealt with the fixture. Otherwise it is offered again as a
    // plain object.
    if (!visitor.VisitFixture(*this))
        Object::Accept(visitor);
}

void Fixture::AcceptParts(ProjectVisitor& visitor, bool matches) {
    if (matches && PlotSymbol && visitor.WalkScope == ProjectVisitor::Scope::All)
        visitor.VisitPlotSymbol(*PlotSymbol.Get());
    Object::AcceptParts(visitor, matches);
}

// Content is copied before settings on purpose: with both flags, the library identifiers and the
// number of controllers already agree when AssignSettingsFrom compares them. A source that is no
// fixture gives only what Object can take.
void Fixture::Assign(const Object& source, uint32_t flags) {
    Object::Assign(source, flags);
    if (source.Kind != ObjectKind::Fixture)
        return;
    const auto& fixture = static_cast<const Fixture&>(source);
    if (flags & AssignContent)
        AssignContentFrom(fixture);
    if (flags & AssignSettings)
        AssignSettingsFrom(fixture,
                           (flags & AssignIdentity) || GetProject() != source.GetProject());
}

void Fixture::AssignContentFrom(const Fixture& source) {
    LibraryIdentifier = source.LibraryIdentifier;
    LibraryRevision.SetWithoutUndo(source.LibraryRevision);
    LibrarySchemeRevision = source.LibrarySchemeRevision;
    LibrarySchemeRevisionRecognizedAtSave = source.LibrarySchemeRevisionRecognizedAtSave;
    Make.SetWithoutUndo(source.Make);
    Name.SetWithoutUndo(source.Name);
    Rating.SetWithoutUndo(source.Rating);
    Weight.SetWithoutUndo(source.Weight);
    PlotSymbol.Set(CloneSymbol(source, GetProject()), false);

    // The controllers are rebuilt from nothing, so pointers and references to the old ones end
    // here. Name, modes and active mode are copied, but not the patch.
    Controllers.Clear();
    for (const FixtureController* original : source.Controllers) {
        FixtureController& controller = AddController();
        controller.Name = original->Name;
        controller.Modes = original->Modes;
        controller.ActiveMode.Edit() = original->ActiveMode;
    }
}

void Fixture::AssignSettingsFrom(const Fixture& source, bool withIdentity) {
    const bool sameType = LibraryIdentifier == source.LibraryIdentifier;
    if (withIdentity) {
        Channel.SetWithoutUndo(source.Channel);
        Circuit.SetWithoutUndo(source.Circuit);
        ConsoleIdentifier.SetWithoutUndo(source.ConsoleIdentifier);
        ExternalIdentifier.SetWithoutUndo(source.ExternalIdentifier);
    }
    Purpose.SetWithoutUndo(source.Purpose);
    // A symbol belongs to a type of fixture, so a target of another type keeps its own.
    if (sameType)
        PlotSymbol.Set(CloneSymbol(source, GetProject()), false);
    PlotSymbolScale.SetWithoutUndo(source.PlotSymbolScale);
    // Controllers are paired by position. With three in the source and two here, the third is left
    // out.
    for (uint32_t i = 0; i < std::min(Controllers.GetCount(), source.Controllers.GetCount()); ++i)
        Controllers[i]->AssignFrom(*source.Controllers[i], sameType, withIdentity);
}

bool Fixture::IsInLayerSet(const FilterSet& layerSet) const {
    // An unpatched fixture passes the universe test, so only the base test can exclude it.
    return Object::IsInLayerSet(layerSet) && TestPatchedUniverses([&](const DmxUniverse& universe) {
               return layerSet.Contains(universe);
           });
}

// Covers only the plot symbol. In other spaces and views, or without a symbol, the box is empty.
BoundingBox Fixture::GetExtent(const ExtentQuery& query) const {
    if (!PlotSymbol || !IsPlan(query))
        return {};
    const Matrix4f& adjustment = query.View == ViewClass::Top     ? PlotTopTransformation
                                 : query.View == ViewClass::Front ? PlotFrontTransformation
                                                                  : PlotSectionTransformation;
    const float scale = Plots::PlotStyle::OrDefault(query.Style).SymbolScale * PlotSymbolScale;
    // The factors apply from left to right. The symbol is turned and scaled about its own origin
    // and only then moved to the fixture, so the scale does not shift its position. Only the
    // translation of the scene matrix is used, because GetAnnotationOrientation has already taken
    // the angle from it.
    const Matrix4f matrix = Annotation::GetTurnIntoView(query.View) * MakeScale(scale) *
                            GetAnnotationOrientation(query.View) * adjustment *
                            Matrix4f::FromTranslation(GetSceneTransformation().GetTranslation()) *
                            query.ViewMatrix;
    return PlotSymbol->GetTransformedBounds(GetAnnotationFields().Lift, matrix);
}

bool Fixture::IsPlan(const ExtentQuery& query) {
    // Counts on Section being the last of the flat views in ViewClass.
    return query.Space == ModelSpace::Plot && query.View <= ViewClass::Section;
}

Matrix4f Fixture::GetFrameOfExtent(const ExtentQuery& query) const {
    const bool isLive = query.Space == ModelSpace::Live;
    // Only the live space includes the motion of the fixture; elsewhere it stays where it was
    // placed.
    return (isLive ? GetWorldTransformation() : GetSceneTransformation()) * query.ViewMatrix;
}

BoundingBox Fixture::GetPartsExtent(const Matrix4f&) const {
    return {};
}

// The collection owns the new controller. The reference lasts until it is removed, as
// AssignContentFrom does with Controllers.Clear.
FixtureController& Fixture::AddController() {
    return *Controllers.AddWithoutUndo(std::make_unique<FixtureController>(*this));
}

// True when at least one patched universe passes, and also when nothing is patched. Two
// controllers on universes that pass and fail give true; a single one that fails gives false.
bool Fixture::TestPatchedUniverses(const std::function<bool(const DmxUniverse&)>& test) const {
    bool isPatched = false, holds = false;
    for (const FixtureController* controller : Controllers) {
        if (controller->Patch) {
            isPatched = true;
            // This does not stop at the first success: the test runs for each patched controller.
            holds |= test(*controller->Patch.Get());
        }
    }
    return holds || !isPatched;
}

String Fixture::FormatPatchAddresses(bool includeUnpatched) const {
    std::u32string text;
    for (const FixtureController* controller : Controllers) {
        if (!controller->Patch && !includeUnpatched)
            continue;
        // The separator depends on the text so far and not on the position, so a skipped first
        // controller leaves no leading comma.
        if (!text.empty())
            text += U", ";
        text += DmxUniverse::FormatPatchAddress(controller->Patch.Get(), controller->Patch.Channel)
                    .View();
    }
    return String::FromUtf32(text);
}

String Fixture::FormatMakeAndName() const {
    return String::FormatWithString(U"{0} {1}", Make).AddArgument(Name).ToString();
}

// Collects a mask of the colour channels that a cell has. Commands for real emitters count as
// direct; colour temperature implies white, and mixing functions imply red, green and blue.
// Implied channels count only when there are no direct ones: a cell with Red and ColorTemperature
// returns the red bit alone.
uint16_t Fixture::GetCellFunctions(uint16_t cell, bool allModes) const {
    using Colorimetry = RealTime::EmitterColorimetry;
    uint16_t direct = 0, implied = 0;
    const auto note = [&](const ChannelFunction& command) {
        const Code code = command.Function;
        if (cell < command.FirstCell || cell > command.LastCell)
            return;
        if (code == Code::White)
            direct |= Colorimetry::whiteChannel;
        else if (code >= Code::Red && code <= Code::Extra5)
            direct |= 1 << (Colorimetry::Red + uint32_t(code) - uint32_t(Code::Red));
        else if (code == Code::ColorTemperature)
            implied |= Colorimetry::whiteChannel;
        else if (IsMixingFunction(code))
            implied |= Colorimetry::rgbChannels;
    };
    for (const FixtureController* controller : Controllers) {
        for (const FixtureControllerMode& mode : controller->Modes) {
            // Modes are compared by address, so the active mode must be the element in Modes
            // itself and not a copy.
            if (allModes || &mode == controller->GetActiveMode())
                mode.ForEachCommand(note);
        }
    }
    return direct != 0 ? direct : implied;
}

void Fixture::ForEachActiveCommand(
    const std::function<void(const ChannelFunction&)>& function) const {
    for (const FixtureController* controller : Controllers) {
        if (const FixtureControllerMode* mode = controller->GetActiveMode())
            mode->ForEachCommand(std::cref(function));
    }
}

Matrix4f Fixture::GetWorldTransformation() const {
    return GetSceneTransformation() * MotionTransformation;
}

// The first controller whose active mode names an attribute for the cell decides. Controllers with
// fewer cells are passed over, and Additive is the answer when none has one. The emitter is used
// as an index unchecked, so it must be 0 or 1.
RealTime::FunctionAttribute Fixture::GetColorMode(uint32_t cellIndex, int emitter) const {
    for (const FixtureController* controller : Controllers) {
        const FixtureControllerMode* mode = controller->GetActiveMode();
        if (!mode || cellIndex >= mode->CellAttributes[emitter].size())
            continue;
        if (const auto found = mode->CellAttributes[emitter][cellIndex];
            found != RealTime::FunctionAttribute::None)
            return found;
    }
    return RealTime::FunctionAttribute::Additive;
}

void Fixture::UpdateRealTimeRegistration() {
    // A fixture without a layer is simulated. Calling this again when nothing has changed does
    // nothing, so callers need not test first.
    const bool simulated = !Layer || Layer->FixtureSimulation;
    if (!GetProject() || simulated == mechanicalState.IsRegistered())
        return;
    if (simulated) {
        mechanicalState.Register();
        // The reset must come before decoding, or it would wipe the values just read from DMX.
        ResetRealTimeState();
        RedecodeDmx();
    } else {
        mechanicalState.Unregister();
        RefreshSlotFrames();
    }
}

void Fixture::RequestUpdate() {
    // An unregistered state is handled at once, here in the call. A registered one only has its
    // update requested.
    if (IsAttached() && !mechanicalState.IsRegistered())
        HandleMechanicalStateChanged(mechanicalState);
    else
        mechanicalState.RequestUpdate();
}

void Fixture::RedecodeDmx() {
    for (FixtureController* controller : Controllers)
        controller->RedecodeDmx();
    RequestUpdate();
}

RealTime::ApplyResult Fixture::ApplyChannelFunction(RealTime::MechanicalStateScope& scope,
                                                    const ChannelFunction& command, float value) {
    return scope.Enter(mechanicalState).Apply(command, value);
}

// True means that the caller must not write the value itself. The first patched controller that
// encodes it ends the search, so the value is sent once. One that carries the function but fails
// to encode it counts as lacking it, and one without an active mode counts as unpatched. Without a
// buffer there is nowhere to encode, and the answer is false.
bool Fixture::OfferToControllers(const ChannelFunction& request, float value,
                                 DmxUniverseFeedbackBuffer* buffer) {
    if (!buffer)
        return false;
    bool patchedLacksIt = false, unpatchedCarriesIt = false;
    for (const FixtureController* controller : Controllers) {
        const bool carries = controller->CarriesChannelFunction(request);
        if (!controller->Patch || !controller->GetActiveMode())
            unpatchedCarriesIt |= carries;
        else if (carries && controller->EncodeChannelFunction(request, value, buffer))
            return true;
        else
            patchedLacksIt = true;
    }
    // The console runs this fixture, and the input that would take the value is not connected.
    return patchedLacksIt && unpatchedCarriesIt;
}

// Returns true only when the value went into the mechanical state. False covers both a value
// encoded by a controller and one held back because its input is not connected.
bool Fixture::SetChannelFunctionValue(const ChannelFunction& request, float value,
                                      DmxUniverseFeedbackBuffer* buffer) {
    if (OfferToControllers(request, value, buffer))
        return false;
    mechanicalState.SetChannelFunctionValue(request, value);
    return true;
}

std::optional<Core::Types::Color> Fixture::GetFeatureColour(Feature) const {
    return {};
}

std::optional<float> Fixture::GetCurrentValue(const ChannelFunction& request) const {
    // Taken before the state is touched and held until the value has been read.
    const auto lock = mechanicalState.Lock();
    // Cells count from 1 and the state from 0: cell 3 reads index 2. Cell 0, the whole fixture, is
    // raised to 1 first, as the unsigned subtraction would otherwise wrap round.
    const uint32_t index = std::max<uint32_t>(request.FirstCell, 1) - 1;
    return mechanicalState.GetState().GetCurrentValue(request.Function, index, request.Emitter);
}

std::optional<float> Fixture::GetFeatureValue(Feature feature, uint32_t index) const {
    if (!IsReadFromState(feature))
        return {};
    const std::optional<float> value = GetCurrentValue(GetChannelFunction(feature, index));
    // Stretches 0 to 1 into -1 to 1: a stored 0.5 is the centre and gives 0, while 0.75 gives 0.5.
    // A missing value stays missing.
    return value && IsFeatureOfAxis(feature) ? *value * 2 - 1 : value;
}

std::optional<float> Fixture::GetFeatureValueForEmitter(Feature feature, bool secondEmitter,
                                                        uint32_t index) const {
    // What the emitters share is read through the virtual method, so a subclass's own features
    // work here too.
    if (!IsFeatureOfEmitter(feature))
        return GetFeatureValue(feature, index);
    ChannelFunction request = GetChannelFunction(feature, index);
    request.Emitter = secondEmitter;
    return GetCurrentValue(request);
}

// The choice of emitter has no effect here: the value is set through SetFeatureValue, as for the
// fixture as a whole.
bool Fixture::SetFeatureValueForEmitter(Feature feature, bool /*secondEmitter*/, uint32_t index,
                                        float value, DmxUniverseFeedbackBuffer* buffer,
                                        bool noFeedback) {
    return SetFeatureValue(feature, index, value, buffer, noFeedback);
}

// The first cell speaks for the fixture. A strobe rate of zero or more is returned in hertz; a
// negative one means no strobing, and the closure then chooses between the two negative constants,
// which cannot be mistaken for a rate.
std::optional<float> Fixture::GetShutterValue(const RealTime::OpticalState& outputs) {
    if (outputs.Cells.empty())
        return {};
    const RealTime::OpticalState::Cell& cell = outputs.Cells.front();
    if (cell.Strobe >= 0)
        return cell.Strobe;
    return cell.Closure != 0 ? shutterClosed : shutterOpen;
}

AnnotationFields Fixture::GetAnnotationFields() const {
    AnnotationFields fields;
    fields.Unit = Unit;
    fields.Circuit = Circuit;
    fields.Patch = FormatPatchAddresses(false);
    // Channel 0 means none, so the label stays empty instead of showing a zero.
    if (Channel != 0)
        fields.Channel = String::FormatWithInt(U"{0}", Channel).ToString();
    return fields;
}

bool Fixture::ChangesLabels(PropertyChange change) const {
    // The symbol is included because GetPlotBlockAnchor takes its position from it.
    return change.IsOneOf(Unit, Channel, Circuit, PlotSymbol) || change.id == patchTextChanged;
}

// Radians. The top view reverses the sign; the others measure back from a half turn, so an angle
// of 0 about Z gives 180 degrees in the front view.
float Fixture::GetAngleInView(ViewClass view, const Matrix4f& placement) {
    constexpr float halfTurn = 180 * radiansPerDegree;
    if (view == ViewClass::Top)
        return -placement.GetAngleAboutY();
    return halfTurn -
           (view == ViewClass::Front ? placement.GetAngleAboutZ() : placement.GetAngleAboutX());
}

Matrix4f Fixture::MakeRotationInView(ViewClass view, float angle) {
    switch (view) {
        case ViewClass::Top:
            return MakeRotation(yAxis, angle);
        case ViewClass::Front:
            return MakeRotation(zAxis, angle);
        case ViewClass::Section:
            return MakeRotation(xAxis, angle);
        default:
            return {};
    }
}

// Reduces the placement to its turn within the plane of the view and drops the tilt out of it.
Matrix4f Fixture::GetAnnotationOrientation(ViewClass view, const Scene* scene) const {
    return MakeRotationInView(view, GetAngleInView(view, GetSceneTransformation(scene)));
}

Vector3f Fixture::GetFirstAnnotationAnchor(ViewClass, const Scene*) const {
    return {0, frontLabelGap, 0};
}

Vector3f Fixture::GetSecondAnnotationAnchor(ViewClass, const Scene*) const {
    return {};
}

Vector3f Fixture::GetPlotBlockAnchor(ViewClass, const Scene*) const {
    // Without a symbol a fixed gap along Y stands in for its anchor.
    return PlotSymbol ? PlotSymbol->GetAnnotationAnchor() : Vector3f{0, tailLabelGap, 0};
}

}  // namespace Model::Base
