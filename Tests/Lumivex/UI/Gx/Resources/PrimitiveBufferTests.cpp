/*
 * Checks how PrimitiveBuffer gathers shapes into batches and cuts dashed lines, by reading its
 * vertices and ranges without drawing.
 */
#include <gmock/gmock.h>

#include "UI/Support/Primitives/PrimitiveBuffer.h"

namespace UI::Support {

using Core::Types::Composite::Vector3f;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::FieldsAre;
using testing::Pair;

TEST(PrimitiveBuffer, OnlyNeighboursOfOneStateShareABatch) {
    PrimitiveBuffer buffer;
    PrimitiveBuffer::DrawState state, other;
    other.layer = 7;
    buffer.AddRectangle(state, 0, 0, 1, 1);
    // Vertices are transformed as they are added, so another matrix needs no new batch.
    state.modelMatrix.SetTranslation({5, 0, 0});
    buffer.AddPointMarker(state, {1, 1, 3}, 2);
    buffer.AddRectangle(other, 0, 0, 1, 1);
    buffer.AddTriangleFan(state, std::array<Vector3f, 5>());

    std::vector<std::pair<uint32_t, uint32_t>> ranges;
    for (const auto& batch : buffer.GetTriangles().batches)
        ranges.emplace_back(batch.first, batch.count);
    // First and count are in triangles: rectangle and marker have 2 each, the other layer 2, and a
    // fan of 5 points 3. The fan has the state of the first batch but may not join it, since that
    // would change the order.
    EXPECT_THAT(ranges, ElementsAre(Pair(0, 4), Pair(4, 2), Pair(6, 3)));
    // Vertex 6 is the marker's first corner: 1 - 2 / 2 + 5 = 5 across and 1 - 2 / 2 = 0 down.
    EXPECT_THAT(buffer.GetTriangles().vertices[6].position, FieldsAre(5, 0, 3));
    EXPECT_EQ(buffer.GetHighestLayer(), 7u);
    buffer.Clear();
    EXPECT_EQ(buffer.GetHighestLayer(), 0u);
}

TEST(PrimitiveBuffer, DashesAreCutAtTheEndAndBoundedInNumber) {
    // A last dash is cut, as 7 to 11 becomes 7 to 10. Too many dashes, or dashes without length,
    // give one solid line; lengths of zero, infinity or NaN give nothing.
    const struct {
        float length, dash, gap;
        std::vector<float> ends;
    } cases[] = {
        {10, 3, 2, {0, 3, 5, 8}},
        {10, 4, 3, {0, 4, 7, 10}},
        {1e9f, 3, 3, {0, 1e9f}},
        {10, 0, 0, {0, 10}},
        {0, 3, 3, {}},
        {INFINITY, 3, 3, {}},
        {NAN, 3, 3, {}},
    };
    for (const auto& [length, dash, gap, expected] : cases) {
        PrimitiveBuffer buffer;
        buffer.AddDashedLine({}, {}, {length, 0, 0}, dash, gap);
        std::vector<float> ends;
        for (const auto& vertex : buffer.GetLines().vertices)
            ends.push_back(vertex.position.x);
        EXPECT_THAT(ends, ElementsAreArray(expected)) << length;
    }
}

}  // namespace UI::Support
