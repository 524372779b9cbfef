#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Bodies/MaterialProperty.h"

namespace Model::Operations {

// For the highlighted statics, trusses and stage objects.
namespace SetMaterialOperation {

constexpr uint32_t everyPart = 0;

// The ids of the parts of stage objects that take a material, each once.
std::vector<uint32_t> CollectParts(Base::Project& project);
// Gives each a copy, and lists the material in the project unless it is there. Null takes it off.
void Execute(Base::Project& project, const Base::Material* material, uint32_t part = everyPart);

}  // namespace SetMaterialOperation

// The others are about how textures lie on the selected objects, in the coordinates of the scene.

namespace SetMaterialMappingStyleOperation {
void Execute(Base::Project& project, Base::MaterialProperty::MappingStyles style);
}

namespace GetMaterialMappingExtentOperation {
// Of one repetition of the textures, or of a region of it.
Core::Types::BoundingBox Execute(Base::Project& project, const Base::MappingRegion* region);
}  // namespace GetMaterialMappingExtentOperation

namespace TransformMaterialMappingOperation {
void Execute(Base::Project& project, const Core::Types::Composite::Matrix4f& matrix,
             bool recordUndo);
}

namespace SetMaterialMappingTransformationOperation {
// One repetition of the texture fills the unit square of the matrix.
void Execute(Base::Project& project, const Core::Types::Composite::Matrix4f& matrix);
}  // namespace SetMaterialMappingTransformationOperation

namespace ResetMaterialMappingTransformationOperation {
void Execute(Base::Project& project);
}

}  // namespace Model::Operations
