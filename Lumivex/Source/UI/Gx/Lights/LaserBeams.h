#pragma once

#include <cstdint>
#include <vector>

#include "Communication/Base/LaserImage.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/RealTime/OpticalState.h"

// What a laser draws in the air, as vertices for one draw.
namespace UI::Gx {

using MediaValues = Model::RealTime::OpticalState::MediaValues;

// The point (x, y) of the beam image, at the lens (0) or at the end of the beam (1).
struct LaserBeamVertex {
    Core::Types::Composite::Vector3f position;
    Core::Types::Composite::Vector3f color;
};
struct LaserGeometry {
    std::vector<uint8_t> vertices;  // lines where the scanner rests, then triangles where it moves
    uint32_t rayVertices = 0, sheetVertices = 0;
};

// With `flicker`, each point fades in half a second after the scanner has passed it.
LaserGeometry BuildLaserBeams(const Communication::Base::LaserImage& frame,
                              const MediaValues& media, bool flicker, uint32_t milliseconds);

}  // namespace UI::Gx
