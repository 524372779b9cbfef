#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Platform/Windowing/Types.h"

namespace Core::Windows {
class DragAndDrop;
}
namespace Model::Base {
class Material;
class Object;
class PlotSymbol;
class Project;
}  // namespace Model::Base
namespace UI::Gx {
struct RenderView;
}
namespace UI::Support {
struct PatchEntry;
}

namespace UI::Windows {

class SelectablesDrag;
class SimulatorViewWindow;

// Takes what is dragged onto a view that may be edited. While the pointer moves, the objects that a
// drop would change are highlighted; the drop works on those, in one step of the history.
//
//   filter, gobo, frames, material, layer   go to the object under the pointer, or to the whole
//                                           selection when that object is selected
//   plot symbol, patch entries              likewise; over nothing they become new objects
//   layer set, plot style                   go to the view
//   objects                                 see SelectablesDrag
class SimulatorViewDropTarget {
public:
    using Point = Platform::Windowing::Point;
    using Predicate = std::function<bool(const Model::Base::Object&)>;

    explicit SimulatorViewDropTarget(SimulatorViewWindow& window);
    ~SimulatorViewDropTarget();

    // As DragAndDropWindow has them.
    int32_t QueryDrop(Core::Windows::DragAndDrop& drag, Point cursor, uint32_t modifiers);
    void Drop(Core::Windows::DragAndDrop& drag, Point cursor);
    void DragLeave();
    bool IsHovered() const { return hovered; }

    // Before each frame: snaps the copies that are being dragged, and has the view show that.
    void ShowDrag(Gx::RenderView& view);

    // Creates and selects the fixtures: side by side from the cursor on, else where the entries
    // have them.
    void AddPatchEntries(std::span<const Support::PatchEntry> entries, std::optional<Point> cursor);

    // Asks where a drop leaves a choice; none when the user declines. It shows a popup menu.
    std::function<std::optional<size_t>(std::span<const Core::Types::String> choices)> choose;

private:
    friend SelectablesDrag;
    struct ItemRule;

    static const ItemRule* FindItemRule(int32_t kind);
    int32_t QueryItem(const ItemRule& rule, Core::Windows::DragAndDrop& drag, Point cursor);
    int32_t QueryPatchEntries(std::span<const Support::PatchEntry> entries, Point cursor);
    int32_t QuerySelectables(Core::Windows::DragAndDrop& drag, Point cursor, uint32_t modifiers);

    void DropPatchEntries(std::span<const Support::PatchEntry> entries, Point cursor);
    void DropMaterial(const Model::Base::Material& material);
    void DropPlotSymbol(const Model::Base::PlotSymbol& symbol, Point cursor);

    // Both take away all other highlights, and answer null or false when nothing is accepted there.
    // The project is held for writing.
    Model::Base::Object* HighlightTargetObject(Point cursor, const Predicate& accepts);
    bool HighlightDropTarget(Point cursor, const Predicate& accepts);  // with its selection
    int32_t AcceptHighlighted() const;  // the answer, for one object or for several

    Core::Types::Composite::Vector3f GetDropPoint(Point cursor) const;
    Model::Base::Object& PlaceAtDropPoint(std::unique_ptr<Model::Base::Object> object,
                                          Point cursor);
    void UpdatePlanFlag();

    SimulatorViewWindow& window;
    Model::Base::Project& project;
    bool hovered = false;
    std::unique_ptr<SelectablesDrag> selectablesDrag;
};

}  // namespace UI::Windows
