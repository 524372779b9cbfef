#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
struct LightBeamRealTimeParameters;
}

// What the frames in a beam do to it as a whole. A wheel between two slots counts both in
// proportion.
namespace UI::Gx {

// What all its filters let through, in linear ACEScg.
Core::Types::Composite::Vector3f ComputeBeamFilterColor(
    const Model::Base::LightBeamRealTimeParameters& parameters);

// From 0 to 1: its own frost, that of its filters, and the blur of a lens that is out of focus.
float ComputeBeamFrost(const Model::Base::LightBeamRealTimeParameters& parameters);
float WidenByFrost(float angle, float frost);  // a full angle in degrees

// How many times wider its first prism makes it.
float ComputeGoboExtentScale(const Model::Base::LightBeamRealTimeParameters& parameters,
                             bool useTailAngle);

}  // namespace UI::Gx
