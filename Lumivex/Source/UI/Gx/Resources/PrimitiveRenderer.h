#pragma once

#include <cstdint>
#include <vector>

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Resources/TextureCache.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

namespace UI::Gx {

class RenderResources;

// What a pass draws in place of colours.
enum class SelectionPass {
    None,
    Point,      // the number of the nearest object
    Rectangle,  // for every object a mark that it lies inside, and one that it lies outside
};

// Draws what a PrimitiveBuffer has collected. Every owner of a buffer has one of its own, with the
// textures of its pictures and glyphs. Main thread only.
class PrimitiveRenderer {
public:
    // The marks of a rectangle pick lie in two squares of this side: inside above, outside below.
    static constexpr uint32_t pickGridSize = 512;

    // The depth that the transforms of the batches give
    enum class Flavour {
        Screen,  // from -1 to 1
        Scene,   // from 0 to 1
    };

    PrimitiveRenderer(RenderResources& resources, Flavour flavour);

    // Empties the buffer, and leaves the encoder with nothing bound and without sorting or
    // instancing. The encoder's view applies after the transform of each batch.
    void Render(RenderCommandEncoder& encoder, Support::PrimitiveBuffer& buffer,
                OutputColorMode colorMode, SelectionPass selection = SelectionPass::None);

    // Binds the pixel program of a pick and its constants, for draws that stand for this number.
    static void SetPickId(RenderCommandEncoder& encoder, RenderResources& resources,
                          SelectionPass selection, uint32_t id);

private:
    using Batch = Support::PrimitiveBuffer::Batch;
    struct Pass;
    struct Programs {
        const Program *vertex, *fragment;
    };

    // The vertices of one kind of primitive, in the order in which they are drawn.
    struct VertexStream {
        struct Run {
            const Batch* batch;  // the first of those that are drawn as one
            uint32_t firstVertex, vertexCount;
        };

        Core::Types::Ref<VertexLayout> layout;
        BufferHandle buffer;  // grows
        std::vector<const Batch*> order;
        std::vector<uint8_t> bytes;
        std::vector<Run> runs;
    };

    template <typename Vertex>
    void Upload(const Pass& pass, const Support::PrimitiveBuffer::List<Vertex>& list,
                uint32_t verticesEach, VertexStream& stream);
    void BindRun(Pass& pass, const VertexStream& stream, const Batch& batch,
                 const Programs& programs);
    void DrawTriangles(Pass& pass, const VertexStream::Run& run);
    void DrawLines(Pass& pass, const VertexStream::Run& run);

    RenderResources& resources;
    const Flavour flavour;
    const Programs plain, textured, stippled, wide;
    TextureCache textures;
    VertexStream triangles, lines;
};

}  // namespace UI::Gx
