#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Core/Imaging/Image.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Windows/Rect.h"
#include "UI/Support/Primitives/TextureColoring.h"

namespace UI::Support {

// Collects the flat drawing of one frame: fills, pictures, glyphs and lines. PrimitiveRenderer
// draws and empties it; its memory stays for the next frame. Main thread only.
//
//   triangles.batches   [state, first, count] [state, first, count] ...    one for each change of
//   triangles.vertices  [ 3 for each triangle                       ...    the state
//   lines.vertices      [ 2 for each segment, or 6 when they are wide
//
// Layers are drawn from the lowest up, and in each the triangles before the lines. Within these the
// order is not that of adding: what must lie above something else needs a higher layer.
class PrimitiveBuffer {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    enum class DepthTest : uint8_t { Off, Nearer, Farther };  // Nearer includes equal
    enum class BlendMode : uint8_t { Opaque, Alpha, Additive };
    struct Rectangle {
        int32_t x = 0, y = 0, width = 0, height = 0;
        bool operator==(const Rectangle&) const = default;
    };

    // What the primitives of one batch have in common.
    struct BatchKey {
        Core::Types::Color color{255, 255, 255, 255};
        uint32_t layer = 0;
        uint32_t pickId = 0;
        float lineWidth = 1;                            // pixels, of wide lines
        const Core::Imaging::Image* texture = nullptr;  // must live until the buffer is drawn
        TextureColoring textureColoring = TextureColoring::Multiply;
        BlendMode blendMode = BlendMode::Opaque;
        DepthTest depthTest = DepthTest::Off;
        bool depthWrite = true;
        bool stippled = false;  // lines that are not wide
        Rectangle scissor;      // pixels of the target; none while it is empty
        Matrix4f transform;     // applied by the device, before the view of the pass

        bool operator==(const BatchKey&) const = default;
    };
    // Its two matrices are applied while adding, and so do not break a batch.
    struct DrawState : BatchKey {
        Matrix4f modelMatrix;
        Matrix4f textureMatrix;
    };

    // Part of a picture, and where it goes; both in pixels.
    struct ImagePart {
        const Core::Imaging::Image* texture;  // one without is left out
        Rectangle destination, source;
    };

    struct Batch : BatchKey {
        uint32_t first = 0, count = 0;  // triangles or segments
    };
    struct TriangleVertex {
        Vector3f position;
        Vector2f texCoord;
    };
    struct LineVertex {
        Vector3f position, otherEnd;
    };
    template <typename Vertex>
    struct List {
        std::vector<Batch> batches;
        std::vector<Vertex> vertices;
    };

    // Without wide lines, every line is one pixel wide.
    explicit PrimitiveBuffer(bool wideLines = false) : wideLines(wideLines) {}

    // Triangles, three points each. Without texture coordinates, or with one for each point.
    void AddTriangles(const DrawState& state, std::span<const Vector3f> points,
                      std::span<const Vector2f> texCoords = {});
    void AddTriangleFan(const DrawState& state, std::span<const Vector3f> points);
    // The texture coordinates are taken as they are.
    void AddColouredTriangleFan(const DrawState& state, std::span<const Vector3f> points,
                                std::span<const Vector2f> texCoords);
    void AddQuad(const DrawState& state, const std::array<Vector2f, 4>& corners);
    void AddThickLine(const DrawState& state, Vector2f from, Vector2f to, float width);
    // With the whole texture on it.
    void AddRectangle(const DrawState& state, float x, float y, float width, float height);
    void AddPointMarker(const DrawState& state, const Vector3f& centre, float size);
    // A part of the state's texture.
    void AddImage(const DrawState& state, const Rectangle& destination, const Rectangle& source) {
        AddImages(DrawState(state), std::array{ImagePart{state.texture, destination, source}});
    }
    // Each with its own texture in place of the state's.
    void AddImages(DrawState&& state, std::span<const ImagePart> parts);

    void AddLine(const DrawState& state, const Vector3f& from, const Vector3f& to);
    void AddPolyline(const DrawState& state, std::span<const Vector3f> points);
    void AddLineList(const DrawState& state, std::span<const Vector3f> points);  // in pairs
    // Along the outer edges of its pixels.
    void AddRectangleOutline(const DrawState& state, const Core::Windows::Rect& rectangle);
    // Solid when it would have more than 10,000 dashes.
    void AddDashedLine(const DrawState& state, const Vector3f& from, const Vector3f& to, float dash,
                       float gap);

    uint32_t GetHighestLayer() const { return highestLayer; }  // since it was emptied
    const List<TriangleVertex>& GetTriangles() const { return triangles; }
    const List<LineVertex>& GetLines() const { return lines; }
    void Clear();

    const bool wideLines;

private:
    void ExtendBatch(std::vector<Batch>& batches, const BatchKey& key, size_t count);
    void AppendRectangle(const DrawState& state, Vector3f corner, Vector2f size, Vector2f texCorner,
                         Vector2f texSize);
    void AppendSegment(const Vector3f& from, const Vector3f& to);

    List<TriangleVertex> triangles;
    List<LineVertex> lines;
    uint32_t highestLayer = 0;
};

}  // namespace UI::Support
