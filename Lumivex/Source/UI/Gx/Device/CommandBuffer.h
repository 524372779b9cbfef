#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>
#include <variant>
#include <vector>

#include "Core/Destructable.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "UI/Gx/Device/LightList.h"
#include "UI/Gx/Device/RenderObjects.h"
#include "UI/Gx/Device/RenderOutputDescriptor.h"

namespace UI::Gx {

class Renderer;

// Constants of a shader in the memory of their command buffer. The number tells them from all
// others written in this run; 0 means that there are none.
struct ParameterBlock {
    const void* data = nullptr;
    uint32_t size = 0;
    uint32_t sequence = 0;
    bool operator==(const ParameterBlock&) const = default;
};

// Vertices that are drawn once and belong to no buffer.
struct ImmediateVertices {
    std::shared_ptr<const std::vector<uint8_t>> data;
    Core::Types::Ref<VertexLayout> layout;
    uint32_t sequence = 0;  // as that of parameter blocks
    bool operator==(const ImmediateVertices&) const = default;
};

enum class DepthCompare : uint32_t {
    Off,  // but depth is still written when that is on
    Always,
    NotEqual,
    Less,
    LessOrEqual,
    Greater,
    GreaterOrEqual
};

// What a draw depends on beside its transform. Draws with equal states may become one.
struct DrawState {
    Core::Types::Ref<VertexLayout> vertexLayout;
    std::array<BufferHandle, 3> vertexBuffers;
    std::array<uint32_t, 3> vertexOffsets{};
    ImmediateVertices immediate;  // take the place of the first stream
    BufferHandle indexBuffer;
    bool wideIndices = false;  // 32 bits instead of 16
    Platform::Graphics::Primitive primitive = Platform::Graphics::Primitive::Triangles;

    std::array<Platform::Graphics::BlendState, 8> blend;
    bool scissorEnabled = false;
    Platform::Graphics::Rectangle scissor;
    DepthCompare depthCompare = DepthCompare::Off;
    float depthBias = 0;  // whole steps of the depth buffer
    float slopeScaledDepthBias = 0;
    float depthBiasClamp = 0;
    bool depthWrite = false;
    const StencilDescription* stencil = nullptr;
    uint8_t stencilReference = 0;
    bool frontCounterClockwise = false;
    bool clipDistances = false;  // the vertex program writes four
    Platform::Graphics::Cull cull = Platform::Graphics::Cull::None;

    const Program* vertexProgram = nullptr;
    const Program* fragmentProgram = nullptr;  // none: only depth is drawn
    TextureHandle vertexTexture;               // texture 14
    BufferHandle vertexStorage;                // storage 6
    ParameterBlock vertexParameters6, vertexParameters7;
    ParameterBlock fragmentParameters3, fragmentParameters4, fragmentParameters5;
    std::array<TextureHandle, 8> textures;  // 6 to 13
    Core::Types::Ref<Material> material;
    // The pixel program names the level of the material's pictures. Not every driver then leaves
    // out the anisotropic filter, whose steps would be wrong.
    bool namesLevels = false;
    Core::Types::Ref<LightList> lightList;

    uint32_t vertexCount = 0;
    uint32_t firstVertex = 0;  // added to the indices when there are any
    uint32_t indexCount = 0;   // 0: drawn without indices
    uint32_t firstIndex = 0;

    bool operator==(const DrawState&) const = default;
};

struct DrawRecord : DrawState {
    Core::Types::Composite::Matrix4f objectTransform;
    // Brings data of its own, so that it cannot be an instance of a common draw.
    bool isAlone = false;
};

// Begins a pass.
struct SetOutputCommand {
    RenderOutputDescriptor output;
    std::string_view name;  // as graphics debuggers show it; not copied
};

struct SetViewportCommand {
    float x, y, width, height;
};

// Up to 512 draws that see the same views. The renderer lends them out and takes them back, with
// all the memory that they have grown.
struct DrawListCommand {
    static constexpr uint32_t maxDraws = 512;
    static constexpr uint32_t maxViews = 6;
    static constexpr uint32_t maxUserDataSize = 512;

    struct View {
        Core::Types::Composite::Matrix4f inverseView, view, projection, inverseProjection;
        std::array<float, 2> distances{};  // near and far
    };

    struct Settings {
        uint32_t userDataSize = 0;     // bytes that each draw brings for its vertex shader
        bool sortDraws = false;        // by material and buffers, in any order
        bool allowInstancing = false;  // may draw runs of like records first, each at once
        uint32_t viewCount = 1;
        std::array<View, maxViews> views;
    };

    Settings settings;
    std::vector<DrawRecord> draws;
    std::vector<uint8_t> userData;  // in the order of the draws
};

struct SetBufferDataCommand {
    BufferHandle buffer;
    std::vector<uint8_t> data;
};

struct SetTextureDataCommand {
    TextureHandle texture;
    Core::Types::Ref<Core::Imaging::Image> image;  // as wide and high as the texture
};

struct CopyTextureCommand {
    TextureHandle source, destination;  // of the same format
};

struct CopyTextureRegionCommand {
    TextureHandle source, destination;
    Platform::Graphics::Rectangle area;  // lands at 0, 0
    uint32_t destinationSlice = 0;
    uint32_t sourceSlice = 0;
};

struct GenerateMipmapsCommand {
    TextureHandle texture;
    uint32_t slice = 0;  // of a 2-D array; other textures are done whole
};

struct InsertTimestampCommand {
    uint32_t index;  // 0 to 7 of the frame's timer
};

// May read what the commands before it have done, but must not record more.
using CallbackCommand = std::function<void(class CommandBuffer&)>;

using CommandBufferCommand =
    std::variant<SetOutputCommand, SetViewportCommand, std::unique_ptr<DrawListCommand>,
                 SetBufferDataCommand, SetTextureDataCommand, CopyTextureCommand,
                 CopyTextureRegionCommand, GenerateMipmapsCommand, InsertTimestampCommand,
                 CallbackCommand>;

// Memory for parameter blocks, carved from the front.
struct DrawPacketBlock {
    static constexpr uint32_t size = 16384;
    uint32_t used = 0;
    alignas(16) uint8_t data[size];
};

// Commands in the order in which Submit will execute them. Comes from
// Renderer::AcquireCommandBuffer and goes back there by itself.
class CommandBuffer : public Core::Destructable {
public:
    explicit CommandBuffer(Renderer& renderer) : renderer(renderer) {}

    // Executes everything on the calling thread, which must be the main one.
    virtual void Submit() = 0;
    // Shows the window's back buffer afterwards.
    void SetPresentTarget(Platform::Graphics::SwapChain* window) { presentTarget = window; }
    void Reset();
    void ReleaseCommands();
    DrawPacketBlock& AllocateDrawPacketBlock();
    std::unique_ptr<DrawListCommand> AllocateDrawList();  // empty, with one identity view
    bool HasDraws() const;

    std::vector<CommandBufferCommand> commands;
    std::function<void()> completionFunction;  // called within Submit, after the last command
    bool flushAfterwards = false;

protected:
    void ReturnToPool();

    Platform::Graphics::SwapChain* presentTarget = nullptr;

private:
    Renderer& renderer;
    std::vector<std::unique_ptr<DrawPacketBlock>> packetBlocks;
};

}  // namespace UI::Gx
