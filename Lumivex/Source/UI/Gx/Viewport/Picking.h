#pragma once

#include <optional>

#include "UI/Gx/Viewport/FrameContext.h"

// The scene is drawn once more with numbers in place of colours, and read back. The view has its
// camera, and the native targets are there. Pixels are those of the device.
namespace UI::Gx::Picking {

using Pixel = Core::Types::Composite::Vector2i;

// Into the view's pick list: the object nearest to the pixel, within two pixels of it.
void PickAtPoint(FrameContext& frame, Pixel pixel);
// Likewise: dragged to the right, all that lies wholly inside; else all that it touches.
void PickInRectangle(FrameContext& frame, Pixel from, Pixel to);
// The point of the world that the middle of the pixel shows
std::optional<Core::Types::Composite::Vector3f> PickAtPixel(FrameContext& frame, Pixel pixel);

}  // namespace UI::Gx::Picking
