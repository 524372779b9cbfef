#pragma once

namespace Core::Types {

// A chromaticity in the CIE 1931 diagram. The default is the white D65.
struct XyColor {
    float x = 0.31272661f, y = 0.32902313f;

    bool operator==(const XyColor&) const = default;
};

}  // namespace Core::Types
