#pragma once

namespace Core::Types::Composite {

// A rotation when its length is 1; w is the scalar part.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    bool operator==(const Quaternion&) const = default;

    // From `from` at t = 0 to `to` at t = 1, both of length 1, also when that is the longer way
    // round.
    static Quaternion Slerp(const Quaternion& from, const Quaternion& to, float t);
};

}  // namespace Core::Types::Composite
