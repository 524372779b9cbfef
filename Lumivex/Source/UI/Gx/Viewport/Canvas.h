#pragma once

#include "UI/Gx/Viewport/FrameContext.h"

namespace UI::Gx {

// What is drawn flat, at the size of the view and with multisampling where the targets have it.
class Canvas {
public:
    Canvas(FrameContext& frame, const TextureHandle& output);

    // The whole picture of a view that is not lit
    void DrawPlan() const;
    // Over a lit picture: the outlines of the selection, billboards and the camera's mask
    void DrawSceneOverlays() const;
    // The last step, which brings the picture into the output.
    void Finish(const OverlayCallback& overlay) const;

    const TextureHandle& GetColor() const { return color; }

private:
    ViewTransform GetRaisedTransform() const;
    void DrawAspectMask(RenderCommandEncoder& encoder) const;

    FrameContext& frame;
    const TextureHandle output, color, depth;
};

}  // namespace UI::Gx
