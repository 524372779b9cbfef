/*
 * Turns mouse drags, wheel steps and the drag buttons of the strip into camera moves. Navigate and
 * the strip feed Pan, Zoom and ZoomTowards, which convert pixels to metres through GetPixelSize,
 * the camera's view height divided by the window's height. GetPointAt and ToPixel use the same
 * window size, so Resize has to come before any of them.
 */
#include "UI/Support/Editing/Editor.h"

#include <algorithm>
#include <utility>

#include "Application/Settings/Configuration.h"
#include "Core/Windows/KeyBinding.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Navigation/NavigatorButtonStrip.h"

namespace UI::Support {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Gx::UiImage;

namespace {

constexpr float pixelsByWheelDelta = 40;
constexpr float pixelsByScrollDelta = 10;

}  // namespace

Editor::Editor(GxUiSpace& space, const Application::Configuration& configuration,
               Model::Base::SimulatorView& view)
    : GxUiWindow(space, nullptr, Hover),
      view(view),
      viewButtonStrip(new NavigatorButtonStrip(*this, NavigatorButtonStrip::cornerMargin,
                                               configuration.DrawingInformationColor.GetValue())) {
    const auto pan = [this](Point by) { Pan({float(by.x), float(by.y)}); };
    // The setting is read at every drag, so a change takes effect at once; the configuration must
    // therefore outlive the editor.
    const auto zoom = [this, &configuration](Point by) {
        Zoom(float(configuration.InvertZoom.GetValue() ? by.y : -by.y));
    };
    viewButtonStrip->AddDragButton(UiImage::NavigationOrtho, {.move = pan});
    viewButtonStrip->AddDragButton(UiImage::NavigationZoom, {.move = zoom});
    viewButtonStrip->AddButton(UiImage::ViewOptions, [this] { ShowContextMenu(); });
    viewButtonStrip->AddButton(UiImage::SelectionExit, [this] { Close(); });
    viewButtonStrip->layerOffset = drawingLayers;
}

Editor::~Editor() = default;

void Editor::Resize(Size size) {
    SetRect(MakeRect({}, size));
    viewButtonStrip->PlaceTopRight({size.width - 1, 0});
}

void Editor::Pan(Vector2f pixels) {
    // The camera goes against the drag, so that the plan stays under the pointer. At 0.02 m per
    // pixel, 50 pixels right and 50 down give -1 and +1 m, as pixels count downwards.
    view.Camera->MoveInViewPlane(-pixels.x * GetPixelSize(), pixels.y * GetPixelSize());
}

void Editor::Zoom(float pixels) {
    view.Camera->Zoom(-pixels * GetPixelSize());
}

void Editor::ZoomTowards(Point pixel, float wheelDelta) {
    view.Camera->ZoomTowards(wheelDelta * pixelsByWheelDelta * GetPixelSize(),
                             GetPointAt(pixel) - view.Camera->GetPose().GetFocusPoint());
}

bool Editor::Navigate(const GxUiMouseEvent& event) {
    const MouseEvent kind = event.kind;
    const bool withAlt = event.modifiers & Core::Windows::AltKey;
    // The release of either button ends the pan, whichever began it. Without a pan the result is
    // false, and the release may still count as a click.
    if (kind == MouseEvent::LeftUp || kind == MouseEvent::MiddleUp)
        return std::exchange(panPixel, std::nullopt).has_value();

    if (kind == MouseEvent::MiddleDown || (kind == MouseEvent::LeftDown && withAlt)) {
        panPixel = event.point;
    } else if (kind == MouseEvent::Move && panPixel) {
        // Each move pans by the step since the last one, which is why panPixel advances with it.
        Pan({float(event.point.x - panPixel->x), float(event.point.y - panPixel->y)});
        panPixel = event.point;
    } else if (kind == MouseEvent::Wheel) {
        ZoomTowards(event.point, event.delta.y);
    } else if (kind == twoAxisScroll) {
        Pan(event.delta * pixelsByScrollDelta);
    }
    return false;
}

float Editor::GetPixelSize() const {
    // The lower bound of 1 avoids a division by zero while the window has no height.
    return view.Camera->GetViewHeight() / float(std::max(GetSize().height, 1));
}

Vector3f Editor::GetPointAt(Point pixel) const {
    const auto [width, height] = GetSize();
    return view.PickPointOnPlane(float(pixel.x), float(pixel.y), float(width), float(height),
                                 view.Camera->GetPose().GetFocusPoint());
}

Vector2f Editor::ToPixel(const Vector3f& point) const {
    const auto [width, height] = GetSize();
    // In view space the point is relative to the centre of the view, with y upwards. At 0.02 m per
    // pixel in a window of 800 by 600, a point 1 m right and 1 m up lands at 450, 250.
    const Vector3f offset = view.Camera->GetViewMatrix().TransformPoint(point) / GetPixelSize();
    return {float(width) / 2 + offset.x, float(height) / 2 - offset.y};
}

}  // namespace UI::Support
