/*
 * Keeps the tree of widgets and turns it into places and pictures. A window enters its parent's
 * list, or the space's, when it is made and leaves it when it is destroyed. Rectangles are
 * relative to the parent, so GetAbsoluteRect adds them up along the parents, while DrawTree adds
 * them on the way down in the model matrix.
 */
#include "UI/Support/Widgets/GxUiWindow.h"

#include <cmath>

namespace UI::Support {

GxUiWindow::GxUiWindow(GxUiSpace& space, GxUiWindow* parent, uint32_t flags)
    : space(space), flags(flags), parent(parent) {
    (parent ? parent->children : space.topLevelWindows).push_back(this);
}

GxUiWindow::~GxUiWindow() {
    if (space.mouseOwner == this)
        space.mouseOwner = nullptr;
    if (space.focus == this)
        space.focus = nullptr;
    // Both lists hold bare pointers, so the window must leave its own here. Children may outlive
    // it: they lose their parent without entering the space's list, and so are no longer drawn.
    std::erase(parent ? parent->children : space.topLevelWindows, this);
    for (GxUiWindow* child : children)
        child->parent = nullptr;
}

Size GxUiWindow::GetPreferredSize() const {
    return layout ? layout->Measure() : Size();
}

void GxUiWindow::SetRect(const Rect& newRect) {
    rect = newRect;
    if (layout)
        layout->Arrange(GetLocalRect());
}

void GxUiWindow::SetVisible(bool visible) {
    isVisible = visible;
    if (visible)
        return;
    // The focus may lie in a descendant, which disappears with this window, so the search climbs
    // from the focus.
    for (const GxUiWindow* window = space.focus; window; window = window->parent) {
        if (window == this)
            return space.SetFocus(nullptr);
    }
}

Rect GxUiWindow::GetAbsoluteRect() const {
    Point corner;
    for (const GxUiWindow* window = this; window; window = window->parent)
        corner = {corner.x + window->rect.Left, corner.y + window->rect.Top};
    return MakeRect(corner, GetSize());
}

Point GxUiWindow::ToLocal(Point hostPoint) const {
    const Rect place = GetAbsoluteRect();
    return {hostPoint.x - place.Left, hostPoint.y - place.Top};
}

bool GxUiWindow::IsMouseNear(Core::Types::Composite::Vector2f point, float radius) const {
    const Point mouse = GetMousePosition();
    return std::hypot(mouse.x - point.x, mouse.y - point.y) <= radius;
}

bool GxUiWindow::SetCursorPosition(Point point) {
    const Rect place = GetAbsoluteRect();
    space.mousePosition = {place.Left + point.x, place.Top + point.y};
    return space.host.SetCursorPosition(space.mousePosition);
}

void GxUiWindow::HandleDraw(const GxUiDrawContext& context, const DrawState& state) {
    // Draw may change its state, so it works on a copy and DrawTree's children do not inherit the
    // changes.
    DrawState own = state;
    Draw(context, own);
}

void GxUiWindow::DrawTree(const GxUiDrawContext& context, const DrawState& parentState) {
    if (!rect.Valid || !isVisible)
        return;
    DrawState state = parentState;
    auto& origin = state.modelMatrix.m[3];
    origin[0] += rect.Left;
    origin[1] += rect.Top;
    if (flags & Clip) {
        if (rect.GetWidth() <= 0 || rect.GetHeight() <= 0)
            return;  // an empty scissor would mean none
        state.scissor = {int32_t(origin[0]), int32_t(origin[1]), rect.GetWidth(), rect.GetHeight()};
    }
    HandleDraw(context, state);

    const uint32_t layer = state.layer;
    for (GxUiWindow* child : children) {
        // Counted from the saved layer, not from the last sibling's: under layer 3, offsets 0 and
        // 5 give 4 and 9.
        state.layer = layer + 1 + child->layerOffset;
        child->DrawTree(context, state);
    }
}

}  // namespace UI::Support
