/*
 * Keeps a lighting fixture consistent while its settings, optics, wheels and accessories change.
 * News comes in through NotifyPropertyChanged and its counterparts for children and referenced
 * nodes; these renew what is derived, then pass the news on to the base class, the accessories and
 * the views. Live state takes another path: HandleMechanicalStateChanged lets the output read it,
 * then updates pose and beams. An accessory is a LightingFixture too, which is owned by its host,
 * takes its placement from there and leaves updates to it. Copying runs through Assign, which ends
 * by rebuilding all that is derived.
 */
#include "Model/Base/Lighting/LightingFixture.h"

#include <algorithm>

#include "Model/Base/Document/DocumentTryWriteLock.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Lighting/LightingFixtureAccessoryBody.h"
#include "Model/Base/Lighting/LightingFixtureOutput.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// Above what it hangs from, so that a plan from the top shows it.
constexpr float liftInTopView = 1.5f;

FilterColor MakeFlagColor(const Vector3f& srgb) {
    return {Core::Types::XyyColor::FromXyz(Core::Types::Color::SrgbToXyz(srgb)), 6500};
}

// Clone returns a pointer to Object, but makes a LightingFixture, so the cast holds. No accessory
// gives an empty pointer.
std::unique_ptr<LightingFixture> CloneAccessory(const LightingFixture* accessory, Project* target) {
    auto* copy = accessory ? accessory->Clone(target).release() : nullptr;
    return std::unique_ptr<LightingFixture>(static_cast<LightingFixture*>(copy));
}

// The target is emptied first, so it must not be the source list itself. Nothing of this can be
// undone on its own.
template <typename Node>
void CloneList(DocumentNodeList<Node>& list, const DocumentNodeList<Node>& source,
               Project* target) {
    list.Clear();
    for (const Node* node : source)
        list.AddWithoutUndo(node->Clone(target));
}

// Optics that come from no library are known by their place in the list.
void TakeActiveOptics(LightingFixtureLightSource& source, const LightingFixtureLightSource& other) {
    const LightingFixtureOptics* wanted = other.GetActiveOptics();
    if (!wanted)
        return;
    // Optics with a library identifier are found wherever they stand. Without one, all such
    // entries look the same, so the index decides: if number 2 is wanted, 0 and 1 are passed over.
    // When nothing matches, the choice stays as it was.
    for (uint32_t i = 0; i < source.Optics.GetCount(); ++i) {
        if (source.Optics[i]->LibraryIdentifier == wanted->LibraryIdentifier &&
            (!wanted->LibraryIdentifier.IsNil() || int32_t(i) == other.ActiveOptics))
            return source.ActiveOptics.SetWithoutUndo(int32_t(i));
    }
}

// What the user has loaded the wheel with, in place of what it came with.
void TakeEditedSlots(LightingFixtureWheel& wheel, const FrameList* slots) {
    // Both lists must stem from the same original, and the source must have an identifier of its
    // own by now, which marks it as edited. Otherwise the wheel keeps its slots.
    if (slots && wheel.Slots && wheel.Slots->OriginalIdentifier == slots->OriginalIdentifier &&
        slots->Identifier != slots->OriginalIdentifier)
        wheel.Slots.Set(slots->Clone(wheel.GetProject()), false);
}

// Whether the news of a node below the fixture means that other things are in its beam now.
bool ChangesFrames(const DocumentNode& node, uint32_t id) {
    // Being attached is no change of content, whatever the type of the node.
    if (id == DocumentNode::attachmentChanged || id == DocumentNode::contentAttached)
        return false;
    const NodeType type = node.GetType();
    return type == NodeType::LightingFixtureWheel || type == NodeType::FrameList ||
           type == NodeType::FrameListFrame || type == NodeType::Filter || type == NodeType::Gobo;
}

}  // namespace

LightingFixture::LightingFixture(Project* project, Types type)
    : Fixture(project, FixtureKinds::Lighting, NodeType::LightingFixture),
      Type(type),
      FlagColors{MakeFlagColor({0, 1, 1}), MakeFlagColor({1, 0, 1}), MakeFlagColor({1, 1, 0}),
                 MakeFlagColor({0, 0.36f, 0.69f}), MakeFlagColor({0.5f, 0.25f, 0})},
      output(std::make_unique<LightingFixtureOutput>(*this)) {
    using Labels = FixtureAnnotation::Kinds;
    // The shadows that it threw would have to be drawn anew whenever it moves.
    AffectsLight.Edit() = type != Types::MovingHead;
    // The nodes set from here on exist as long as the fixture does, which is why other methods use
    // them without a test for null. The `false` keeps them out of the undo history.
    AccessoryBody.Set(std::make_unique<LightingFixtureAccessoryBody>(project), false);
    SetSlotFrames(std::make_unique<FrameList>(project, true));
    FirstAnnotation.Set(std::make_unique<FixtureAnnotation>(*this, Labels::Front), false);
    SecondAnnotation.Set(std::make_unique<FixtureAnnotation>(*this, Labels::Centre), false);
    PlotBlock.Set(std::make_unique<FixtureAnnotation>(*this, Labels::Tail), false);
}

// Defined here and not in the header, because deleting the output needs its complete type.
LightingFixture::~LightingFixture() = default;

std::span<const std::unique_ptr<LightBeam>> LightingFixture::GetBeams() const {
    return output->GetBeams();
}

const LampStatus& LightingFixture::GetStatus() const {
    return output->GetStatus();
}

// Names the list each time, so that a cloned one is called the same as the first.
void LightingFixture::SetSlotFrames(std::unique_ptr<FrameList> frames) {
    frames->Name.Edit() = U"Slot frames";
    SlotFrames.Set(std::move(frames), false);
}

// To be called once parts, light sources and wheels are in place. Beams that were dropped with the
// old content must exist again before UpdateDerived gives them their settings. AdoptAccessories
// does not look at the id, so 0 will do.
void LightingFixture::Complete() {
    OrderParts();
    output->MakeBeams(mediaBroker);
    AdoptAccessories({.id = 0});
    UpdateDerived();
}

void LightingFixture::UpdateDerived() {
    // First of all, so that the steps below do not work with optics that the output still
    // remembers.
    output->ForgetOptics();
    UpdateRestPoseTransforms();
    UpdateLightBeamSettings();
    UpdateLensBodies();
    UpdateAccessoryBody();
    ResetRealTimeState();
}

// Takes any index, also a negative one, and gives null if there is no such part.
LightingFixturePart* LightingFixture::FindPart(int32_t index) const {
    return index >= 0 && uint32_t(index) < Parts.GetCount() ? Parts[index] : nullptr;
}

// Null if there is no such light source, and also if the source has no active optics.
LightingFixtureOptics* LightingFixture::GetActiveOptics(uint32_t lightSource) const {
    return lightSource < LightSources.GetCount() ? LightSources[lightSource]->GetActiveOptics()
                                                 : nullptr;
}

bool LightingFixture::AcceptsAccessories() const {
    // The first light source speaks for the fixture. The test for an empty list has to precede the
    // access to it.
    return Type == Types::Conventional && !LightSources.IsEmpty() &&
           LightSources[0]->Kind == LightSourceKind::Light;
}

bool LightingFixture::IsAccessory() const {
    return Type == Types::FrontMountAccessory || Type == Types::YokeAccessory;
}

std::array<FixtureAnnotation*, 3> LightingFixture::GetAnnotations() const {
    // The order matters: Assign pairs the labels of two fixtures by their place in this array.
    return {FirstAnnotation.Get(), SecondAnnotation.Get(), PlotBlock.Get()};
}

void LightingFixture::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    // Has to come before the refresh, which asks whether the fixture is attached.
    Fixture::Attach(newParent, replayed, silent);
    if (silent)
        RequestFullUpdate();
    else
        RefreshMediaStream();
}

void LightingFixture::Detach(bool replayed) {
    // Here too the base class goes first: the fixture then counts as detached, and the refresh
    // below leaves the media stream without a network.
    Fixture::Detach(replayed);
    RefreshMediaStream();
}

void LightingFixture::RefreshMediaStream() {
    const Project* project = IsAttached() ? GetProject() : nullptr;
    mediaBroker.Follow(project ? project->Network : nullptr, VideoStream);
}

// Makes the next update do its work even if no level has changed since the last one. The host has
// to forget as well, since the update of an accessory is carried out by its host.
void LightingFixture::RequestFullUpdate() {
    output->ForgetLastUpdate();
    if (Host)
        Host->output->ForgetLastUpdate();
    RequestUpdate();
}

void LightingFixture::HandleMechanicalStateChanged(RealTime::MechanicalState& state) {
    // Only tries to get the lock. If the document is busy, the state asks for another update
    // instead of waiting, so nothing is lost but time.
    const DocumentTryWriteLock lock(GetDocument());
    if (!lock) {
        state.RequestUpdate();
    } else if (!IsAccessory()) {
        // The pose is renewed only when Read reports something, but the beams in any case.
        if (output->Read())
            UpdatePose();
        output->UpdateBeams();
    } else if (Host && state.IsRegistered()) {
        // Not at once: the host locks this state under its own, and the tick holds this one.
        Host->mechanicalState.RequestUpdate();
    } else if (Host) {
        // A state that is not registered does not lead to the host's state, so the host is asked
        // directly. An accessory without a host does nothing.
        Host->RequestUpdate();
    }
}

void LightingFixture::NotifyPropertyChanged(PropertyChange change) {
    // The news of every frame, to which only groups and renderers react.
    if (change.id == lightChanged || change.id == posesChanged) {
        Fixture::NotifyPropertyChanged(change);
        return;
    }
    // Fittings count for a detached fixture too, for example while it is being put together;
    // settings wait until it is attached.
    ReactToFittings(change);
    if (IsAttached())
        ReactToSettings(change);
    Fixture::NotifyPropertyChanged(change);
    if (IsAttached()) {
        // Comes after the fixture's own reactions, so that accessories and views find values that
        // are up to date.
        TellAccessories(change);
        TellViews(change);
    }
}

void LightingFixture::ReactToFittings(PropertyChange change) {
    if (change.id == contentAttached) {
        AdoptAccessories(change);
    } else if (change.IsOneOf(FrontMount, Yoke)) {
        // Adoption comes first, so that the new accessory knows its host before settings and body
        // are worked out with it.
        AdoptAccessories(change);
        UpdateLightBeamSettings();
        UpdateAccessoryBody();
        if (!Yoke && !IsAccessory())
            UpdatePose();
        RequestFullUpdate();
    } else if (change.IsOneOf(DisplayTestCard, ThrowsLightOverride, Photometry)) {
        UpdateLightBeamSettings();
        RequestUpdate();
    }
}

void LightingFixture::ReactToSettings(PropertyChange change) {
    const uint32_t id = change.id;
    // A mere move changes no decoded value, so a plain update is enough. The limits and inversions
    // further down give the same levels another meaning, and need the full one.
    if (change.IsOneOf(Transformation, MotionTransformation)) {
        RequestUpdate();
    } else if (id == VideoStream.GetId()) {
        RefreshMediaStream();
    } else if (change.IsOneOf(InvertPan, LimitPanStart, LimitPanEnd, InvertTilt, LimitTiltStart,
                              LimitTiltEnd, InvertPitch, IntensityScale, InvertZoom, InvertIris,
                              InvertColorMix, SimulateFocus)) {
        UpdateRestPoseTransforms();
        RequestFullUpdate();
    } else if (id == InternalAccessory.GetId() && InternalAccessory != AccessoryTypes::Iris) {
        // The iris is gone, and a value left over from it would otherwise stay in force.
        SetFeatureValue(Feature::Iris, 0, 0);
    } else if (id == ExternalAccessory.GetId()) {
        HandleExternalAccessoryChanged();
    }
}

void LightingFixture::HandleExternalAccessoryChanged() {
    // Comes first, since the features that the fixture has may depend on the accessory.
    BuildFixtureDescription();
    // Barndoors and framing shutters share the blade values. They are reset only when neither is
    // there to use them, so taking off barndoors opens the beam, while built-in shutters keep
    // their position.
    if (!HasBarndoors() && FramingShutters == FramingShutterTypes::None) {
        for (uint32_t blade = 0; blade < FramingShutterDepths.size(); ++blade)
            SetFeatureValue(Feature::BladeInsertion, blade, 0);
        SetFeatureValue(Feature::ShutterRotation, 0, 0);
    }
    UpdateLightBeamSettings();
    UpdateAccessoryBody();
    RequestUpdate();
}

void LightingFixture::TellAccessories(PropertyChange change) {
    const uint32_t id = change.id;
    for (LightingFixture* accessory : GetAccessories()) {
        if (!accessory)
            continue;
        // Scene mode and visibility are passed on as they are. A motion of the host reaches the
        // accessory under motionFixtureChanged, because its own property has not changed.
        // Placement is not followed during undo or redo.
        if (id == sceneModeChanged || id == visibilityChanged)
            accessory->NotifyPropertyChanged(change);
        else if (id == motionFixtureChanged || id == MotionTransformation.GetId())
            accessory->NotifyPropertyChanged(change.WithId(motionFixtureChanged));
        else if (id == Transformation.GetId() && !change.replayed)
            accessory->FollowHostPlacement(change.recorded);
    }
}

void LightingFixture::TellViews(PropertyChange change) {
    const uint32_t id = change.id;
    // What is sent here comes back through NotifyPropertyChanged and this method. The new ids must
    // therefore not be among those tested here, or it would go on forever. A change of
    // ExternalAccessory sends two: one for the drawing and one for the plot.
    if (id == ExternalAccessory.GetId())
        NotifyPropertyChanged(change.WithId(drawingChanged));
    if (change.IsOneOf(InternalAccessory, ExternalAccessory, PlotSymbolUse, PlotSymbolColorByFilter,
                       PlotSymbolFocus, PlotSymbolSnap, PlotSymbolShowOptics,
                       PlotSymbolShowWattage))
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
}

void LightingFixture::AdoptAccessories(PropertyChange change) {
    for (LightingFixture* accessory : GetAccessories()) {
        if (!accessory)
            continue;
        // Set only if it differs, and never as a step of its own in the undo history; the host
        // follows from which fixture holds the accessory.
        if (accessory->Host.Get() != this)
            accessory->Host.Set(this, false);
        accessory->MountOnHost();
        // Undo and redo bring back recorded placements themselves, and following the host here
        // would interfere with that.
        if (!change.replayed)
            accessory->FollowHostPlacement(change.recorded);
    }
}

void LightingFixture::FollowHostPlacement(bool recordUndo) {
    if (!Host)
        return;
    // Compares before it sets, so that an accessory already in place causes no news and no undo
    // step.
    if (const Matrix4f placement = Host->GetSceneTransformation();
        placement != GetSceneTransformation())
        SetSceneTransformation(placement, recordUndo);
    // Pointers to members, so that one loop handles the placements in the three plots, again only
    // where they differ.
    for (const auto plot : {&Object::PlotTopTransformation, &Object::PlotFrontTransformation,
                            &Object::PlotSectionTransformation}) {
        if ((this->*plot).Get() != (Host.Get()->*plot).Get())
            (this->*plot).Set(Host.Get()->*plot, recordUndo);
    }
}

void LightingFixture::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    const NodeType type = child.GetType();
    // The type is tested first, as the cast to a light source is valid only after that.
    const bool changesOptics =
        type == NodeType::LightingFixtureLightSource &&
        change.id == static_cast<LightingFixtureLightSource&>(child).ActiveOptics.GetId();
    const bool changesFrames = ChangesFrames(child, change.id);
    if (IsAttached() && changesOptics) {
        // The remembered optics must go before settings, lenses and the accessory body are worked
        // out anew.
        output->ForgetOptics();
        UpdateLightBeamSettings();
        UpdateLensBodies();
        UpdateAccessoryBody();
        BuildFixtureDescription();
        RedecodeDmx();  // the same level may mean another zoom or slot now
    } else if (IsAttached() && changesFrames) {
        // The description has to know the new frames before the levels are decoded again by it.
        BuildFixtureDescription();
        RefreshSlotFrames();
        RedecodeDmx();
        RequestFullUpdate();
    }

    // Passed on only now, so that whoever hears of it finds the fixture already adapted.
    Fixture::NotifyChildPropertyChanged(child, change);
    if (!IsAttached())
        return;
    // At most one follow-up is sent for a change, and a change of optics has precedence over the
    // others.
    if (changesOptics)
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
    else if (changesFrames)
        NotifyPropertyChanged(change.WithId(framesChanged));
    else if (change.IsOneOf(PlotSymbol, PlotSymbolScale))
        NotifyPropertyChanged(change.WithId(accessorySymbolChanged));
    else if (change.id == AccessoryBody->Model.GetId())  // of any body
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

// An accessory refers to its host but does not own it, so news of the host arrives here and not as
// that of a child. It is the counterpart of accessorySymbolChanged, which goes the other way.
void LightingFixture::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Fixture::NotifyReferencedNodeChanged(node, change);
    if (IsAttached() && &node == Host.Get() && change.IsOneOf(PlotSymbol, PlotSymbolScale))
        NotifyPropertyChanged(change.WithId(hostSymbolChanged));
}

std::unique_ptr<Object> LightingFixture::Clone(Project* target) const {
    // Starts with the same type, and Assign fills in the rest, including clones of the
    // accessories.
    auto copy = std::make_unique<LightingFixture>(target, Type);
    copy->Assign(*this, AssignForClone);
    return copy;
}

// Accessories can be selected apart from their host. Clearing is recorded, so it can be undone.
void LightingFixture::RemoveSelectedParts() {
    for (auto* accessory : {&FrontMount, &Yoke}) {
        if (*accessory && (*accessory)->Selected)
            accessory->Clear(true);
    }
}

// A visitor that has no use for lighting fixtures returns false, and is then offered this one as a
// plain Fixture.
void LightingFixture::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitLightingFixture(*this))
        Fixture::Accept(visitor);
}

void LightingFixture::AcceptParts(ProjectVisitor& visitor, bool matches) {
    // Slots and wheels are shown only for a fixture that matches, and only to visitors that walk
    // everything. The accessories below are visited in either case and judged for themselves.
    if (matches && visitor.WalkScope == ProjectVisitor::Scope::All) {
        SlotFrames->Accept(visitor);
        for (LightingFixtureWheel* wheel : Wheels)
            wheel->Accept(visitor);
    }
    Fixture::AcceptParts(visitor, matches);
    for (const auto* accessory : {&FrontMount, &Yoke}) {
        if (*accessory)
            (*accessory)->AcceptVisitor(visitor);
    }
}

void LightingFixture::ForEachLabel(const LabelFunction& function) const {
    for (FixtureAnnotation* label : GetAnnotations())
        function(*label);
}

void LightingFixture::WalkParts(Visitor& visitor) {
    Fixture::WalkParts(visitor);
    for (const auto* accessory : {&FrontMount, &Yoke}) {
        if (*accessory)
            visitor.WalkNode(*accessory->Get());
    }
}

void LightingFixture::Assign(const Object& source, uint32_t flags) {
    Fixture::Assign(source, flags);
    // A source of another kind has given all it can through the base class. The cast below relies
    // on this test.
    if (source.GetType() != GetType())
        return;
    const auto& fixture = static_cast<const LightingFixture&>(source);
    // Content goes before the fittings: AssignFittingsFrom searches this fixture's own light
    // sources and wheels for matches, so these must have been copied by then.
    if (flags & AssignContent)
        AssignContentFrom(fixture);
    // Copied whatever the flags say. Which slots there are is decided by this fixture and not by
    // the source.
    SetSlotFrames(fixture.SlotFrames->Clone(GetProject(), HasFilterSlot, HasGoboSlot));
    if (flags & AssignSettings) {
        RecordVisitor record(*this, fixture);
        VisitSettings(record);
        VisitManualSettings(record);
        AssignFittingsFrom(fixture);
    }
    for (size_t i = 0; i < GetAnnotations().size(); ++i)
        GetAnnotations()[i]->Assign(*fixture.GetAnnotations()[i], flags);

    // Complete makes the beams anew and ends with UpdateDerived, so one of the two is enough.
    if (flags & AssignContent)
        Complete();
    else
        UpdateDerived();
}

void LightingFixture::AssignContentFrom(const LightingFixture& source) {
    Project* const project = GetProject();
    // Beams and carried parts belong to the old content, so they go before the lists below are
    // replaced.
    output->DropBeams();
    carriedParts.clear();
    RecordVisitor record(*this, source);
    VisitMechanics(record);
    VisitFittings(record);
    CloneList(Parts, source.Parts, project);
    CloneList(LightSources, source.LightSources, project);
    CloneList(Wheels, source.Wheels, project);
    // A source without an accessory leaves the one here as it is.
    if (source.FrontMount)
        FrontMount.Set(CloneAccessory(source.FrontMount.Get(), project), false);
    if (source.Yoke)
        Yoke.Set(CloneAccessory(source.Yoke.Get(), project), false);
}

// As far as they fit: the source may be of another type.
void LightingFixture::AssignFittingsFrom(const LightingFixture& source) {
    // Light sources are paired by place, and those beyond the shorter list are left alone.
    for (uint32_t i = 0; i < std::min(LightSources.GetCount(), source.LightSources.GetCount()); ++i)
        TakeActiveOptics(*LightSources[i], *source.LightSources[i]);
    // Edited slots are taken over only between fixtures of the same library entry, where wheels at
    // the same place correspond.
    if (LibraryIdentifier == source.LibraryIdentifier) {
        for (uint32_t i = 0; i < std::min(Wheels.GetCount(), source.Wheels.GetCount()); ++i)
            TakeEditedSlots(*Wheels[i], source.Wheels[i]->Slots.Get());
    }
    const bool fitsInside = AcceptsAccessories();
    // Barndoors are refused when this fixture has framing shutters, as both use the same blade
    // values. What does not fit is set to none, so no accessory of before remains.
    const bool fitsOutside =
        fitsInside && (!source.HasBarndoors() || FramingShutters == FramingShutterTypes::None);
    InternalAccessory.SetWithoutUndo(fitsInside ? source.InternalAccessory : AccessoryTypes::No);
    ExternalAccessory.SetWithoutUndo(fitsOutside ? source.ExternalAccessory : AccessoryTypes::No);
}

void LightingFixture::Transform(TransformationTarget target, const Matrix4f& matrix,
                                TransformationMode mode, bool recordUndo) {
    // A mounted accessory cannot be moved by itself. If it is selected together with its host,
    // this also keeps it from being moved twice.
    if (Host)
        return;
    Fixture::Transform(target, matrix, mode, recordUndo);
    for (LightingFixture* accessory : GetAccessories()) {
        if (accessory)
            accessory->FollowHostPlacement(recordUndo);
    }
}

// There are three cases: in space the parts are measured where they stand, in a plan a symbol is
// measured by the base class, and otherwise the parts are measured at their plot placement.
BoundingBox LightingFixture::GetExtent(const ExtentQuery& query) const {
    if (!IsPlan(query))
        return GetPartsExtent(GetFrameOfExtent(query));
    if (IsDrawnAsSymbol(query.View))
        return Fixture::GetExtent(query);
    const float lift = query.View == ViewClass::Top ? liftInTopView : 0;
    // The matrices apply from left to right: first the placement in the plot, then the lift along
    // Y, then the view. The lift is therefore not turned along with the fixture.
    return GetPartsExtent(GetPlotTransformation(query.View, query.Space) *
                          Matrix4f::FromTranslation({0, lift, 0}) * query.ViewMatrix);
}

void LightingFixture::CollectTriangles(TriangleCollector& collector) const {
    for (const LightingFixturePart* part : Parts)
        part->Body->CollectTriangles({}, collector);
}

BoundingBox LightingFixture::GetPartsExtent(const Matrix4f& matrix) const {
    // Starts from the body of the accessories and grows by the parts, which are brought from their
    // mount into the frame of the fixture first.
    BoundingBox box = AccessoryBody->GetBoundingBox(matrix);
    for (const LightingFixturePart* part : Parts)
        box.Include(part->Body->GetBoundingBox(part->MountOffset * matrix));
    return box;
}

}  // namespace Model::Base
