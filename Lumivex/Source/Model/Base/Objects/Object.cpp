/*
 * Gives scene objects their placement, visibility, motion and way of being visited. Placement and
 * visibility are read from the state kept for a scene when the outermost container has scenes
 * switched on and such a state exists, otherwise from the object's own properties. Changes arrive
 * as notifications, which NotifyPropertyChanged turns into broader ones for drawing, light and
 * plots. Attach and ConvertSceneMode share sceneMode and wasAttached, which remember the mode last
 * carried out; a conversion has to run before they are brought up to date.
 */
#include "Model/Base/Objects/Object.h"

#include <utility>

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {
String MakeIndent(uint32_t width) {
    return String::FromUtf32(std::u32string(width, U' '));
}
}  // namespace

Object::SceneState::SceneState(Project* project, const Uuid& scene)
    : DocumentNode(project, NodeType::ObjectSceneState), SceneIdentifier(scene) {}

Object::Object(Project* project, ObjectKind kind, bool plotAdjustable, NodeType type)
    : Selectable(project, type), Kind(kind), PlotAdjustable(plotAdjustable) {}

Object::~Object() = default;

// The object that holds this one and decides about its scene mode.
Object* Object::GetContainer() const {
    DocumentNode* const parent = GetParent();
    if (!parent)
        return nullptr;
    const NodeType type = parent->GetType();
    // The cast below relies on these node types being Objects, so a type added here must be one
    // too. A fixture counts as a container only for another fixture; a label in a fixture gets
    // null.
    const bool holds = type == NodeType::Group || type == NodeType::Measure ||
                       type == NodeType::Snapper ||
                       (type == NodeType::LightingFixture && GetType() == type);  // an accessory
    return holds ? static_cast<Object*>(parent) : nullptr;
}

Object* Object::GetHidingContainer() const {
    // Only the direct container is looked at: for a part of a measure or snapper the answer is
    // null, even if that measure lies in a group.
    Object* const container = GetContainer();
    return container && (container->GetType() == NodeType::Group ||
                         container->GetType() == NodeType::LightingFixture)
               ? container
               : nullptr;
}

// Accessories find their place at their host by themselves.
Object* Object::GetCarryingContainer() const {
    Object* const container = GetContainer();
    return container && container->GetType() != NodeType::LightingFixture ? container : nullptr;
}

Scene* Object::GetCurrentScene() const {
    const Project* project = GetProject();
    return project ? project->CurrentScene.Get() : nullptr;
}

void Object::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    Selectable::Attach(newParent, replayed, silent);
    // Asked after the base class has set the new parent, because the outermost container decides
    // about the mode.
    const bool mode = GetEffectiveIncludeInScenes();
    // Moves are recorded, and so is what a move changes in other scenes.
    const PropertyChange change{.id = 0, .recorded = silent && !replayed, .replayed = replayed};
    // Raised before the two fields below are set: ConvertSceneMode compares with them and would
    // otherwise take the change for one already carried out.
    if (silent && (!wasAttached || mode != sceneMode))
        Raise(sceneModeChanged, change);
    sceneMode = mode;
    wasAttached = true;
    // Its new group may be hidden, or carried by a fixture, which may also have moved meanwhile.
    if (silent)
        Raise(visibilityChanged, change);
    if (Kind != ObjectKind::Annotation)  // labels are in plots, where nothing moves
        Raise(motionFixtureChanged, change);
}

void Object::Detach(bool replayed) {
    // Done before the base class detaches the object, and outside undo, so a removed object does
    // not stay selected, highlighted or marked.
    for (DocumentProperty<bool>* flag : {&Selected, &Highlighted, &Marked}) {
        if (*flag)
            flag->SetWithoutUndo(false);
    }
    Selectable::Detach(replayed);
}

void Object::NotifyPropertyChanged(PropertyChange change) {
    // A lambda, so that the walk up the containers in IsHidden is made only in the branches that
    // need it.
    const auto affectsVisibly = [&] { return AffectsLight && !IsHidden(); };
    // Handled ahead of the IsAttached test below, so drawing and light are also told when the
    // object is no longer attached.
    if (change.id == attachmentChanged) {
        Raise(drawingChanged, change);
        if (affectsVisibly())
            Raise(lightChanged, change);
    } else if (change.id == motionFixtureChanged && IsAttached()) {
        FollowMotionFixture();
    }
    Selectable::NotifyPropertyChanged(change);
    // From here on narrow changes lead to broader ones in steps: Hidden raises visibilityChanged,
    // and that raises drawingChanged and perhaps lightChanged. A new property that shows in the
    // drawing or in a plot needs a branch here, or views keep their old picture.
    if (!IsAttached())
        return;

    if (change.id == MotionFixture.GetId()) {
        Raise(motionFixtureChanged, change);
    } else if (change.id == IncludeInScenes.GetId()) {
        Raise(sceneModeChanged, change);
    } else if (change.id == Hidden.GetId()) {
        Raise(visibilityChanged, change);
    } else if (change.id == sceneModeChanged) {
        // What a conversion wrote with undo is replayed by the history itself. Converting once
        // more would write over it, so only the remembered mode is refreshed and the placement
        // announced.
        if (change.replayed) {
            sceneMode = GetEffectiveIncludeInScenes();
            TellPlacement(change);
        } else {
            ConvertSceneMode(change.recorded);
        }
    } else if (change.id == SceneStates.GetId() && change.replayed) {
        TellPlacement(change);
    } else if (change.id == visibilityChanged) {
        Raise(drawingChanged, change);
        // IsHidden is not asked here, since an object that has just been hidden changes the light
        // too.
        if (AffectsLight)
            Raise(lightChanged, change);
    } else if (change.id == Transformation.GetId()) {
        Raise(drawingChanged, change);
        if (affectsVisibly())
            Raise(lightChanged, change);
    } else if (change.IsOneOf(Layer, PlotTopTransformation, PlotFrontTransformation,
                              PlotSectionTransformation)) {
        Raise(drawingChanged, change);
    } else if (change.id == AffectsLight.GetId()) {
        if (!IsHidden())
            Raise(lightChanged, change);
    } else if (change.id == MotionTransformation.GetId()) {
        if (affectsVisibly())
            Raise(lightChanged, change);
    } else if (change.id == Unit.GetId()) {
        Raise(plotAppearanceChanged, change);
    }
}

void Object::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    Selectable::NotifyChildPropertyChanged(child, change);
    if (!IsAttached() || child.GetType() != NodeType::ObjectSceneState || child.GetParent() != this)
        return;
    const auto& state = static_cast<const SceneState&>(child);
    const Scene* scene = GetCurrentScene();
    // States of other scenes do not show at present, so their changes are not passed on as changes
    // of the object.
    if (!scene || scene->Identifier != state.SceneIdentifier)
        return;
    // Whoever follows the object need not know where its state is kept.
    if (change.id == state.Hidden.GetId())
        Raise(Hidden.GetId(), change);
    else if (change.id == state.Transformation.GetId())
        Raise(Transformation.GetId(), change);
}

void Object::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Selectable::NotifyReferencedNodeChanged(node, change);
    if (!IsAttached())
        return;
    if (node.GetType() == NodeType::MotionFixture) {
        // The ids are this object's own, compared with a change in the fixture, so this relies on
        // a property having the same id in both. A fixture that is itself carried changes its
        // motion too, and thus the movement travels down the chain.
        if (change.id == MotionTransformation.GetId() || change.id == motionFixtureChanged ||
            change.id == motionChanged)
            FollowMotionFixture();
    } else if (&node == Layer.Get()) {
        // Layer cannot be null here, as it has just been found equal to the address of a node.
        if (change.id == Layer->ScreenColor.GetId())
            Raise(drawingChanged, change);
        else if (change.IsOneOf(Layer->PaperWeight, Layer->PaperColor, Layer->PaperSolidColor,
                                Layer->PaperTextColor, Layer->PaperPriority))
            Raise(plotAppearanceChanged, change);
    }
}

std::unique_ptr<Object> Object::Clone(Project*) const {
    // Null stands for a kind that cannot be copied; a class that can, such as Group, overrides
    // this.
    return nullptr;
}

void Object::Describe(const String& category, uint32_t indent) const {
    // Indexed by the number of the kind, so the order has to be that of ObjectKind, and a new kind
    // needs its line at the same place.
    static const String lines[] = {
        U"{0}+ Camera",
        U"{0}+ Fixture",
        U"{0}+ Measure",
        U"{0}+ Registrant",
        U"{0}+ Static",
        U"{0}+ Symbol",
        U"{0}+ Truss",
        U"{0}+ Wizard",
        U"{0}+ Smoke",
        U"{0}+ Report Item",
        U"{0}+ Focus Plane",
        U"{0}+ Snapper",
        U"{0}+ Reflection Plane",
        U"{0}+ Group",
        U"{0}+ Registrant",
        U"{0}+ Registrant",
        U"{0}+ Environment Image",
        U"{0}+ Raster Image",
    };
    Core::Log::Write(
        Core::Log::dump, category,
        String::FormatWithString(lines[static_cast<uint32_t>(Kind)], MakeIndent(indent))
            .ToString());
    DescribeValue(category, indent, U"Selected", Selected ? String(U"Yes") : String(U"No"));
    const Vector3f position = GetSceneTransformation().GetTranslation();
    DescribeValue(category, indent, U"Translation",
                  String::Formatter(U"[{0}, {1}, {2}]")
                      .AddPrintfArgument("%.*f", 3, position.x)
                      .AddPrintfArgument("%.*f", 3, position.y)
                      .AddPrintfArgument("%.*f", 3, position.z)
                      .ToString());
}

void Object::DescribeValue(const String& category, uint32_t indent, const String& name,
                           const String& value) {
    // The two spaces put values below their heading: with indent 2, the name starts after four
    // spaces.
    Core::Log::Write(Core::Log::dump, category,
                     String::FormatWithString(U"{0}  {1} = {2}", MakeIndent(indent))
                         .AddArgument(name)
                         .AddArgument(value)
                         .ToString());
}

void Object::SetSelected(bool selected, bool cascade) {
    // Labels are told not to cascade further. They also get their stamps first, so the object
    // itself ends up with the higher one.
    if (cascade)
        ForEachLabel([=](Annotation& label) { label.SetSelected(selected, false); });
    if (selected != Selected)
        Selected.SetWithoutUndo(selected);
    // The stamp is renewed even if the object was selected already, so selecting it again makes it
    // the latest. Deselecting leaves the old stamp in place.
    if (Project* project = GetProject(); project && selected)
        SelectionStamp = ++project->SelectionCounter;
}

void Object::WalkParts(Visitor& visitor) {
    ForEachLabel([&](Annotation& label) { visitor.WalkNode(label); });
}

bool Object::CanSerialize(const ProjectSerializationContext&) const {
    return true;
}

void Object::BeginAccept(ProjectVisitor& visitor) {
    visitor.BeginNode(*this);
}

void Object::Accept(ProjectVisitor& visitor) {
    visitor.VisitObject(*this);
}

void Object::AcceptParts(ProjectVisitor& visitor, bool /*matches*/) {
    // With scope None the visitor sees the object alone, without its labels.
    if (visitor.WalkScope != ProjectVisitor::Scope::None)
        ForEachLabel([&](Annotation& label) { label.AcceptVisitor(visitor); });
}

void Object::EndAccept(ProjectVisitor& visitor) {
    visitor.EndNode(*this);
}

void Object::AcceptVisitor(ProjectVisitor& visitor) {
    // BeginAccept and EndAccept run as a pair whether or not the filter matches. The parts are
    // visited in either case, so a label can be reached inside an object that the filter passes
    // over; AcceptParts is told the result and may decide otherwise in a derived class.
    BeginAccept(visitor);
    const bool matches = Matches(visitor.WalkFilter);
    if (matches)
        Accept(visitor);
    AcceptParts(visitor, matches);
    EndAccept(visitor);
}

void Object::Assign(const Object& source, uint32_t flags) {
    // With AssignIdentity this object takes the place of the source, so the raw properties and all
    // scene states are copied. Without it this is a copy that starts from what the source shows in
    // its current scene. CopiedFrom is set in both cases, even when no settings are wanted.
    const bool replaces = flags & AssignIdentity;
    if (replaces)
        Identifier = source.Identifier;
    CopiedFrom = source.Identifier;
    if (!(flags & AssignSettings))
        return;

    const bool sameDocument = GetDocument() == source.GetDocument();
    // Set before the placement further down, because the mode decides where a placement is stored.
    if (replaces)
        IncludeInScenes.SetWithoutUndo(source.IncludeInScenes);
    Hidden.SetWithoutUndo(replaces ? source.Hidden : source.GetSceneHidden());
    AffectsLight.SetWithoutUndo(source.AffectsLight);
    // A copy within the same document does not take over the Unit of its source.
    if (replaces || !sameDocument)
        Unit.SetWithoutUndo(source.Unit);
    Note.SetWithoutUndo(source.Note);
    InheritedText.SetWithoutUndo(source.InheritedText);
    if (replaces)
        Transformation.SetWithoutUndo(source.Transformation);
    else
        SetSceneTransformation(source.GetSceneTransformation(), false);
    PlotTopTransformation.SetWithoutUndo(source.PlotTopTransformation);
    PlotSectionTransformation.SetWithoutUndo(source.PlotSectionTransformation);
    PlotFrontTransformation.SetWithoutUndo(source.PlotFrontTransformation);
    if (replaces) {
        // States are added without a look at those already here, so this expects an object that
        // has none. FindSceneState would return just one of two states for the same scene.
        for (const SceneState* state : source.SceneStates)
            AddSceneState(state->SceneIdentifier, state->Hidden, state->Transformation, false);
    }

    const Project* project = GetProject();
    if (!project)
        return;
    // Nodes can be shared only within one document. Otherwise the layer is looked up by its
    // identifier in this project, with the current drawing layer as the fallback, and the motion
    // fixture is left as it is.
    if (sameDocument) {
        Layer.Set(source.Layer.Get(), false);
        MotionFixture.Set(source.MotionFixture.Get(), false);
        if (MotionTransformation.Get() != source.MotionTransformation.Get())
            MotionTransformation.SetWithoutUndo(source.MotionTransformation);
    } else if (source.GetDocument() && source.Layer) {
        const Uuid& wanted = source.Layer->Identifier;
        Base::Layer* const found =
            project->Layers.Find([&](const auto& layer) { return layer.Identifier == wanted; });
        Layer.Set(found ? found : project->CurrentDrawingLayer.Get(), false);
    }
}

bool Object::IsInLayerSet(const FilterSet& layerSet) const {
    // An object without a layer belongs to every set, so a layer filter does not drop it.
    return !Layer || layerSet.Contains(*Layer.Get());
}

DocumentProperty<Matrix4f>* Object::GetPlotProperty(TransformationTarget target) {
    switch (target) {
        case TransformationTarget::PlotTop:
            return &PlotTopTransformation;
        case TransformationTarget::PlotFront:
            return &PlotFrontTransformation;
        case TransformationTarget::PlotSection:
            return &PlotSectionTransformation;
        case TransformationTarget::Scene:
            break;
    }
    return nullptr;
}

void Object::Transform(TransformationTarget target, const Matrix4f& matrix, TransformationMode mode,
                       bool recordUndo) {
    const auto move = [](const Vector3f& v) { return Matrix4f::FromTranslation(v); };
    // A copy rather than a reference, since the setters below write to the very matrix that
    // GetSceneTransformation refers to.
    const Matrix4f placement = GetSceneTransformation();
    const Vector3f position = placement.GetTranslation();
    if (target == TransformationTarget::Scene) {
        // Products apply from left to right. World moves the object about the scene's origin,
        // Local about its own position, and Position keeps its orientation and only shifts it. A
        // quarter turn about Z that takes (1, 0, 0) to (0, 1, 0) shifts an object at (1, 0, 0) by
        // (-1, 1, 0) in the last mode.
        switch (mode) {
            case TransformationMode::World:
                SetSceneTransformation(placement * matrix, recordUndo);
                break;
            case TransformationMode::Local:
                SetSceneTransformation(placement * move(-position) * matrix * move(position),
                                       recordUndo);
                break;
            case TransformationMode::Position:
                SetSceneTransformation(placement * move(matrix.TransformPoint(position) - position),
                                       recordUndo);
                break;
        }
    } else if (DocumentProperty<Matrix4f>* const plot = GetPlotProperty(target)) {
        // The adjustment stands between the object's orientation and its position.
        const Matrix4f& old = *plot;
        const Vector3f drawn = placement.TransformPoint(old.GetTranslation());
        switch (mode) {
            case TransformationMode::World:
                // The plot shows orientation * adjustment * T(position). A matrix that is to act
                // after all of this has to be brought in front of T(position), which makes it
                // T(position) * matrix * T(-position).
                plot->Set(old * move(position) * matrix * move(-position), recordUndo);
                break;
            case TransformationMode::Local:
                plot->Set(matrix * old, recordUndo);
                break;
            case TransformationMode::Position:
                plot->Set(old * move(matrix.TransformPoint(drawn) - drawn), recordUndo);
                break;
        }
    }
}

void Object::ResetPlotTransformation(TransformationTarget target, bool recordUndo) {
    // For the Scene target there is no plot property, and nothing happens.
    if (DocumentProperty<Matrix4f>* const plot = GetPlotProperty(target))
        plot->Set({}, recordUndo);
}

void Object::ResetPlotTransformations(bool recordUndo) {
    for (const auto target : {TransformationTarget::PlotTop, TransformationTarget::PlotFront,
                              TransformationTarget::PlotSection})
        ResetPlotTransformation(target, recordUndo);
}

const Matrix4f* Object::GetPlotAdjustment(ViewClass view) const {
    if (view == ViewClass::Top)
        return &PlotTopTransformation.Get();
    if (view == ViewClass::Front)
        return &PlotFrontTransformation.Get();
    return view == ViewClass::Section ? &PlotSectionTransformation.Get() : nullptr;
}

Matrix4f Object::GetPlotTransformation(ViewClass view, ModelSpace space) const {
    const Matrix4f& placement = GetSceneTransformation();
    const Matrix4f* const adjustment = GetPlotAdjustment(view);
    // Only Top, Front and Section have an adjustment, and it counts in plot space alone; elsewhere
    // the object stands where the scene has it.
    if (!adjustment || space != ModelSpace::Plot)
        return placement;
    // With the position taken out, the adjustment works along the scene's axes rather than the
    // object's own. An object at (5, 0, 0), turned by 90 degrees and adjusted by (1, 0, 0), is
    // drawn at (6, 0, 0).
    Matrix4f orientation = placement;
    orientation.SetTranslation({});
    return orientation * *adjustment * Matrix4f::FromTranslation(placement.GetTranslation());
}

Matrix4f Object::GetExtentTransformation(const ExtentQuery& query) const {
    // The view comes last, so the extent is measured along the axes of the view. Motion counts in
    // live space only, and plot adjustments in plot space only.
    Matrix4f matrix = GetPlotTransformation(query.View, query.Space);
    if (query.Space == ModelSpace::Live)
        matrix.Multiply(MotionTransformation);
    return matrix * query.ViewMatrix;
}

BoundingBox Object::GetExtent(const ExtentQuery&) const {
    return {};
}

BoundingBox Object::GetMaterialMappingExtent(const MappingRegion*) const {
    return {};
}

bool Object::GetEffectiveIncludeInScenes() const {
    // Members follow the outermost container, and their own IncludeInScenes is ignored while they
    // are inside. Otherwise a group could change with the scene while its members stay behind.
    const Object* outermost = this;
    while (const Object* container = outermost->GetContainer())
        outermost = container;
    return outermost->IncludeInScenes;
}

Object::SceneState* Object::FindSceneState(const Uuid& scene) const {
    return SceneStates.Find([&](const SceneState& s) { return s.SceneIdentifier == scene; });
}

Object::SceneState* Object::FindSceneState(const Scene* scene) const {
    return scene ? FindSceneState(scene->Identifier) : nullptr;
}

const Matrix4f& Object::GetSceneTransformation(const Scene* scene) const {
    // The cheap test for states comes first and spares the walk up the containers. A null scene
    // means the current one, and a scene without a state falls back to the object's own property.
    // The result refers to stored data, so copy it before writing to the object.
    if (!SceneStates.IsEmpty() && GetEffectiveIncludeInScenes()) {
        if (const SceneState* state = FindSceneState(scene ? scene : GetCurrentScene()))
            return state->Transformation;
    }
    return Transformation;
}

bool Object::GetSceneHidden(const Scene* scene) const {
    if (!SceneStates.IsEmpty() && GetEffectiveIncludeInScenes()) {
        if (const SceneState* state = FindSceneState(scene ? scene : GetCurrentScene()))
            return state->Hidden;
    }
    return Hidden;
}

bool Object::IsHidden(const Scene* scene) const {
    // Goes up through groups and host fixtures. One hidden container is enough, whatever the
    // object's own flag says.
    const Object* container = GetHidingContainer();
    return (container && container->IsHidden(scene)) || GetSceneHidden(scene);
}

void Object::AddSceneState(const Uuid& scene, bool hidden, const Matrix4f& matrix,
                           bool recordUndo) {
    // The state is filled before it joins the list, so no change of its properties reaches the
    // object from there. For the current scene the new values are therefore announced below.
    auto state = std::make_unique<SceneState>(GetProject(), scene);
    state->Hidden.Edit() = hidden;
    state->Transformation.Edit() = matrix;
    if (recordUndo)
        SceneStates.Add(std::move(state));
    else
        SceneStates.AddWithoutUndo(std::move(state));
    if (const Scene* current = GetCurrentScene(); current && current->Identifier == scene)
        TellPlacement({.id = 0, .recorded = recordUndo});
}

void Object::TellPlacement(PropertyChange change) {
    Raise(Hidden.GetId(), change);
    Raise(Transformation.GetId(), change);
}

void Object::SetSceneTransformation(const Matrix4f& matrix, bool recordUndo) {
    const Scene* scene = GetCurrentScene();
    // Without a current scene, or with scenes switched off, there is one placement for all, and it
    // is kept in the object itself.
    if (!scene || !GetEffectiveIncludeInScenes()) {
        Transformation.Set(matrix, recordUndo);
        return;
    }
    SetSceneStateTransformation(*scene, matrix, recordUndo);
    // Moving a part of a group in one scene moves it in the others as well, so that it keeps its
    // place within the group.
    KeepRelativeToParent(matrix, recordUndo);
}

void Object::SetSceneHidden(bool hidden, bool recordUndo) {
    const Scene* scene = GetCurrentScene();
    if (!scene || !GetEffectiveIncludeInScenes()) {
        Hidden.Set(hidden, recordUndo);
    } else if (SceneState* state = FindSceneState(scene)) {
        if (state->Hidden != hidden)
            state->Hidden.Set(hidden, recordUndo);
    } else {
        // The new state takes the placement now in force, so hiding does not move the object.
        // Other scenes are not touched.
        AddSceneState(scene->Identifier, hidden, GetSceneTransformation(), recordUndo);
    }
}

void Object::SetSceneStateTransformation(const Scene& scene, const Matrix4f& matrix,
                                         bool recordUndo) {
    if (SceneState* state = FindSceneState(&scene))
        state->Transformation.Set(matrix, recordUndo);
    else
        AddSceneState(scene.Identifier, GetSceneHidden(), matrix, recordUndo);
}

void Object::SetSceneStateHidden(const Scene& scene, bool hidden, const Matrix4f& matrix,
                                 bool recordUndo) {
    if (SceneState* state = FindSceneState(&scene)) {
        // Written only where they differ, so equal values neither enter the undo history nor set
        // off notifications.
        if (state->Hidden != hidden)
            state->Hidden.Set(hidden, recordUndo);
        if (state->Transformation.Get() != matrix)
            state->Transformation.Set(matrix, recordUndo);
    } else {
        AddSceneState(scene.Identifier, hidden, matrix, recordUndo);
    }
}

void Object::EnsureSceneState(const Scene& scene, bool recordUndo) {
    if (!GetEffectiveIncludeInScenes())
        return;
    const SceneState* current = FindSceneState(GetCurrentScene());
    // An existing state of the scene is overwritten with what holds in the current one; callers
    // that want to keep it must look first. The matrix is copied because the original may lie in
    // the state that is being written.
    SetSceneStateHidden(scene, current ? current->Hidden : Hidden,
                        Matrix4f(GetSceneTransformation()), recordUndo);
}

void Object::KeepRelativeToParent(const Matrix4f& matrix, bool recordUndo) {
    const Object* parent = GetCarryingContainer();
    Matrix4f inverse = parent ? parent->GetSceneTransformation() : Matrix4f();
    // A parent with a zero scale has no inverse, so no relative place can be worked out and the
    // other scenes stay as they are.
    if (!parent || !inverse.Invert())
        return;
    // With the parent at x = 10 and the object at x = 12 this is a shift of 2. In a scene where
    // the parent is at x = 30, the object is put at 30 + 2 = 32.
    const Matrix4f relative = matrix * inverse;
    const Scene* current = GetCurrentScene();
    for (const Scene* scene : GetProject()->Scenes) {
        if (scene != current) {
            SetSceneStateTransformation(*scene, relative * parent->GetSceneTransformation(scene),
                                        recordUndo);
        }
    }
}

void Object::ConvertSceneMode(bool recordUndo) {
    const bool mode = GetEffectiveIncludeInScenes();
    // Several notifications can arrive for one change; only the first finds a difference. An
    // object that was never attached is always converted.
    if (wasAttached && mode == sceneMode)
        return;
    const Scene* current = GetCurrentScene();
    SceneState* const state = FindSceneState(current);
    if (mode) {
        const Matrix4f placement = Transformation;
        // The current scene comes first, because EnsureSceneState copies from its state to the
        // scenes that have none.
        if (current)
            SetSceneStateHidden(*current, Hidden, placement, recordUndo);
        // A carried object gets its place in the other scenes from its container, replacing states
        // it had there. One that stands alone keeps such states and gains only those it lacks.
        if (GetCarryingContainer()) {
            KeepRelativeToParent(placement, recordUndo);
        } else {
            for (const Scene* scene : GetProject()->Scenes) {
                if (!FindSceneState(scene))
                    EnsureSceneState(*scene, recordUndo);
            }
        }
    } else if (state) {
        // Switching scenes off keeps what the current scene shows, so the object does not jump.
        // The states stay in the list, where the getters pass over them while the mode is off.
        if (Hidden != state->Hidden)
            Hidden.Set(state->Hidden, recordUndo);
        if (Transformation.Get() != state->Transformation.Get())
            Transformation.Set(state->Transformation, recordUndo);
    }
    sceneMode = mode;
    wasAttached = true;
}

Object* Object::GetEffectiveMotionFixture() const {
    // The object's own fixture wins, then that of the nearest group or host fixture.
    for (const Object* object = this; object; object = object->GetHidingContainer()) {
        if (object->MotionFixture)
            return object->MotionFixture.Get();
    }
    return nullptr;
}

bool Object::HasAttachmentCycle() const {
    // Two walkers at different speeds meet again only in a circle.
    const Object *slow = this, *fast = this;
    // If A follows B and B follows A, fast is back at A after each round, while slow goes to B and
    // then to A, where they meet. A chain that ends lets fast run out first, so slow is never
    // null. A start outside the circle that leads into it gives true as well.
    while (true) {
        for (int step = 0; step < 2; ++step) {
            fast = fast->GetEffectiveMotionFixture();
            if (!fast)
                return false;
        }
        slow = slow->GetEffectiveMotionFixture();
        if (slow == fast)
            return true;
    }
}

void Object::FollowMotionFixture() {
    const Object* fixture = GetEffectiveMotionFixture();
    Matrix4f movement;
    // The fixture's MotionTransformation already holds what its own carriers add, so one step
    // covers the whole chain. In a circle there would be no end to this, and the object gets no
    // movement.
    if (fixture && !fixture->HasAttachmentCycle())
        movement = fixture->GetMovement() * fixture->MotionTransformation;
    // An unchanged result ends the chain of notifications here.
    if (MotionTransformation.Get() == movement)
        return;
    // Edit writes in place, without undo, as the value follows from the fixture; the notification
    // is therefore sent by hand.
    MotionTransformation.Edit() = movement;
    NotifyPropertyChanged({.id = MotionTransformation.GetId(), .fire = false});
}

const String& Object::GetInheritedText() const {
    const Object* object = this;
    // The nearest text counts, and the search goes up through groups only; any other parent ends
    // it. The result is a reference, so the fallback is static and outlives the call.
    while (object->InheritedText->IsEmpty()) {
        const DocumentNode* parent = object->GetParent();
        if (!parent || parent->GetType() != NodeType::Group) {
            static constexpr String none = U"";
            return none;
        }
        object = static_cast<const Object*>(parent);
    }
    return object->InheritedText;
}

}  // namespace Model::Base
