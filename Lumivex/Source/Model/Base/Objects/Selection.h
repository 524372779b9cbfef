#pragma once

#include <cstdint>

#include "Model/Base/Objects/Visitor.h"

namespace Model::Base {

class Group;
class Project;

// The selection is a flag of each object, and so are the other marks. Here is what sets and counts
// them, and what is done with all selected objects at once. Callers hold the document for writing,
// so that undo takes back the whole.
namespace Selection {

// Cameras and the other helpers of a scene, which "all objects" leaves out.
bool IsTakenOnlyByForce(const Object& object);

// Selects or deselects each object. Only `force` selects what a rubber band or "select all" should
// leave alone: cameras, smoke, planes and the like, which it deselects otherwise.
class SetVisitor final : public Visitor {
public:
    SetVisitor(bool select, bool force, VisitorFilter filter = VisitorFilter::All)
        : Visitor(filter), select(select), force(force) {}

    void Visit(Object& object) override;

private:
    const bool select, force;
};

class ExistsVisitor final : public Visitor {
public:
    void Visit(Object& object) override;

    uint32_t Selected = 0;
    uint32_t SelectedTopLevel = 0;
    uint32_t SelectedFocusPlanes = 0;
    uint32_t FocusPlanes = 0;
};

// Highlights what is selected and nothing else.
class CopyToHighlightVisitor final : public Visitor {
public:
    void Visit(Object& object) override;
};

void DeselectAll(Project& project);
void Select(Object& object);  // and all that it holds

// What becomes of the selection when the user picks an object.
enum class PickMode : int32_t {
    Replace,
    StepIn,  // one level deeper into the selected group that holds the object
    Add,
    Toggle
};

// These four select what they have moved.
Group* GroupSelected(Project& project);  // null when no top-level object is selected
void AddSelectedToGroup(Project& project, Group& group);
void UngroupSelected(Project& project);
void RemoveSelectedFromGroups(Project& project);  // where a group is selected in part

void DeleteSelected(Project& project);

}  // namespace Selection
}  // namespace Model::Base
