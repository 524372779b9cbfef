/*
 * Builds vertex and index data from small sheets on the CPU and checks the layout, the tangents
 * and the handling of broken input. Each test alters a model, passes it to BuildMesh and reads
 * sizes or vectors out of the resulting byte streams. The flag given to BuildMesh decides whether
 * tangents are made, and with them how many corners can be merged.
 */
#include "BodyTest.h"
#include "UI/Gx/Bodies/MeshPreparation.h"

namespace UI::Gx {

class MeshPreparationTest : public BodyTest {
protected:
    // Copies bytes, since the streams are untyped. The offset counts from the start of the stream,
    // and at() throws if the first byte lies past the end.
    static Vector3f Read(const PreparedMesh& mesh, size_t stream, size_t offset) {
        Vector3f value;
        std::memcpy(&value, &mesh.vertices.at(mesh.streamOffsets[stream] + offset), sizeof value);
        return value;
    }
};

TEST_F(MeshPreparationTest, MergesCornersAndSplitsThemIntoStreams) {
    const Ref<BodyModel> model = Rig(MakeSheet(2, 1), {});
    model->Finish();
    const PreparedMesh mesh = BuildMesh(*model, true);
    EXPECT_EQ(mesh.vertexCount, 4u);
    EXPECT_EQ(mesh.indices.size(), 6u);
    // The streams follow one another, taking 36, 12 and 32 bytes for each of the 4 vertices: they
    // start at 0, 144 and 192 and end at 320.
    EXPECT_THAT(mesh.streamOffsets, testing::ElementsAre(0, 4 * 36, 4 * 48));
    EXPECT_EQ(mesh.vertices.size(), 4 * (48 + 32u));
    EXPECT_EQ(mesh.edges.ends.size(), 4 * 2u);
    EXPECT_EQ(mesh.edges.quads.size(), 4 * 12u);
    EXPECT_EQ(mesh.edges.quadJoints.size(), 4 * 12u);
}

TEST_F(MeshPreparationTest, TangentsFollowTheTextureAlsoWhenItIsMirrored) {
    for (const float direction : {1.0f, -1.0f}) {
        const Ref<BodyModel> model = MakeSheet(2, 1);
        for (Vector2f& texCoord : model->TexCoords)
            texCoord.x *= direction;
        const PreparedMesh mesh = BuildMesh(*model, true);
        EXPECT_NEAR(Read(mesh, 2, 0).x, direction, 1e-6);
        // Mirroring u turns the tangent, but the second vector, 12 bytes on, must still point up.
        EXPECT_NEAR(Read(mesh, 2, 12).y, 1, 1e-6);
    }
}

// Like the two halves of a face that share one picture
TEST_F(MeshPreparationTest, TangentsPointBothWaysWhereMirroredHalvesMeet) {
    const Ref<BodyModel> model = MakeSheet(1, 1);
    for (uint32_t half = 0; half < 2; ++half) {
        Core::Types::Triangle triangle = model->GetTriangle(half);
        // Mirrors about x = -0.5, the left border of the sheet, so that the halves touch there.
        for (Vector3f& corner : triangle.corners)
            corner.x = -1 - corner.x;
        // Mirroring reverses the winding; swapping two corners, with their texture coordinates,
        // restores it.
        std::swap(triangle.corners[1], triangle.corners[2]);
        std::swap(triangle.textureCoordinates[1], triangle.textureCoordinates[2]);
        model->AddTriangle(triangle);
    }
    EXPECT_EQ(BuildMesh(*model, false).vertexCount, 6u);
    const PreparedMesh mesh = BuildMesh(*model, true);
    // The two seam vertices are split. Merged, their opposite tangents would cancel out instead of
    // keeping length 1.
    EXPECT_EQ(mesh.vertexCount, 8u);
    for (uint32_t vertex = 0; vertex < mesh.vertexCount; ++vertex)
        EXPECT_NEAR(std::abs(Read(mesh, 2, vertex * 32).x), 1, 1e-6);
}

TEST_F(MeshPreparationTest, TrustsNoArray) {
    const Ref<BodyModel> model = Rig(MakeSheet(1, 1), {});
    model->Rig.reset();
    model->Positions.SetCount(4);
    model->SkinWeights.SetCount(4);
    model->Normals.SetCount(1);
    // Four positions hold one whole triangle, so index 3 points outside it, and the last 0 has no
    // partner. One edge with two ends remains.
    for (const uint32_t index : {0, 1, 2, 3, 0})
        model->EdgeIndices.Append(index);
    const PreparedMesh mesh = BuildMesh(*model, false);
    EXPECT_EQ(mesh.indices.size(), 3u);
    EXPECT_EQ(mesh.attributes, MeshAttributes());
    // Byte 24 is the normal of the third vertex, for which the model has none left.
    EXPECT_EQ(Read(mesh, 1, 24), (Vector3f{0, 0, 1}));
    EXPECT_EQ(mesh.edges.ends.size(), 2u);
}

TEST_F(MeshPreparationTest, PassesOnOnlyFiniteNumbers) {
    const Ref<BodyModel> model = MakeSheet(1, 1);
    model->Normals[0].x = model->TexCoords[1].y = NAN;
    const PreparedMesh mesh = BuildMesh(*model, true);
    std::vector<float> numbers(mesh.vertices.size() / sizeof(float));
    std::memcpy(numbers.data(), mesh.vertices.data(), mesh.vertices.size());
    EXPECT_THAT(numbers, testing::Each(testing::Not(testing::IsNan())));
}

}  // namespace UI::Gx
