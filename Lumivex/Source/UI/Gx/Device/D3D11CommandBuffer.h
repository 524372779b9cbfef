/*
 * Carries recorded commands over to the Direct3D 11 device, with one Execute overload for each
 * kind of command, so that the type of a command picks its code. The current output, the sizes and
 * the order of draws are kept as members, shared between the commands. It owns neither the
 * renderer nor the device.
 */
#pragma once

#include <array>
#include <cstdint>

#include "UI/Gx/Device/CommandBuffer.h"
#include "UI/Gx/Device/D3D11Renderer.h"

namespace UI::Gx {

// Executes commands on the renderer's device.
class D3D11CommandBuffer final : public CommandBuffer {
public:
    // The renderer names this class a friend, which is what opens its private device here. Both
    // references must stay valid, so the renderer deletes its command buffers first when it is
    // destroyed.
    explicit D3D11CommandBuffer(D3D11Renderer& renderer)
        : CommandBuffer(renderer), renderer(renderer), device(renderer.device) {}

    void Submit() override;

private:
    void Execute(const SetOutputCommand& command);
    void Execute(const SetViewportCommand& command);
    void Execute(const std::unique_ptr<DrawListCommand>& list);
    void Execute(const SetBufferDataCommand& command);
    void Execute(const SetTextureDataCommand& command);
    void Execute(const CopyTextureCommand& command);
    void Execute(const CopyTextureRegionCommand& command);
    void Execute(const GenerateMipmapsCommand& command);
    void Execute(const InsertTimestampCommand& command);
    void Execute(const CallbackCommand& command);

    void FinishOutput();  // resolves multisampled targets
    static Platform::Graphics::Texture* GetColorTexture(const TextureHandle& texture);
    static Platform::Graphics::Texture* GetDepthTexture(const TextureHandle& texture);

    void UploadViews(const DrawListCommand::Settings& settings);
    void UploadDrawData(const DrawListCommand& list);
    uint32_t CountRun(uint32_t first) const;
    void Draw(uint32_t first, uint32_t count);
    void ApplyVertices(const DrawRecord& draw);
    void ApplyStates(const DrawRecord& draw);
    void ApplyResources(const DrawRecord& draw);
    void ApplyParameters(size_t index, uint32_t slot, const ParameterBlock& block);

    D3D11Renderer& renderer;
    Platform::Graphics::Device& device;

    // Borrowed, and null until an output is set.
    const RenderOutputDescriptor* output = nullptr;
    float outputWidth = 0, outputHeight = 0;
    float viewportWidth = 0, viewportHeight = 0;

    // Of the current list, in the order in which it is drawn. What has been drawn becomes null.
    std::vector<const DrawRecord*> order;
    // A matrix takes 64 bytes, the room that the renderer's objectTransforms buffer has for each
    // draw.
    std::vector<Core::Types::Composite::Matrix4f> transforms;
    std::vector<uint8_t> userData;
};

}  // namespace UI::Gx
