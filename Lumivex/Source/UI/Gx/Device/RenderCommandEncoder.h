#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "UI/Gx/Device/CommandBuffer.h"

namespace UI::Gx {

// How a view sees the world. Points are rows: point * view * projection.
struct ViewTransform {
    Core::Types::Composite::Matrix4f view, projection;
    float nearDistance = 0;
    float farDistance = 0;
};

// Records one pass into a command buffer. Set what the next draws depend on in `bound`, then draw;
// each draw takes a copy of it. Everything runs later in the order in which it was recorded.
//
//   RenderCommandEncoder encoder(commandBuffer, output);
//   encoder.bound.vertexProgram = programs.screenspace;
//   encoder.bound.textures[0] = source;
//   encoder.Draw(Primitive::Triangles, 3);
class RenderCommandEncoder {
public:
    RenderCommandEncoder(CommandBuffer& commandBuffer, const RenderOutputDescriptor& output);

    // Starts over, with nothing bound and one identity view.
    void BeginDrawList();

    // These concern all draws from here on.
    void SetInstanceTransforms(std::span<const ViewTransform> views);  // 1 to 6
    void SetSortDraws(bool sort);
    void SetAllowInstancing(bool allow);
    void SetUserDataSize(uint32_t size);  // bytes of `userData` that go with each draw

    void SetViewport(float x, float y, float width, float height);
    void SetBufferData(const BufferHandle& buffer, const void* data, uint32_t size);
    void SetTextureData(const TextureHandle& texture,
                        const Core::Types::Ref<Core::Imaging::Image>& image);
    void GenerateMipmaps(const TextureHandle& texture, uint32_t slice = 0);

    // Adds with these factors, on all targets.
    void SetBlendState(Platform::Graphics::BlendFactor sourceColor,
                       Platform::Graphics::BlendFactor sourceAlpha,
                       Platform::Graphics::BlendFactor destinationColor,
                       Platform::Graphics::BlendFactor destinationAlpha);
    // Copies at most 16,384 bytes, for one of the parameter fields of `bound`.
    ParameterBlock WriteParameters(const void* data, uint32_t size);
    template <typename T>
    ParameterBlock WriteParameters(const T& block) {
        return WriteParameters(&block, sizeof block);
    }
    void SetImmediateVertices(std::vector<uint8_t> data,
                              const Core::Types::Ref<VertexLayout>& layout);

    void Draw(Platform::Graphics::Primitive primitive, uint32_t vertexCount,
              uint32_t firstVertex = 0);
    void DrawIndexed(uint32_t indexCount);  // triangles of 32-bit indices

    DrawRecord bound;
    ParameterBlock passParameters;  // take the place of bound.fragmentParameters5 in every draw
    std::array<uint8_t, DrawListCommand::maxUserDataSize> userData{};

private:
    DrawListCommand& ContinueDrawList();  // with the settings of the current one
    DrawListCommand& GetEmptyDrawList() {
        return drawList->draws.empty() ? *drawList : ContinueDrawList();
    }
    void Record();

    CommandBuffer& commandBuffer;
    DrawListCommand* drawList = nullptr;
    DrawPacketBlock* packetBlock = nullptr;
};

}  // namespace UI::Gx
