#pragma once

#include "Core/Types/Composite/Vector2f.h"

namespace Core::Types {

// On the screen; of any shape, and its sides may cross.
struct Quadrilateral {
    Composite::Vector2f corners[4];  // in their order around it

    // Neighbours that share a side never both hold a point on it.
    bool Contains(const Composite::Vector2f& point) const {
        bool inside = false;
        const Composite::Vector2f* a = &corners[3];
        for (const Composite::Vector2f& b : corners) {
            // Counts the sides that pass left of the point.
            if ((a->y >= point.y) != (b.y >= point.y) &&
                (point.y - b.y) / (a->y - b.y) * (a->x - b.x) + b.x < point.x)
                inside = !inside;
            a = &b;
        }
        return inside;
    }
};

}  // namespace Core::Types
