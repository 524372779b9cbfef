#pragma once

#include <cstdint>
#include <span>

#include "Core/Imaging/Image.h"
#include "Core/Types/Collections/ValBuffer.h"

namespace Core::Imaging::ImagePNG {

// Null for damaged files. Without keepAlpha the picture is laid over that grey, from black to
// white; with it, files of grey and alpha are refused.
Types::Ref<Image> Decode(const Types::Uuid& identifier, std::span<const uint8_t> bytes,
                         bool keepAlpha, uint8_t background = 255);

// Both append to the output, which is of no use when they fail.
bool Encode(const Image& image, Types::Collections::ValBuffer<uint8_t>& output, bool withAlpha);
// For stills of high dynamic range: four 16-bit values a pixel, of which the last is ignored, PQ
// with the primaries of BT.2020.
bool Encode16(uint32_t width, uint32_t height, const uint16_t* pixels,
              Types::Collections::ValBuffer<uint8_t>& output);

}  // namespace Core::Imaging::ImagePNG
