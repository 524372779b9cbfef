#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "Core/Types/Composite/Vector2i.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace UI::Gx {

enum class LoadAction : uint32_t { None, Keep, Clear };
enum class StoreAction : uint32_t { None, Store, Resolve };

// What a pass draws into. As it is made, everything that gets a texture is cleared.
struct RenderOutputDescriptor {
    struct Color {
        TextureHandle texture;
        TextureHandle resolveTexture;  // gets the averaged samples when the pass ends
        uint32_t slice = 0;            // or cube face
        uint32_t mipLevel = 0;
        uint32_t resolveSlice = 0;
        LoadAction load = LoadAction::Clear;
        StoreAction store = StoreAction::Store;
        std::array<float, 4> clearColor = {0, 0, 0, 1};
    };
    struct Depth {
        TextureHandle texture;
        uint32_t slice = 0;
        LoadAction load = LoadAction::Clear;
        StoreAction store = StoreAction::Store;
        float clearDepth = 1;
    };
    struct Stencil {  // of the same texture, or of the only one
        TextureHandle texture;
        LoadAction load = LoadAction::Clear;
        StoreAction store = StoreAction::Store;
        uint8_t clearStencil = 0;
    };
    struct UnorderedAccess {  // images 0 and 1 of the pixel shaders
        TextureHandle texture;
        LoadAction load = LoadAction::Clear;
        std::array<uint32_t, 4> clearValue{};
    };

    // No more than this, from the top left corner, is cleared.
    std::optional<Core::Types::Composite::Vector2i> region;
    std::array<Color, 8> colors;
    Depth depth;
    Stencil stencil;
    std::array<UnorderedAccess, 2> unorderedAccess;
    // From 2 on, all slices of an array or of one cube are there at once and the vertex shader
    // chooses by gl_Layer.
    uint32_t layers = 0;
};

}  // namespace UI::Gx
