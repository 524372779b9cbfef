#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Objects/Selectable.h"

namespace Model::Plots {
class PlotStyle;
}

namespace Model::Base {

class Annotation;
class RecordVisitor;
class FilterSet;
class Layer;
class MappingRegion;
class ProjectDeserializationContext;
class ProjectSerializationContext;
class ProjectVisitor;
class Scene;
class TextMetrics;
class TriangleCollector;

// The numbers that name the classes in files.
enum class ObjectKind : uint32_t {
    Camera,
    Fixture,
    Measure,
    Annotation,  // never on its own in a file, nor are the handles
    Static,
    Symbol,
    Truss,
    Wizard,
    Smoke,
    ReportItem,
    FocusPlane,
    Snapper,
    ReflectionPlane,
    Group,
    MeasureHandle,
    SnapperHandle,
    EnvironmentImage,
    RasterImage,
};

// How a view looks at the scene, and which of an object's placements it shows.
enum class ViewClass : int32_t { Top, Front, Section, Perspective, Orthographic };
enum class ModelSpace : int32_t { Screen, Plot, Live };

// What a transformation changes: the placement in the scene or the adjustment in one kind of plot.
enum class TransformationTarget : int32_t {
    Scene = 0,
    PlotTop = 2,
    PlotFront = 3,
    PlotSection = 4
};
enum class TransformationMode : int32_t {
    World,    // about the origin of the scene
    Local,    // about the object's own position
    Position  // moves the object to where its position goes, without turning it
};

struct ExtentQuery {
    ViewClass View = ViewClass::Orthographic;
    Core::Types::Composite::Matrix4f ViewMatrix;  // from the scene to the coordinates of the box
    ModelSpace Space = ModelSpace::Screen;
    bool PointsOnly = false;  // without what is drawn around the points of measures and snappers
    const Plots::PlotStyle* Style = nullptr;
    const Base::TextMetrics* TextMetrics = nullptr;
};

// Base of everything that has a place in the scene. Where an object is and whether it is hidden can
// differ from scene to scene:
//
//   IncludeInScenes off   Transformation, Hidden             the same in all scenes
//                   on    SceneStates, an entry for a scene  those two where there is none
//
// Members of a group, handles and accessories follow the outermost object that holds them. Read and
// set both through GetSceneTransformation and the like, which know all this. Members keep their
// place in the scene itself, not in their group.
class Object : public Selectable {
public:
    // What Assign takes over from another object.
    enum AssignFlags : uint32_t {
        AssignIdentity = 1,  // and the states of all scenes, for an object that replaces the other
        AssignContent = 2,   // what derived classes add
        AssignSettings = 4,
        AssignForClone = AssignContent | AssignSettings,
    };

    class SceneState;

    // Objects of the library belong to no project.
    Object(Project* project, ObjectKind kind, bool plotAdjustable, NodeType type);
    ~Object() override;

    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    void Detach(bool replayed) override;
    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;

    // A copy for the project, without an identity or a place in it; null when there can be none.
    virtual std::unique_ptr<Object> Clone(Project* target) const;
    virtual void Describe(const Core::Types::String& category,
                          uint32_t indent) const;  // in the log
    // Without undo. With `cascade` also its labels, which can be selected on their own.
    virtual void SetSelected(bool selected, bool cascade);
    void WalkParts(Visitor& visitor) override;

    // Deletes those parts that the user can select and delete on their own, with undo: accessories
    // and handles.
    virtual void RemoveSelectedParts() {}

    // Whether files of that version know such an object.
    virtual bool CanSerialize(const ProjectSerializationContext& context) const;
    // The record of the class, which contains that of this base.
    virtual void SerializeRecord(ProjectSerializationContext& context,
                                 Core::IO::StreamWriter& writer);

    // The steps of AcceptVisitor. `matches` tells whether the visitor's filter lets this one pass.
    virtual void BeginAccept(ProjectVisitor& visitor);
    virtual void Accept(ProjectVisitor& visitor);
    virtual void AcceptParts(ProjectVisitor& visitor, bool matches);
    virtual void EndAccept(ProjectVisitor& visitor);

    // Takes the place of another object, or begins a copy of it. Only while nobody knows this one.
    virtual void Assign(const Object& source, uint32_t flags);
    virtual bool IsInLayerSet(const FilterSet& layerSet) const;

    virtual void Transform(TransformationTarget target,
                           const Core::Types::Composite::Matrix4f& matrix, TransformationMode mode,
                           bool recordUndo);
    virtual void ResetPlotTransformation(TransformationTarget target, bool recordUndo);

    virtual Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const;

    // How textures lie on the surfaces, for those classes that have any.
    virtual void TransformMaterialMapping(const Core::Types::Composite::Matrix4f& /*matrix*/,
                                          bool /*recordUndo*/) {}
    virtual void SetMaterialMappingTransformation(
        const Core::Types::Composite::Matrix4f& /*matrix*/, bool /*byTextureSize*/,
        bool /*recordUndo*/) {}
    virtual void ResetMaterialMappingTransformation(bool /*recordUndo*/) {}
    // The rectangle of the texture, or of a region of it, in the scene.
    virtual Core::Types::BoundingBox GetMaterialMappingExtent(const MappingRegion* region) const;
    virtual void CollectTriangles(TriangleCollector& /*collector*/) const {}

    // How far a motion fixture has moved what it carries. It raises motionChanged with it.
    virtual Core::Types::Composite::Matrix4f GetMovement() const { return {}; }

    // Takes the object and its parts through a visitor.
    void AcceptVisitor(ProjectVisitor& visitor);

    // Kind and record, or nothing when the file cannot hold the object.
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // The record of this base. `repaired` is set to true when the placement was unusable.
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                     const IdentifierPolicy& policy = {}, bool* repaired = nullptr);
    void DeserializeBlockTree(ProjectDeserializationContext& context,
                              const Core::IO::BlockTree& element,
                              const IdentifierPolicy& policy = {}, bool* repaired = nullptr);

    // A null scene is the current one of the project.
    const Core::Types::Composite::Matrix4f& GetSceneTransformation(
        const Scene* scene = nullptr) const;
    bool GetSceneHidden(const Scene* scene = nullptr) const;
    bool IsHidden(const Scene* scene = nullptr) const;  // by itself or with what holds it

    // In the current scene, or in all when the object has one state for them.
    void SetSceneTransformation(const Core::Types::Composite::Matrix4f& matrix, bool recordUndo);
    void SetSceneHidden(bool hidden, bool recordUndo);

    // The state for one scene, whatever the object's present mode.
    SceneState* FindSceneState(const Scene* scene) const;
    void SetSceneStateTransformation(const Scene& scene,
                                     const Core::Types::Composite::Matrix4f& matrix,
                                     bool recordUndo);
    void SetSceneStateHidden(const Scene& scene, bool hidden,
                             const Core::Types::Composite::Matrix4f& matrix, bool recordUndo);
    void EnsureSceneState(const Scene& scene, bool recordUndo);
    // Takes the object along with its parent in all other scenes, `matrix` being its placement in
    // the current one.
    void KeepRelativeToParent(const Core::Types::Composite::Matrix4f& matrix, bool recordUndo);

    // As the outermost object that holds this one has it.
    bool GetEffectiveIncludeInScenes() const;
    // The fixture that carries this object or its group along.
    Object* GetEffectiveMotionFixture() const;
    // Whether the fixtures that carry each other, from this object on, never come to an end.
    bool HasAttachmentCycle() const;
    const Core::Types::String& GetInheritedText() const;

    // Null for a view that is no plan.
    const Core::Types::Composite::Matrix4f* GetPlotAdjustment(ViewClass view) const;
    // With the adjustment for the plot when a view shows plots.
    Core::Types::Composite::Matrix4f GetPlotTransformation(ViewClass view, ModelSpace space) const;
    // From the object, as the query sees it, to the coordinates of its box.
    Core::Types::Composite::Matrix4f GetExtentTransformation(const ExtentQuery& query) const;
    void ResetPlotTransformations(bool recordUndo);

    bool IsHandle() const {
        return Kind == ObjectKind::MeasureHandle || Kind == ObjectKind::SnapperHandle;
    }

    const ObjectKind Kind;
    const bool PlotAdjustable;

    static constexpr uint32_t layerId = 0x040001, affectsLightId = 0x040005, motionId = 0x04000A;
    DocumentNodeReferenceProperty<Base::Layer> Layer{this, layerId};
    DocumentNodeReferenceProperty<Object> MotionFixture{this, 0x040002};
    DocumentProperty<bool> IncludeInScenes{this, 0x040003};
    DocumentProperty<bool> Hidden{this, 0x040004};
    DocumentProperty<bool> AffectsLight{this, affectsLightId};
    DocumentProperty<Core::Types::String> Unit{this, 0x040006};
    DocumentProperty<Core::Types::String> Note{this, 0x040007};
    DocumentProperty<Core::Types::String> InheritedText{this, 0x040008};  // for members without one
    DocumentProperty<Core::Types::Composite::Matrix4f> Transformation{this, 0x040009};
    // What the motion fixture adds. Follows it, and is not stored.
    DocumentProperty<Core::Types::Composite::Matrix4f> MotionTransformation{this, motionId};
    DocumentProperty<Core::Types::Composite::Matrix4f> PlotTopTransformation{this, 0x04000B};
    DocumentProperty<Core::Types::Composite::Matrix4f> PlotFrontTransformation{this, 0x04000C};
    DocumentProperty<Core::Types::Composite::Matrix4f> PlotSectionTransformation{this, 0x04000D};
    DocumentNodeList<SceneState> SceneStates{this, 0x04000E};  // the first for a scene counts

    // News of what the user sees, whichever properties are behind it.
    static constexpr uint32_t motionFixtureChanged = 0x04F001;
    static constexpr uint32_t sceneModeChanged = 0x04F002;
    static constexpr uint32_t visibilityChanged = 0x04F003;
    static constexpr uint32_t drawingChanged = 0x04F004;
    static constexpr uint32_t lightChanged = 0x04F005;
    static constexpr uint32_t plotAppearanceChanged = 0x04F006;
    static constexpr uint32_t motionChanged = 0x3CF001;

    Core::Types::Uuid CopiedFrom;            // by Assign
    Core::Types::Uuid PendingMotionFixture;  // as read; the project finds the fixture in the end

protected:
    // A line of Describe.
    static void DescribeValue(const Core::Types::String& category, uint32_t indent,
                              const Core::Types::String& name, const Core::Types::String& value);

    // The labels that belong to the object: selected with it, and found by visitors.
    using LabelFunction = std::function<void(Annotation&)>;
    virtual void ForEachLabel(const LabelFunction& /*function*/) const {}

    // Null for the scene.
    DocumentProperty<Core::Types::Composite::Matrix4f>* GetPlotProperty(
        TransformationTarget target);
    void VisitPlotTransformations(RecordVisitor& fields, const Core::Types::String& prefix = U"");
    // Nothing for files whose scenes hold them.
    void SerializeSceneStates(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    void DeserializeSceneStates(ProjectDeserializationContext& context,
                                Core::IO::StreamReader& reader);

private:
    friend Annotation;

    bool VisitPlacement(RecordVisitor& fields);
    void VisitSettings(RecordVisitor& fields);
    Object* GetContainer() const;
    Object* GetHidingContainer() const;
    Object* GetCarryingContainer() const;
    Scene* GetCurrentScene() const;
    SceneState* FindSceneState(const Core::Types::Uuid& scene) const;
    void AddSceneState(const Core::Types::Uuid& scene, bool hidden,
                       const Core::Types::Composite::Matrix4f& matrix, bool recordUndo);
    void TellPlacement(PropertyChange change);  // another one may be in force now
    void ConvertSceneMode(bool recordUndo);
    void FollowMotionFixture();
    void Raise(uint32_t id, PropertyChange change) { NotifyPropertyChanged(change.WithId(id)); }

    bool wasAttached = false;
    bool sceneMode = false;  // the effective one that the scene states stand for
};

// An object's place in one scene.
class Object::SceneState final : public DocumentNode {
public:
    SceneState(Project* project, const Core::Types::Uuid& scene);

    void VisitFields(RecordVisitor&& fields);

    Core::Types::Uuid SceneIdentifier;
    DocumentProperty<bool> Hidden{this, 0x580001};
    DocumentProperty<Core::Types::Composite::Matrix4f> Transformation{this, 0x580002};
};

}  // namespace Model::Base
