/*
 * Holds a rectangle by its inclusive edges and converts it to and from the platform's corner and
 * size.
 */
#pragma once

#include <cstdint>

#include "Platform/Windowing/Types.h"

namespace Core::Windows {

namespace Native = Platform::Windowing;

// Pixels, the last column and row included: 0, 0, 9, 9 is 10 x 10.
struct Rect {
    int32_t Left = 0;
    int32_t Top = 0;
    int32_t Right = 0;
    int32_t Bottom = 0;
    bool Valid = false;

    int32_t GetWidth() const { return Valid ? Right - Left + 1 : 0; }
    int32_t GetHeight() const { return Valid ? Bottom - Top + 1 : 0; }
    Native::Rect ToNative() const { return {Left, Top, GetWidth(), GetHeight()}; }
    // The opposite of ToNative: 0, 0 with 10 x 10 becomes 0, 0, 9, 9, and is valid whatever the
    // size.
    static Rect FromNative(Native::Rect area) {
        return {area.x, area.y, area.x + area.width - 1, area.y + area.height - 1, true};
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

}  // namespace Core::Windows
