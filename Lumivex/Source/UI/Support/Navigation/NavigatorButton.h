#pragma once

#include <memory>

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class GxUiPainter;
class NavigatorButton;

// Each may destroy the button.
class NavigatorButtonHandler {
public:
    virtual void OnButtonClicked(NavigatorButton&) {}
    virtual void OnButtonDragBegin(NavigatorButton&, uint32_t /*modifiers*/) {}
    virtual void OnButtonDrag(NavigatorButton&, Point /*pixels since the last call*/) {}
    virtual void OnButtonDragEnd(NavigatorButton&) {}
    virtual void OnButtonDraggedOut(NavigatorButton&) {}

protected:
    ~NavigatorButtonHandler() = default;
};

// A round button that floats over the stage: a coloured icon on a dark plate, whatever the ground.
class NavigatorButton final : public GxUiWindow {
public:
    enum class Behaviour {
        Click,
        Drag,     // holds the pointer in place and tells how it moves
        DragOut,  // lets go of the mouse when it is pulled, so that a drag and drop can take it
    };
    static constexpr int32_t diameter = 28;  // at 96 dpi

    // The image is white, and outlives the button.
    NavigatorButton(GxUiWindow& parent, Behaviour behaviour, const Core::Imaging::Image* image,
                    Core::Types::Color color, NavigatorButtonHandler& handler);

    Size GetPreferredSize() const override;
    bool OnMouse(const GxUiMouseEvent& event) override;
    void Draw(const GxUiDrawContext& context, DrawState& state) override;

    // Plate, glow and icon. Without an image the plate is a rectangle.
    static void DrawCell(GxUiPainter painter, const Rect& cell, const Core::Imaging::Image* plate,
                         const Core::Imaging::Image* icon, Core::Types::Color color, bool glows);

    const Core::Imaging::Image* image;
    bool enabled = true;

private:
    void Press(Point point, uint32_t modifiers);
    void Move(Point point, uint32_t modifiers);
    void Release();

    const Behaviour behaviour;
    const Core::Types::Color color;
    NavigatorButtonHandler& handler;

    bool pressed = false;
    Point pressPoint, lastPoint;  // in the host, as the button may travel with the selection
    std::unique_ptr<RelativePointerMode> pointerLock;
};

}  // namespace UI::Support
