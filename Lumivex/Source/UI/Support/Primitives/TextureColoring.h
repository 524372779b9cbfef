#pragma once

#include <cstdint>

namespace UI::Support {

// What the texture of a flat drawing does with its colour.
enum class TextureColoring : int32_t {
    Multiply,
    Mask,      // gives only its alpha, as glyphs do
    Inverted,  // white icons become black
};

}  // namespace UI::Support
