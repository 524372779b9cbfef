/*
 * Turns calls into a sequence of commands: the output first, then draw lists with viewports,
 * uploads and mipmaps between them. Draws copy `bound` into the current list, while views,
 * sorting, instancing and the size of user data belong to a list as a whole. Changing one of these
 * after a draw therefore goes on in a new list with the same settings, and so does any command
 * that must keep its place among the draws. Parameters are copied into blocks of the command
 * buffer and told apart by sequence numbers.
 */
#include "UI/Gx/Device/RenderCommandEncoder.h"

#include <algorithm>
#include <cstring>

#include "Core/Assert.h"

namespace UI::Gx {

using Platform::Graphics::BlendFactor;
using Platform::Graphics::BlendOperation;
using Platform::Graphics::Primitive;
using Platform::Graphics::Rectangle;

namespace {

// Tells parameter blocks and immediate vertices from each other. 0 stands for none.
uint32_t nextSequence = 1;

// "Canvas::Draw" of "void UI::Gx::Canvas::Draw(int) const::<lambda(int)>"
std::string_view GetFunctionName(const std::source_location& place) {
    // The result is a view into the text of `place`, not a copy.
    const std::string_view full = place.function_name();
    std::string_view name = full.substr(0, full.find('('));
    // Drops the return type. Without a space rfind gives npos, and npos + 1 is 0, so that the
    // whole name stays.
    name.remove_prefix(name.rfind(' ') + 1);
    // The order matters: "UI::Gx::{anonymous}::DrawSky" loses both prefixes, one after the other,
    // and becomes "DrawSky".
    for (const std::string_view known : {"UI::Gx::", "{anonymous}::"}) {
        if (name.starts_with(known))
            name.remove_prefix(known.size());
    }
    return name;
}

}  // namespace

RenderCommandEncoder::RenderCommandEncoder(CommandBuffer& commandBuffer,
                                           const RenderOutputDescriptor& output,
                                           std::source_location recorder)
    : commandBuffer(commandBuffer) {
    commandBuffer.commands.emplace_back(SetOutputCommand{output, GetFunctionName(recorder)});
    BeginDrawList();
}

void RenderCommandEncoder::BeginDrawList() {
    auto list = commandBuffer.AllocateDrawList();
    // Taken before the move empties `list`. It points at the list itself, not at the command, so
    // it stays valid when `commands` grows.
    drawList = list.get();
    commandBuffer.commands.emplace_back(std::move(list));
    // `userData` is not cleared here, but the new list starts with its own settings rather than
    // those of the last one.
    bound = {};
    passParameters = {};
    defaultScissor.reset();
}

void RenderCommandEncoder::ResetState() {
    bound = {};
    SetScissor(defaultScissor);
}

DrawListCommand& RenderCommandEncoder::ContinueDrawList() {
    auto list = commandBuffer.AllocateDrawList();
    // Must come before `drawList` moves on to the new list. `bound` is left alone, so the next
    // draw looks as it would have without the split.
    list->settings = drawList->settings;
    drawList = list.get();
    commandBuffer.commands.emplace_back(std::move(list));
    return *drawList;
}

void RenderCommandEncoder::SetInstanceTransforms(std::span<const ViewTransform> views) {
    // Draws already recorded keep their views: if there are any, this is a new list.
    DrawListCommand::Settings& settings = GetEmptyDrawList().settings;
    // Views beyond maxViews are dropped.
    settings.viewCount = uint32_t(std::min<size_t>(views.size(), DrawListCommand::maxViews));
    for (uint32_t i = 0; i < settings.viewCount; ++i) {
        // Takes the matrix by value, as Invert works in place and the view is needed both ways.
        const auto invert = [](Core::Types::Composite::Matrix4f matrix) {
            matrix.Invert();
            return matrix;
        };
        const auto& [view, projection, nearDistance, farDistance] = views[i];
        settings.views[i] = {
            invert(view), view, projection, invert(projection), {nearDistance, farDistance}};
    }
}

void RenderCommandEncoder::SetSortDraws(bool sort) {
    // Does not compare with the present value, so even setting the same one splits a list that has
    // draws.
    GetEmptyDrawList().settings.sortDraws = sort;
}

void RenderCommandEncoder::SetAllowInstancing(bool allow) {
    GetEmptyDrawList().settings.allowInstancing = allow;
}

void RenderCommandEncoder::SetUserDataSize(uint32_t size) {
    CORE_ASSERT("Lumivex/Source/UI/Gx/Device/RenderCommandEncoder", size <= userData.size());
    // The user data of a list is packed at one size for each draw, so a new size needs an empty
    // list. An unchanged size is passed over to avoid a needless split.
    if (size != drawList->settings.userDataSize)
        GetEmptyDrawList().settings.userDataSize = size;
}

void RenderCommandEncoder::SetViewport(float x, float y, float width, float height) {
    commandBuffer.commands.emplace_back(SetViewportCommand{x, y, width, height});
    // GetEmptyDrawList would not do here: even an empty current list lies before the new command,
    // and later draws must come after it.
    ContinueDrawList();
}

void RenderCommandEncoder::SetBufferData(const BufferHandle& buffer, const void* data,
                                         uint32_t size) {
    const auto* bytes = static_cast<const uint8_t*>(data);
    commandBuffer.commands.emplace_back(SetBufferDataCommand{buffer, {bytes, bytes + size}});
    ContinueDrawList();
}

void RenderCommandEncoder::SetTextureData(const TextureHandle& texture,
                                          const Core::Types::Ref<Core::Imaging::Image>& image) {
    commandBuffer.commands.emplace_back(SetTextureDataCommand{texture, image});
    ContinueDrawList();
}

void RenderCommandEncoder::GenerateMipmaps(const TextureHandle& texture, uint32_t slice) {
    commandBuffer.commands.emplace_back(GenerateMipmapsCommand{texture, slice});
    ContinueDrawList();
}

void RenderCommandEncoder::SetBlendState(BlendFactor sourceColor, BlendFactor sourceAlpha,
                                         BlendFactor destinationColor,
                                         BlendFactor destinationAlpha) {
    bound.blend.fill({BlendOperation::Add, BlendOperation::Add, sourceColor, sourceAlpha,
                      destinationColor, destinationAlpha});
}

void RenderCommandEncoder::SetAdditiveBlending() {
    SetBlendState(BlendFactor::One, BlendFactor::One, BlendFactor::One, BlendFactor::One);
}

// The alpha channel is weighted like the colours: alpha 0.5 drawn over 0 leaves 0.5 * 0.5 = 0.25.
void RenderCommandEncoder::SetAlphaBlending() {
    SetBlendState(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha,
                  BlendFactor::InverseSourceAlpha, BlendFactor::InverseSourceAlpha);
}

void RenderCommandEncoder::SetScissor(const std::optional<Rectangle>& scissor) {
    bound.scissorEnabled = scissor.has_value();
    // Without a scissor the rectangle goes back to its default, so nothing of the last one stays
    // in `bound`.
    bound.scissor = scissor.value_or(Rectangle());
}

ParameterBlock RenderCommandEncoder::WriteParameters(const void* data, uint32_t size) {
    CORE_ASSERT("Lumivex/Source/UI/Gx/Device/RenderCommandEncoder", size <= DrawPacketBlock::size);
    // A packet is not split over two blocks; if it does not fit, the rest of the current block
    // stays unused.
    if (!packetBlock || packetBlock->used + size > DrawPacketBlock::size)
        packetBlock = &commandBuffer.AllocateDrawPacketBlock();
    uint8_t* packet = packetBlock->data + packetBlock->used;
    std::memcpy(packet, data, size);
    // Rounds up to whole constants of 16 bytes: a packet of 20 takes (20 + 15) / 16 * 16 = 32.
    packetBlock->used += (size + 15) / 16 * 16;
    // Each write gets a new number, even for equal data, so draws share a block only when they
    // copy the same ParameterBlock.
    return {packet, size, nextSequence++};
}

void RenderCommandEncoder::SetColorParameters(Core::Types::Color color, OutputColorMode mode,
                                              TextureColoring coloring) {
    // Only the colours go through the table; alpha is linear already, so 128 becomes about 0.502.
    const auto& linear = Core::Types::Color::SrgbToLinearTable();
    const struct {
        float color[4];
        OutputColorMode mode;
        TextureColoring coloring;
        uint32_t unused[2] = {};
    } block{{linear[color.red], linear[color.green], linear[color.blue], color.alpha / 255.0f},
            mode,
            coloring};
    bound.fragmentParameters3 = WriteParameters(block);
}

void RenderCommandEncoder::SetScalarParameters(float value) {
    bound.vertexParameters6 = {};
    // The value is the first of four floats and the others are 0, which fills one constant.
    bound.vertexParameters7 = WriteParameters(std::array<float, 4>{value});
}

void RenderCommandEncoder::SetIntegerParameters(uint32_t value) {
    bound.fragmentParameters3 = WriteParameters(std::array<uint32_t, 4>{value});
}

void RenderCommandEncoder::SetGridParameters(uint32_t columns, uint32_t index) {
    // With 64 columns, index 130 lies in column 2 of row 2. In the second grid that is row 64 + 2
    // = 66, so the block holds 2, 2, 66, 130. `columns` must not be 0.
    const uint32_t row = index / columns;
    bound.fragmentParameters3 =
        WriteParameters(std::array<uint32_t, 4>{index % columns, row, columns + row, index});
}

void RenderCommandEncoder::SetScaleMatrixParameters(float width, float height, float value) {
    struct {
        Core::Types::Composite::Matrix4f scale;
        std::array<float, 4> value;
    } block{{}, {value}};
    // A size of 0 leaves the matrix as it was made instead of dividing by zero. A size of 200 by
    // 100 gives the factors 0.005 and -0.01.
    if (width != 0 && height != 0) {
        block.scale.m[0][0] = 1 / width;
        block.scale.m[1][1] = -1 / height;
    }
    bound.fragmentParameters3 = WriteParameters(block);
    // Bind a vertex texture or storage after this call, not before, or it is lost.
    bound.vertexTexture = nullptr;
    bound.vertexStorage = nullptr;
}

void RenderCommandEncoder::SetImmediateVertices(std::vector<uint8_t> data,
                                                const Core::Types::Ref<VertexLayout>& layout) {
    // The vertices are held by a shared pointer, so the draws that copy `bound` share them instead
    // of copying them.
    bound.immediate = {std::make_shared<const std::vector<uint8_t>>(std::move(data)), layout,
                       nextSequence++};
}

void RenderCommandEncoder::Draw(Primitive primitive, uint32_t vertexCount, uint32_t firstVertex) {
    bound.primitive = primitive;
    bound.vertexCount = vertexCount;
    bound.firstVertex = firstVertex;
    // Clears the count that an earlier DrawIndexed left in `bound`, which would otherwise go into
    // this draw.
    bound.indexCount = 0;
    Record();
}

void RenderCommandEncoder::DrawIndexed(uint32_t indexCount) {
    bound.primitive = Primitive::Triangles;
    bound.wideIndices = true;
    bound.indexCount = indexCount;
    // Overwrites what the caller has put into `bound`: indexed draws start at the first index and
    // vertex.
    bound.firstIndex = 0;
    bound.firstVertex = 0;
    Record();
}

void RenderCommandEncoder::Record() {
    // Checked before the draw is added, so that no list exceeds maxDraws.
    if (drawList->draws.size() == DrawListCommand::maxDraws)
        ContinueDrawList();
    DrawRecord& draw = drawList->draws.emplace_back(bound);
    // Changes the copy only; whatever `bound` has in this field goes into no draw.
    draw.fragmentParameters5 = passParameters;
    // A draw with a vertex texture, vertex storage, immediate vertices or parameters of its own is
    // marked. It must follow the line above, so that the parameters of the pass count too.
    draw.isAlone = draw.vertexTexture || draw.vertexStorage || draw.vertexParameters6.sequence ||
                   draw.vertexParameters7.sequence || draw.fragmentParameters3.sequence ||
                   draw.fragmentParameters4.sequence || draw.fragmentParameters5.sequence ||
                   draw.immediate.sequence;
    // Appended in step with `draws`: at 16 bytes each, those of draw 3 start at byte 48. Changing
    // `userData` later does not affect draws already recorded.
    drawList->userData.insert(drawList->userData.end(), userData.begin(),
                              userData.begin() + drawList->settings.userDataSize);
}

}  // namespace UI::Gx
