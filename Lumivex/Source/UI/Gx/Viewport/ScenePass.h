#pragma once

#include <source_location>

#include "UI/Gx/Viewport/FrameContext.h"

namespace UI::Gx {

// A pass of a lit frame that sees the scene: with the view's matrices, and a viewport of this size.
// In a reflection it draws only where the stencil has the mark of the mirror, and has the mirror
// for its clip plane.
class ScenePass : public RenderCommandEncoder {
public:
    // The depth buffer whose stencil has the marks; it counts only where there are mirrors.
    ScenePass(const FrameContext& frame, const RenderOutputDescriptor& output,
              const TextureHandle& marks, FrameSizes::Size size,
              std::source_location recorder = std::source_location::current());

    // With the textures and the constants that are bound.
    void AddOverViewport(const Program* program);

private:
    RenderResources& resources;
};

// Clears a depth buffer, and marks in its stencil which reflection plane each pixel sees.
void MarkReflectionPlanes(const FrameContext& frame, const TextureHandle& depth,
                          FrameSizes::Size size);

}  // namespace UI::Gx
