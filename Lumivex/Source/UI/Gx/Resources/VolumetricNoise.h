#pragma once

#include <cstdint>
#include <vector>

namespace UI::Gx {

constexpr uint32_t volumetricNoiseSize = 64;

// The clouds in haze: a cube of fractal noise about 127 that repeats without seams, slice after
// slice.
std::vector<uint8_t> GenerateVolumetricNoise();

}  // namespace UI::Gx
