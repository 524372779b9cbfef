/*
 * Lets a scene be prepared and recorded as usual while the graphics card gets nothing to draw.
 * Creation and capability queries go to the wrapped renderer, so the resources are real, but
 * command buffers are made here and empty themselves on submission. Reading back fails at once, so
 * code that waits for the card in that way does not wait.
 */
#pragma once

#include "UI/Gx/Device/Renderer.h"

// Makes everything on a real device, but drops what is recorded: what remains of a frame is the
// work of the processor.
class IdleRenderer final : public UI::Gx::Renderer {
public:
    explicit IdleRenderer(UI::Gx::Renderer& real) : real(real) {}
    // Has to happen here, while this object is still whole: the buffers were built with `*this`.
    ~IdleRenderer() override { DeleteCommandBuffers(); }

    Core::Windows::Direct3D11::Adapter& GetAdapter() override { return real.GetAdapter(); }
    bool SupportsMultisample(UI::Gx::Format format, uint32_t sampleCount) override {
        return real.SupportsMultisample(format, sampleCount);
    }
    UI::Gx::BufferHandle CreateBuffer(uint32_t size, const void* data, const char* name) override {
        return real.CreateBuffer(size, data, name);
    }
    UI::Gx::TextureHandle CreateTexture(const UI::Gx::TextureDescription& description,
                                        const void* pixels) override {
        return real.CreateTexture(description, pixels);
    }
    std::unique_ptr<UI::Gx::Program> CreateProgram(
        const UI::Gx::ProgramDescription& description) override {
        return real.CreateProgram(description);
    }
    Core::Types::Ref<UI::Gx::Material> CreateMaterial(
        const char* name, const UI::Gx::MaterialDescription& description) override {
        return real.CreateMaterial(name, description);
    }
    // Leaves the destination untouched, so a caller must not take its memory for pixels.
    bool ReadTexture(UI::Gx::Texture&, void*, uint32_t, uint32_t, uint32_t, uint32_t) override {
        return false;
    }

    Core::Types::Ref<UI::Gx::GpuTimer> CreateGpuTimer() override { return real.CreateGpuTimer(); }
    void BeginGpuTimer(const Core::Types::Ref<UI::Gx::GpuTimer>&) override {}
    void EndGpuTimer(UI::Gx::GpuTimer&) override {}
    const UI::Gx::GpuTimer::Result* ReadGpuTimer(UI::Gx::GpuTimer&) override { return nullptr; }

private:
    struct DroppedCommands final : UI::Gx::CommandBuffer {
        using CommandBuffer::CommandBuffer;
        // Lets go of the commands before the buffer returns to the pool, so that its next user
        // starts with an empty one.
        void Submit() override {
            ReleaseCommands();
            ReturnToPool();
        }
    };

    std::unique_ptr<UI::Gx::CommandBuffer> CreateCommandBuffer() override {
        return std::make_unique<DroppedCommands>(*this);
    }

    // Not owned, and has to outlive this object.
    UI::Gx::Renderer& real;
};
