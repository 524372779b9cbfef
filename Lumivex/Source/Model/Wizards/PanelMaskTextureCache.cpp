#include "Model/Wizards/PanelMaskTextureCache.h"

#include <cmath>

#include "Model/Base/Bodies/BodyModelKey.h"

namespace Model::Wizards {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;
using Kinds = PanelMaskTextureCache::Kinds;

namespace {

constexpr int32_t size = PanelMaskTextureCache::size;

// Rounds outwards, so that the smallest pixel still has the two texels in the middle.
bool IsLit(int32_t texel, float fraction) {
    const float middle = (size - 1) / 2.0f, reach = fraction * size / 2;
    return texel >= std::floor(middle - reach) && texel <= std::ceil(middle + reach);
}

// A direction without gaps leaves the decision to the other.
bool IsOpen(int32_t texel, float fraction) {
    const float reach = fraction * size / 2;
    return fraction == 0 || texel < reach || texel > size - reach;
}

Ref<Image> Generate(Kinds kind, float across, float upwards) {
    const uint32_t hash =
        Base::BodyModelKey(Core::Types::Hash::contentSeed).Add(kind, across, upwards, size).Hash;
    const Uuid masks = Uuid::FromString(U"671AC8E5-0EE6-49E2-B153-F6631FD01A4F");
    const Ref<Image> image = Image::Create(Uuid::CreateNameBased(masks, hash), size, size);
    if (!image)
        return nullptr;
    uint32_t* texel = image->GetBgraPixels();
    for (int32_t row = 0; row < size; ++row) {
        for (int32_t column = 0; column < size; ++column) {
            const bool isWhite = kind == Kinds::Pixel
                                     ? IsLit(column, across) && IsLit(row, upwards)
                                     : !(IsOpen(column, across) && IsOpen(row, upwards));
            *texel++ = isWhite ? 0xFFFFFFFF : 0;
        }
    }
    return image;
}

}  // namespace

Ref<Image> PanelMaskTextureCache::GetTexture(Kinds kind, float across, float upwards) {
    Ref<Image>& image = images[{kind, across, upwards}];
    if (!image)
        image = Generate(kind, across, upwards);
    return image;
}

}  // namespace Model::Wizards
