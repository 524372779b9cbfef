#pragma once

#include "Platform/Windowing/Types.h"
#include "UI/Gx/Scene/RenderCamera.h"
#include "UI/Gx/Viewport/FrameContext.h"

namespace UI::Gx {
class ViewportRenderer;
}

namespace UI::Support {

// What the viewport renderer needs to draw a view of the project once: for a frame, a pick or a
// still. Made on the stack, with the project held for reading as long as it lives.
class ViewShot {
public:
    static constexpr Gx::RenderOptions stillOptions{
        .qualityPreset = Gx::RenderOptions::offlinePreset, .adaptiveQuality = false};

    ViewShot(const Model::Base::SimulatorView& node, Platform::Windowing::Size size,
             const Application::Configuration& configuration,
             Gx::OutputColorMode colorMode = Gx::OutputColorMode::Standard);

    // Leaves the stage alone in the picture: no selection, grid or widgets.
    void HideAids();

    // Draws without a window, in Bgra8 or, with the view's hdrOutput, in four half floats. Null
    // when the device has failed or cannot make a picture of this size. The device may still be at
    // work when this returns; reading the picture waits for it, and needs no hold on the project.
    Gx::TextureHandle Draw(Gx::ViewportRenderer& viewport, Gx::Renderer& renderer,
                           const Gx::RenderOptions& options,
                           const Gx::OverlayCallback& overlay = nullptr);
    // Both at once. False when there is no picture.
    bool ReadBack(Gx::ViewportRenderer& viewport, Gx::Renderer& renderer,
                  const Gx::RenderOptions& options, void* destination);

    Gx::RenderView view;
    Gx::RenderCamera camera;
};

}  // namespace UI::Support
