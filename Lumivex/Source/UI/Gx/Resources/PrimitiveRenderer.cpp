/*
 * Draws the triangles and lines gathered in a PrimitiveBuffer. Render has Upload sort each list,
 * pack its vertices into one vertex buffer and join batches of equal state into runs, and then
 * draws the runs of both lists layer by layer through BindRun. In a selection pass, fragment
 * programs that write pick numbers take the place of those that write colours. The runs point to
 * batches of the buffer, so they hold just until Render clears it at the end.
 */
#include "UI/Gx/Resources/PrimitiveRenderer.h"

#include <algorithm>
#include <cstddef>
#include <optional>
#include <tuple>

#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Platform::Graphics::BlendFactor;
using Platform::Graphics::Primitive;
using Platform::Graphics::Rectangle;
using Support::PrimitiveBuffer;

namespace {

constexpr uint32_t minVertexCount = 1024;  // that a buffer has room for
// Takes depths from -1 to 1 into 0 to 1: with w = 1, -1 becomes 0 and 1 stays 1.
constexpr Matrix4f screenDepthConversion{
    {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 0.5f, 0}, {0, 0, 0.5f, 1}}};

// A position, and one more attribute behind it.
VertexLayout* CreateLayout(VertexElementDescriptor::Element second, uint32_t stride) {
    VertexElementDescriptor descriptor;
    descriptor.streams[0] = {{{.count = 3}, second}, stride};
    return new VertexLayout(descriptor);
}

auto GetSortKey(const PrimitiveBuffer::Batch* batch) {
    const auto [red, green, blue, alpha] = batch->color;
    // The layer comes first because it decides what lies over what; the rest brings equal state
    // together. Batches within a layer may thus change places, so things that must overlap in a
    // certain order need different layers.
    return std::tuple(batch->layer, uint32_t(red) << 24 | green << 16 | blue << 8 | alpha,
                      batch->textureColoring, batch->lineWidth);
}

bool CanJoin(PrimitiveBuffer::BatchKey a, const PrimitiveBuffer::BatchKey& b,
             SelectionPass selection) {
    // Outside a selection the pick numbers do not matter, so batches that differ in them alone can
    // share a draw.
    if (selection == SelectionPass::None)
        a.pickId = b.pickId;
    return a == b;
}

std::optional<Rectangle> GetScissor(const PrimitiveBuffer::Rectangle& clip,
                                    const std::optional<Rectangle>& outer) {
    // A clip without area means no clip, not that nothing is drawn.
    if (clip.width <= 0 || clip.height <= 0)
        return outer;
    if (!outer)
        return Rectangle{clip.x, clip.y, clip.width, clip.height};
    const int32_t left = std::max(clip.x, outer->x), top = std::max(clip.y, outer->y);
    const int32_t right = std::min(clip.x + clip.width, outer->x + outer->width);
    const int32_t bottom = std::min(clip.y + clip.height, outer->y + outer->height);
    // Rectangles that do not meet get a size of 0, not a negative one: a clip from 0 to 10 within
    // 20 to 30 gives left 20 and width 0.
    return Rectangle{left, top, std::max(right - left, 0), std::max(bottom - top, 0)};
}

void SetBlendMode(RenderCommandEncoder& encoder, PrimitiveBuffer::BlendMode mode) {
    if (mode == PrimitiveBuffer::BlendMode::Alpha)
        encoder.SetAlphaBlending();
    else if (mode == PrimitiveBuffer::BlendMode::Additive)
        encoder.SetBlendState(BlendFactor::SourceAlpha, BlendFactor::SourceAlpha, BlendFactor::One,
                              BlendFactor::One);
    else
        encoder.DisableBlending();
}

}  // namespace

// One call of Render
struct PrimitiveRenderer::Pass {
    RenderCommandEncoder& encoder;
    OutputColorMode colorMode;
    SelectionPass selection;
    bool wideLines;
    // What the encoder's constants hold
    std::optional<std::pair<Core::Types::Color, TextureColoring>> color;
    // Like the colour, empty when a pass begins, so that the first wide line writes its width.
    std::optional<float> lineWidth;
};

PrimitiveRenderer::PrimitiveRenderer(RenderResources& resources, Flavour flavour)
    : resources(resources),
      flavour(flavour),
      plain{resources.GetProgram(Shaders::UIColorVS), resources.GetProgram(Shaders::UIColorFS)},
      textured{resources.GetProgram(Shaders::UITextureVS),
               resources.GetProgram(Shaders::UITextureFS)},
      stippled{resources.GetProgram(Shaders::LineStipplingVS),
               resources.GetProgram(Shaders::LineStipplingFS)},
      wide{resources.GetProgram(Shaders::ViewportColorLineVS, {0}),
           resources.GetProgram(Shaders::ViewportColorLineFS)},
      textures(resources.renderer, "Primitive Renderer Texture Cache") {
    using TriangleVertex = PrimitiveBuffer::TriangleVertex;
    using LineVertex = PrimitiveBuffer::LineVertex;
    triangles.layout = CreateLayout(
        {.count = 2, .semantic = Semantic::TexCoord, .offset = offsetof(TriangleVertex, texCoord)},
        sizeof(TriangleVertex));
    lines.layout =
        CreateLayout({.count = 3, .semanticIndex = 1, .offset = offsetof(LineVertex, otherEnd)},
                     sizeof(LineVertex));
}

void PrimitiveRenderer::Render(RenderCommandEncoder& encoder, PrimitiveBuffer& buffer,
                               OutputColorMode colorMode, SelectionPass selection) {
    textures.Update();
    encoder.ResetState();

    Pass pass{encoder, colorMode, selection, buffer.wideLines};
    Upload(pass, buffer.GetTriangles(), 3, triangles);
    // A wide line comes as two triangles with six vertices, a thin one as its two ends.
    Upload(pass, buffer.GetLines(), buffer.wideLines ? 6 : 2, lines);

    auto line = lines.runs.begin();
    for (const VertexStream::Run& run : triangles.runs) {
        for (; line != lines.runs.end() && line->batch->layer < run.batch->layer; ++line)
            DrawLines(pass, *line);
        DrawTriangles(pass, run);
    }
    for (; line != lines.runs.end(); ++line)
        DrawLines(pass, *line);

    buffer.Clear();
    encoder.ResetState();
}

void PrimitiveRenderer::SetPickId(RenderCommandEncoder& encoder, RenderResources& resources,
                                  SelectionPass selection, uint32_t id) {
    if (selection == SelectionPass::Rectangle) {
        encoder.bound.fragmentProgram = resources.GetProgram(Shaders::ViewportMultiSelectionFS);
        // Number 0 stands for nothing: its marks fall outside the grid and are not written.
        encoder.SetGridParameters(pickGridSize, id - 1);
    } else {
        encoder.bound.fragmentProgram = resources.GetProgram(Shaders::ViewportSelectionFS);
        encoder.SetIntegerParameters(id);
    }
}

// In sorted order, so that batches of one state become one draw however they were added.
template <typename Vertex>
void PrimitiveRenderer::Upload(const Pass& pass, const PrimitiveBuffer::List<Vertex>& list,
                               uint32_t verticesEach, VertexStream& stream) {
    stream.order.clear();
    stream.bytes.clear();
    stream.runs.clear();
    for (const Batch& batch : list.batches) {
        if (batch.count)
            stream.order.push_back(&batch);
    }
    // Stable, so that batches with equal keys keep the order in which they were added.
    std::ranges::stable_sort(stream.order, {}, GetSortKey);

    for (const Batch* batch : stream.order) {
        // A run takes its state from its first batch, and just neighbours in the sorted order can
        // join. Batches of 2 and 3 triangles with one state become a run of 15 vertices.
        if (stream.runs.empty() || !CanJoin(*stream.runs.back().batch, *batch, pass.selection))
            stream.runs.push_back({batch, uint32_t(stream.bytes.size() / sizeof(Vertex)), 0});
        const uint32_t count = batch->count * verticesEach;
        stream.runs.back().vertexCount += count;
        const auto* first =
            reinterpret_cast<const uint8_t*>(&list.vertices[batch->first * verticesEach]);
        stream.bytes.insert(stream.bytes.end(), first, first + count * sizeof(Vertex));
    }

    const auto size = uint32_t(stream.bytes.size());
    if (!size)
        return;
    // A quarter more than needed, so that a slowly growing list does not need a new buffer each
    // time: 100000 bytes get room for 125000.
    if (!stream.buffer || stream.buffer->device->GetSize() < size)
        stream.buffer = resources.renderer.CreateBuffer(
            std::max<uint32_t>(size + size / 4, minVertexCount * sizeof(Vertex)), nullptr,
            "Primitive Renderer Vertex Data");
    // If no buffer could be made, the runs are dropped, and Render finds nothing to draw in this
    // stream.
    if (stream.buffer)
        pass.encoder.SetBufferData(stream.buffer, stream.bytes.data(), size);
    else
        stream.runs.clear();
}

void PrimitiveRenderer::BindRun(Pass& pass, const VertexStream& stream, const Batch& batch,
                                const Programs& programs) {
    RenderCommandEncoder& encoder = pass.encoder;
    encoder.bound.vertexLayout = stream.layout;
    encoder.bound.vertexBuffers[0] = stream.buffer;
    encoder.SetScissor(GetScissor(batch.scissor, encoder.defaultScissor));
    // Transforms of the Scene flavour are used as they are; the others have their depth converted.
    encoder.bound.objectTransform =
        flavour == Flavour::Scene ? batch.transform : batch.transform * screenDepthConversion;
    // Indexed by the number of depthTest, so the order here must follow that enumeration.
    constexpr DepthCompare comparisons[] = {DepthCompare::Off, DepthCompare::LessOrEqual,
                                            DepthCompare::Greater};
    // A rectangle also picks what is hidden behind other things, so the depth test must not reject
    // it.
    const bool marksAll = pass.selection == SelectionPass::Rectangle;
    encoder.bound.depthCompare =
        marksAll ? DepthCompare::Off : comparisons[size_t(batch.depthTest)];
    encoder.bound.depthWrite = batch.depthWrite;
    encoder.bound.vertexProgram = programs.vertex;

    if (pass.selection != SelectionPass::None) {
        SetPickId(encoder, resources, pass.selection, batch.pickId);
        return;
    }
    encoder.bound.fragmentProgram = programs.fragment;
    SetBlendMode(encoder, batch.blendMode);
    if (const std::pair color(batch.color, batch.textureColoring); color != pass.color) {
        encoder.SetColorParameters(batch.color, pass.colorMode, batch.textureColoring);
        pass.color = color;
    }
}

void PrimitiveRenderer::DrawTriangles(Pass& pass, const VertexStream::Run& run) {
    const Batch& batch = *run.batch;
    TextureHandle texture;
    // In a selection no texture is asked for, so a triangle counts with its whole area, however
    // transparent its image.
    if (batch.texture && pass.selection == SelectionPass::None) {
        texture =
            textures.RequestImageTexture(pass.encoder, *batch.texture, true, "Primitive Renderer");
        // Without its texture the run is left out rather than drawn plain.
        if (!texture)
            return;
    }
    BindRun(pass, triangles, batch, texture ? textured : plain);
    // Moved from after BindRun has chosen the programs by it. A plain run puts an empty handle
    // here, in place of the texture of the run before.
    pass.encoder.bound.textures[0] = std::move(texture);
    pass.encoder.Draw(Primitive::Triangles, run.vertexCount, run.firstVertex);
}

void PrimitiveRenderer::DrawLines(Pass& pass, const VertexStream::Run& run) {
    const Batch& batch = *run.batch;
    if (!pass.wideLines) {
        BindRun(pass, lines, batch, batch.stippled ? stippled : plain);
        pass.encoder.Draw(Primitive::Lines, run.vertexCount, run.firstVertex);
        return;
    }
    // Also in a pick: without its own vertex program a wide line has no area.
    BindRun(pass, lines, batch, wide);
    if (batch.lineWidth != pass.lineWidth) {
        pass.encoder.SetScalarParameters(batch.lineWidth);
        pass.lineWidth = batch.lineWidth;
    }
    // Drawn as triangles, since Render had Upload count six vertices for each wide line.
    pass.encoder.Draw(Primitive::Triangles, run.vertexCount, run.firstVertex);
}

}  // namespace UI::Gx
