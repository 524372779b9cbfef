#pragma once

#include "UI/Gx/Viewport/FrameContext.h"

namespace UI::Gx {

// What is drawn flat, at the size of the view and with multisampling where the targets have it.
class Canvas {
public:
    Canvas(FrameContext& frame, const TextureHandle& output);

    // The whole picture of a view that is not lit
    void DrawPlan() const;
    // The last step, which brings the picture into the output.
    void Finish(CommandBuffer& commands, const OverlayCallback& overlay) const;

    // Fills its target, which has the size of the view.
    using Picture = std::function<void(const TextureHandle& target)>;
    // A lit picture, and over it the outlines of the selection, billboards, the camera's mask and
    // the overlay; finishes.
    void DrawOver(const Picture& picture, const OverlayCallback& overlay) const;

private:
    ViewTransform GetRaisedTransform() const;
    void DrawAspectMask(RenderCommandEncoder& encoder) const;

    FrameContext& frame;
    const TextureHandle output, color, depth;
};

}  // namespace UI::Gx
