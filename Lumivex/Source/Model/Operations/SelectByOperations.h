#pragma once

#include <cstdint>
#include <functional>

namespace Model::Base {
class Object;
class Project;
}  // namespace Model::Base

// These add to the selection what is like it. Afterwards a group is selected when all its members
// are, and no longer when none is. Selecting leaves nothing to undo.
namespace Model::Operations {

// An object that it refuses neither serves as an example nor is selected.
using ObjectPredicate = std::function<bool(const Base::Object&)>;

namespace SelectByLayerOperation {
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}

namespace SelectByLocationOperation {
// By the text of the location, else by the truss that the equipment hangs on.
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}  // namespace SelectByLocationOperation

namespace SelectByModelOperation {
// Statics whose meshes have the same shape, also when one is moved or turned within its mesh.
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}  // namespace SelectByModelOperation

namespace SelectByDrawingBlockNameOperation {
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}

namespace SelectMotionControlledOperation {
// What the selected motion fixtures carry.
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}  // namespace SelectMotionControlledOperation

namespace SelectAdjacentTrussOperation {
// Trusses that are joined to the selected ones, through any number of others.
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}  // namespace SelectAdjacentTrussOperation

namespace SelectByTrussOperation {
// The lamps on the selected trusses.
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}  // namespace SelectByTrussOperation

namespace SelectByFixtureTypeOperation {
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}

namespace SelectByFixtureGroupOperation {
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}

namespace SelectByCableTypeOperation {
void Execute(Base::Project& project, const ObjectPredicate& accepts);
}

namespace SelectOnlyAnnotationsOperation {

enum class Placement : uint8_t { Front, Centre, Tail };  // as Annotation::Layout::LabelVariant

// Narrows the selection to those labels of what is selected.
void Execute(Base::Project& project, Placement placement);

}  // namespace SelectOnlyAnnotationsOperation

}  // namespace Model::Operations
