#pragma once

#include <memory>
#include <optional>

#include "Core/Types/Composite/Matrix4f.h"
#include "Platform/Windowing/Types.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Gx/Scene/PickList.h"

namespace UI::Gx {
struct RenderOptions;
struct RenderView;
class ViewportRenderer;
}  // namespace UI::Gx

namespace UI::Support {
class ViewShot;
}

namespace UI::Windows {

class SimulatorViewWindow;

// Draws a view, and finds what lies under the pointer. From the back to the front:
//
//   the scene | snap indicators, project information | widgets
//
// Each call holds the project for reading.
class SimulatorViewFrame {
public:
    using Point = Platform::Windowing::Point;

    struct PickOptions {
        bool includeAll = false;  // also what lies on layers that cannot be selected
        bool hideMarked = false;  // the copies that are being dragged
    };

    explicit SimulatorViewFrame(SimulatorViewWindow& window);
    ~SimulatorViewFrame();

    // Into an output of the window's size. False when nothing was drawn.
    bool Render(const Gx::TextureHandle& output);

    // The point of the stage that the pixel shows.
    std::optional<Core::Types::Composite::Vector3f> PickAtPixel(Point pixel);
    // With equal corners the one object nearest to that pixel. Else what lies wholly inside when
    // `to` is on the right, and what is touched when it is on the left. The list is the caller's
    // until the next pick; null without a working device.
    Gx::PickList::Objects* PickInRect(Point from, Point to, PickOptions options,
                                      Core::Types::Composite::Matrix4f* viewProjection = nullptr);

    // As the window shows the scene, but for what the user is doing. The project is held.
    Support::ViewShot MakeShot() const;
    Gx::RenderOptions GetLiveOptions() const;
    Gx::ViewportRenderer& GetViewportRenderer() const { return *viewport; }

private:
    void ShowEditing(Gx::RenderView& view) const;
    bool AreFocusPlanesShown() const;  // all, not only the selected ones
    void DrawOverlays(Gx::RenderCommandEncoder& encoder, const Support::ViewShot& shot);

    SimulatorViewWindow& window;
    const std::unique_ptr<Gx::ViewportRenderer> viewport;
    Support::PrimitiveBuffer overlays;
    Gx::PrimitiveRenderer overlayRenderer;
    Gx::PickList picks;
};

}  // namespace UI::Windows
