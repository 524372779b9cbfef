#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {

// A beam that is tilted about one axis, and then panned about another: any head, yoke or mirror.
// The axes need not meet, nor the beam pass through them.
struct Gimbal {
    using Vector3f = Core::Types::Composite::Vector3f;

    // Turns counter-clockwise about its axis, by Middle + Reach * value.
    struct Joint {
        Vector3f Origin, Axis;        // the axis has length 1
        float Middle = 0, Reach = 0;  // radians; without reach it is stuck
    };
    // From -1 to 1.
    struct Values {
        float Pan = 0, Tilt = 0;
    };

    // What puts the target into the beam, or else the beam nearest to it. Of several ways it takes
    // one that tilts to the side of `current`, unless that needs a long pan; `restingSide` stands
    // for a tilt of 0.
    Values Aim(const Vector3f& target, Values current, float restingSide) const;

    Joint Pan, Tilt;
    Vector3f BeamOrigin, BeamDirection;  // with both joints at the angle 0
};

}  // namespace Model::Base
