#pragma once

#include <array>
#include <cstdint>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector4f.h"

// Lights as the shaders read them; Lights/Records.glsl has the same members. Places and directions
// are in the world, colours linear ACEScg.
namespace UI::Gx {

// An opening of a light, or several that throw their light as one.
struct LightCell {
    // Metres from the centre of the light, along its side and upwards.
    Core::Types::Composite::Vector2f centre, size;
    Core::Types::Composite::Vector3f color;
    float phase = 0;  // how far its lens leans about the axis, -1 to 1
    float share = 0;  // of the light's area
    // Of a ring: its inner diameter over the outer one, and the radians from which to which it
    // runs.
    float innerRatio = 0, startAngle = 0, endAngle = 0;
    uint32_t light = 0;  // its slot
    uint32_t unused[3] = {};
};
static_assert(sizeof(LightCell) == 64);

// Which entries of the cell table throw the light.
struct EmitterRange {
    int32_t first = 0, count = 0;
};

// The light of a beam seems to come from an apex behind its lens, so that its cone fills the lens.
//
//             lens       | y/w = 1
//   apex  . . . |--------|---> w       x/w and y/w run from -1 to 1 across the cone
//         <---->         | y/w = -1
//      apexDistance
struct BeamLight {
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Vector4f = Core::Types::Composite::Vector4f;

    enum class Lens : int32_t { Hidden, Round, Fresnel, Rectangular, Ring };

    Vector4f toX, toY, toW;  // each times (point, 1)
    Vector3f apex;
    float apexDistance = 0;
    Vector3f color;  // times that of a cell or of the beam image
    float peakCandela = 0;
    Vector3f meanCellColor;
    float farDistance = 0;  // from the lens
    Vector3f lensCentre;
    float lensArea = 0;
    Vector3f side;
    float coneTangent = 0;  // of half the angle
    Vector3f up;
    float cellTangent = 0;  // likewise of each cell, less than the cone's while lenses lean
    Vector3f direction;
    float lensLuminance = 0;  // cd/m² that the lens shows in all directions

    float profileScale = 0;  // from an angle off the axis to the profile's radius
    // Of its shadow map, which has a w of its own: that of the beam less the setback.
    float shadowScale = 0;  // from x/w and y/w to places in its layer
    float shadowBlur = 0;   // radius at w = 1
    float imageSize = 0;    // texels; 0 without a beam image

    std::array<float, 4> doors{};  // where barn doors cut, from up, -side, -up and side
    Vector2f doorTurn{1, 0};       // cosine and sine
    float doorSoftness = 1;
    int32_t isRound = 0;

    EmitterRange emitters;
    int32_t hasDetail = 0;  // shafts that deserve more samples in haze
    Lens lens = Lens::Hidden;

    Vector2f inset;           // by this much the |x| and |y| of a flat row of cells stay below w
    float shadowSetback = 0;  // metres
    float unused = 0;
    Vector3f shadowCentre;  // of its map in the array: x and y from 0 to 1, and the layer
    float shadowReach = 0;  // from there to the middle of the map's outermost texels
};
static_assert(sizeof(BeamLight) == 256);

// A glowing sphere, or a tube of cells along its `along`.
struct OmniLight {
    using Vector3f = Core::Types::Composite::Vector3f;

    Vector3f position;
    float range = 0;  // it fades from half of this on
    Vector3f candela;
    float radius = 0;
    Vector3f along;
    float emissionAngle = 0;  // radians about the tube, centred on `front`
    Vector3f front;
    float tubeRadius = 0;  // 0 for flat cells
    EmitterRange emitters;
    float lensLuminance = 0;
    int32_t isShown = 0;
};
static_assert(sizeof(OmniLight) == 80);

}  // namespace UI::Gx
