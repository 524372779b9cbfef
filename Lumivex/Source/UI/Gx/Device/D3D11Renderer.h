#pragma once

#include <array>
#include <memory>
#include <optional>

#include "Core/Types/String.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

// The renderer on the adapter's device. Beside what it makes for others it owns what every draw
// needs; each of these buffers is written anew when its contents change, never made anew:
//
//   views             of the draw list under way             constants 0 of both stages
//   parameters        one for each of a draw's five blocks   constants 3 to 5
//   objectTransforms  one for each draw of the list          vertex stream 4
//   userData          likewise                               storage 22
class D3D11Renderer final : public Renderer {
public:
    static constexpr uint32_t viewSize = 240;  // of one view's constants

    // Null when the device cannot make the buffers that every draw needs.
    static std::unique_ptr<D3D11Renderer> Create(
        std::unique_ptr<Core::Windows::Direct3D11::Adapter> adapter);
    ~D3D11Renderer() override;

    Core::Windows::Direct3D11::Adapter& GetAdapter() override { return *adapter; }
    bool SupportsMultisample(Format format, uint32_t sampleCount) override;

    BufferHandle CreateBuffer(uint32_t size, const void* data, const char* name) override;
    TextureHandle CreateTexture(const TextureDescription& description, const void* pixels) override;
    std::unique_ptr<Program> CreateProgram(const ProgramDescription& description) override;
    Core::Types::Ref<Material> CreateMaterial(const char* name,
                                              const MaterialDescription& description) override;
    bool ReadTexture(Texture& texture, void* destination, uint32_t x, uint32_t firstRow,
                     uint32_t width, uint32_t rowCount) override;

    Core::Types::Ref<GpuTimer> CreateGpuTimer() override;
    void BeginGpuTimer(const Core::Types::Ref<GpuTimer>& timer) override;
    void EndGpuTimer(GpuTimer& timer) override;
    const GpuTimer::Result* ReadGpuTimer(GpuTimer& timer) override;

protected:
    std::unique_ptr<CommandBuffer> CreateCommandBuffer() override;

private:
    friend class D3D11CommandBuffer;

    using DeviceBuffer = std::unique_ptr<Platform::Graphics::Buffer>;

    explicit D3D11Renderer(std::unique_ptr<Core::Windows::Direct3D11::Adapter> adapter);
    bool Initialize();
    std::unique_ptr<Platform::Graphics::Shader> CreateShader(const ProgramDescription& description,
                                                             const char* name);
    void InsertTimestamp(uint32_t index);
    void UploadImmediateVertices(const ImmediateVertices& vertices);
    static std::optional<std::string> LoadShaderResource(const Core::Types::String& name);

    std::unique_ptr<Core::Windows::Direct3D11::Adapter> adapter;
    Platform::Graphics::Device& device;

    DeviceBuffer views;
    std::array<DeviceBuffer, 5> parameters;
    DeviceBuffer objectTransforms;
    DeviceBuffer userData;
    DeviceBuffer immediateVertices;  // grows

    std::array<std::unique_ptr<Platform::Graphics::Sampler>, 7> samplers;  // in their slots
    std::unique_ptr<Platform::Graphics::Sampler> smoothMaterials, anisotropicMaterials,
        sharpMaterials;

    const Core::Types::Ref<VertexLayout> emptyLayout = new VertexLayout({});

    // What the parameter and immediate buffers hold
    std::array<uint32_t, 5> uploadedParameters{};
    uint32_t uploadedVertices = 0;

    Core::Types::Ref<GpuTimer> activeTimer;
    uint32_t finishedTimedFrames = 0;
};

}  // namespace UI::Gx
