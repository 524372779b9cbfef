#pragma once

#include <cstdint>
#include <optional>

#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Gx/Viewport/AdaptiveQuality.h"
#include "UI/Gx/Viewport/FrameContext.h"
#include "UI/Gx/Viewport/FrameRate.h"
#include "UI/Gx/Viewport/FrameTiming.h"
#include "UI/Gx/Viewport/Haze.h"
#include "UI/Gx/Viewport/PostProcessing.h"

namespace Model::Base {
class Project;
}

namespace UI::Gx {

// Draws the frames of one view of a project, and finds what lies under the pointer.
//
//   prepare the scene -+- lit:  LitScene -> PostProcessing -> heat map -> overlays -+-> output
//                      +- else: the plan -------------------------------------------+
//
// Main thread only, with the project held for reading during each call. It must go before the
// project and the resources.
class ViewportRenderer {
public:
    using Pixel = Core::Types::Composite::Vector2i;

    ViewportRenderer(Model::Base::Project& project, RenderResources& resources);
    ~ViewportRenderer();
    ViewportRenderer(const ViewportRenderer&) = delete;

    // The output has the view's size in pixels: Bgra8Srgb or a window, or with hdrOutput
    // Rgba16Float. Everything is submitted, but not presented. False for an empty view, and when
    // the device cannot make the targets.
    bool Render(const TextureHandle& output, RenderView& view, const RenderCamera& camera,
                const RenderOptions& options, const OverlayCallback& overlay = nullptr);

    // These two leave their result in the list's `picked`. They heed the view's includeUnselectable
    // and hideMarkedObjects, and take pixels of the device.
    void PickAtPoint(RenderView& view, const RenderCamera& camera, Pixel pixel, PickList& list);
    // Dragged to the right it takes all that lies wholly inside, else all that it touches.
    void PickInRectangle(RenderView& view, const RenderCamera& camera, Pixel from, Pixel to,
                         PickList& list);
    // The point of the world that a logical pixel shows
    std::optional<Core::Types::Composite::Vector3f> PickAtPixel(RenderView& view,
                                                                const RenderCamera& camera,
                                                                Pixel pixel);

    const FrameTiming& GetTiming() const { return timing; }
    const FrameSizes& GetSizes() const { return sizes; }  // of the last lit frame

private:
    bool RenderLit(FrameContext& frame, const TextureHandle& output,
                   const OverlayCallback& overlay);
    bool RenderStill(FrameContext& frame);
    bool RenderPlan(FrameContext& frame, const TextureHandle& output,
                    const OverlayCallback& overlay);
    void PrepareScene(const FrameContext& frame);
    bool UpdateNativeTargets(const FrameContext& frame);
    float AdvanceClock();  // seconds of the simulation since the last lit frame
    float ChooseLevel(const RenderOptions& options);
    float GetCeiling() const;
    double GetTimeShare() const;
    void DrawStatistics(RenderCommandEncoder& encoder, const RenderView& view);
    Core::Types::String FindWarning(const RenderView& view) const;
    bool BeginPick(const FrameContext& frame, PickList* list);

    RenderResources& resources;
    ProjectRenderer& scene;
    const bool canMultisample, canMultisampleHdr;

    RenderTargets targets;
    FrameSizes sizes;
    Haze haze;
    PostProcessing postProcessing;

    FrameTiming timing;
    FrameRate frameRate;
    AdaptiveQuality quality;
    uint32_t simulationTime;  // milliseconds, of the last lit frame
    bool isLit = false;       // as it was drawn last

    Support::PrimitiveBuffer texts;
    PrimitiveRenderer textRenderer;
};

}  // namespace UI::Gx
