#pragma once

#include "UI/Gx/Viewport/FrameContext.h"

namespace UI::Gx {

class Haze;

// Fills the target `light` with the scene as the view sees it, in cd/m²: first what each reflection
// plane mirrors, then the picture itself. False when the device cannot make a target.
bool RenderLitScene(FrameContext& frame, const Haze& haze);

// Over the finished picture: the lux on focus planes as colours, when the view shows them.
void RenderHeatmap(const FrameContext& frame, const TextureHandle& destination);

}  // namespace UI::Gx
