/*
 * Converts between XYZ, sRGB and a chromaticity with its luminance Y. The sRGB conversions go by
 * way of XYZ, so the guards against division by zero and overflow sit in FromXyz and ToXyz.
 */
#include "Core/Types/XyyColor.h"

#include "Core/Types/Color.h"

namespace Core::Types {

using Composite::Vector3f;

XyyColor XyyColor::FromXyz(const Vector3f& xyz) {
    const float sum = xyz.x + xyz.y + xyz.z;
    // Black has no chromaticity of its own, and its sum of 0 cannot be divided by.
    if (sum == 0 || !xyz.IsFinite())
        return {{}, 0};
    return {{xyz.x / sum, xyz.y / sum}, xyz.y};
}

XyyColor XyyColor::FromSrgb(Color color) {
    return FromXyz(
        Color::SrgbToXyz({color.red / 255.0f, color.green / 255.0f, color.blue / 255.0f}));
}

XyyColor XyyColor::FromTemperature(float kelvin) {
    const Vector3f white = Color::ChromaticityFromTemperature(kelvin);
    return {{white.x, white.y}, 1};
}

Vector3f XyyColor::ToXyz() const {
    if (!(y > 0))
        return {};
    // Undoes FromXyz: x 0.25, y 0.5 and Y 1 give 0.5, 1 and 0.5. A tiny y can still overflow,
    // hence the test after it.
    const Vector3f xyz{x * Y / y, Y, (1 - x - y) * Y / y};
    return xyz.IsFinite() ? xyz : Vector3f();
}

Color XyyColor::ToSrgb() const {
    const auto toByte = [](float value) {
        return static_cast<uint8_t>(value > 0 ? value * 255 + 0.5f : 0);
    };
    const Vector3f rgb = Color::XyzToSrgb(ToXyz());
    return {toByte(rgb.x), toByte(rgb.y), toByte(rgb.z)};
}

}  // namespace Core::Types
