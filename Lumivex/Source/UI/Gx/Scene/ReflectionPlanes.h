#pragma once

#include <cstddef>
#include <span>

#include "Core/Types/Composite/Matrix4f.h"
#include "UI/Gx/Device/CommandBuffer.h"

namespace Model::Base {
class Object;
class ReflectionPlane;
}  // namespace Model::Base

namespace UI::Gx {

class ProjectRenderer;
class RenderCommandEncoder;
struct DrawState;

// Each costs a frame of its own.
constexpr size_t maxReflectionPlanes = 16;

// The first ones of the project. The stencil knows each by its position here, from 1 on.
std::span<Model::Base::ReflectionPlane* const> GetShownReflectionPlanes(
    const ProjectRenderer& scene);

// From its own space, where it is the plane y = 0, to where a live view sees it.
Core::Types::Composite::Matrix4f GetPlanePlacement(const Model::Base::Object& plane);

// Draws only at the pixels whose mark in the stencil is that of this plane.
void KeepToMirror(DrawState& bound, size_t position);

// The block of Common/ReflectionPlane.glsl. When it `clips`, what lies behind the mirror is left
// out.
ParameterBlock WriteClipPlane(RenderCommandEncoder& encoder, const Model::Base::Object& plane,
                              bool clips);

}  // namespace UI::Gx
