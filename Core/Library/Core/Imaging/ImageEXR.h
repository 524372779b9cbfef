#pragma once

#include <cstdint>
#include <span>

#include "Core/Imaging/Image.h"
#include "Core/Types/String.h"

namespace Core::Imaging::ImageEXR {

// The image has the size of the data window. Null for damaged files.
Types::Ref<Image> Decode(const Types::Uuid& identifier, std::span<const uint8_t> bytes);

// Writes a file of linear light with the primaries of ACES AP1. Pixels are as in RgbaHalf; their
// alpha is left out.
bool Encode(const Types::String& path, const uint16_t* pixels, uint32_t width, uint32_t height);

}  // namespace Core::Imaging::ImageEXR
