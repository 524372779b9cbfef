#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "Core/Imaging/Image.h"

namespace Core::Imaging {

// A picture and its copies of other sizes, each made when it is first asked for and kept as long as
// the set. For one thread at a time.
class ScaledImageSet : public ReferenceCounted {
public:
    static Types::Ref<ScaledImageSet> Create(Types::Ref<Image> source) {
        return new ScaledImageSet(std::move(source));
    }

    // Null when there is no such copy: for half floats, and for sizes that no image may have.
    Types::Ref<Image> GetImageForSize(uint32_t width, uint32_t height);

private:
    struct ScaledImage {
        uint32_t width, height;
        Types::Ref<Image> image;
    };

    explicit ScaledImageSet(Types::Ref<Image> source) : source(std::move(source)) {}

    Types::Ref<Image> source;
    std::vector<ScaledImage> copies;
};

}  // namespace Core::Imaging
