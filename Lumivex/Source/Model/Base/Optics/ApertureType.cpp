/*
 * Derives an aperture type's outline and relative blade blur from its traits.
 */
#include "Model/Base/Optics/ApertureType.h"

#include "Model/Base/Optics/ApertureTraits.h"

namespace Model::Base {

ApertureShape GetApertureShape(ApertureType type) {
    return ApertureTraits::Get(type).shape;
}

float GetKindScale(ApertureType type, float angle) {
    const float blur = ApertureTraits::Get(type).bladeBlur;
    if (blur == 0)
        return 0;
    // A blur of 10 degrees on a 40-degree beam gives 0.25; a beam no wider than its blur gives 1.
    return angle > blur ? blur / angle : 1;
}

}  // namespace Model::Base
