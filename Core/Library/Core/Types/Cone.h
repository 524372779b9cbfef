#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types {

// An endless cone, such as the light of a spot.
struct Cone {
    Composite::Vector3f apex;
    Composite::Vector3f axis;  // of length 1
    float sine = 0;            // of half the opening angle
    float cosine = 1;

    bool IntersectsSphere(const Composite::Vector3f& centre, float radius) const {
        // The centres of the spheres that touch the cone fill a cone of the same angle that starts
        // further back, but for its tip, which is round.
        const Composite::Vector3f fromTip = centre - (apex - axis * (radius / sine));
        if (axis.Dot(fromTip) < fromTip.GetLength() * cosine)
            return false;
        const Composite::Vector3f fromApex = centre - apex;
        const float distance = fromApex.GetLength();
        return -axis.Dot(fromApex) < distance * sine || distance <= radius;
    }
};

}  // namespace Core::Types
