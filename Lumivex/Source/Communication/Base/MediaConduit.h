#pragma once

#include <utility>

#include "Communication/Base/LaserImage.h"
#include "Core/Concurrency/CriticalSection.h"
#include "Core/Imaging/Image.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"

namespace Communication::Base {

// Hands the frames of a media stream over to those who show them, on any threads. Whoever holds it
// can show the last frame after the stream has gone.
class MediaConduit : public Core::ReferenceCounted {
public:
    Core::Types::Ref<Core::Imaging::Image> GetImage() const {
        const Core::Concurrency::CriticalSectionLock guard(lock);
        return image;
    }
    void SetImage(Core::Types::Ref<Core::Imaging::Image> newImage) {
        const Core::Concurrency::CriticalSectionLock guard(lock);
        image.Swap(newImage);
    }
    // Of a stream from a laser controller.
    Core::Types::Ref<LaserImage> GetLaserImage() const {
        const Core::Concurrency::CriticalSectionLock guard(lock);
        return laserImage;
    }
    void SetLaserImage(Core::Types::Ref<LaserImage> newImage) {
        const Core::Concurrency::CriticalSectionLock guard(lock);
        laserImage.Swap(newImage);
    }

private:
    mutable Core::Concurrency::CriticalSection lock;  // innermost: nothing is called under it
    Core::Types::Ref<Core::Imaging::Image> image;
    Core::Types::Ref<LaserImage> laserImage;
};

}  // namespace Communication::Base
