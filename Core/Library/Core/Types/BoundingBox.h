#pragma once

#include <algorithm>

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types {

// Parallel to the axes. Empty, and its corners mean nothing, until it is valid.
struct BoundingBox {
    Composite::Vector3f minimum, maximum;
    bool valid = false;

    void Include(const BoundingBox& box) {
        if (box.valid && valid) {
            minimum = {std::min(minimum.x, box.minimum.x), std::min(minimum.y, box.minimum.y),
                       std::min(minimum.z, box.minimum.z)};
            maximum = {std::max(maximum.x, box.maximum.x), std::max(maximum.y, box.maximum.y),
                       std::max(maximum.z, box.maximum.z)};
        } else if (box.valid) {
            *this = box;
        }
    }
    // Points that are not finite, as damaged models have them, are left out.
    void IncludePoint(const Composite::Vector3f& p) {
        if (p.IsFinite())
            Include({p, p, true});
    }
};

}  // namespace Core::Types
