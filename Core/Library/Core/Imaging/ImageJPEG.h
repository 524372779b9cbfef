#pragma once

#include <cstdint>
#include <span>

#include "Core/Imaging/Image.h"
#include "Core/Types/Collections/ValBuffer.h"

namespace Core::Imaging::ImageJPEG {

// Null for damaged files, also when only the end is missing.
Types::Ref<Image> Decode(const Types::Uuid& identifier, std::span<const uint8_t> bytes);

// Appends to the output, which is of no use after a failure. Alpha is left out.
bool Encode(const Image& image, Types::Collections::ValBuffer<uint8_t>& output);

}  // namespace Core::Imaging::ImageJPEG
