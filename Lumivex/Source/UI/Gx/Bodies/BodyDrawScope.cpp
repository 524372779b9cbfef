/*
 * Holds the draw state that passes of bodies share and changes it one body at a time. A pass first
 * calls Place, which sets transform, winding and pose or rejects the body, then binds a material
 * or programs and draws. All of it writes to the encoder's own record, which the destructor puts
 * back as it was.
 */
#include "UI/Gx/Bodies/BodyDrawScope.h"

#include "UI/Gx/Bodies/BodyRenderInstance.h"
#include "UI/Gx/Bodies/BodySkin.h"
#include "UI/Gx/Bodies/MaterialCache.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Resources/TextureCache.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Frustum;
using Platform::Graphics::Cull;

BodyDrawScope::BodyDrawScope(RenderCommandEncoder& encoder, const RenderView& view,
                             RenderResources& resources, TextureCache& textures)
    : encoder(encoder),
      bound(encoder.bound),
      view(view),
      resources(resources),
      textures(textures),
      outerState(encoder.bound) {
    // The outer state was copied in the initialiser list, before this clears the record. Scissor
    // and stencil are carried over, so the caller's clipping still holds for the bodies.
    bound = {};
    bound.scissorEnabled = outerState.scissorEnabled;
    bound.scissor = outerState.scissor;
    bound.stencil = outerState.stencil;
    bound.stencilReference = outerState.stencilReference;
    bound.depthWrite = true;
    bound.depthCompare = DepthCompare::Less;
}

BodyDrawScope::~BodyDrawScope() {
    bound = outerState;
    encoder.SetAllowInstancing(false);
}

// The transform is already written when the frustum test fails, so after false the caller must not
// draw with what is bound.
bool BodyDrawScope::Place(const BodyRenderInstance& instance) {
    if (!instance.mesh)
        return false;
    const bool isAdjusted = instance.HasOwnTransformIn(view);
    bound.objectTransform = isAdjusted ? instance.GetDrawTransform(view) : instance.worldMatrix;
    const auto bounds = isAdjusted ? instance.GetBounds(bound.objectTransform) : instance.bounds;
    // A rectangle must also learn of the parts that lie outside it.
    if (view.passKind != PassKind::RectanglePick &&
        view.frustum.ClassifySphere(bounds.centre, bounds.radius) == Frustum::Side::Outside)
        return false;

    // A reflected view and a mirrored body each reverse the winding of triangles. Both together
    // cancel out: front faces are counter-clockwise when neither or both apply, clockwise when
    // just one does.
    bound.frontCounterClockwise = view.IsReflection() == instance.isMirrored;
    // A body without a skin must clear the pose that the body before it left bound.
    if (instance.skin)
        bound.vertexStorage = instance.skin->GetBuffer();
    else if (bound.vertexStorage)
        bound.vertexStorage = nullptr;
    return true;
}

bool BodyDrawScope::BindMaterial(const BodyRenderInstance& instance) {
    if (!instance.material || !instance.material->device)
        return false;
    if (bound.material != instance.material->device)
        bound.material = instance.material->device;
    SetCulling(instance);
    return true;
}

// Without a material both sides are drawn.
void BodyDrawScope::SetCulling(const BodyRenderInstance& instance) {
    bound.cull = instance.material && !instance.material->isDoubleSided ? Cull::Back : Cull::None;
}

void BodyDrawScope::SetPrograms(const ShaderProgram& vertex, const ShaderProgram& fragment) {
    bound.vertexProgram = resources.GetProgram(vertex);
    bound.fragmentProgram = resources.GetProgram(fragment);
}

// Needs an instance with both a panel and a mesh. Without a mask the texture slot is empty.
void BodyDrawScope::DrawPanel(const BodyRenderInstance& instance, const ShaderProgram& fragment,
                              const Core::Imaging::Image* mask, const char* maskName) {
    const LedPanel& panel = *instance.panel;
    bound.textures[0] =
        mask ? textures.RequestImageTexture(encoder, *mask, true, maskName) : nullptr;
    // The luminance is the mean over the face, so the lit part must be brighter: 1000 cd/m² with a
    // quarter of each cell lit gives 4000. The lower bound keeps a lit fraction of zero from
    // dividing by zero.
    encoder.SetScaleMatrixParameters(panel.cellSize.x, panel.cellSize.y,
                                     panel.luminance / std::max(panel.litFraction, 0x1p-14f));
    SetPrograms(Shaders::PanelVS, fragment);
    bound.namesLevels = true;
    instance.mesh->Draw(encoder);
    // What only panels use is reset, so that the next body in the pass doesn't inherit it.
    bound.namesLevels = false;
    bound.fragmentParameters3 = {};
    bound.textures[0] = nullptr;
}

void BodyDrawScope::DrawPanelPixelMask(const BodyRenderInstance& instance) {
    DrawPanel(instance, Shaders::EmissivePanelFS, instance.panel->pixelMask.Get(),
              "Panel Pixel Mask");
}

}  // namespace UI::Gx
