#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Ref.h"
#include "Platform/Graphics/Device.h"

namespace Platform::Graphics {
class SwapChain;
}

// What the renderer makes for its callers. Handles are references: what is drawn stays alive until
// it has been drawn, whoever lets go before. Made and released on the main thread, and released
// before the renderer.
namespace UI::Gx {

using Platform::Graphics::Format;
using Platform::Graphics::TextureKind;

class Buffer : public Core::ReferenceCounted {
public:
    explicit Buffer(std::unique_ptr<Platform::Graphics::Buffer> device)
        : device(std::move(device)) {}

    const std::unique_ptr<Platform::Graphics::Buffer> device;
};
using BufferHandle = Core::Types::Ref<Buffer>;

struct TextureDescription {
    enum Flags : uint32_t {
        ShaderResource = 1,
        UnorderedAccess = 2,  // 2-D only
        RenderTarget = 4,
        Staging = 0x10,  // can be read back
        Mipmaps = 0x40,  // made by the device
    };

    TextureKind kind = TextureKind::Flat;
    uint32_t flags = ShaderResource;
    Format format = Format::Unknown;
    uint32_t width = 0;
    uint32_t height = 0;
    uint32_t depth = 1;
    uint32_t mipLevels = 1;  // 0: the full chain
    uint32_t arraySize = 1;  // slices, or cubes of a cube array
    uint32_t sampleCount = 1;
    const char* name = "";  // for those who debug the graphics
};

// A texture of the device, or the back buffer and depth buffer of a window, whatever they are just
// now. The window must outlive the draws.
class Texture : public Core::ReferenceCounted {
public:
    explicit Texture(std::unique_ptr<Platform::Graphics::Texture> device)
        : device(std::move(device)) {}
    explicit Texture(Platform::Graphics::SwapChain& window) : window(&window) {}

    const std::unique_ptr<Platform::Graphics::Texture> device;
    Platform::Graphics::SwapChain* const window = nullptr;
};
using TextureHandle = Core::Types::Ref<Texture>;

enum class Semantic : uint32_t {
    Position,
    Normal,
    Tangent,
    Bitangent,
    TexCoord,
    Color,
    BlendIndices,
    BlendWeight
};
struct VertexElementDescriptor {
    enum class Component : uint32_t { Float, UInt16 };
    struct Element {
        Component type = Component::Float;
        uint32_t count = 0;  // 1 to 4
        Semantic semantic = Semantic::Position;
        uint32_t semanticIndex = 0;
        uint32_t offset = 0;  // in bytes
    };
    struct Stream {
        std::vector<Element> elements;
        uint32_t stride = 0;
    };
    std::array<Stream, 4> streams;
};

class VertexLayout : public Core::ReferenceCounted {
public:
    explicit VertexLayout(const VertexElementDescriptor& descriptor);

    std::vector<Platform::Graphics::VertexElement> elements;
    std::array<uint32_t, 4> strides;
};

// One stage. Owned by whoever asked for it, and not to be released while a command uses it.
struct Program {
    std::unique_ptr<Platform::Graphics::Shader> vertex;
    std::unique_ptr<Platform::Graphics::Shader> instancedVertex;
    std::unique_ptr<Platform::Graphics::Shader> pixel;
};

struct StencilDescription {
    uint8_t readMask = 0xFF;
    uint8_t writeMask = 0xFF;
    Platform::Graphics::StencilFace front, back;
};

enum class MaterialSampler : uint32_t { Smooth, Sharp };

// The values of a material as its shaders expect them; D3D11Renderer::CreateMaterial packs them.
struct MaterialDescription {
    std::array<float, 3> baseColor{};
    std::array<float, 3> luminanceColor{};
    float roughness = 0;
    float metallic = 0;
    float luminance = 0;
    float transparency = 0;
    float backprojection = 0;
    float occlusionStrength = 1;
    float fluorescence = 0;
    float tint = 1;
    float frost = 0;
    bool forwardise = false;
    float alphaCutoff = 0.5f;  // 1: nothing is cut out
    // Base colour, normal, metallic, roughness, occlusion, luminance, fluorescence
    std::array<TextureHandle, 7> textures;
    MaterialSampler sampler = MaterialSampler::Smooth;
    float normalScaleX = 1;
    float normalScaleY = 1;
    bool isMappedManually = false;
    Core::Types::Composite::Matrix4f textureMatrix;
};

class Material : public Core::ReferenceCounted {
public:
    BufferHandle constants;
    std::array<TextureHandle, 7> textures;
    MaterialSampler sampler;
};

// Measures a frame: when the device reached each of eight points of it.
class GpuTimer : public Core::ReferenceCounted {
public:
    static constexpr size_t timestampCount = 8;
    struct Result {
        double cpuTime = 0;  // all in seconds; NaN where no timestamp was written
        std::array<double, timestampCount> sinceFirst{};
        std::array<double, timestampCount> sincePrevious{};
    };

private:
    friend class D3D11Renderer;
    friend class D3D11CommandBuffer;

    std::array<std::unique_ptr<Platform::Graphics::Timestamp>, timestampCount> timestamps;
    std::array<bool, timestampCount> issued{};
    bool pending = false;
    int64_t begin = 0;
    Result result;
};

}  // namespace UI::Gx
