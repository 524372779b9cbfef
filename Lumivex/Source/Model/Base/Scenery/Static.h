#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Bodies/MaterialProperty.h"
#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Records/RecordedObject.h"

namespace Model::Base {

class Group;

// A piece of scenery: a mesh from the library or from a drawing, shown with one material.
//
//   auto piece = std::make_unique<Static>(project);
//   piece->Body->Model.SetWithoutUndo(StoredBodyModel::FindOrCreate(mesh, project));
class Static final : public RecordedObject<Static> {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    explicit Static(Project* project);

    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    void Describe(const Core::Types::String& category, uint32_t indent) const override;
    // Not without a mesh, nor with one that the file would hold only a part of.
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor, bool matches) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;
    void TransformMaterialMapping(const Matrix4f& matrix, bool recordUndo) override;
    void SetMaterialMappingTransformation(const Matrix4f& matrix, bool byTextureSize,
                                          bool recordUndo) override;
    void ResetMaterialMappingTransformation(bool recordUndo) override;
    Core::Types::BoundingBox GetMaterialMappingExtent(const MappingRegion* region) const override;
    void CollectTriangles(TriangleCollector& collector) const override;

    // A mesh of several materials comes as a group with a static for each. Null, and a failed
    // context, when the data is damaged.
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& element,
                                                        Project* project);

    const BodyModel* GetModel() const;  // null until one is set

    static constexpr uint32_t materialSlotId = 0x80006, animationId = 0x80008,
                              animationSpeedId = 0x80009;
    DocumentProperty<float> DrawingUnit{this, 0x80002, 1.0f};  // in metres; the body's scale
    DocumentProperty<Core::Types::String> DrawingName{this, 0x80003, U""};
    DocumentProperty<Core::Types::String> DrawingBlockName{this, 0x80004, U""};
    MaterialProperty MaterialSlot{this, materialSlotId};
    DocumentNodeProperty<Base::Body> Body{this, 0x80007};     // there always is one
    DocumentProperty<uint32_t> Animation{this, animationId};  // which of the mesh's is played
    DocumentProperty<float> AnimationSpeed{this, animationSpeedId, 1.0f};
    DocumentNodeProperty<Base::Annotation> Annotation{this, 0x8000A};  // there always is one

private:
    void ForEachLabel(const LabelFunction& function) const override;
    void ReadTaggedBody(RecordVisitor& record);
    static std::unique_ptr<Object> FinishReading(ProjectDeserializationContext& context,
                                                 std::unique_ptr<Static> object);
    void FoldScaleIntoUnit(ProjectDeserializationContext& context);
    std::unique_ptr<Group> SplitIntoGroup(ProjectDeserializationContext& context) const;
    std::unique_ptr<Static> ExtractBlock(ProjectDeserializationContext& context,
                                         uint32_t index) const;
};

}  // namespace Model::Base
