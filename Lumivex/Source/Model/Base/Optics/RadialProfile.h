#pragma once

#include <initializer_list>
#include <vector>

#include "Core/Types/Composite/Vector2f.h"

namespace Model::Base {

// The intensity of a round beam from its axis to its rim, as a table.
class RadialProfile {
public:
    // Points (index, intensity) that rise in the index, from 0 to the last of the table. The other
    // entries lie on a smooth curve that does not overshoot them.
    RadialProfile(std::initializer_list<Core::Types::Composite::Vector2f> points);

    float GetIntensity(float radius) const;  // radius from 0 to 1

private:
    std::vector<float> entries;
};

}  // namespace Model::Base
