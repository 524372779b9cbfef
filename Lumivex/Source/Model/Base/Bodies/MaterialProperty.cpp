/*
 * Holds together a slot's copy of a material and the way its textures lie, through edits, copies
 * and files. Matrices apply from left to right, so `MappingTransformation * placement` leads from
 * the texture over the owner to the scene. Edits are worked out in the scene and brought back to
 * the owner with the inverse of the placement. Both readers need a material before they touch the
 * mapping, so data without one leaves the slot as it was.
 */
#include "Model/Base/Bodies/MaterialProperty.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;

// The cast holds because the constructor accepts nothing but a ProjectItem as owner.
Project* MaterialProperty::GetProject() const {
    return static_cast<ProjectItem&>(Material.GetOwner()).GetProject();
}

void MaterialProperty::Assign(const MaterialProperty& source) {
    // The clone is made for the project of this slot, which may differ from the source's. An empty
    // source empties this slot, and its mapping is copied all the same.
    Material.Set(source.Material ? source.Material->Clone(GetProject(), false) : nullptr, false);
    MappingStyle.SetWithoutUndo(source.MappingStyle);
    MappingTransformation.SetWithoutUndo(source.MappingTransformation);
}

// Takes a mapping from the texture to the scene and stores it relative to the owner, so that it
// moves along with the owner later.
void MaterialProperty::SetMappingInScene(const Matrix4f& placement, const Matrix4f& mapping,
                                         bool recordUndo) {
    Matrix4f toOwner = placement;
    // A placement without an inverse, such as one with a scale of 0, changes nothing.
    if (!toOwner.Invert())
        return;
    // Spans both properties, so that matrix and style change in one transaction.
    const DocumentWriteTransactionLock lock(GetProject());
    MappingTransformation.Set(mapping * toOwner, recordUndo);
    if (MappingStyle != MappingStyles::Manual)
        MappingStyle.Set(MappingStyles::Manual, recordUndo);
}

// Goes from the texture to the scene, applies the matrix there, and lets SetMappingInScene go
// back.
void MaterialProperty::TransformMapping(const Matrix4f& placement, const Matrix4f& matrix,
                                        bool recordUndo) {
    if (Material)
        SetMappingInScene(placement, MappingTransformation * placement * matrix, recordUndo);
}

void MaterialProperty::SetMapping(const Matrix4f& placement, const Matrix4f& matrix,
                                  bool byTextureSize, bool recordUndo) {
    if (!Material)
        return;
    Matrix4f toUnitSquare;
    if (byTextureSize) {
        // A width of 2 m gives 0.5, which brings the texture's far edge at x = 2 to 1. A size of 0
        // keeps the scale at 1 instead of dividing by it.
        toUnitSquare.m[0][0] = Material->Width == 0 ? 1 : 1 / Material->Width;
        toUnitSquare.m[1][1] = Material->Height == 0 ? 1 : 1 / Material->Height;
    }
    SetMappingInScene(placement, toUnitSquare * matrix, recordUndo);
}

// An empty box for an empty slot. Otherwise two opposite edges give four corners, which are enough
// for a flat rectangle under any rotation.
BoundingBox MaterialProperty::GetMappingExtent(const Matrix4f& placement,
                                               const MappingRegion* region) const {
    if (!Material)
        return {};
    constexpr MappingRegion::Rectangle whole{0, 0, 1, 1};
    const auto part = region ? region->GetNormalizedRectangle().value_or(whole) : whole;
    const Matrix4f toScene = MappingTransformation * placement;
    BoundingBox box;
    // Regions count their rows from the top.
    for (const float y : {1 - part.bottom, 1 - part.top}) {
        for (const float x : {part.left, part.right})
            box.IncludePoint(
                toScene.TransformPoint({x * Material->Width, y * Material->Height, 0}));
    }
    return box;
}

// Read expects this order: a byte for the presence of a material, the material, the style, the
// matrix. An empty slot ends after the byte.
void MaterialProperty::Write(ProjectSerializationContext& context,
                             Core::IO::StreamWriter& writer) const {
    writer.WriteUInt8(bool(Material));
    if (!Material)
        return;
    Material->Serialize(context, writer);
    writer.WriteUInt32(static_cast<uint32_t>(MappingStyle.Get()));
    writer.Write(&MappingTransformation.Get(), sizeof(Matrix4f));
}

void MaterialProperty::ReadMapping(RecordVisitor&& fields) {
    fields.Visit(MappingStyle, U"MappingStyle");
    fields.Visit(MappingTransformation, U"MappingTransformation");
    // The file may hold any number here, so one beyond the last style falls back.
    if (MappingStyle > MappingStyles::Manual)
        MappingStyle.Edit() = MappingStyles::Automatic;
    if (!MappingTransformation->IsFinite())
        MappingTransformation.Edit() = {};
}

void MaterialProperty::Read(ProjectDeserializationContext& context,
                            Core::IO::StreamReader& reader) {
    if (reader.ReadUInt8() == 0)
        return;
    if (auto material = Base::Material::Deserialize(context, reader, GetProject())) {
        Material.Set(std::move(material), false);
        ReadMapping(RecordVisitor(context, reader));
    }
}

void MaterialProperty::ReadBlockTree(ProjectDeserializationContext& context,
                                     const Core::IO::BlockTree& element) {
    Project* const project = GetProject();
    const Core::IO::BlockTree* child = element.FindChild(U"Material");
    auto material =
        child ? Base::Material::DeserializeBlockTree(context, *child, project) : nullptr;
    if (!material)
        return;
    // Such files may keep a material in their objects alone.
    if (project && context.Version < firstVersionWithStream &&
        !project->Materials.FindByIdentifier(material->Identifier))
        project->Materials.AddWithoutUndo(material->Clone(project, false));
    // Has to follow the cloning above, since the move leaves `material` empty.
    Material.Set(std::move(material), false);
    ReadMapping(RecordVisitor(context, element));
}

// Elements are read in their order, so the last one with a material decides what the slot holds.
void MaterialProperty::ReadChildren(ProjectDeserializationContext& context,
                                    const Core::IO::BlockTree& parent,
                                    const Core::Types::String& name) {
    for (const auto& child : parent.GetChildren()) {
        if (child->GetName() == name)
            ReadBlockTree(context, *child);
    }
}

}  // namespace Model::Base
