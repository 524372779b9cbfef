#pragma once

#include <cstdint>
#include <vector>

#include "Communication/Base/LaserImage.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Composite/Vector4f.h"
#include "Model/RealTime/OpticalState.h"

// What a laser draws in the air, as vertices for one draw.
namespace UI::Gx {

using MediaValues = Model::RealTime::OpticalState::MediaValues;

constexpr float laserBeamWidth = 0.001f;  // radians

// On the first (w = -1) or second edge (1) of a ray or sheet: its point (x, y) of the beam image,
// at the lens (z = 0) or at the end of the beam (1). Both edges of a ray are at one point.
struct LaserBeamVertex {
    Core::Types::Composite::Vector4f position;
    Core::Types::Composite::Vector2f otherEdge;
    Core::Types::Composite::Vector3f color;
};
// Triangles
struct LaserGeometry {
    std::vector<uint8_t> vertices;  // rays where the scanner rests, then sheets where it moves
    uint32_t rayVertices = 0, sheetVertices = 0;
};

// The width of a ray is a share of the picture's. With `flicker`, each point fades in half a second
// after the scanner has passed it.
LaserGeometry BuildLaserBeams(const Communication::Base::LaserImage& frame,
                              const MediaValues& media, float rayWidth, bool flicker,
                              uint32_t milliseconds);

}  // namespace UI::Gx
