/*
 * Holds the command buffer that the passes of a frame record into, and replaces it at each
 * submission, so that there is one to record into until the destructor sends the last.
 */
#include "UI/Gx/Viewport/FrameContext.h"

#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

namespace UI::Gx {

FrameContext::FrameContext(RenderResources& resources, ProjectRenderer& scene,
                           RenderTargets& targets, RenderView& view, const RenderCamera& camera)
    : resources(resources),
      scene(scene),
      targets(targets),
      view(view),
      camera(camera),
      commands(&resources.renderer.AcquireCommandBuffer()) {}

FrameContext::~FrameContext() {
    commands->Submit();
}

void FrameContext::Submit() {
    // References taken from GetCommands earlier still name the buffer that is sent here, so they
    // must be fetched again.
    commands->Submit();
    commands = &resources.renderer.AcquireCommandBuffer();
}

void FrameContext::SubmitIfStaged() {
    if (!view.options.IsStaged())
        return;
    // Set before Submit, after which commands points to the next buffer.
    commands->flushAfterwards = true;
    Submit();
}

void FrameContext::DrawScene(RenderCommandEncoder& encoder, PassKind kind) const {
    // This changes the shared view, where the kind stays until the next call.
    view.passKind = kind;
    scene.DrawViewGeometry(encoder, view);
}

RenderOutputDescriptor KeepContents(const TextureHandle& color, const TextureHandle& depth) {
    RenderOutputDescriptor output;
    output.colors[0] = {.texture = color, .load = LoadAction::Keep};
    output.depth = {.texture = depth, .load = LoadAction::Keep};
    return output;
}

}  // namespace UI::Gx
