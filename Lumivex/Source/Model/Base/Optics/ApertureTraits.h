#pragma once

#include "Model/Base/Optics/ApertureType.h"
#include "Model/Base/Optics/LuminosityImage.h"

namespace Model::Base {

class RadialProfile;

// All that follows from an aperture type. Fractions are of the peak intensity.
struct ApertureTraits {
    static const ApertureTraits& Get(ApertureType type);  // also for unknown types

    ApertureShape shape;
    float bladeBlur = 0;  // degrees

    // Where the beam of a measured lamp is cut.
    struct Measured {
        EdgeMode edge = EdgeMode::None;
        float cutoffFraction = 0.03f, tailFraction = 0.015f;
    } measured = {};

    // The beam of any other.
    struct Assumed {
        float cutoffFraction = 0.1f, tailFraction = 0.1f;
        float cutoffFactor = 1;  // times the field angle
        float tailFactor = 1;    // times the cutoff angle
        bool isTailCapped = false;
    } assumed = {};

    // Its images, where the beam is round. Radii are 1 at the rim of the image.
    struct Round {
        const RadialProfile* profile = nullptr;
        float fadeRadius = 0;  // from which the core image fades
        float tailRadius = 1;  // at which the profile ends in the tail image; 1 for no tail
        bool canBeOval = false;
    } round = {};
};

}  // namespace Model::Base
