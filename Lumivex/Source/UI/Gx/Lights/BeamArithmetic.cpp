/*
 * Boils the slots and wheels of a beam down to a filter colour, a frost, an angle to draw and a
 * scale for prisms. Colour and frost walk the frames through ForEachFilter and multiply, so that
 * filters may come in any order. ComputeDrawnAngle takes the frost as an argument and widens the
 * cone by it. Nothing is kept between calls.
 */
#include "UI/Gx/Lights/BeamArithmetic.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Model/Base/Optics/LightBeamState.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::BeamProfile;
using Model::Base::FrameState;
using Model::Base::LightBeamRealTimeParameters;
using Model::Base::LightBeamState;

namespace {

// Calls the function with each filter and the share of the beam that it covers.
template <typename Function>
void ForEachFilter(const LightBeamRealTimeParameters& parameters, Function function) {
    const auto offer = [&](const FrameState& frame, float share) {
        if (frame.Kind == FrameState::Kinds::Filter)
            function(frame, share);
    };
    for (const FrameState& frame : parameters.SlotFrames)
        offer(frame, 1);
    for (const auto& wheel : parameters.Wheels) {
        offer(wheel.Slot, 1 - wheel.Blend);
        offer(wheel.NextSlot, wheel.Blend);
    }
}

}  // namespace

Vector3f ComputeBeamFilterColor(const LightBeamRealTimeParameters& parameters) {
    Vector3f color{1, 1, 1};
    ForEachFilter(parameters, [&](const FrameState& filter, float share) {
        // A filter over half the beam has half its effect: a red of 0.2 at share 0.5 lets 0.6
        // through.
        color.x *= std::lerp(1.0f, filter.FilterColor.x, share);
        color.y *= std::lerp(1.0f, filter.FilterColor.y, share);
        color.z *= std::lerp(1.0f, filter.FilterColor.z, share);
    });
    return color;
}

float ComputeBeamFrost(const LightBeamRealTimeParameters& parameters) {
    float spread = 1 + parameters.Frost;
    ForEachFilter(parameters, [&](const FrameState& filter, float share) {
        // Spreads multiply: a frost of 0.2 with a filter of 0.5 both ways gives 1.2 * 1.5 - 1 =
        // 0.8.
        spread *= 1 + share * (filter.HorizontalFrost + filter.VerticalFrost) / 2;
    });
    const float frost = std::clamp(spread - 1, 0.0f, 1.0f) + 0.75f * (1 - parameters.Focus);
    // A sum below zero, from a focus above 1, and one that is not a number both end as 0.
    return frost > 0 ? std::min(frost, 1.0f) : 0;
}

float WidenByFrost(float angle, float frost) {
    return WidenCone(angle, 1 + 0.16f * frost);
}

float WidenCone(float angle, float times) {
    constexpr float toHalfRadians = std::numbers::pi_v<float> / 360;
    // At 180 degrees the half angle has no finite tangent, so such angles stay as they are.
    if (times == 1 || angle >= 180)
        return angle;
    // The width of a spot goes with the tangent of the half angle: 90 degrees made twice as wide
    // become 2 * atan(2), about 127.
    return std::atan(times * std::tan(angle * toHalfRadians)) / toHalfRadians;
}

float ComputeDrawnAngle(const LightBeamState& state, float frost) {
    constexpr float narrowest = 0.1f;
    const LightBeamRealTimeParameters& beam = state.Parameters;
    const float cutoff = std::max(beam.GetZoomedAngle(&BeamProfile::CutoffAngle), narrowest);
    const float drawn =
        beam.GetZoomedAngle(state.Photometry ? &BeamProfile::TailAngle : &BeamProfile::CutoffAngle);
    // The cutoff angle is widened, and the drawn one grows by the same ratio. The floor under the
    // cutoff keeps this division from zero.
    return std::max(drawn * WidenByFrost(cutoff, frost) / cutoff, narrowest);
}

float ComputeGoboExtentScale(const LightBeamRealTimeParameters& parameters, bool useTailAngle) {
    const float fieldShare = parameters.GetZoomedAngleRatio(useTailAngle);
    const auto getScale = [&](const FrameState& frame, float share) {
        return frame.HasFacets()
                   ? std::lerp(1.0f, frame.Segments->GetExtentFactor(fieldShare), share)
                   : 1;
    };
    for (const FrameState& frame : parameters.SlotFrames) {
        // The first scale other than 1 wins, slots before wheels; prisms after it are not
        // multiplied in.
        if (const float scale = getScale(frame, 1); scale != 1)
            return scale;
    }
    for (const auto& wheel : parameters.Wheels) {
        const float scale =
            getScale(wheel.Slot, 1 - wheel.Blend) * getScale(wheel.NextSlot, wheel.Blend);
        if (scale != 1)
            return scale;
    }
    return 1;
}

}  // namespace UI::Gx
