#pragma once

#include <cstdint>

#include "Core/Types/Composite/Vector2f.h"

namespace Model::Base {

// One opening of a light source, as files hold it. Metres on the plane of the source; ApertureShape
// says what the dimensions mean.
struct Aperture {
    uint32_t GetCellIndex() const { return Cell > 1 ? uint32_t(Cell - 1) : 0; }

    int32_t Cell = 0;  // of the fixture, from 1; several apertures may share one
    Core::Types::Composite::Vector2f Center;
    float DimA = 0, DimB = 0, DimC = 0, DimD = 0;
};
static_assert(sizeof(Aperture) == 28);

}  // namespace Model::Base
