/*
 * Interpolates both angles by Zoom before dividing them, so the ratio is not itself a blend of two
 * ratios.
 */
#include "Model/Base/Optics/LightBeamRealTimeParameters.h"

namespace Model::Base {

float LightBeamRealTimeParameters::GetZoomedAngleRatio(bool useTailAngle) const {
    const float drawn =
        GetZoomedAngle(useTailAngle ? &BeamProfile::TailAngle : &BeamProfile::CutoffAngle);
    return drawn > 0 ? GetZoomedAngle(&BeamProfile::FieldAngle) / drawn : 1;
}

}  // namespace Model::Base
