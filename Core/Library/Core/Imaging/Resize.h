#pragma once

#include <cstdint>

// Pictures at other sizes: the average of the covered area when neither side grows, else the
// nearest pixel. Pixels lie packed in rows, and the target has room for all of its own.
namespace Core::Imaging {

// Averages colours in linear light, as they mix on screen.
void ResizeBgra(const uint32_t* source, uint32_t sourceWidth, uint32_t sourceHeight,
                uint32_t* target, uint32_t width, uint32_t height);

// For masks, normals and other values that are no colours; 1 to 4 bytes a pixel.
void ResizeBytes(const uint8_t* source, uint32_t sourceWidth, uint32_t sourceHeight,
                 uint8_t* target, uint32_t width, uint32_t height, uint32_t channelCount);

}  // namespace Core::Imaging
