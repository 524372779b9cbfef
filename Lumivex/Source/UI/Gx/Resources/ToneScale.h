#pragma once

#include <array>

namespace UI::Gx {

// The single-stage tone scale of ACES 1.1: from the scene's light, where 0.18 is middle grey, to
// cd/m² of a display. On logarithmic axes each half is a quadratic B-spline of three spans.
//
//   peak |               ___.---- max
//    4.8 |         mid ./
//   1e-4 | min ___.--'
struct ToneScaleParameters {
    struct Point {
        float x, y, slope;
    };

    Point min, mid, max;
    std::array<float, 6> low, high;  // coefficients, as common logarithms
};

// A shift of one stop makes the curve take half the light for the same luminance.
ToneScaleParameters InitToneScaleParameters(float peakLuminance, float exposureShift);
// The curve for a display on which middle grey has this luminance.
ToneScaleParameters GetDisplayToneScale(float midGreyLuminance, float peakLuminance);

// The scene's value that is shown with this luminance.
float InverseToneScale(float luminance, const ToneScaleParameters& scale);

}  // namespace UI::Gx
