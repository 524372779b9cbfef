#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "Core/Concurrency/CriticalSection.h"
#include "UI/Gx/Device/CommandBuffer.h"
#include "UI/Gx/Device/RenderObjects.h"
#include "UI/Gx/Device/ShaderProgram.h"

namespace Core::Windows::Direct3D11 {
class Adapter;
}

namespace UI::Gx {

// The drawing interface of the program: makes what the graphics processor works with, and lends out
// the command buffers through which everything is drawn.
//
//   AcquireCommandBuffer -> record (RenderCommandEncoder) -> Submit -> free again
//
// Handles are null when the device refuses. Everything but AcquireCommandBuffer belongs to the main
// thread.
class Renderer : public Core::Destructable {
public:
    virtual Core::Windows::Direct3D11::Adapter& GetAdapter() = 0;
    virtual bool SupportsMultisample(Format format, uint32_t sampleCount) = 0;

    virtual BufferHandle CreateBuffer(uint32_t size, const void* data, const char* name) = 0;
    // Pixels: slice after slice, rows from the top without gaps, only the first mip level.
    virtual TextureHandle CreateTexture(const TextureDescription& description,
                                        const void* pixels = nullptr) = 0;
    // For passes that draw into a window, as colour target and as depth buffer.
    static TextureHandle CreateWindowTarget(Platform::Graphics::SwapChain& window) {
        return new Texture(window);
    }
    virtual std::unique_ptr<Program> CreateProgram(const ProgramDescription& description) = 0;
    virtual Core::Types::Ref<Material> CreateMaterial(const char* name,
                                                      const MaterialDescription& description) = 0;
    // Packs rows of a texture, but not of a window's, into the destination. Depth is read like
    // colour, without a copy in between.
    virtual bool ReadTexture(Texture& texture, void* destination, uint32_t x, uint32_t firstRow,
                             uint32_t width, uint32_t rowCount) = 0;

    virtual Core::Types::Ref<GpuTimer> CreateGpuTimer() = 0;
    virtual void BeginGpuTimer(const Core::Types::Ref<GpuTimer>& timer) = 0;
    virtual void EndGpuTimer(GpuTimer& timer) = 0;
    // Waits for the device. Null when there is nothing new.
    virtual const GpuTimer::Result* ReadGpuTimer(GpuTimer& timer) = 0;

    CommandBuffer& AcquireCommandBuffer();

    // Materials are filtered for views that are seen at flat angles.
    bool filterMaterialsAnisotropically = false;

protected:
    virtual std::unique_ptr<CommandBuffer> CreateCommandBuffer() = 0;
    void DeleteCommandBuffers();  // by the derived class, while the device still lives

private:
    friend CommandBuffer;

    static constexpr size_t maxFreeDrawLists = 4096;

    void ReturnCommandBuffer(CommandBuffer& buffer);

    Core::Concurrency::CriticalSection poolLock;  // of the next two
    std::vector<std::unique_ptr<CommandBuffer>> commandBuffers;
    std::vector<CommandBuffer*> freeCommandBuffers;

    std::vector<std::unique_ptr<DrawListCommand>> freeDrawLists;
    std::vector<std::unique_ptr<DrawPacketBlock>> freePacketBlocks;
};

}  // namespace UI::Gx
