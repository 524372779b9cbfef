/*
 * Sets up the passes that draw the scene, and the stencil marks that keep reflections inside their
 * mirrors. MarkReflectionPlanes goes first and gives each shown plane its own stencil value. A
 * ScenePass then loads those marks unchanged and, when its view is a reflection, draws only
 * against the mark of its mirror and clips at the mirror's plane.
 */
#include "UI/Gx/Viewport/ScenePass.h"

#include "Model/Base/Scenery/ReflectionPlane.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Scene/ReflectionPlanes.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Platform::Graphics::Compare;
using Platform::Graphics::StencilOperation;

namespace {

// From below a plane is no mirror.
constexpr StencilDescription markStencil{.front = {.pass = StencilOperation::Replace},
                                         .back = {.compare = Compare::Never}};

// Runs before the encoder base is constructed, since the output has to be complete by then. The
// stencil is attached only if the scene has reflection planes, and is kept on load because
// clearing it would wipe the marks.
RenderOutputDescriptor Complete(const FrameContext& frame, RenderOutputDescriptor output,
                                const TextureHandle& marks, FrameSizes::Size size) {
    output.region = size;
    if (marks && !frame.scene.GetReflectionPlanes().empty())
        output.stencil = {.texture = marks, .load = LoadAction::Keep};
    return output;
}

}  // namespace

ScenePass::ScenePass(const FrameContext& frame, const RenderOutputDescriptor& output,
                     const TextureHandle& marks, FrameSizes::Size size,
                     std::source_location recorder)
    : RenderCommandEncoder(frame.GetCommands(), Complete(frame, output, marks, size), recorder),
      resources(frame.resources) {
    SetViewport(0, 0, size.x, size.y);
    SetViewTransform(frame.view.transform);
    if (!frame.view.IsReflection())
        return;
    // Clipping applies to every reflection, while the stencil test needs a buffer with marks.
    passParameters = WriteClipPlane(*this, *frame.view.reflectionPlane, true);
    if (marks)
        KeepToMirror(bound, frame.view.reflectionIndex);
}

// Draws a single triangle and adds its result to the target. A null program returns before any
// state is touched; otherwise the blending and both programs stay bound for later draws.
void ScenePass::AddOverViewport(const Program* program) {
    if (!program)
        return;
    SetAdditiveBlending();
    bound.vertexProgram = resources.GetProgram(Shaders::ScreenspaceVS);
    bound.fragmentProgram = program;
    Draw(Platform::Graphics::Primitive::Triangles, 3);
}

void MarkReflectionPlanes(const FrameContext& frame, const TextureHandle& depth,
                          FrameSizes::Size size) {
    RenderOutputDescriptor output;
    output.region = size;
    output.depth.texture = output.stencil.texture = depth;
    RenderCommandEncoder encoder(frame.GetCommands(), output);
    encoder.SetViewport(0, 0, size.x, size.y);
    // Takes the view matrix of the frame, not that of the view's own transform, together with the
    // view's projection.
    encoder.SetViewTransform({frame.view.frameViewMatrix, frame.view.transform.projection});
    // With depth written as well, the plane with the smaller depth keeps its mark where two
    // overlap, whichever is drawn first.
    encoder.bound.depthCompare = DepthCompare::Less;
    encoder.bound.depthWrite = true;
    encoder.bound.stencil = &markStencil;
    encoder.bound.vertexProgram = frame.resources.GetProgram(Shaders::BasicVS);
    for (const Model::Base::ReflectionPlane* plane : GetShownReflectionPlanes(frame.scene)) {
        const float width = plane->Width, length = plane->Depth;
        // Scales by the plane's size and moves its middle to the origin before the placement
        // applies. With a width of 4, an x of 0 to 1 becomes -2 to 2.
        const Matrix4f centred{
            {{width, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, length, 0}, {-width / 2, 0, -length / 2, 1}}};
        encoder.bound.objectTransform = centred * GetPlanePlacement(*plane);
        // Raised before the draw, so the first plane already differs from the starting value. The
        // order of the shown planes thus decides the marks, and reflectionIndex has to follow the
        // same order.
        ++encoder.bound.stencilReference;
        frame.resources.quadXZ.Draw(encoder);
    }
}

}  // namespace UI::Gx
