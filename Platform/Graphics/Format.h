#pragma once

#include <cstdint>

namespace Platform::Graphics {

// How a texture stores its texels. The numbers are those that the renderers use.
enum class Format : uint32_t {
    Unknown,
    Depth32,
    Depth32Stencil8,
    Rgba32Float,
    Rg32Float,
    R32Float,
    R32UInt,
    Rgba16Float,
    Rg16Float,
    R16Float,
    Rgba8,
    Rgba8Srgb,
    Bgra8,  // blue comes first in the program's memory; shaders see red, green, blue, alpha
    Bgra8Srgb,
    R11G11B10Float,
    R8,
    R8UInt,
};

// Bytes of a texel in the program's memory; 0 for formats that are never written or read there.
inline constexpr uint32_t GetTexelSize(Format format) {
    switch (format) {
        case Format::Rgba32Float:
            return 16;
        case Format::Rg32Float:
        case Format::Rgba16Float:
            return 8;
        case Format::Depth32:
        case Format::R32Float:
        case Format::R32UInt:
        case Format::Rg16Float:
        case Format::Rgba8:
        case Format::Rgba8Srgb:
        case Format::Bgra8:
        case Format::Bgra8Srgb:
            return 4;
        case Format::R8:
        case Format::R8UInt:
            return 1;
        default:
            return 0;
    }
}

}  // namespace Platform::Graphics
