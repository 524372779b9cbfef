#pragma once

#include <cstdint>

#include "Communication/Base/LaserImage.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Optics/LightBeamRealTimeParameters.h"

namespace Model::Base {

// All that changes of a beam. A renderer keeps one for each beam, and has LightBeam::Snapshot fill
// it in every frame.
struct LightBeamState {
    using Vector3f = Core::Types::Composite::Vector3f;

    // Whether a prism is in the beam, or on its way there.
    bool HasSegmentedGobos() const;

    bool Photometry = true;  // drawn with its faint tail, not only as far as the cutoff
    bool ThrowsLight = false;
    bool ExternalShutters = false;  // the shutters are barn doors

    // A tube, or a batten with a round lens, shines from its body. The size is the length and the
    // radius of that, or else the width and the height of the flat face.
    bool OpticsBody = false;
    Core::Types::Composite::Vector2f OpticsBodySize;
    float OpticsBodyAngle = 0;  // into which the body shines, radians

    // In the frame that Parameters.Transform takes into the world.
    Vector3f Center;
    Vector3f Direction{0, -1, 0};
    Vector3f Normal{0, 0, -1};  // upwards on the plane of the apertures

    // What it projects, if it is of such a kind. Only snapshots have these pictures.
    bool DisplayTestCard = true;
    Core::Types::Ref<Core::Imaging::Image> Image;
    uint32_t ImageSequence = 0;  // the revision of the image
    Core::Types::Ref<Communication::Base::LaserImage> LaserFrame;
    uint32_t LaserFrameCount = 0;  // its FrameCounter: producers refill one image

    LightBeamRealTimeParameters Parameters;
};

}  // namespace Model::Base
