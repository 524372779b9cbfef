#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/XyColor.h"

namespace Core::Types {

struct Color;

// A chromaticity with its luminance, the form in which lamps and filters are measured and stored:
// XyyColor{{0.64f, 0.33f}, 0.2126f}.
struct XyyColor : XyColor {
    float Y = 1;

    bool operator==(const XyyColor&) const = default;

    // Black gets the chromaticity of D65.
    static XyyColor FromXyz(const Composite::Vector3f& xyz);
    static XyyColor FromSrgb(Color color);
    // The white of a glowing body, at luminance 1.
    static XyyColor FromTemperature(float kelvin);

    // Black unless y is above 0 and all is finite.
    Composite::Vector3f ToXyz() const;
    Color ToSrgb() const;  // clamped and opaque
};

}  // namespace Core::Types
