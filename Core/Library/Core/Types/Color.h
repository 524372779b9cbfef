#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "Core/Types/Composite/Matrix3f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types {

// A colour of the user interface and of 8-bit images, gamma-encoded, and the conversions between
// the spaces in which light is computed. Triples hold the components of their space in its own
// order: r g b, X Y Z, L a b, or hue (in degrees), saturation and lightness. "Linear" is in
// proportion to light; the white of all spaces is D65.
struct Color {
    uint8_t red = 0, green = 0, blue = 0, alpha = 255;

    bool operator==(const Color&) const = default;

    // 0xAARRGGBB, as files hold it.
    static constexpr Color FromArgb(uint32_t argb) {
        return {uint8_t(argb >> 16), uint8_t(argb >> 8), uint8_t(argb), uint8_t(argb >> 24)};
    }
    constexpr uint32_t ToArgb() const {
        return uint32_t(alpha) << 24 | red << 16 | green << 8 | blue;
    }
    // Dark for bright, by the amount of light.
    Color InvertInLinearLight() const;

    using Vector3f = Composite::Vector3f;
    using Matrix3f = Composite::Matrix3f;

    static Vector3f RgbToHsl(const Vector3f& rgb);
    static Vector3f HslToRgb(const Vector3f& hsl);

    static const std::array<float, 256>& SrgbToLinearTable();  // for 8-bit components
    static Vector3f LinearToSrgb(const Vector3f& rgb);         // does not clamp
    static Vector3f SrgbToXyz(const Vector3f& rgb);
    static Vector3f XyzToSrgb(const Vector3f& xyz);            // clamped to 0..1
    static Vector3f XyzToSrgbNormalized(const Vector3f& xyz);  // as bright as can be shown
    static Vector3f LabToXyz(const Vector3f& lab);

    // x, y and 1. Temperatures outside 1667 to 25000 kelvin give the nearest of these.
    static Vector3f ChromaticityFromTemperature(float kelvin);
    // In kelvin; none for black and for colours far from those of glowing bodies.
    static std::optional<float> TemperatureFromXyz(const Vector3f& xyz);

    // Linear sRGB whose largest component is 1; black for y = 0.
    static Vector3f RgbFromChromaticity(float x, float y);

    // Take colours as rows: xyz * matrix.
    static Matrix3f ChromaticAdaptation(const Vector3f& sourceWhite, const Vector3f& targetWhite);
    struct RgbMatrices {
        Matrix3f toXyz, fromXyz;
    };
    // The primaries are chromaticities x, y, the white is in XYZ. No use for primaries in a line.
    static RgbMatrices MatrixFromPrimaries(const Vector3f& red, const Vector3f& green,
                                           const Vector3f& blue, const Vector3f& white);
};

// The linear spaces of ACES: AP0 (ACES 2065-1) holds every colour, AP1 (ACEScg) is the one in which
// light is computed. None of the conversions adapts the white.
struct AcesColor {
    using Vector3f = Composite::Vector3f;

    // AP0 whose largest component is 1; black for y = 0.
    static Vector3f FromChromaticity(float x, float y);
    static Vector3f XyzToClampedAp0(const Vector3f& xyz);  // negative components become 0

    static Vector3f XyzToAp1(const Vector3f& xyz);
    static Vector3f XyzToClampedAp1(const Vector3f& xyz);
    static Vector3f Ap1ToXyz(const Vector3f& ap1);
    static float GetLuminance(const Vector3f& ap1);

    // The saturation of 0.96 of the reference rendering transform. It keeps white and luminance,
    // and leaves no colour with an empty component, which filters would multiply to black.
    static Vector3f Saturate(const Vector3f& ap1);
    // Clamped, then saturated: the colour of a lamp or a filter as the renderers take it.
    static Vector3f XyzToSaturatedAp1(const Vector3f& xyz);
};

}  // namespace Core::Types
