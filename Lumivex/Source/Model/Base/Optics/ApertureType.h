#pragma once

#include <cstdint>

namespace Model::Base {

// The lens or face of a light source. It gives the cells their outline and, unless the lamp has
// been measured, the beam its cross-section. Files may hold other codes.
enum class ApertureType : int32_t {
    Profile = 0,  // a round beam with a hard edge
    Projector = 1,
    PlanoConvex = 2,
    Fresnel = 3,
    Par = 4,
    SymmetricFlood = 5,
    AsymmetricFlood = 6,
    RoundLed = 7,
    RectangularLed = 8,
    LedRing = 9,
    FresnelRing = 10,
    Beam = 11,  // a hot centre
    LedPanel = 12,
    PixelTube = 21,  // shines all round
};

// Which dimensions of an Aperture count.
enum class ApertureShape {
    None,         // unknown types
    Circular,     // DimA across
    Rectangular,  // DimA wide, DimB high
    Annular,      // from diameter DimA to DimB, and from DimC to DimD degrees
    Tube,         // DimA long
};

ApertureShape GetApertureShape(ApertureType type);

// The share of a beam of that full angle (degrees) over which a blade's edge is blurred; 0 to 1.
float GetKindScale(ApertureType type, float angle);

}  // namespace Model::Base
