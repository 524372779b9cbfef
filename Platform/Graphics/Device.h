#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "Platform/Graphics/Resources.h"

namespace Platform::Graphics {

class SwapChain;

// Why the device could not do something.
enum class Error : uint8_t { None, OutOfMemory, InvalidCall, DeviceLost };

enum class Primitive : uint8_t { Triangles, TriangleStrip, Lines };
enum class Cull : uint8_t { None, Front, Back };
enum class Compare : uint8_t {
    Never,
    Always,
    NotEqual,
    Equal,
    Less,
    LessOrEqual,
    Greater,
    GreaterOrEqual
};

// A part of a texture to draw into. One layer, or all the layers of an array or of the cube that
// holds `layer`: the vertex shader then chooses by gl_Layer.
struct Target {
    Texture* texture = nullptr;
    uint32_t level = 0;
    uint32_t layer = 0;
    bool allLayers = false;
};

struct Rectangle {
    int32_t x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rectangle&) const = default;
};

struct RasterState {
    bool scissorEnabled = false;
    Rectangle scissor;
    Cull cull = Cull::None;
    bool frontCounterClockwise = false;
    int32_t depthBias = 0;
    float slopeScaledDepthBias = 0;
    float depthBiasClamp = 0;
    bool clipDistances = false;  // the vertex shader writes four, and they count
    bool operator==(const RasterState&) const = default;
};

enum class BlendOperation : uint8_t { Off, Add, Subtract, ReverseSubtract, Minimum, Maximum };
enum class BlendFactor : uint8_t {
    Zero,
    One,
    SourceColor,
    InverseSourceColor,
    SourceAlpha,
    InverseSourceAlpha,
    DestinationAlpha,
    InverseDestinationAlpha,
    DestinationColor,
    InverseDestinationColor,
    SourceAlphaSaturated
};
struct BlendState {  // of one target
    BlendOperation color = BlendOperation::Off;
    BlendOperation alpha = BlendOperation::Off;
    BlendFactor sourceColor = BlendFactor::One;
    BlendFactor sourceAlpha = BlendFactor::One;
    BlendFactor destinationColor = BlendFactor::Zero;
    BlendFactor destinationAlpha = BlendFactor::Zero;
    bool operator==(const BlendState&) const = default;
};

enum class StencilOperation : uint8_t {
    Keep,
    Zero,
    Replace,
    IncrementSaturated,
    DecrementSaturated,
    Invert,
    Increment,
    Decrement
};
struct StencilFace {
    StencilOperation fail = StencilOperation::Keep;
    StencilOperation depthFail = StencilOperation::Keep;
    StencilOperation pass = StencilOperation::Keep;
    Compare compare = Compare::Always;
    bool operator==(const StencilFace&) const = default;
};
struct DepthStencilState {
    bool depthTest = false;  // without it nothing is written either
    bool depthWrite = false;
    Compare depthCompare = Compare::Always;
    bool stencilTest = false;
    uint8_t stencilReadMask = 0xFF;
    uint8_t stencilWriteMask = 0xFF;
    uint8_t stencilReference = 0;
    StencilFace front, back;
    bool operator==(const DepthStencilState&) const = default;
};

// One attribute of a vertex. Whole numbers stay whole numbers in the shader.
struct VertexElement {
    uint8_t location;
    uint8_t stream;
    bool isFloat;  // else unsigned 16 bits
    uint8_t components;
    uint32_t offset;
    bool operator==(const VertexElement&) const = default;
};

// The graphics device: one OpenGL 4.5 context of its own, current on the thread that made it, which
// is the only one that may use it. Texture row 0, viewport, scissor and fragment coordinates count
// from the top; depth runs from 0 to 1.
//
// What is bound stays bound until it is replaced or freed, and binding it again costs nothing.
// Slots are those that shaders name:
//
//   constants    0 to 15    uniform blocks; unbound ones read 0
//   storage      0 to 7     storage blocks; likewise
//   textures     0 to 31    t6 of "sampler2D t6_s0"
//   samplers     0 to 7     s0
//   images       0 and 1    written by pixel shaders
//   streams      0 to 4     vertex buffers; 4 advances once an instance
//
// Resources.cpp has what makes, fills, reads and copies textures and buffers, Mipmaps.cpp what
// makes their smaller levels, and Device.cpp the rest.
class Device {
public:
    static constexpr uint32_t colorTargets = 8;
    static constexpr uint32_t constantSlots = 16;
    static constexpr uint32_t storageSlots = 8;
    static constexpr uint32_t textureSlots = 32;
    static constexpr uint32_t samplerSlots = 8;
    static constexpr uint32_t imageSlots = 2;
    static constexpr uint32_t streams = 5;
    static constexpr uint32_t instanceStream = 4;

    // Set before Create to hear what the driver thinks of our calls. Slows everything down.
    static inline void (*debugMessage)(const char* text) = nullptr;

    // The way to the driver: on the X display when there is one, else without any. Loading a driver
    // may take as long as all else before the first window, so any thread may do it meanwhile.
    struct Context;
    static std::shared_ptr<Context> Connect();
    // Null when the computer has no OpenGL 4.5 with all that the shaders need.
    static std::unique_ptr<Device> Create(std::shared_ptr<Context> context = Connect());
    ~Device();
    Device(const Device&) = delete;

    const char* GetName() const;           // of the graphics processor
    const char* GetDriverVersion() const;  // with the driver's name
    bool DrawsOnProcessor() const;         // and not on a graphics one
    // The same, but not because LIBGL_ALWAYS_SOFTWARE asks for it.
    bool LacksGraphicsProcessor() const;
    uint32_t GetMaxTextureSize() const { return maxTextureSize; }
    bool CanChooseLayerInVertexShader() const { return layerFromVertexShader; }
    bool SupportsSamples(Format format, uint32_t samples) const;
    // Shaders are linked at their first draw together, which may take as long as many frames.
    uint32_t GetLinkedProgramCount() const { return linkedProgramCount; }
    // What went wrong since the last call.
    Error TakeError();

    // Null when the device refuses; TakeError tells why.
    std::unique_ptr<Buffer> CreateBuffer(uint32_t size, const void* data = nullptr);
    std::unique_ptr<Texture> CreateTexture(const TextureDescription& description);
    std::unique_ptr<Sampler> CreateSampler(const SamplerDescription& description);
    // From GLSL. What the driver says against it goes to the standard error, with this name.
    std::unique_ptr<Shader> CreateShader(Stage stage, std::string_view source, const char* name);
    std::unique_ptr<Timestamp> CreateTimestamp();
    // For the X window with this number, which must outlive it.
    std::unique_ptr<SwapChain> CreateSwapChain(uint64_t window);

    // For those who debug the graphics.
    void SetName(Buffer& buffer, const char* name);
    void SetName(Texture& texture, const char* name);
    void BeginGroup(std::string_view name);  // of all calls up to EndGroup
    void EndGroup();

    // Writes from the start and forgets the rest, so that draws under way need not be waited for.
    void ReplaceBuffer(Buffer& buffer, const void* data, uint32_t size);
    // One whole slice, face or depth layer.
    void WriteTexture(Texture& texture, uint32_t level, uint32_t layer, const void* texels);
    // Rows from the top, packed. The area must lie inside.
    Error ReadTexture(Texture& texture, const Rectangle& area, void* texels);
    void CopyTexture(Texture& source, Texture& destination);  // all levels and layers
    // The area is cut to what both textures have.
    void CopyTextureRegion(Texture& source, uint32_t sourceLayer, const Rectangle& area,
                           Texture& destination, uint32_t destinationLayer);
    // Averages the samples; a single-sampled source is copied.
    void ResolveTexture(Texture& source, uint32_t sourceLayer, Texture& destination,
                        uint32_t destinationLayer);
    void GenerateMipmaps(Texture& texture);
    void GenerateMipmaps(Texture& texture, uint32_t layer);
    void ClearImage(Texture& texture, const std::array<uint32_t, 4>& value);  // whole numbers only

    // Shaders read nothing from textures that are targets. The viewport stays.
    void SetTargets(std::span<const Target> colors, const Target& depth);
    // These two clear what lies within the scissor.
    void ClearColor(uint32_t index, const std::array<float, 4>& color);
    void ClearDepthStencil(bool clearDepth, float depth, bool clearStencil, uint8_t stencil);
    void SetViewport(float x, float y, float width, float height);

    void SetRasterState(const RasterState& state);
    void SetBlendStates(const std::array<BlendState, colorTargets>& states);
    void SetDepthStencilState(const DepthStencilState& state);

    // No pixel shader: only depth and stencil are written. False when the two do not fit together.
    bool SetShaders(Shader& vertex, Shader* pixel);
    void SetConstants(uint32_t slot, Buffer* buffer);
    void SetStorage(uint32_t slot, Buffer* buffer);
    void SetTexture(uint32_t slot, Texture* texture);
    void SetSampler(uint32_t slot, Sampler* sampler);
    void SetImage(uint32_t slot, Texture* texture);

    void SetVertexElements(std::span<const VertexElement> elements);
    void SetVertexBuffer(uint32_t stream, Buffer* buffer, uint32_t offset, uint32_t stride);
    void SetIndexBuffer(Buffer* buffer);

    void Draw(Primitive primitive, uint32_t vertices, uint32_t firstVertex, uint32_t instances,
              uint32_t firstInstance);
    void DrawIndexed(Primitive primitive, bool wideIndices, uint32_t indices, uint32_t firstIndex,
                     int32_t baseVertex, uint32_t instances, uint32_t firstInstance);

    void WriteTimestamp(Timestamp& timestamp);
    uint64_t ReadTimestamp(Timestamp& timestamp);  // nanoseconds; waits for the device
    void Flush();

private:
    friend Buffer;
    friend Texture;
    friend Shader;
    friend SwapChain;

    struct VertexStream {
        uint32_t buffer = 0, offset = 0, stride = 0;
        bool operator==(const VertexStream&) const = default;
    };
    struct Unit {
        uint32_t texture = 0, sampler = 0;
    };

    explicit Device(std::shared_ptr<Context> context);
    bool Initialize();
    void Forget(const Buffer& buffer);
    void Forget(const Texture& texture);
    void Forget(const Shader& shader);
    void Attach(uint32_t framebuffer, uint32_t attachment, const Target& target);
    bool MakeMipmapPrograms();
    void DrawMipmaps(Texture& texture, uint32_t layer);
    template <typename Function>
    void DrawAside(uint32_t program, uint32_t texture, uint32_t sampler, Function draw);
    bool CanFilterSteadyCoordinates(uint32_t sampler);
    static LinkedProgram Link(const Shader& vertex, const Shader* pixel);
    void BindUnits();

    std::shared_ptr<Context> context;
    uint32_t maxTextureSize = 0;
    bool layerFromVertexShader = false;
    uint32_t linkedProgramCount = 0;

    uint32_t framebuffer = 0;
    uint32_t blitFramebuffers[2] = {};
    uint32_t vertexArray = 0;
    std::unique_ptr<Buffer> zeros;  // stands in for constants that are not bound
    // In place of textures that are not bound: for an empty unit with an anisotropic sampler the
    // software driver filters whatever that held before, which may take minutes.
    std::unique_ptr<Texture> black;
    uint32_t mipmapPrograms[2] = {};  // for single textures and for arrays, made at first use
    std::unique_ptr<Sampler> mipmapSampler;
    std::optional<bool> filtersAnisotropically;  // without faults; tried at first use

    // What is bound now, by OpenGL's names
    const LinkedProgram* program = nullptr;  // only one that could be linked
    Shader* shaders[2] = {};
    uint32_t constants[constantSlots] = {};
    uint32_t storage[storageSlots] = {};
    uint32_t textures[textureSlots] = {};
    uint32_t samplers[samplerSlots] = {};
    uint32_t images[imageSlots] = {};
    Unit units[textureSlots];  // each takes the texture of its slot
    bool unitsChanged = false;
    VertexStream vertexStreams[streams];
    uint32_t indexBuffer = 0;
    std::vector<VertexElement> vertexElements;
    uint32_t enabledAttributes = 0;
    uint32_t targets[colorTargets + 1] = {};  // the last is the depth buffer
    Format colorFormats[colorTargets] = {};
    RasterState raster;
    std::array<BlendState, colorTargets> blend;
    DepthStencilState depthStencil;
};

}  // namespace Platform::Graphics
