#pragma once

#include <functional>

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Scene/RenderCamera.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Viewport/FrameSizes.h"
#include "UI/Gx/Viewport/RenderTargets.h"

namespace UI::Gx {

class ProjectRenderer;
class RenderResources;

// Draws over the finished picture. Its encoder has the identity for a view, and cleared depth.
using OverlayCallback = std::function<void(RenderCommandEncoder&)>;

// What the passes of one frame or pick work with. What is still unsent is submitted at its end.
class FrameContext {
public:
    FrameContext(RenderResources& resources, ProjectRenderer& scene, RenderTargets& targets,
                 RenderView& view, const RenderCamera& camera);
    ~FrameContext();
    FrameContext(const FrameContext&) = delete;

    // Another one after each Submit, so no encoder may be open then.
    CommandBuffer& GetCommands() const { return *commands; }
    void Submit();
    void SubmitIfStaged();

    // The scene's renderers draw what belongs to this kind of pass.
    void DrawScene(RenderCommandEncoder& encoder, PassKind kind) const;

    RenderResources& resources;
    ProjectRenderer& scene;
    RenderTargets& targets;
    RenderView& view;
    const RenderCamera& camera;
    FrameSizes sizes;  // of a lit frame

private:
    CommandBuffer* commands;
};

// Draws on what the textures hold. Either may be null.
RenderOutputDescriptor KeepContents(const TextureHandle& color, const TextureHandle& depth);

}  // namespace UI::Gx
