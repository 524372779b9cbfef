#pragma once

#include <map>

#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Optics/LuminosityImage.h"

namespace Model::Base {

// Makes each luminosity image of a project once, and keeps it. For the main thread only.
class LuminosityImageCache {
public:
    Core::Types::Ref<const LuminosityImage> GetFaceImage(ApertureType type, float aspect,
                                                         bool tail);
    Core::Types::Ref<const LuminosityImage> GetPhotometricImage(const IesData& data,
                                                                float coreAngle, float angle,
                                                                EdgeMode edge);

private:
    std::map<Core::Types::Uuid, Core::Types::Ref<const LuminosityImage>> images;
};

}  // namespace Model::Base
