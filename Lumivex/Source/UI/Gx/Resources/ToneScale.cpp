/*
 * Builds a display's tone curve from two spline halves that meet at middle grey, and inverts such
 * a curve. GetDisplayToneScale needs both: it inverts an unshifted curve to find the scene value
 * that has the wanted luminance, then builds the curve again, shifted so that 0.18 takes the place
 * of this value. The splines hold luminances as common logarithms, and nothing is kept between
 * calls.
 */
#include "UI/Gx/Resources/ToneScale.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

namespace {

constexpr float midGrey = 0.18f, midLuminance = 4.8f, midSlope = 1.55f;
constexpr float minLuminance = 0.0001f, minStops = -15;
constexpr int spanCount = 3;

// Where a value lies between two others, from 0 to 1.
float GetShare(float value, float from, float to) {
    return std::clamp((value - from) / (to - from), 0.0f, 1.0f);
}

// From 0 to 1 over the whole spline, which must rise.
float InvertSpline(const std::array<float, 6>& coefficients, float logY) {
    const auto getKnot = [&](int i) { return (coefficients[i] + coefficients[i + 1]) / 2; };
    int span = 0;
    while (span + 1 < spanCount && logY > getKnot(span + 1))
        ++span;
    const float* c = &coefficients[span];
    const float square = c[0] / 2 - c[1] + c[2] / 2, linear = c[1] - c[0];
    // The place t in the span solves square * t² + linear * t + constant = 0. The form used below
    // never divides by square, which is 0 where a span is straight.
    const float constant = getKnot(span) - logY;
    const float root = std::sqrt(std::max(linear * linear - 4 * square * constant, 0.0f));
    return (span + 2 * constant / (-root - linear)) / spanCount;
}

}  // namespace

ToneScaleParameters InitToneScaleParameters(float peakLuminance, float exposureShift) {
    const float logPeak = std::log10(peakLuminance), logMid = std::log10(midLuminance);
    // From cinema to the brightest display
    const float range = GetShare(logPeak, std::log10(48.0f), 4);
    const float maxStops = std::lerp(6.5f, 18.0f, range);
    const float bend = std::lerp(0.89f, 0.90f, range);
    // Puts the first two coefficients equally far below and above logMid, so that the curve starts
    // there with midSlope. For 6.5 stops a span is 6.5 * 0.30103 / 3 = 0.652 wide, which makes
    // this 0.505.
    const float halfRise = midSlope / 2 * maxStops * std::log10(2.0f) / spanCount;
    const auto getX = [&](float stops) { return midGrey * std::exp2(stops - exposureShift); };
    return {{getX(minStops), minLuminance, 0},
            {getX(0), midLuminance, midSlope},
            {getX(maxStops), peakLuminance, 0},
            {-4, -4, -3.1573765f, -0.48525f, 1.8477325f, 1.8477325f},
            {logMid - halfRise, logMid + halfRise, std::lerp(logMid, logPeak, bend), logPeak,
             logPeak, logPeak}};
}

ToneScaleParameters GetDisplayToneScale(float midGreyLuminance, float peakLuminance) {
    const float grey =
        InverseToneScale(midGreyLuminance, InitToneScaleParameters(peakLuminance, 0));
    return InitToneScaleParameters(peakLuminance, std::log2(grey / midGrey));
}

float InverseToneScale(float luminance, const ToneScaleParameters& scale) {
    // Negated so that NaN ends here too, along with 0 and negative values, which have no
    // logarithm.
    if (!(luminance > scale.min.y))
        return scale.min.x;
    if (luminance >= scale.max.y)
        return scale.max.x;
    const bool isLow = luminance <= scale.mid.y;
    const float from = isLow ? scale.min.x : scale.mid.x, to = isLow ? scale.mid.x : scale.max.x;
    return from *
           std::pow(to / from, InvertSpline(isLow ? scale.low : scale.high, std::log10(luminance)));
}

}  // namespace UI::Gx
