/*
 * Returns the stored image for a key, and generates it when there is none yet. The map holds a
 * reference to each image and drops none while the cache lives.
 */
#include "Model/Base/Optics/LuminosityImageCache.h"

namespace Model::Base {

using Core::Types::Ref;

Ref<const LuminosityImage> LuminosityImageCache::GetFaceImage(ApertureType type, float aspect,
                                                              bool tail) {
    // The lookup adds a null entry for a new key, and the reference lets the next lines fill that
    // very entry.
    auto& image = images[LuminosityImage::GetFaceKey(type, aspect, tail)];
    if (!image)
        image = LuminosityImage::GenerateFaceImage(type, aspect, tail);
    return image;
}

Ref<const LuminosityImage> LuminosityImageCache::GetPhotometricImage(const IesData& data,
                                                                     float coreAngle, float angle,
                                                                     EdgeMode edge) {
    auto& image = images[LuminosityImage::GetPhotometricKey(data, coreAngle, angle, edge)];
    if (!image)
        image = LuminosityImage::GeneratePhotometricImage(data, coreAngle, angle, edge);
    return image;
}

}  // namespace Model::Base
