#pragma once

#include <span>
#include <vector>

#include "Core/Types/Composite/Matrix4f.h"

namespace Model::Base {
class Object;
class Project;
}  // namespace Model::Base

namespace Model::Operations::CloneSelectionOperation {

// Which layers of the source the target gets, unless it has them.
enum class LayerMode { All, OfSelection, None };
// What is set on the copies and all that they hold.
enum class SelectionMode { None, Select, Mark };

// Adds copies of the objects to the target, moved by the matrix, and returns them. The target also
// gets the materials, generators, gobos, frame lists and symbols that they use. What a copied
// motion fixture carries follows the copy. The source is null for objects of no project, and may be
// the target.
std::vector<Base::Object*> Execute(std::span<Base::Object* const> objects, Base::Project* source,
                                   Base::Project& target, LayerMode layerMode,
                                   SelectionMode selectionMode,
                                   const Core::Types::Composite::Matrix4f& matrix);

}  // namespace Model::Operations::CloneSelectionOperation
