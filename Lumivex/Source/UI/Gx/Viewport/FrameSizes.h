#pragma once

#include "Core/Types/Composite/Vector2i.h"
#include "UI/Gx/Scene/RenderOptions.h"

namespace UI::Gx {

// The sizes of a lit frame in pixels, all multiples of 8. The targets keep their size while the
// adaptive quality changes: a frame fills their upper left part, and is scaled to the view at last.
//
//   +------------+-------+-----+
//   | volumetric |       |     |   haze is drawn at a half and a quarter of the volumetric size
//   +------------+       |     |
//   |          requested |     |   surfaces
//   +--------------------+     |
//   |                 internal |   the targets
//   +--------------------------+
struct FrameSizes {
    using Size = Core::Types::Composite::Vector2i;

    static constexpr int32_t minHeight = 240;   // at level 0
    static constexpr int32_t maxHeight = 2160;  // at level 1

    // For a view that is not empty. Finer presets draw more pixels than the view has.
    static Size GetInternalSize(Size view, const RenderOptions& options);
    static FrameSizes ForLevel(Size internal, float level);

    Size internal, requested, volumetric;
};

inline FrameSizes::Size Divide(FrameSizes::Size size, int32_t divisor) {
    return {size.x / divisor, size.y / divisor};
}

}  // namespace UI::Gx
