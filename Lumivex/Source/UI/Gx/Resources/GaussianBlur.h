#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "Core/Types/Composite/Vector2i.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace UI::Gx {

class CommandBuffer;
class RenderResources;

// The weights of the texels from -radius to radius, which add up to 1.
struct GaussianKernel {
    static constexpr int32_t maxRadius = 31;

    int32_t radius = 0;
    std::array<float, 2 * maxRadius + 1> weights{};
};

// In texels squared: the standard deviation is 0.21 (radius + 1).
float GetGaussianVariance(int32_t radius);
GaussianKernel ComputeGaussianKernel(int32_t radius);

struct GaussianBlur {
    enum class Channels {
        Rgb,         // alpha becomes 1
        ClampedRgb,  // likewise, and nothing beyond what half floats hold
        Rgba,
    };

    // Source and destination may be the same.
    TextureHandle source, intermediate, destination;
    uint32_t destinationSlice = 0;
    int32_t radius = 0;  // in texels of the intermediate texture
    Channels channels = Channels::Rgb;
    // Only this much, from the top left corner, is read and written; the rest becomes black.
    std::optional<Core::Types::Composite::Vector2i> region;
};

// Along the rows into the intermediate texture, and from there along the columns.
void ApplyGaussianBlur(CommandBuffer& commands, RenderResources& resources,
                       const GaussianBlur& blur);

}  // namespace UI::Gx
