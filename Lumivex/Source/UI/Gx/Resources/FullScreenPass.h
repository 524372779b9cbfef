#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <source_location>
#include <span>

#include "Core/Types/Composite/Vector2i.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace UI::Gx {

class RenderResources;

// One triangle over a whole target. Its program gets `texCoord` from 0 to 1 over that target, with
// or without a region.
//
//   DrawFullScreenPass(commands, resources, {.program = resources.GetProgram(Shaders::FxaaFS),
//                                            .inputs = {source}, .target = destination,
//                                            .parameters = AsParameters(block)});
struct FullScreenPass {
    const Program* program = nullptr;
    std::array<TextureHandle, 3> inputs;  // textures 6 to 8
    TextureHandle target;
    uint32_t slice = 0;  // of the target
    uint32_t mipLevel = 0;
    TextureHandle depthTarget;  // gets the depth that the program writes
    // Only this much, from the top left corner, is drawn.
    std::optional<Core::Types::Composite::Vector2i> region;
    std::span<const std::byte> parameters;  // constants 3
    const ViewTransform* view = nullptr;
    bool additive = false;
    bool clear = false;                      // the whole target first, to opaque black
    const Program* vertexProgram = nullptr;  // in place of ScreenspaceVS
};

template <typename Block>
std::span<const std::byte> AsParameters(const Block& block) {
    return std::as_bytes(std::span(&block, 1));
}

// Draws nothing without its program.
void DrawFullScreenPass(CommandBuffer& commands, RenderResources& resources,
                        const FullScreenPass& pass,
                        std::source_location recorder = std::source_location::current());

}  // namespace UI::Gx
