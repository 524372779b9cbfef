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

inline constexpr bool IsDepth(Format format) {
    return format == Format::Depth32 || format == Format::Depth32Stencil8;
}

// Bytes of a texel in the program's memory; 0 for formats that are never written or read there.
inline constexpr uint32_t GetTexelSize(Format format) {
    constexpr uint32_t sizes[] = {0, 4, 0, 16, 8, 4, 4, 8, 4, 0, 4, 4, 4, 4, 0, 1, 1};
    return uint32_t(format) < sizeof sizes / sizeof *sizes ? sizes[uint32_t(format)] : 0;
}

}  // namespace Platform::Graphics
