/*
 * Turns shapes into two vertex lists, one of triangles and one of line segments, each divided into
 * batches of equal state. Every shape first calls ExtendBatch, which counts its primitives, and
 * then appends exactly that many, with the model matrix already applied. Batches refer to vertices
 * only by these counts, so a wrong count would shift all batches that follow until Clear.
 */
#include "UI/Support/Primitives/PrimitiveBuffer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace UI::Support {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float maxDashes = 10000;

// With z at 1, the matrix's third row shifts the coordinates, as in a 3x3 matrix for the plane.
Vector2f TransformTexCoord(const Matrix4f& matrix, Vector2f texCoord) {
    const Vector3f result = matrix.TransformPoint({texCoord.x, texCoord.y, 1});
    return {result.x, result.y};
}

}  // namespace

void PrimitiveBuffer::AddTriangles(const DrawState& state, std::span<const Vector3f> points,
                                   std::span<const Vector2f> texCoords) {
    // Points left over are ignored: 7 give two triangles and 6 vertices.
    const size_t count = points.size() / 3;
    ExtendBatch(triangles.batches, state, count);
    for (size_t i = 0; i < count * 3; ++i)
        triangles.vertices.push_back({state.modelMatrix.TransformPoint(points[i]),
                                      i < texCoords.size()
                                          ? TransformTexCoord(state.textureMatrix, texCoords[i])
                                          : Vector2f()});
}

void PrimitiveBuffer::AddTriangleFan(const DrawState& state, std::span<const Vector3f> points) {
    AddColouredTriangleFan(state, points, {});
}

void PrimitiveBuffer::AddColouredTriangleFan(const DrawState& state,
                                             std::span<const Vector3f> points,
                                             std::span<const Vector2f> texCoords) {
    // Also keeps the unsigned size() - 2 below from wrapping around.
    if (points.size() < 3)
        return;
    ExtendBatch(triangles.batches, state, points.size() - 2);
    // Every triangle starts at the first point: five points give 0 1 2, 0 2 3 and 0 3 4. The
    // outline must therefore be visible as a whole from that point, as a convex one is.
    for (size_t last = 2; last < points.size(); ++last) {
        for (const size_t i : {size_t(0), last - 1, last})
            triangles.vertices.push_back({state.modelMatrix.TransformPoint(points[i]),
                                          i < texCoords.size() ? texCoords[i] : Vector2f()});
    }
}

// The corners must follow each other around the edge; the quad is split from the first to the
// third.
void PrimitiveBuffer::AddQuad(const DrawState& state, const std::array<Vector2f, 4>& corners) {
    std::array<Vector3f, 4> points;
    std::ranges::transform(corners, points.begin(), [](Vector2f p) { return Vector3f{p.x, p.y}; });
    AddTriangleFan(state, points);
}

void PrimitiveBuffer::AddThickLine(const DrawState& state, Vector2f from, Vector2f to,
                                   float width) {
    Vector2f direction = to - from;
    direction.Normalize();
    // Half the width to each side: from (0, 0) to (10, 0) with width 4 this is (0, 2), and the
    // corners have y = 2 and y = -2. The ends are flat and do not reach beyond the two points.
    const Vector2f aside = Vector2f{-direction.y, direction.x} * (width / 2);
    AddQuad(state, {from + aside, to + aside, to - aside, from - aside});
}

void PrimitiveBuffer::AddRectangle(const DrawState& state, float x, float y, float width,
                                   float height) {
    ExtendBatch(triangles.batches, state, 2);
    AppendRectangle(state, {x, y}, {width, height}, {}, {1, 1});
}

void PrimitiveBuffer::AddPointMarker(const DrawState& state, const Vector3f& centre, float size) {
    ExtendBatch(triangles.batches, state, 2);
    AppendRectangle(state, centre - Vector3f{size / 2, size / 2}, {size, size}, {}, {1, 1});
}

void PrimitiveBuffer::AddImages(DrawState&& state, std::span<const ImagePart> parts) {
    // Makes the first textured part differ from the state, so that it must pass through
    // ExtendBatch. Otherwise a part with the state's own texture would be counted in whatever
    // batch came last, or in none at all.
    state.texture = nullptr;
    for (const auto& [texture, destination, source] : parts) {
        if (!texture)
            continue;
        // The whole state is compared only when the texture changes. The count of 0 finds or opens
        // the batch; each part then adds its own two triangles. Textures A, A, B call ExtendBatch
        // twice.
        if (std::exchange(state.texture, texture) != texture)
            ExtendBatch(triangles.batches, state, 0);
        triangles.batches.back().count += 2;
        const float width = texture->width, height = texture->height;
        // Source pixels become fractions of the texture: x = 32 of 512 is 0.0625.
        AppendRectangle(state, {float(destination.x), float(destination.y)},
                        {float(destination.width), float(destination.height)},
                        {source.x / width, source.y / height},
                        {source.width / width, source.height / height});
    }
}

void PrimitiveBuffer::AddLine(const DrawState& state, const Vector3f& from, const Vector3f& to) {
    AddLineList(state, std::array{from, to});
}

void PrimitiveBuffer::AddPolyline(const DrawState& state, std::span<const Vector3f> points) {
    // Without points, size() - 1 would wrap around.
    if (points.empty())
        return;
    ExtendBatch(lines.batches, state, points.size() - 1);
    for (size_t i = 1; i < points.size(); ++i)
        AppendSegment(state.modelMatrix.TransformPoint(points[i - 1]),
                      state.modelMatrix.TransformPoint(points[i]));
}

// An odd last point is ignored, both in the count and in the loop.
void PrimitiveBuffer::AddLineList(const DrawState& state, std::span<const Vector3f> points) {
    ExtendBatch(lines.batches, state, points.size() / 2);
    for (size_t i = 1; i < points.size(); i += 2)
        AppendSegment(state.modelMatrix.TransformPoint(points[i - 1]),
                      state.modelMatrix.TransformPoint(points[i]));
}

void PrimitiveBuffer::AddRectangleOutline(const DrawState& state,
                                          const Core::Windows::Rect& rectangle) {
    const float left = rectangle.Left, right = left + rectangle.GetWidth();
    const float top = rectangle.Top, bottom = top + rectangle.GetHeight();
    const Vector3f points[] = {
        {left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
    AddPolyline(state, points);
}

void PrimitiveBuffer::AddDashedLine(const DrawState& state, const Vector3f& from,
                                    const Vector3f& to, float dash, float gap) {
    // Measured before the model matrix is applied, so dash and gap are in the same units as the
    // points.
    const float length = (to - from).GetLength();
    if (!std::isfinite(length) || length == 0)
        return;
    const float period = dash + gap;
    // Written as a negation so that a period that is not a number also gives a solid line, as does
    // one of zero or less. What passes has at most 10,000 dashes, so the count fits its integer.
    if (!(length <= maxDashes * period)) {
        AddLine(state, from, to);
        return;
    }
    const Vector3f direction = (to - from) / length;
    const auto count = int32_t(std::ceil(length / period));
    // Length 11 with dash 3 and gap 2 gives ceil(11 / 5) = 3 dashes: 0 to 3, 5 to 8 and 10 to 11,
    // the last cut short by the minimum.
    for (int32_t i = 0; i < count; ++i)
        AddLine(state, from + direction * (i * period),
                from + direction * std::min(i * period + dash, length));
}

void PrimitiveBuffer::Clear() {
    triangles.batches.clear();
    triangles.vertices.clear();
    lines.batches.clear();
    lines.vertices.clear();
    highestLayer = 0;
}

// Only the last batch can grow, since its primitives must be contiguous; returning to an earlier
// state opens a new one. The comparison covers the BatchKey alone, not the matrices of a
// DrawState. After a batch with first 0 and count 4 the next starts at triangle 4, which is vertex
// 12.
void PrimitiveBuffer::ExtendBatch(std::vector<Batch>& batches, const BatchKey& key, size_t count) {
    highestLayer = std::max(highestLayer, key.layer);
    if (batches.empty())
        batches.emplace_back(key);
    else if (const Batch& last = batches.back(); key != last)
        batches.emplace_back(key, last.first + last.count);
    batches.back().count += uint32_t(count);
}

// The caller must already have counted the two triangles.
void PrimitiveBuffer::AppendRectangle(const DrawState& state, Vector3f corner, Vector2f size,
                                      Vector2f texCorner, Vector2f texSize) {
    const auto getVertex = [&](float right, float down) {
        return TriangleVertex{
            state.modelMatrix.TransformPoint(corner + Vector3f{right * size.x, down * size.y}),
            TransformTexCoord(state.textureMatrix,
                              texCorner + Vector2f{right * texSize.x, down * texSize.y})};
    };
    const TriangleVertex topRight = getVertex(1, 0), bottomLeft = getVertex(0, 1);
    // Both triangles run the same way round: top left, top right, bottom left, then top right,
    // bottom right, bottom left.
    triangles.vertices.insert(triangles.vertices.end(), {getVertex(0, 0), topRight, bottomLeft,
                                                         topRight, getVertex(1, 1), bottomLeft});
}

void PrimitiveBuffer::AppendSegment(const Vector3f& from, const Vector3f& to) {
    // Each vertex also knows the opposite end, so the line's direction can be had from one vertex
    // alone.
    const LineVertex start{from, to}, end{to, from};
    // Two triangles, but the three copies of an end are identical: only their place among the six
    // tells them apart. The batch counts one segment in either case.
    if (wideLines)
        lines.vertices.insert(lines.vertices.end(), {start, end, end, end, start, start});
    else
        lines.vertices.insert(lines.vertices.end(), {start, end});
}

}  // namespace UI::Support
