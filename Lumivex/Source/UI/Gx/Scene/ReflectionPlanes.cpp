/*
 * Serves the passes that draw mirrors and what they reflect. It limits the planes to those that
 * get a stencil mark, places them in the scene, restricts drawing to one mirror's pixels and hands
 * its plane to the shaders.
 */
#include "UI/Gx/Scene/ReflectionPlanes.h"

#include <algorithm>

#include "Core/Types/Plane.h"
#include "Model/Base/Objects/Object.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Scene/ProjectRenderer.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;

std::span<Model::Base::ReflectionPlane* const> GetShownReflectionPlanes(
    const ProjectRenderer& scene) {
    const auto planes = scene.GetReflectionPlanes();
    return planes.first(std::min(planes.size(), maxReflectionPlanes));
}

// Vectors are rows here, so the left matrix applies first: the scene transformation, then the
// motion.
Matrix4f GetPlanePlacement(const Model::Base::Object& plane) {
    return plane.GetSceneTransformation() * plane.MotionTransformation.Get();
}

void KeepToMirror(DrawState& bound, size_t position) {
    using Platform::Graphics::Compare;
    // Static, because the draw state keeps only a pointer to it. The write mask of 0 preserves the
    // marks for later draws.
    static constexpr StencilDescription isMarked{
        .writeMask = 0, .front = {.compare = Compare::Equal}, .back = {.compare = Compare::Equal}};
    bound.stencil = &isMarked;
    bound.stencilReference = uint8_t(position);
}

ParameterBlock WriteClipPlane(RenderCommandEncoder& encoder, const Model::Base::Object& plane,
                              bool clips) {
    struct {
        Core::Types::Plane plane;
        uint32_t enabled;
    } block{{{0, 1, 0}}, clips};
    // Scaling y = 0 in its own space leaves the same plane, so the scale can go.
    block.plane.Transform(GetPlanePlacement(plane).WithoutScale());
    return encoder.WriteParameters(block);
}

}  // namespace UI::Gx
