#pragma once

#include <optional>

#include "UI/Support/Widgets/GxUiWindow.h"

namespace Application {
class Configuration;
}
namespace Core::Windows {
class UserAction;
}
namespace Model::Base {
class SimulatorView;
}

namespace UI::Support {

class NavigatorButtonStrip;

// Base of the tools that take the navigator's place over a plan. It moves the camera without ever
// turning it, so that the plane through the focus point stays the same:
//
//   pan    middle button, Alt and left button, the strip
//   zoom   wheel, the strip
class Editor : public GxUiWindow {
public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    ~Editor() override;

    void Resize(Size size);  // of the view, all of which it covers
    void Pan(Vector2f pixels);
    void Zoom(float pixels);

    // Before the view draws anything of a frame.
    virtual void PrepareFrame() = 0;
    // While it is open, the view leaves all its commands to the editor.
    virtual void UpdateActionStates() = 0;
    virtual bool HandleUserAction(Core::Windows::UserAction& action) = 0;
    virtual void ShowContextMenu() = 0;
    virtual void Close() = 0;  // it is gone afterwards

protected:
    // Its buttons lie above so many layers of its own drawing.
    static constexpr int32_t drawingLayers = 16;

    Editor(GxUiSpace& space, const Application::Configuration& configuration,
           Model::Base::SimulatorView& view);

    // Pans and zooms. True when the event has ended a pan, and so is no click.
    bool Navigate(const GxUiMouseEvent& event);

    // Between the plane through the focus point and the pixels of the view
    Vector3f GetPointAt(Point pixel) const;
    Vector2f ToPixel(const Vector3f& point) const;

    Model::Base::SimulatorView& view;

private:
    float GetPixelSize() const;  // in metres
    void ZoomTowards(Point pixel, float wheelDelta);

    const Core::Types::Ref<NavigatorButtonStrip> viewButtonStrip;
    std::optional<Point> panPixel;  // while the mouse pans
};

}  // namespace UI::Support
