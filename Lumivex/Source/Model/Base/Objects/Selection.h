#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"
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

struct ObjectEntry {
    Object* object;
    float key;  // where one object is picked, that with the smallest key is
};
enum class PickMode : int32_t {
    Replace,
    StepIn,  // one level deeper into the selected group that holds the object
    Add,
    Toggle
};
struct PickOptions {
    PickMode Mode = PickMode::Replace;
    bool Single = false;    // a click, not a rubber band
    bool TopLevel = false;  // outermost groups stand for their members
    // In these coordinates several objects are selected from left to right, or else downwards.
    Core::Types::Composite::Matrix4f ViewMatrix;
    bool LeftToRight = true;
};
// False when the selection stays as it is.
bool SelectPicked(Project& project, std::vector<ObjectEntry> hits, const PickOptions& options);

// These four select what they have moved.
Group* GroupSelected(Project& project);  // null when no top-level object is selected
void AddSelectedToGroup(Project& project, Group& group);
void UngroupSelected(Project& project);
void RemoveSelectedFromGroups(Project& project);  // where a group is selected in part

// Turns about the pivot, then moves by the offset. The rotation is in degrees: clockwise about z,
// then y, and then counter-clockwise about x, seen from the tip of the axis.
Core::Types::Composite::Matrix4f GetDuplicateMatrix(
    const Core::Types::Composite::Vector3f& offset,
    const Core::Types::Composite::Vector3f& rotation,
    const Core::Types::Composite::Vector3f& pivot);
// Selects the copies. Copy k gets that matrix for k times the offset and the rotation.
void Duplicate(Project& project, const Core::Types::Composite::Vector3f& offset,
               const Core::Types::Composite::Vector3f& rotation,
               const Core::Types::Composite::Vector3f& pivot, uint32_t count);

void DeleteSelected(Project& project);

}  // namespace Selection
}  // namespace Model::Base
