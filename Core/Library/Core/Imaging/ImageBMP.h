#pragma once

#include <cstdint>

#include "Core/Imaging/Image.h"
#include "Core/Types/Collections/ValBuffer.h"

namespace Core::Imaging::ImageBMP {

// Appends the file, with 24 bits a pixel. False without memory and for images other than Bgra8.
bool Encode(const Image& image, Types::Collections::ValBuffer<uint8_t>& output);

}  // namespace Core::Imaging::ImageBMP
