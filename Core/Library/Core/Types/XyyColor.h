#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/XyColor.h"

namespace Core::Types {

// A chromaticity with its luminance, the form in which lamps and filters are measured and stored:
// XyyColor{{0.64f, 0.33f}, 0.2126f}.
struct XyyColor : XyColor {
    float Y = 1;

    bool operator==(const XyyColor&) const = default;

    // Black gets the chromaticity of D65.
    static XyyColor FromXyz(const Composite::Vector3f& xyz);
    // The white of a glowing body, at luminance 1.
    static XyyColor FromTemperature(float kelvin);

    // Black unless y is above 0 and all is finite.
    Composite::Vector3f ToXyz() const;
};

}  // namespace Core::Types
