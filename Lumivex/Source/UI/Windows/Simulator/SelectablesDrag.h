#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "Core/Types/Composite/Matrix4f.h"
#include "Platform/Windowing/Types.h"

namespace Model::Base {
class Object;
class Project;
}  // namespace Model::Base
namespace UI::Gx {
struct RenderView;
}
namespace UI::Support {
class SelectablesDragAndDrop;
}

namespace UI::Windows {

class SimulatorViewDropTarget;
class SimulatorViewWindow;

// One visit of dragged objects to a view. Marked copies of them follow the pointer, in a
// transaction that stays open until they are dropped; any other end rolls it back. Over a target
// the copies are hidden, and a drop does this instead:
//
//   objects of this project   onto a motion fixture     it carries them
//                             onto a member of a group  they join the group
//   one of the library        an accessory onto lamps   they are fitted with it
//                             while replacing           it takes the place of the target
class SelectablesDrag {
public:
    using Point = Platform::Windowing::Point;

    // Null when there is nothing to drag. The payload outlives the visit.
    static std::unique_ptr<SelectablesDrag> Begin(SimulatorViewDropTarget& target,
                                                  const Support::SelectablesDragAndDrop& payload,
                                                  Point cursor);
    ~SelectablesDrag();

    int32_t Continue(Point cursor, uint32_t modifiers);  // answers a DragState
    void Show(Gx::RenderView& view);
    void Drop();  // the last call

private:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    struct LibraryRule;

    SelectablesDrag(SimulatorViewDropTarget& target,
                    const Support::SelectablesDragAndDrop& payload);

    bool IsOfThisProject() const;
    const LibraryRule* FindLibraryRule() const;
    Vector3f GetPointAt(Point cursor) const;
    void MakeCopies(std::span<Model::Base::Object* const> objects, Point cursor);
    void TransformCopies(const Matrix4f& matrix);
    std::optional<Matrix4f> FindSnap();

    // The answer when the pointer is over a target, which is then highlighted.
    std::optional<int32_t> QueryOwnTarget(Point cursor);
    std::optional<int32_t> QueryLibraryTarget(Point cursor);

    void DropOnTarget();
    bool AskForPlace();  // false when the user declines
    void Finish();
    void RollBack();

    SimulatorViewDropTarget& target;
    SimulatorViewWindow& window;
    Model::Base::Project& project;
    const Support::SelectablesDragAndDrop& payload;
    const Model::Base::Object* model = nullptr;  // the only one, from the library

    Vector3f anchor;     // the point of the originals that the pointer holds
    Vector3f position;   // and where the copies have it now
    bool isOpen = true;  // the transaction
    bool isOverTarget = false;
    bool snaps = false;
};

}  // namespace UI::Windows
