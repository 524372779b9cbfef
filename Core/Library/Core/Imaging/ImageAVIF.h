#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Collections/ValBuffer.h"

namespace Core::Imaging::ImageAVIF {

// Replaces the output by the file of a still of high dynamic range: four 16-bit values a pixel, of
// which the last is ignored, PQ with the primaries of BT.2020. The encoder takes even sides from 64
// pixels up. After a failure, which is in the log, the output is empty.
//
// 3840 x 2160 pixels take many seconds and nearly 4 GB, so this is no work for the main thread.
bool EncodeImage(uint32_t width, uint32_t height, std::unique_ptr<uint16_t[]> pixels,
                 Types::Collections::ValBuffer<uint8_t>& output);

}  // namespace Core::Imaging::ImageAVIF
