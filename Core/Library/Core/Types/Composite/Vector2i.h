/*
 * Whole-number pairs, added, subtracted and compared by component; sums and differences must fit
 * 32 bits, as signed overflow is undefined.
 */
#pragma once

#include <cstdint>

namespace Core::Types::Composite {

struct Vector2i {
    int32_t x = 0, y = 0;

    friend Vector2i operator+(const Vector2i& a, const Vector2i& b) {
        return {a.x + b.x, a.y + b.y};
    }
    friend Vector2i operator-(const Vector2i& a, const Vector2i& b) {
        return {a.x - b.x, a.y - b.y};
    }
    bool operator==(const Vector2i&) const = default;
};

}  // namespace Core::Types::Composite
