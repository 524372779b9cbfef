#pragma once

#include <cstdint>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Document/DocumentNodeProperty.h"

namespace Model::Base {

class MappingRegion;

// The material slot of an object or of a part of one: its own copy of a material, and how the
// textures lie on its mesh. All three properties raise the one id of the slot.
//
//   MaterialProperty MaterialSlot{this, 0x80006};
//   object.MaterialSlot.Material.Set(listed.Clone(project, false), true);
class MaterialProperty {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    enum class MappingStyles : uint32_t {
        Automatic,  // by the texture coordinates of the mesh
        Manual,     // projected along the z of MappingTransformation
    };

    MaterialProperty(ProjectItem* owner, uint32_t id)
        : Material(owner, id), MappingStyle(owner, id), MappingTransformation(owner, id) {}

    uint32_t GetId() const { return Material.GetId(); }

    // Without undo. The copy of the material follows the edits of the source's.
    void Assign(const MaterialProperty& source);

    // These work in the scene, where `placement` puts the owner, and do nothing in an empty slot.
    // The two that change the mapping make it manual.
    void TransformMapping(const Matrix4f& placement, const Matrix4f& matrix, bool recordUndo);
    // With `byTextureSize` one repetition of the texture fills the unit square of the matrix.
    void SetMapping(const Matrix4f& placement, const Matrix4f& matrix, bool byTextureSize,
                    bool recordUndo);
    // Of one repetition, or of a region of it.
    Core::Types::BoundingBox GetMappingExtent(const Matrix4f& placement,
                                              const MappingRegion* region) const;

    void Write(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // These are for an owner that is not attached yet. Data without a material leaves the slot as
    // it is; damaged data does too, and fails the context.
    void Read(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    // The element contains "Material" and the mapping.
    void ReadBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& element);
    // Each such element of that name.
    void ReadChildren(ProjectDeserializationContext& context, const Core::IO::BlockTree& parent,
                      const Core::Types::String& name);

    DocumentNodeProperty<Base::Material> Material;
    DocumentProperty<MappingStyles> MappingStyle;
    DocumentProperty<Matrix4f> MappingTransformation;  // from the texture, in metres, to the owner

private:
    Project* GetProject() const;
    void ReadMapping(RecordVisitor&& fields);
    void SetMappingInScene(const Matrix4f& placement, const Matrix4f& mapping, bool recordUndo);
};

}  // namespace Model::Base
