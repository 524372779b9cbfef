#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <span>

#include "Core/Types/Composite/Vector2f.h"

namespace Core::Types {

// Counter-clockwise corners. Bit k of the flags: the side from corner k on lies on the outline.
using OutlineTriangleSink =
    std::function<void(const std::array<Composite::Vector2f, 3>& corners, uint8_t edgeFlags)>;

// Fills a closed outline, which may run either way round. Points that repeat or are not finite are
// left out. An outline that crosses itself may be filled in part only.
void TriangulateOutline(std::span<const Composite::Vector2f> outline,
                        const OutlineTriangleSink& add);

}  // namespace Core::Types
