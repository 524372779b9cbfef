#pragma once

#include <vector>

#include "UI/Support/Widgets/GxUiLayout.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

// Base of every widget: a rectangle in its parent, or in the host when it has none. Space and
// parent only point to it; whoever makes it keeps a reference. It is drawn and hit once it has a
// rectangle.
//
// Panes override the On... hooks and Draw; the widgets of the toolkit override Handle..., so that
// the hooks stay free.
class GxUiWindow : public Core::ReferenceCounted, public Watched {
public:
    using DrawState = PrimitiveBuffer::DrawState;

    enum Flags : uint32_t {
        Clip = 1,  // nothing of it or its children is drawn outside it, unless they clip themselves
        Hover = 2,  // gets the moves of the pointer while no button is held
    };

    GxUiWindow(GxUiSpace& space, GxUiWindow* parent, uint32_t flags = 0);
    GxUiWindow(GxUiWindow& parent, uint32_t flags) : GxUiWindow(parent.space, &parent, flags) {}
    ~GxUiWindow() override;
    GxUiWindow(const GxUiWindow&) = delete;
    GxUiWindow& operator=(const GxUiWindow&) = delete;

    virtual Size GetPreferredSize() const;      // 0 leaves that direction to the layout
    virtual void SetRect(const Rect& newRect);  // and arranges its layout

    // Those that answer say whether they took the event.
    virtual bool OnMouse(const GxUiMouseEvent&) { return false; }
    virtual bool OnKey(uint32_t /*key*/, bool /*down*/, uint32_t /*modifiers*/) { return false; }
    virtual bool OnChar(char32_t) { return false; }
    // The state has its origin at the window's corner. What must lie on top needs a higher layer.
    virtual void Draw(const GxUiDrawContext&, DrawState&) {}
    virtual void OnFocusGained() {}
    virtual void OnFocusLost() {}

    virtual bool HandleMouse(const GxUiMouseEvent& event) { return OnMouse(event); }
    virtual bool HandleKey(uint32_t key, bool down, uint32_t modifiers) {
        return OnKey(key, down, modifiers);
    }
    virtual bool HandleChar(char32_t character) { return OnChar(character); }
    virtual void HandleDraw(const GxUiDrawContext& context, const DrawState& state);

    void DrawTree(const GxUiDrawContext& context, const DrawState& parentState);

    // Neither arranges anything before the next SetRect. What is hidden loses the focus.
    void SetLayout(Core::Types::Ref<GxUiLayout> newLayout) { layout = std::move(newLayout); }
    void SetVisible(bool visible);
    bool IsVisible() const { return isVisible; }
    bool HasFocus() const { return space.GetFocus() == this; }

    GxUiWindow* GetParent() const { return parent; }
    const Rect& GetRect() const { return rect; }
    Size GetSize() const { return {rect.GetWidth(), rect.GetHeight()}; }
    Rect GetLocalRect() const { return MakeRect({}, GetSize()); }
    Rect GetAbsoluteRect() const;  // in the host
    Point ToLocal(Point hostPoint) const;

    // By the space's mouse position; points are the window's own.
    Point GetMousePosition() const { return ToLocal(space.GetMousePosition()); }
    bool IsMouseInside() const { return Contains(GetLocalRect(), GetMousePosition()); }
    bool IsMouseNear(Core::Types::Composite::Vector2f point, float radius) const;
    bool SetCursorPosition(Point point);

    GxUiSpace& space;
    const uint32_t flags;
    int32_t layerOffset = 0;  // lifts it and its children over its siblings

private:
    friend GxUiSpace;

    GxUiWindow* parent;
    std::vector<GxUiWindow*> children;  // drawn in this order; the first that is hit wins
    Core::Types::Ref<GxUiLayout> layout;
    Rect rect;
    bool isVisible = true;
};

}  // namespace UI::Support
