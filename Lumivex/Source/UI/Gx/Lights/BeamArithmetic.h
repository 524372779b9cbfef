#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Optics/LightSourceKind.h"

namespace Model::Base {
struct LightBeamRealTimeParameters;
struct LightBeamState;
}  // namespace Model::Base

// What its kind and its frames do to a beam as a whole. A wheel between two slots counts both in
// proportion.
namespace UI::Gx {

// A video or a laser frame, and nothing without one.
inline bool ShowsPictures(Model::Base::LightSourceKind kind) {
    using enum Model::Base::LightSourceKind;
    return kind == Video || kind == Laser || kind == VideoPanel;
}

// It throws no light: its face is all there is to see.
inline bool IsLookedAt(Model::Base::LightSourceKind kind) {
    using enum Model::Base::LightSourceKind;
    return kind == Glow || kind == VideoPanel;
}

// What all its filters let through, in linear ACEScg.
Core::Types::Composite::Vector3f ComputeBeamFilterColor(
    const Model::Base::LightBeamRealTimeParameters& parameters);

// From 0 to 1: its own frost, that of its filters, and the blur of a lens that is out of focus.
float ComputeBeamFrost(const Model::Base::LightBeamRealTimeParameters& parameters);

// Angles are full ones in degrees. The second is that of a beam whose spot on a wall is so many
// times wider, and the third what is drawn of a beam with that frost, but without its prism.
float WidenByFrost(float angle, float frost);
float WidenCone(float angle, float times);
float ComputeDrawnAngle(const Model::Base::LightBeamState& state, float frost);

// How many times wider its first prism makes its spot. While that moves in, its facets spread
// apart, so that no light appears or vanishes.
float ComputeGoboExtentScale(const Model::Base::LightBeamRealTimeParameters& parameters,
                             bool useTailAngle);

}  // namespace UI::Gx
