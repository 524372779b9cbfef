/*
 * Draws the flat parts of a view into a color and a depth texture, which are the multisampled ones
 * where they exist, and brings the result into the output. DrawPlan fills the picture of an unlit
 * view and leaves Finish to its caller. DrawOver records the overlays in a command buffer of their
 * own before it asks for the lit picture, because only then is it known which target the picture
 * needs. It calls Finish itself and submits the picture before the overlays.
 */
#include "UI/Gx/Viewport/Canvas.h"

#include <cmath>

#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Shaders.h"
#include "UI/Gx/Viewport/ScreenPasses.h"

namespace UI::Gx {

using Model::Base::ModelSpace;
using Model::Base::ViewClass;

namespace {

std::array<float, 4> GetBackground(const RenderView& view) {
    if (view.modelSpace != ModelSpace::Plot)
        return {};
    const float paper = view.outputColorMode == OutputColorMode::HdrDisplay ? 3 : 1;
    return {paper, paper, paper, 0};
}

}  // namespace

Canvas::Canvas(FrameContext& frame, const TextureHandle& output)
    : frame(frame),
      output(output),
      color(frame.targets.multisampleColor ? frame.targets.multisampleColor : output),
      depth(frame.targets.multisampleDepth ? frame.targets.multisampleDepth
                                           : frame.targets.nativeDepth) {}

void Canvas::DrawPlan() const {
    const RenderView& view = frame.view;
    RenderOutputDescriptor cleared;
    cleared.colors[0] = {.texture = color, .clearColor = GetBackground(view)};
    cleared.depth.texture = depth;
    RenderCommandEncoder encoder(frame.GetCommands(), cleared);
    const auto [x, y, width, height] = view.pixelRectangle;
    encoder.SetViewport(x, y, width, height);
    frame.scene.DrawGrid(encoder, view);

    encoder.SetViewTransform(view.transform);
    if (view.modelSpace == ModelSpace::Plot && view.IsAxisAligned())
        frame.DrawScene(encoder, PassKind::PlotAdjustment);
    // Opaque bodies come before transparent ones, which need the finished colors beneath them when
    // they blend. Billboards and the mask follow, so that they lie on top.
    frame.DrawScene(encoder, PassKind::Plan);
    if (view.solidFaces)
        encoder.SetAlphaBlending();
    frame.DrawScene(encoder, PassKind::PlanTransparent);
    encoder.ResetState();
    frame.DrawScene(encoder, PassKind::Billboards);
    if (view.viewClass == ViewClass::Perspective)
        DrawAspectMask(encoder);
}

void Canvas::DrawOver(const Picture& picture, const OverlayCallback& overlay) const {
    frame.Submit();  // so that the device is at work while the rest is recorded
    CommandBuffer& overlays = frame.resources.renderer.AcquireCommandBuffer();
    {
        RenderCommandEncoder encoder(overlays, KeepContents(color, depth));
        encoder.SetViewTransform(GetRaisedTransform());
        frame.DrawScene(encoder, PassKind::SelectionOverlay);
        frame.DrawScene(encoder, PassKind::Billboards);
        DrawAspectMask(encoder);
    }
    // Asked before Finish, whose encoder clears the depth: what the callback draws never needs the
    // depth of the scene, so draws of its own must not cause a copy.
    const bool needsDepth = overlays.HasDraws();
    Finish(overlays, overlay);
    // During much of a show nothing lies over the picture, which then needs neither samples nor
    // depth at this size.
    if (!overlays.HasDraws()) {
        overlays.ReleaseCommands();
        picture(output);
    } else {
        // The overlays keep the contents of color and depth, so both must be filled by the frame's
        // own commands, which are submitted first.
        picture(color);
        if (needsDepth)
            CopyDepth(frame.GetCommands(), frame.resources,
                      {frame.targets.depth, frame.sizes.requested}, depth);
    }
    frame.Submit();
    overlays.Submit();
}

// Nearer to the eye by half the diagonal of a texel. Where a body stands on a floor, both come
// nearer from the line between them, and their depths are those in the middle of texels.
ViewTransform Canvas::GetRaisedTransform() const {
    // In a perspective projection the depth varies with m[3][2] over the distance, so a factor
    // here acts like a division of the distance, and the shift grows with the distance as texels
    // do. With m[1][1] at 1 and 1000 rows a texel is 0.002 and the factor 1.0014.
    ViewTransform raised = frame.view.transform;
    auto& m = raised.projection.m;
    const float texel = 2 / (m[1][1] * frame.sizes.requested.y);  // at a distance of 1
    m[3][2] *= 1 + 0.7f * texel;
    return raised;
}

void Canvas::Finish(CommandBuffer& commands, const OverlayCallback& overlay) const {
    RenderOutputDescriptor last = KeepContents(color, depth);
    last.depth.load = LoadAction::Clear;
    // Without multisampling both are the same texture and there is nothing to resolve. With it the
    // encoder is needed even when there is no overlay, since it carries the resolve.
    if (color != output) {
        last.colors[0].resolveTexture = output;
        last.colors[0].store = StoreAction::Resolve;
    }
    RenderCommandEncoder encoder(commands, last);
    if (overlay)
        overlay(encoder);
}

// Two bars over what the view shows beyond the camera's own shape
void Canvas::DrawAspectMask(RenderCommandEncoder& encoder) const {
    const RenderCamera& camera = frame.camera;
    if (!camera.hasAspectRatio)
        return;
    encoder.ResetState();
    encoder.SetViewTransform({.projection = frame.view.GetPixelProjection()});
    encoder.bound.vertexProgram = frame.resources.GetProgram(Shaders::UIColorVS);
    encoder.bound.fragmentProgram = frame.resources.GetProgram(Shaders::UIColorFS);
    encoder.SetColorParameters(camera.maskColor, frame.view.outputColorMode);
    if (camera.maskColor.alpha != 255)
        encoder.SetAlphaBlending();

    const float width = frame.view.logicalRectangle.width;
    const float height = frame.view.logicalRectangle.height;
    // In a view of 1920 by 1080, a ratio of 4:3 leaves two bars of 240 by 1080 at the sides, and a
    // ratio of 2.4 leaves two of 1920 by 140 above and below.
    const bool atSides = camera.aspectRatio <= width / height;
    const float barWidth = atSides ? std::trunc((width - camera.aspectRatio * height) / 2) : width;
    const float barHeight =
        atSides ? height : std::trunc((height - width / camera.aspectRatio) / 2);
    encoder.bound.objectTransform.m[0][0] = barWidth;
    encoder.bound.objectTransform.m[1][1] = barHeight;
    frame.resources.quadXY.Draw(encoder);
    // One of the two differences is 0, so the same line moves the second bar to the far side in
    // both cases, by (1680, 0) or (0, 940) in these examples.
    encoder.bound.objectTransform.SetTranslation({width - barWidth, height - barHeight});
    frame.resources.quadXY.Draw(encoder);
}

}  // namespace UI::Gx
