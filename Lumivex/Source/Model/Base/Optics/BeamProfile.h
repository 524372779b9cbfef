#pragma once

#include "Core/Types/Ref.h"
#include "Model/Base/Optics/LuminosityImage.h"

namespace Model::Base {

// A beam at one end of its zoom. It is drawn either as far as the cutoff, with the core image, or
// with its faint tail too. Angles are full ones in degrees; fractions are of the peak intensity.
struct BeamProfile {
    float FieldAngle = 0;  // where a tenth of the peak is left
    float CutoffAngle = 0;
    float Lumen = 0;
    float CutoffFraction = 0;
    Core::Types::Ref<const LuminosityImage> CoreImage;  // spans the cutoff angle
    float TailAngle = 0;  // at least the cutoff angle; may be above 179
    float TailFraction = 0;
    Core::Types::Ref<const LuminosityImage> TailImage;  // spans the tail angle, core and all

    bool operator==(const BeamProfile&) const = default;
};

}  // namespace Model::Base
