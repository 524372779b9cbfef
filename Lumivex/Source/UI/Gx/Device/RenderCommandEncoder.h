#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <source_location>
#include <span>
#include <vector>

#include "Core/Types/Color.h"
#include "UI/Gx/Device/CommandBuffer.h"
#include "UI/Support/Primitives/TextureColoring.h"

namespace UI::Gx {

// How a view sees the world. Points are rows: point * view * projection.
struct ViewTransform {
    Core::Types::Composite::Matrix4f view, projection;
    float nearDistance = 0;
    float farDistance = 0;
};

// What a picture is made for. All three hold linear light; the last has the primaries of BT.2020.
enum class OutputColorMode : int32_t { Standard = 0, HdrDisplay = 2, HdrImage = 3 };

using Support::TextureColoring;

// Records one pass into a command buffer, and names it after the function that does so. Set what
// the next draws depend on in `bound`, then draw; each draw takes a copy of it. Everything runs
// later in the order in which it was recorded.
//
//   RenderCommandEncoder encoder(commandBuffer, output);
//   encoder.bound.vertexProgram = resources.GetProgram(Shaders::ScreenspaceVS);
//   encoder.bound.textures[0] = source;
//   encoder.Draw(Primitive::Triangles, 3);
class RenderCommandEncoder {
public:
    RenderCommandEncoder(CommandBuffer& commandBuffer, const RenderOutputDescriptor& output,
                         std::source_location recorder = std::source_location::current());

    // Starts over, with nothing bound and one identity view.
    void BeginDrawList();
    // Binds nothing but the default scissor. The views and the parameters of the pass stay.
    void ResetState();

    // These concern all draws from here on.
    void SetInstanceTransforms(std::span<const ViewTransform> views);  // 1 to 6
    void SetViewTransform(const ViewTransform& view) { SetInstanceTransforms({&view, 1}); }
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
    void SetAdditiveBlending();  // one and one
    void SetAlphaBlending();     // source alpha and its inverse
    void DisableBlending() { bound.blend = {}; }
    void SetScissor(const std::optional<Platform::Graphics::Rectangle>& scissor);

    // Copies at most 16,384 bytes, for one of the parameter fields of `bound`.
    ParameterBlock WriteParameters(const void* data, uint32_t size);
    template <typename T>
    ParameterBlock WriteParameters(const T& block) {
        return WriteParameters(&block, sizeof block);
    }
    // Constants 3, for the programs that draw in one colour.
    void SetColorParameters(Core::Types::Color color, OutputColorMode mode,
                            TextureColoring coloring = TextureColoring::Multiply);
    // Constants 7, such as the width of lines; unbinds constants 6.
    void SetScalarParameters(float value);
    // Constants 3, such as the number that a point pick writes.
    void SetIntegerParameters(uint32_t value);
    // Constants 3: the texels of an index in two square grids that lie one above the other.
    void SetGridParameters(uint32_t columns, uint32_t index);
    // Constants 3: a matrix that divides by the size and turns y over, and a value.
    void SetScaleMatrixParameters(float width, float height, float value);
    void SetImmediateVertices(std::vector<uint8_t> data,
                              const Core::Types::Ref<VertexLayout>& layout);

    void Draw(Platform::Graphics::Primitive primitive, uint32_t vertexCount,
              uint32_t firstVertex = 0);
    void DrawIndexed(uint32_t indexCount);  // triangles of 32-bit indices

    DrawRecord bound;
    ParameterBlock passParameters;  // take the place of bound.fragmentParameters5 in every draw
    std::optional<Platform::Graphics::Rectangle> defaultScissor;  // what ResetState binds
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
