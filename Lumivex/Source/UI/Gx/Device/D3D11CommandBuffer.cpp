/*
 * Executes recorded commands on the Direct3D 11 device, one after the other. A pass lasts from one
 * output command to the next or to the end of Submit, and FinishOutput closes it with its
 * resolves. Output and viewport commands leave their sizes in members, which the next draw list
 * writes into its view constants. A draw list is sorted if wished, its transforms and user data
 * are uploaded in that order, and then equal neighbours are drawn as instances. Each draw finds
 * its data by its position in the order, so the order must not change after the upload.
 */
#include "UI/Gx/Device/D3D11CommandBuffer.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "Platform/Graphics/SwapChain.h"

namespace UI::Gx {

using Platform::Graphics::Compare;
using Platform::Graphics::Device;
using Platform::Graphics::Target;

namespace {

// As the shaders' View has it
struct ViewConstants {
    Core::Types::Composite::Matrix4f view, projection, inverseProjection;
    float cameraPosition[4];
    std::array<float, 2> distances;
    float viewportSize[2], viewportScale[2];
    // The last number only pads: with it, the fields after the matrices take 48 bytes, three whole
    // rows of 16, and the next view of the array starts where the shaders expect it.
    uint32_t frame, unused;
};
static_assert(sizeof(ViewConstants) == D3D11Renderer::viewSize);

// Draws that bring data of their own come last, so that the others lie side by side.
auto GetSortKey(const DrawRecord* draw) {
    // False sorts before true. The addresses have no meaning as an order and only bring equal ones
    // together. Draws that differ in a state outside this key may still lie between like ones and
    // split their run.
    return std::tuple(draw->isAlone, draw->material.Get(), draw->vertexBuffers[0].Get(),
                      draw->vertexBuffers[1].Get(), draw->vertexBuffers[2].Get());
}

}  // namespace

void D3D11CommandBuffer::Submit() {
    for (const CommandBufferCommand& command : commands)
        std::visit([this](const auto& kind) { Execute(kind); }, command);
    // No further output command follows the last pass, so it is closed here. This must come before
    // the commands are released, because the output points into one of them.
    FinishOutput();
    if (completionFunction)
        completionFunction();
    if (presentTarget) {
        const Platform::Graphics::Error error = presentTarget->Present();
        if (error != Platform::Graphics::Error::None)
            renderer.adapter->HandleError(Core::Windows::Direct3D11::Adapter::GetResultCode(error));
    }
    if (flushAfterwards)
        device.Flush();
    ReleaseCommands();
    // Comes last, since the pool may lend this object out again from here on.
    ReturnToPool();
}

Platform::Graphics::Texture* D3D11CommandBuffer::GetColorTexture(const TextureHandle& texture) {
    if (!texture)
        return nullptr;
    // A texture that stands for a window has none of its own; the back buffer is looked up at each
    // use.
    return texture->window ? texture->window->GetBackBuffer() : texture->device.get();
}

Platform::Graphics::Texture* D3D11CommandBuffer::GetDepthTexture(const TextureHandle& texture) {
    if (!texture)
        return nullptr;
    return texture->window ? texture->window->GetDepthBuffer() : texture->device.get();
}

void D3D11CommandBuffer::Execute(const SetOutputCommand& command) {
    FinishOutput();
    device.BeginGroup(command.name);
    // Points into the command list, so that list must not grow or be cleared while the pass is
    // open.
    output = &command.output;
    const bool allLayers = output->layers >= 2;
    outputWidth = outputHeight = 0;

    std::array<Target, Device::colorTargets> colors;
    for (size_t i = 0; i < colors.size(); ++i) {
        const RenderOutputDescriptor::Color& color = output->colors[i];
        colors[i] = {GetColorTexture(color.texture), color.mipLevel, color.slice, allLayers};
        // An empty slot keeps its place, so that the outputs of the pixel shader still meet their
        // targets.
        if (!colors[i].texture)
            continue;
        // The last bound target decides the size, taken at its level: level 1 of a texture 1024
        // wide gives 512.
        outputWidth = float(colors[i].texture->GetLevelWidth(color.mipLevel));
        outputHeight = float(colors[i].texture->GetLevelHeight(color.mipLevel));
    }
    // Depth and stencil share a single target, and the stencil's texture is preferred when both
    // are named.
    const TextureHandle& depthTexture =
        output->stencil.texture ? output->stencil.texture : output->depth.texture;
    const Target depth{GetDepthTexture(depthTexture), 0, output->depth.slice, allLayers};
    // A pass that draws only depth takes its size from there.
    if (depth.texture && !outputWidth) {
        outputWidth = float(depth.texture->GetLevelWidth(0));
        outputHeight = float(depth.texture->GetLevelHeight(0));
    }
    device.SetTargets(colors, depth);
    // Each pass starts with a viewport over the whole target, until a command of its own narrows
    // it.
    Execute(SetViewportCommand{0, 0, outputWidth, outputHeight});

    Platform::Graphics::RasterState clearing;
    if (output->region)
        clearing = {.scissorEnabled = true,
                    .scissor = {0, 0, output->region->x, output->region->y}};
    // Set before the clears, so that the scissor can hold them to the region, which starts at 0,
    // 0. Draws set their own raster state later, so this one does not reach them.
    device.SetRasterState(clearing);
    for (uint32_t i = 0; i < colors.size(); ++i) {
        if (colors[i].texture && output->colors[i].load == LoadAction::Clear)
            device.ClearColor(i, output->colors[i].clearColor);
    }
    // Each half is cleared only if the output names a texture for it. A pass that names only depth
    // thus keeps the stencil values in the same texture.
    if (depth.texture)
        device.ClearDepthStencil(
            output->depth.texture && output->depth.load == LoadAction::Clear,
            output->depth.clearDepth,
            output->stencil.texture && output->stencil.load == LoadAction::Clear,
            output->stencil.clearStencil);
    for (uint32_t i = 0; i < output->unorderedAccess.size(); ++i) {
        const RenderOutputDescriptor::UnorderedAccess& access = output->unorderedAccess[i];
        Platform::Graphics::Texture* texture = GetColorTexture(access.texture);
        if (texture && access.load == LoadAction::Clear)
            device.ClearImage(*texture, access.clearValue);
        // Empty slots are set too, which removes what was bound there before.
        device.SetImage(i, texture);
    }
}

void D3D11CommandBuffer::FinishOutput() {
    // The first pass finds nothing to close, nor does a Submit without any pass.
    if (!output)
        return;
    for (const RenderOutputDescriptor::Color& color : output->colors) {
        Platform::Graphics::Texture* source = GetColorTexture(color.texture);
        Platform::Graphics::Texture* destination = GetColorTexture(color.resolveTexture);
        if (!source || !destination || color.store != StoreAction::Resolve)
            continue;
        // Counts of 0 and 1 both mean a single layer. With 6 layers and slice 0, slices 0 to 5 are
        // resolved.
        for (uint32_t layer = 0; layer < std::max(output->layers, 1u); ++layer)
            device.ResolveTexture(*source, color.slice + layer, *destination,
                                  color.resolveSlice + layer);
    }
    // Direct3D 11 does not let a texture be read by shaders while it is bound for unordered
    // access, so later passes need these slots emptied.
    for (uint32_t i = 0; i < output->unorderedAccess.size(); ++i)
        device.SetImage(i, nullptr);
    device.EndGroup();
    output = nullptr;
}

void D3D11CommandBuffer::Execute(const SetViewportCommand& command) {
    device.SetViewport(command.x, command.y, command.width, command.height);
    // Remembered for UploadViews, so a viewport counts only for the draw lists that come after it.
    viewportWidth = command.width;
    viewportHeight = command.height;
}

void D3D11CommandBuffer::Execute(const SetBufferDataCommand& command) {
    if (!command.buffer)
        return;
    // Data longer than the buffer is cut: of 300 bytes for a buffer of 256, the first 256 arrive.
    const auto size = std::min<size_t>(command.data.size(), command.buffer->device->GetSize());
    device.ReplaceBuffer(*command.buffer->device, command.data.data(), uint32_t(size));
}

void D3D11CommandBuffer::Execute(const SetTextureDataCommand& command) {
    Platform::Graphics::Texture* texture = GetColorTexture(command.texture);
    if (!texture || !command.image)
        return;
    const auto& description = texture->GetDescription();
    const uint32_t pixelSize = command.image->format == Core::Imaging::PixelFormat::Bgra8 ? 4 : 8;
    // The write gets a bare pointer without a length, so an image of another size or pixel width
    // could be read past its end. Such an image is skipped.
    if (command.image->width == description.width && command.image->height == description.height &&
        pixelSize == GetTexelSize(description.format))
        device.WriteTexture(*texture, 0, 0, command.image->GetPixels());
}

void D3D11CommandBuffer::Execute(const CopyTextureCommand& command) {
    Platform::Graphics::Texture* source = GetColorTexture(command.source);
    Platform::Graphics::Texture* destination = GetColorTexture(command.destination);
    if (source && destination)
        device.CopyTexture(*source, *destination);
}

void D3D11CommandBuffer::Execute(const CopyTextureRegionCommand& command) {
    Platform::Graphics::Texture* source = GetColorTexture(command.source);
    Platform::Graphics::Texture* destination = GetColorTexture(command.destination);
    if (source && destination)
        device.CopyTextureRegion(*source, command.sourceSlice, command.area, *destination,
                                 command.destinationSlice);
}

void D3D11CommandBuffer::Execute(const GenerateMipmapsCommand& command) {
    Platform::Graphics::Texture* texture = GetColorTexture(command.texture);
    if (!texture)
        return;
    if (texture->GetDescription().kind == TextureKind::Array)
        device.GenerateMipmaps(*texture, command.slice);
    else
        device.GenerateMipmaps(*texture);
}

void D3D11CommandBuffer::Execute(const InsertTimestampCommand& command) {
    renderer.InsertTimestamp(command.index);
}

void D3D11CommandBuffer::Execute(const CallbackCommand& command) {
    // Runs while Submit walks the commands. Recording more here could move them in memory and
    // leave both the loop and the output pointing at freed memory.
    command(*this);
}

void D3D11CommandBuffer::Execute(const std::unique_ptr<DrawListCommand>& list) {
    if (list->draws.empty())
        return;
    order.clear();
    for (const DrawRecord& draw : list->draws)
        order.push_back(&draw);
    if (list->settings.sortDraws)
        std::ranges::sort(order, {}, GetSortKey);

    UploadViews(list->settings);
    UploadDrawData(*list);
    const auto count = uint32_t(order.size());
    // For the order A A B C C, the first loop draws both A and then both C as instances, and the
    // second draws B. Draw sets the entries it has handled to null, which is how the second loop
    // knows what is left. Positions never shift, so each draw still finds its transform.
    if (list->settings.allowInstancing) {
        for (uint32_t first = 0; first < count;) {
            const uint32_t run = CountRun(first);
            if (run > 1)
                Draw(first, run);
            first += run;
        }
    }
    for (uint32_t i = 0; i < count; ++i) {
        if (order[i])
            Draw(i, 1);
    }
}

void D3D11CommandBuffer::UploadViews(const DrawListCommand::Settings& settings) {
    // The constants of an earlier list then stay bound.
    if (!settings.viewCount)
        return;
    // Has room for maxViews, which the count in the settings must not exceed.
    ViewConstants constants[DrawListCommand::maxViews];
    for (uint32_t i = 0; i < settings.viewCount; ++i) {
        const DrawListCommand::View& view = settings.views[i];
        const auto position = view.inverseView.GetTranslation();
        // The camera's position is the translation of the inverse view. The scale is the
        // viewport's share of the target: 960 of 1920 pixels gives 0.5.
        constants[i] = {view.view,
                        view.projection,
                        view.inverseProjection,
                        {position.x, position.y, position.z, 1},
                        view.distances,
                        {std::trunc(viewportWidth), std::trunc(viewportHeight)},
                        {outputWidth ? viewportWidth / outputWidth : 1,  // without any target
                         outputHeight ? viewportHeight / outputHeight : 1},
                        renderer.finishedTimedFrames,
                        0};
    }
    device.ReplaceBuffer(*renderer.views, constants, settings.viewCount * sizeof(ViewConstants));
    device.SetConstants(0, renderer.views.get());
}

// Every vertex shader finds the transform and the user data of its draw by the number of the
// instance, so that one upload serves the whole list.
void D3D11CommandBuffer::UploadDrawData(const DrawListCommand& list) {
    // Must run after sorting and before the first Draw, which starts to put nulls into the order.
    transforms.clear();
    for (const DrawRecord* draw : order)
        transforms.push_back(draw->objectTransform);
    device.ReplaceBuffer(*renderer.objectTransforms, transforms.data(),
                         uint32_t(transforms.size() * sizeof transforms[0]));
    device.SetVertexBuffer(Device::instanceStream, renderer.objectTransforms.get(), 0,
                           sizeof transforms[0]);

    const uint32_t size = list.settings.userDataSize;
    if (!size)
        return;
    userData.clear();
    for (const DrawRecord* draw : order) {
        // The user data lies in the order of recording, so the place of the draw in its list finds
        // it: with 16 bytes each, draw 3 has bytes 48 to 63. They are copied into the sorted order
        // to match the transforms.
        const uint8_t* data = &list.userData[size * (draw - list.draws.data())];
        userData.insert(userData.end(), data, data + size);
    }
    device.ReplaceBuffer(*renderer.userData, userData.data(), uint32_t(userData.size()));
    device.SetStorage(0, renderer.userData.get());
}

// How many draws from here on can be instances of one.
uint32_t D3D11CommandBuffer::CountRun(uint32_t first) const {
    const DrawRecord& draw = *order[first];
    uint32_t count = 1;
    // A program without an instanced variant can only draw one at a time.
    if (draw.isAlone || !draw.vertexProgram || !draw.vertexProgram->instancedVertex)
        return count;
    // The cast leaves the transform out of the comparison, as it is the one thing in which
    // instances may differ.
    while (first + count < order.size() && !order[first + count]->isAlone &&
           static_cast<const DrawState&>(*order[first + count]) == draw)
        ++count;
    return count;
}

void D3D11CommandBuffer::Draw(uint32_t first, uint32_t count) {
    const DrawRecord& draw = *order[first];
    // Marked before the checks below, so that a draw which fails them is not tried again by the
    // second loop. The reference above is to the record itself and stays valid.
    std::fill_n(order.begin() + first, count, nullptr);
    if (!draw.vertexProgram)
        return;
    // A count above 1 comes only from CountRun, which has made sure that the instanced variant
    // exists.
    Platform::Graphics::Shader* vertex =
        (count > 1 ? draw.vertexProgram->instancedVertex : draw.vertexProgram->vertex).get();
    Platform::Graphics::Shader* pixel =
        draw.fragmentProgram ? draw.fragmentProgram->pixel.get() : nullptr;
    if (!vertex || !device.SetShaders(*vertex, pixel))
        return;
    ApplyVertices(draw);
    ApplyStates(draw);
    ApplyResources(draw);
    // The position in the order is passed as the first instance. A run of 3 from position 5 reads
    // transforms 5, 6 and 7.
    if (draw.indexCount)
        device.DrawIndexed(draw.primitive, draw.wideIndices, draw.indexCount, draw.firstIndex,
                           int32_t(draw.firstVertex), count, first);
    else
        device.Draw(draw.primitive, draw.vertexCount, draw.firstVertex, count, first);
}

void D3D11CommandBuffer::ApplyVertices(const DrawRecord& draw) {
    // The layout of immediate vertices goes before that of the draw. With neither, the empty
    // layout serves shaders that need no vertex data.
    const VertexLayout* layout = draw.immediate.layout ? draw.immediate.layout.Get()
                                 : draw.vertexLayout   ? draw.vertexLayout.Get()
                                                       : renderer.emptyLayout.Get();
    device.SetVertexElements(layout->elements);
    for (uint32_t stream = 0; stream < draw.vertexBuffers.size(); ++stream) {
        const BufferHandle& buffer = draw.vertexBuffers[stream];
        device.SetVertexBuffer(stream, buffer ? buffer->device.get() : nullptr,
                               draw.vertexOffsets[stream], layout->strides[stream]);
    }
    // Must follow the loop, which would otherwise put the draw's own first buffer back into stream
    // 0.
    if (draw.immediate.data) {
        renderer.UploadImmediateVertices(draw.immediate);
        device.SetVertexBuffer(0, renderer.immediateVertices.get(), 0, layout->strides[0]);
    }
    if (draw.indexCount)
        device.SetIndexBuffer(draw.indexBuffer ? draw.indexBuffer->device.get() : nullptr);
}

void D3D11CommandBuffer::ApplyStates(const DrawRecord& draw) {
    // The full state is given for each draw, so nothing carries over from the one before. The
    // depth bias loses its fraction here.
    device.SetRasterState({draw.scissorEnabled, draw.scissor, draw.cull, draw.frontCounterClockwise,
                           int32_t(draw.depthBias), draw.slopeScaledDepthBias, draw.depthBiasClamp,
                           draw.clipDistances});
    device.SetBlendStates(draw.blend);

    // Indexed by DepthCompare, so both must keep the same order. Off becomes Always, which lets
    // everything pass.
    constexpr Compare comparisons[] = {
        Compare::Always,      Compare::Always,  Compare::NotEqual,      Compare::Less,
        Compare::LessOrEqual, Compare::Greater, Compare::GreaterOrEqual};
    // Direct3D 11 writes depth only while the depth test is on. Writing without comparing
    // therefore needs the test enabled with Always.
    Platform::Graphics::DepthStencilState state{
        .depthTest = draw.depthCompare != DepthCompare::Off || draw.depthWrite,
        .depthWrite = draw.depthWrite,
        .depthCompare = comparisons[size_t(draw.depthCompare)]};
    if (draw.stencil) {
        state.stencilTest = true;
        state.stencilReadMask = draw.stencil->readMask;
        state.stencilWriteMask = draw.stencil->writeMask;
        state.stencilReference = draw.stencilReference;
        state.front = draw.stencil->front;
        state.back = draw.stencil->back;
    }
    device.SetDepthStencilState(state);
}

void D3D11CommandBuffer::ApplyResources(const DrawRecord& draw) {
    // The first number picks the renderer's buffer and its upload record, the second the slot that
    // the shader reads.
    ApplyParameters(0, 6, draw.vertexParameters6);
    ApplyParameters(1, 7, draw.vertexParameters7);
    ApplyParameters(2, 3, draw.fragmentParameters3);
    ApplyParameters(3, 4, draw.fragmentParameters4);
    ApplyParameters(4, 5, draw.fragmentParameters5);

    device.SetTexture(14, GetColorTexture(draw.vertexTexture));
    device.SetStorage(6, draw.vertexStorage ? draw.vertexStorage->device.get() : nullptr);
    for (uint32_t i = 0; i < draw.textures.size(); ++i)
        device.SetTexture(6 + i, GetColorTexture(draw.textures[i]));

    if (draw.lightList)
        draw.lightList->Bind();
    // Without a material, its constants, textures and sampler remain those of an earlier draw.
    if (const Material* material = draw.material.Get()) {
        // Maps the place of a picture in the material to its texture slot: the first goes to 15,
        // the second to 18. A material with more pictures needs more entries.
        constexpr uint32_t slots[] = {15, 18, 16, 17, 20, 19, 21};
        Platform::Graphics::Buffer* constants =
            material->constants ? material->constants->device.get() : nullptr;
        device.SetConstants(1, constants);
        for (size_t i = 0; i < material->textures.size(); ++i)
            device.SetTexture(slots[i], GetColorTexture(material->textures[i]));
        const bool isAnisotropic = renderer.filterMaterialsAnisotropically && !draw.namesLevels;
        // Sharp materials keep their sampler whatever the anisotropic setting says.
        device.SetSampler(7, (material->sampler == MaterialSampler::Sharp ? renderer.sharpMaterials
                              : isAnisotropic ? renderer.anisotropicMaterials
                                              : renderer.smoothMaterials)
                                 .get());
    }
}

void D3D11CommandBuffer::ApplyParameters(size_t index, uint32_t slot, const ParameterBlock& block) {
    if (!block.data) {
        device.SetConstants(slot, nullptr);
        return;
    }
    Platform::Graphics::Buffer& buffer = *renderer.parameters[index];
    // The number is unique within the run, so an equal one means that the buffer already holds
    // these bytes, even from another command buffer. Draws with blocks 41, 41 and 42 cause two
    // uploads.
    if (renderer.uploadedParameters[index] != block.sequence) {
        device.ReplaceBuffer(buffer, block.data, block.size);
        renderer.uploadedParameters[index] = block.sequence;
    }
    device.SetConstants(slot, &buffer);
}

}  // namespace UI::Gx
