/*
 * Looks for a picture of the wanted size in the source, then among the copies, and scales the
 * source only when both fail.
 */
#include "Core/Imaging/ScaledImageSet.h"

#include "Core/Imaging/Resize.h"

namespace Core::Imaging {

using Types::Ref;

Ref<Image> ScaledImageSet::GetImageForSize(uint32_t width, uint32_t height) {
    if (width == source->width && height == source->height)
        return source;
    for (const ScaledImage& copy : copies)
        if (copy.width == width && copy.height == height)
            return copy.image;
    Ref<Image> image;
    if (source->GetBgraPixels())
        image = Image::Create(Types::Uuid::CreateRandom(), width, height, source->hasAlpha);
    if (image)
        ResizeBgra(source->GetBgraPixels(), source->width, source->height, image->GetBgraPixels(),
                   width, height);
    // A null result is kept as well, so a size that failed is not tried again.
    copies.push_back({width, height, image});
    return image;
}

}  // namespace Core::Imaging
