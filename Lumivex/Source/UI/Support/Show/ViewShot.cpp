/*
 * Sets up a render view and a camera from a simulator view and draws them into a texture made for
 * that one picture. ReadBack builds on Draw and reads out the pixels. HideAids changes the view's
 * flags, so it must come before the drawing.
 */
#include "UI/Support/Show/ViewShot.h"

#include "Core/Windows/Direct3D11/Adapter.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Viewport/ViewportRenderer.h"

namespace UI::Support {

ViewShot::ViewShot(const Model::Base::SimulatorView& node, Platform::Windowing::Size size,
                   const Application::Configuration& configuration, Gx::OutputColorMode colorMode)
    : view({0, 0, size.width, size.height}, configuration, colorMode) {
    view.SetFromSimulatorView(node);
    camera.SetFromCamera(*node.Camera.Get());
}

void ViewShot::HideAids() {
    view.selectionShown = view.gridShown = view.gridAxesShown = view.widgetsShown = false;
}

Gx::TextureHandle ViewShot::Draw(Gx::ViewportRenderer& viewport, Gx::Renderer& renderer,
                                 const Gx::RenderOptions& options,
                                 const Gx::OverlayCallback& overlay) {
    const auto [width, height] = view.GetPixelSize();
    // Tested while the sizes are still signed: a width of -1 would turn into 4294967295 in the
    // description below.
    if (!renderer.GetAdapter().IsHealthy || width <= 0 || height <= 0)
        return nullptr;
    const Gx::TextureHandle target = renderer.CreateTexture(
        {.flags = Gx::TextureDescription::RenderTarget,
         .format = view.hdrOutput ? Gx::Format::Rgba16Float : Gx::Format::Bgra8Srgb,
         .width = uint32_t(width),
         .height = uint32_t(height),
         .name = "Save Image"});
    // The device can fail during the rendering, so its health is asked again before the texture is
    // handed out.
    const bool isDrawn = target && viewport.Render(target, view, camera, options, overlay) &&
                         renderer.GetAdapter().IsHealthy;
    return isDrawn ? target : nullptr;
}

bool ViewShot::ReadBack(Gx::ViewportRenderer& viewport, Gx::Renderer& renderer,
                        const Gx::RenderOptions& options, void* destination) {
    const Gx::TextureHandle picture = Draw(viewport, renderer, options);
    const auto [width, height] = view.GetPixelSize();
    // The region has the size Draw gave the texture. Without a picture the destination stays
    // untouched.
    return picture && renderer.ReadTexture(*picture, destination, 0, 0, width, height);
}

}  // namespace UI::Support
