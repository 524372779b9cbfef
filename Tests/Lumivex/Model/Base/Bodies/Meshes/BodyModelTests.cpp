/*
 * Builds small meshes with BodyModelBuilder and checks them, from their geometry through storage
 * to the bodies that use them. Build hands a fresh builder to a callback and returns the finished
 * model, which the tests measure by triangle count, signed volume, edges and texture coordinates.
 * The outline tests call TriangulateOutline directly and add up what its callback receives.
 * Transfer writes stored models to memory and reads them back, so the storage tests can compare
 * content and size or expect a refusal. The last test has to start the resource system before it
 * loads the built-in models.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Resource.h"
#include "Core/Types/TriangulateOutline.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Bodies/BodyRigPose.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {
namespace {

using Core::Types::Ref;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Builder = BodyModelBuilder;
using testing::ElementsAre;

Ref<BodyModel> Build(const std::function<void(Builder&)>& add) {
    Builder builder;
    add(builder);
    return builder.Finish();
}

Ref<BodyModel> MakeRectangle(float width, float height) {
    return Build([&](Builder& builder) {
        builder.AddFlatQuad({{{0, 0, 0}, {width, 0, 0}, {width, height, 0}, {0, height, 0}}}, 15);
    });
}

// A box on one joint, which rises by 100 cm in a second.
Ref<BodyModel> MakeLift() {
    return Build([](Builder& builder) {
        builder.AddBox({1, 1, 1});
        BodyModel& model = *builder.Model;
        // Skin weights run parallel to the positions, one entry for each vertex. The second pair
        // names joint 500, which this rig lacks, so the posing code also meets an index beyond its
        // joints.
        while (model.SkinWeights.GetCount() < model.Positions.GetCount())
            model.SkinWeights.Append({{1, 500, 0, 0}, {1, 1, 0, 0}});
        // The scale of 0.01 turns the animated 100 into 1, the unit in which the box is one wide.
        model.Rig =
            BodyRig{.Root = {.Identifier = 7, .Children = {{.IsJoint = true, .JointIndex = 1}}},
                    .Scale = {0.01f, 0.01f, 0.01f}};
        BodyAnimationSampler sampler;
        for (const float time : {0.0f, 1.0f}) {
            sampler.KeyTimes.Append(time);
            sampler.Values.Append({0, 100 * time, 0, 0});
        }
        // Both channels use sampler 0. The first moves the root, whose identifier is 7, and the
        // joint follows as its child. The second names node 99, which is not in the rig.
        model.Animations = {{.Channels = {{0, 7, BodyAnimation::Paths::Translation}, {0, 99, {}}},
                             .Samplers = {sampler}}};
    });
}

// Adds the signed volumes of the tetrahedra between the origin and each triangle. For a closed
// mesh the place of the origin does not matter, and the sum is positive when the triangles run
// counterclockwise seen from outside. A hole or a flipped triangle shifts the result.
double GetVolume(const BodyModel& model) {
    double volume = 0;
    for (uint32_t index = 0; index < model.GetTriangleCount(); ++index) {
        // Vertices are not shared: triangle n owns the positions 3n to 3n + 2.
        const Vector3f* p = &model.Positions[3 * index];
        volume += p[0].Dot(p[1].Cross(p[2])) / 6;
    }
    return volume;
}

// Writes the models as one file does, and reads them into the target.
std::vector<Ref<StoredBodyModel>> Transfer(const std::vector<Ref<StoredBodyModel>>& models,
                                           Project* target, uint32_t version,
                                           uint32_t* size = nullptr) {
    Core::IO::Buffer bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    // One context on each side serves all models of a run, so that a later model can be written as
    // a reference to an equal earlier one.
    ProjectSerializationContext writing;
    ProjectDeserializationContext reading;
    writing.Version = reading.Version = version;
    for (const auto& model : models)
        model->Write(writing, writer);
    if (size)
        *size = bytes.length;
    Core::IO::MemoryStreamReader reader(bytes.data, bytes.length);
    std::vector<Ref<StoredBodyModel>> read;
    // A refused model comes back as a null reference and still counts, so the loop ends after as
    // many reads as there were models.
    while (read.size() < models.size())
        read.push_back(StoredBodyModel::Read(reading, reader, target));
    return read;
}

constexpr uint32_t newest = ProjectSerializationContext::newestVersion;

TEST(BodyModelTests, ShapesAreClosedAndFaceOutwards) {
    const Builder::Cylinder prism{
        .to = {1, 2, 2}, .fromDiameter = 2, .toDiameter = 2, .segments = 24};
    // The axis (1, 2, 2) is 3 long and the radius is 1. A regular 24-gon in that circle has the
    // area 12 * sin(pi / 12), about 3.106, so the prism holds about 9.317. Its 96 triangles are 48
    // around and 24 on each end; its 72 edges are 24 along the sides and 24 around each end.
    const double prismVolume = 3 * 12 * std::sin(std::numbers::pi / 12);
    const struct {
        std::function<void(Builder&)> add;
        uint32_t triangles;
        double volume;
        int edges;
    } cases[] = {
        {[](Builder& builder) {
             builder.AddBox({2, 3, 4});
         },
         12, 24, 12},
        {[](Builder& builder) {
             // Without thickness the box shrinks to a single rectangle with two triangles and four
             // edges.
             builder.AddBox({0, 3, 4});
         },
         2, 0, 4},
        {[&](Builder& builder) { builder.AddCylinder(prism); }, 96, prismVolume, 72},
        {[&](Builder& builder) {
             // This transform mirrors x, which by itself would turn the winding inside out. The
             // expected volume stays positive, so the builder has to reverse the triangles.
             builder.SetTransform({{{-1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {5, 0, 0, 1}}});
             builder.AddCylinder(prism);
         },
         96, prismVolume, 72},
        {[](Builder& builder) {
             // Three quarters of a cone stump in 12 segments of 22.5 degrees. Its wide end has the
             // area 6 * sin(22.5 degrees) * 0.5 = 1.148, and the taper over the length gives the
             // factor 1 + 0.5 + 0.25 = 1.75, so the volume is 2.009. Of the 52 triangles 24 lie
             // around, 12 on each end and 2 on each closing wall. The 42 edges are 13 along the
             // sides, 24 on the rims, 4 radii and the axis.
             builder.AddCylinder({.to = {0, 0, 3},
                                  .fromDiameter = 2,
                                  .toDiameter = 1,
                                  .openFraction = 0.25f,
                                  .flattening = 0.5f,
                                  .segments = 12,
                                  .closeOpenSides = true});
         },
         52, 2.009088, 42},
        {[](Builder& builder) { builder.AddCylinder({.fromDiameter = 1, .segments = 8}); }, 0, 0,
         0},
        {[](Builder& builder) {
             // A size that is not a number adds no triangles, so NaN cannot spread into the
             // positions.
             builder.AddBox({NAN, 1, 1});
         },
         0, 0, 0},
    };
    for (const auto& [add, triangles, volume, edges] : cases) {
        const auto model = Build([&](Builder& builder) {
            add(builder);
            builder.DetectEdges();
        });
        EXPECT_EQ(model->GetTriangleCount(), triangles);
        EXPECT_NEAR(GetVolume(*model), volume, 1e-4);
        // Each edge takes two indices.
        EXPECT_EQ(model->EdgeIndices.GetCount(), 2u * edges);
    }
}

TEST(BodyModelTests, TubesAndBoxesCarryTheirTextures) {
    const auto tube = Build([](Builder& builder) {
        builder.AddCylinder({.to = {2, 0, 0}, .fromDiameter = 1, .toDiameter = 1, .segments = 4});
    });
    // The x of its ring has turned to -z.
    EXPECT_LT((tube->Positions[1] - Vector3f{2, 0, -0.5f}).GetLength(), 1e-6f);
    // Texture coordinates are lengths, not fractions: one side of a square inscribed in a circle
    // of diameter 1 is sqrt(0.5) wide.
    EXPECT_NEAR(tube->TexCoords[0].x, std::sqrt(0.5f), 1e-6f);
    // 6 sets bits 1 and 2 and leaves bit 0 clear, for the side that is only the diagonal between
    // two triangles.
    EXPECT_EQ(tube->GetTriangle(0).edgeFlags, 6);

    const auto quarter = Build([](Builder& builder) {
        builder.AddCylinder({.to = {0, 0, 2},
                             .fromDiameter = 1,
                             .toDiameter = 1,
                             .openFraction = 0.75f,
                             .segments = 3,
                             .closeOpenSides = true});
    });
    // The closing walls come last. Their texture runs across the radius, from -0.5 to 0, and along
    // the length of 2.
    EXPECT_THAT(quarter->GetTriangle(quarter->GetTriangleCount() - 1).textureCoordinates,
                ElementsAre(Vector2f{-0.5f, 2}, Vector2f{-0.5f, 0}, Vector2f{0, 0}));

    const auto box = Build([](Builder& builder) { builder.AddBox({2, 3, 4}); });
    EXPECT_THAT(box->GetTriangle(0).textureCoordinates,
                ElementsAre(Vector2f{2, 0}, Vector2f{2, 4}, Vector2f{0, 4}));
    // With two triangles to a face, triangle 6 opens the fourth face, which measures 4 by 3.
    EXPECT_THAT(box->GetTriangle(6).textureCoordinates,
                ElementsAre(Vector2f{0, 0}, Vector2f{4, 0}, Vector2f{4, 3}));
}

TEST(BodyModelTests, OutlinesAreFilledWhicheverWayTheyRun) {
    // An L with the area 3 * 1 + 1 * 2 = 5 and a circumference of 12. It also has a point in the
    // middle of a straight side, a repeated point, one that is not a number and a last point equal
    // to the first, and none of them may change the result.
    std::vector<Vector2f> outline = {{0, 0},   {2, 0}, {3, 0}, {3, 0}, {3, 1},
                                     {NAN, 0}, {1, 1}, {1, 3}, {0, 3}, {0, 0}};
    for (int way = 0; way < 2; ++way, std::ranges::reverse(outline)) {
        float area = 0, length = 0;
        Core::Types::TriangulateOutline(outline, [&](const auto& p, uint8_t edgeFlags) {
            // The second round runs the outline clockwise, yet its triangles have to come out
            // counterclockwise as well.
            EXPECT_GT((p[1] - p[0]).Cross(p[2] - p[0]), 0);
            area += (p[1] - p[0]).Cross(p[2] - p[0]) / 2;
            // Bit k marks the side from corner k to the next as part of the outline. Inner cuts
            // are unmarked and add nothing to the length.
            for (int k = 0; k < 3; ++k)
                length += (edgeFlags >> k & 1) * (p[(k + 1) % 3] - p[k]).GetLength();
        });
        // Exact comparison works because the corners are small whole numbers and the outline runs
        // along the axes.
        EXPECT_EQ(area, 5);
        EXPECT_EQ(length, 12);
    }
}

TEST(BodyModelTests, RingsAndOutlinesThatTouchThemselvesAreFilledExactly) {
    std::vector<Vector2f> ring;  // a seam of two sides joins its two circles
    // The circle of radius 10 runs counterclockwise and the one of radius 5 clockwise, so the
    // inner area is taken off: 180 * sin(1 degree) * (100 - 25) = 235.6075.
    for (const int side : {0, 1}) {
        for (int index = 0; index <= 360; ++index) {
            // The last point is a rounding error off the first.
            const float angle = (side ? 360 - index : index) * std::numbers::pi_v<float> / 180;
            ring.push_back(Vector2f{std::cos(angle), std::sin(angle)} * (side ? 5.0f : 10.0f));
        }
    }
    // Two unit squares that meet only in the corner (1, 1), which the outline passes twice.
    const std::vector<Vector2f> corners = {{0, 0}, {1, 0}, {1, 1}, {2, 1},
                                           {2, 2}, {1, 2}, {1, 1}, {0, 1}};
    // Its seam is slanting, and begins where the outer side turns inwards.
    const std::vector<Vector2f> slanting = {{0, 0}, {0, 10},    {-19, 3},   {-10, 27}, {0, 10},
                                            {0, 0}, {100, -58}, {-40, 100}, {-80, 30}, {50, -87}};
    // The last outline encloses 9970 and cuts a triangle of 196.5 out of it, which leaves 9773.5.
    for (const auto& [outline, expected] :
         {std::pair(ring, 235.6075f), {corners, 2.0f}, {slanting, 9773.5f}}) {
        float area = 0;
        Core::Types::TriangulateOutline(
            outline, [&](const auto& p, uint8_t) { area += (p[1] - p[0]).Cross(p[2] - p[0]) / 2; });
        EXPECT_NEAR(area, expected, 1e-5f * expected + 1e-3f);
    }
}

TEST(BodyModelTests, WindingAndCrossingOutlinesDoNotHoldUpTheProgram) {
    constexpr int count = 8000;
    std::vector<Vector2f> spiral(count), chevrons;
    for (int index = 0; index < count / 2; ++index) {
        const float angle = index * 0.2f;
        const Vector2f direction{std::cos(angle), std::sin(angle)};
        // The way out at radius 1 + angle and the way back at 3 + angle bound a band 2 wide. A
        // full turn adds about 6.28 to the radius, so neighbouring turns do not touch and the
        // outline never crosses itself.
        spiral[index] = direction * (1 + angle);
        spiral[count - 1 - index] = direction * (3 + angle);
    }
    for (float tip = count / 3; tip > 0; --tip)
        chevrons.insert(chevrons.end(), {{-1, -1000 - tip}, {tip, 0}, {-1, 1000 + tip}});
    const auto countTriangles = [](const std::vector<Vector2f>& outline) {
        int triangles = 0;
        Core::Types::TriangulateOutline(outline, [&](const auto&, uint8_t) { ++triangles; });
        return triangles;
    };
    // A simple polygon with n corners splits into n - 2 triangles, here 7998. The chevrons cross
    // one another and have no such exact filling, so only an upper limit is checked for them.
    EXPECT_EQ(countTriangles(spiral), count - 2);
    // Each would take thousands of tries, and there are thousands of them.
    EXPECT_LT(countTriangles(chevrons), 100);
}

TEST(BodyModelTests, BlocksOfOneMaterialAreJoined) {
    const auto model = Build([](Builder& builder) {
        builder.AddGrid({}, {1, 0, 0}, {0, 3, 0}, 3, 1);
        // The grid's own blocks give way to three of two triangles each, one for each cell, in
        // red, blue and red.
        builder.Model->PolygonBlocks.SetCount(0);
        for (const Core::Types::Color color :
             {Core::Types::Color{255, 0, 0}, {0, 0, 255}, {255, 0, 0}})
            builder.Model->PolygonBlocks.Append({2, color});
    });
    ASSERT_EQ(model->PolygonBlocks.GetCount(), 2u);
    // The red blocks are joined behind the blue one and their vertices move along, so the middle
    // cell, which begins at y = 1, now comes first.
    EXPECT_EQ(model->PolygonBlocks[0].Color.blue, 255);
    EXPECT_EQ(model->Positions[0], (Vector3f{0, 1, 0}));
    // The joined block holds the lowest cell in its vertices 0 to 5, so vertex 6 begins the top
    // cell at y = 2.
    EXPECT_EQ(model->ExtractPolygonBlock(1)->Positions[6], (Vector3f{0, 2, 0}));
    // Three cells in a row have four rungs and six side pieces, which makes 10 edges.
    EXPECT_EQ(model->EdgeIndices.GetCount(), 2u * 10);
}

TEST(BodyModelTests, AnimationsMoveJointsAndWidenTheSphere) {
    const auto model = MakeLift();
    // Half the diagonal of the unit box is sqrt(3 * 0.25), and the lift adds 100 * 0.01 = 1.
    EXPECT_NEAR(model->BoundingSphereRadius, 1 + std::sqrt(0.75f), 1e-4f);
    BodyRigPose pose(*model->Rig, model->Animations[0]);
    ASSERT_EQ(pose.Matrices.size(), 4u);
    // Between keys the height is interpolated: 100 * 0.25 * 0.01 = 0.25. A time that is not a
    // number gives the height of the first key, and a time past the end that of the last.
    for (const auto& [time, height] : {std::pair{0.25f, 0.25f}, {NAN, 0.0f}, {5.0f, 1.0f}}) {
        EXPECT_TRUE(pose.Evaluate(time));
        EXPECT_NEAR(pose.Matrices[2].GetTranslation().y, height, 1e-6f);
    }
    // Time 6 would give the same last key as time 5 just before, so there is nothing new to
    // report. The result depends on that earlier call.
    EXPECT_FALSE(pose.Evaluate(6));
}

TEST(BodyModelTests, AHugeRigIsNotPosedWithoutEnd) {
    Builder builder(MakeLift());
    // The joint stays the first child and 99,999 empty nodes follow. Together with 100,000 keys,
    // posing each node at each key would take ten thousand million steps.
    builder.Model->Rig->Root.Children.resize(100'000);
    BodyAnimationSampler& sampler = builder.Model->Animations[0].Samplers[0];
    // Keys 0 and 1 exist already, so the times go on rising. The new values are zero, so the peak
    // of 100 and with it the radius stay as they were.
    for (int key = 2; key < 100'000; ++key) {
        sampler.KeyTimes.Append(float(key));
        sampler.Values.Append({});
    }
    EXPECT_NEAR(builder.Finish()->BoundingSphereRadius, 1 + std::sqrt(0.75f), 1e-4f);
}

TEST(BodyModelTests, EqualMeshesAreStoredOnceAndThoseOfOneHashApart) {
    Project project;
    std::vector<Ref<StoredBodyModel>> models;
    for (const auto& model : {MakeRectangle(15, 124), MakeRectangle(80, 104), MakeLift()})
        models.push_back(StoredBodyModel::FindOrCreate(model, &project));
    // Two rectangles of different size share one hash, which is the collision this test needs.
    ASSERT_EQ(models[0]->Hash, 0xE550A749);
    ASSERT_EQ(models[1]->Hash, 0xE550A749);
    // An equal hash is not enough to share a mesh: the second rectangle keeps its own width of 80
    // instead of 15.
    EXPECT_EQ(models[1]->Model->Positions[1].x, 80);
    uint32_t sizeOfThree = 0, size = 0;
    Transfer(models, nullptr, newest, &sizeOfThree);
    models.push_back(StoredBodyModel::FindOrCreate(MakeLift(), &project));
    // The lift built just now is equal in content, so the handle refers to the mesh that the store
    // already had.
    EXPECT_EQ(models[3]->Model, models[2]->Model);

    Project other;
    for (Project* target : {&other, static_cast<Project*>(nullptr)}) {
        const auto read = Transfer(models, target, newest, &size);
        for (size_t index = 0; index < models.size(); ++index)
            EXPECT_TRUE(read[index] && read[index]->Model->HasSameContent(*models[index]->Model));
    }
    // The fourth model costs only 5 bytes, since it is written as a reference to the third.
    EXPECT_EQ(size, sizeOfThree + 5);
    // Without rig and tangents the reference needs another hash.
    EXPECT_TRUE(Transfer(models, &other, firstVersionWithTangents - 1)[3]);
    // The store does not keep models alive by itself: its count drops to zero with the last
    // handles.
    models.clear();
    EXPECT_EQ(project.GetBodyModelStore()->GetCount(), 0u);
}

TEST(BodyModelTests, DamagedMeshesAreRefused) {
    const std::function<void(BodyModel&)> damages[] = {
        [](BodyModel& model) { model.Normals.SetCount(3); },
        [](BodyModel& model) { model.EdgeFlags.SetCount(3); },
        [](BodyModel& model) { model.Positions[4].y = INFINITY; },
        [](BodyModel& model) {
            // UINT32_MAX + 13 wraps round to 12 in 32 bits, exactly the triangle count of the box,
            // so a plain 32-bit sum over the blocks would look right.
            model.PolygonBlocks[0].TriangleCount = UINT32_MAX;
            model.PolygonBlocks.Append({13});
        },
        [](BodyModel& model) { model.Rig->Root.Children[0].JointIndex = UINT32_MAX; },
        [](BodyModel& model) {
            BodyRigNode* node = &model.Rig->Root;
            // Hangs a chain of 1024 nodes below the root, which the reader has to turn down for
            // its depth.
            for (int depth = 0; depth < 1024; ++depth)
                node = &node->Children.emplace_back();
        },
    };
    for (const auto& damage : damages) {
        const auto model = MakeLift();
        damage(*model);
        // Storing and writing take the damaged model as it is; the refusal shows as a null
        // reference after reading.
        EXPECT_FALSE(Transfer({StoredBodyModel::FindOrCreate(model, nullptr)}, nullptr, newest)[0]);
    }
}

TEST(BodyModelTests, BodiesBuildOnlyWhatTheProjectLacks) {
    Project project;
    int builds = 0;
    const auto makeBody = [&](uint32_t hash, float width) {
        BodyModelKey key = BodyModelKey(1).Add(width);
        // The forced hash makes keys of different widths collide, so only the width inside the key
        // can tell them apart.
        key.Hash = hash;
        auto body = std::make_unique<Body>(&project);
        body->Build(key, [&](Builder& builder) {
            builder.AddBox({width, 1, 1});
            ++builds;
        });
        return body;
    };
    const auto first = makeBody(5, 2), same = makeBody(5, 2), colliding = makeBody(5, 6);
    // The second body takes over the model of the first, while the one of width 6 has the same
    // hash and still builds its own.
    EXPECT_EQ(builds, 2);
    EXPECT_EQ(colliding->GetBoundingBox({}).maximum.x, 3);
    // Half the width of 2 is 1, moved by 10.
    EXPECT_EQ(same->GetBoundingBox(Matrix4f::FromTranslation({10, 0, 0})).maximum.x, 11);
    same->Scale.SetWithoutUndo(2);
    EXPECT_EQ(same->GetBoundingBox({}).maximum.x, 2);
}

TEST(BodyModelTests, ThePackHasAllBuiltInModels) {
    ASSERT_TRUE(Core::Resource::Initialize());
    const auto resources = ModelResources::Load();
    ASSERT_TRUE(resources);
    EXPECT_EQ(ModelResources::Get(), resources.get());
    const auto toModel = [](const auto& mesh) {
        return Build([&](Builder& builder) { builder.AddTriangles(mesh->Triangles); });
    };
    EXPECT_EQ(resources->SphereMesh->Triangles.size(), 960u);
    // Both volumes lie below the 4.18879 of a unit sphere, because flat triangles cut off its
    // curve, and the simple mesh loses more.
    EXPECT_NEAR(GetVolume(*toModel(resources->SphereMesh)), 4.12194, 1e-4);
    EXPECT_NEAR(GetVolume(*toModel(resources->SimpleSphereMesh)), 3.65871, 1e-4);
    EXPECT_GT(GetVolume(*resources->ActorHeadBase), 0);
    EXPECT_TRUE(resources->PowerBoltSymbol->GetScaledBounds().valid);
    EXPECT_GT(resources->LaserTestCard->PathLength, 0);
    EXPECT_TRUE(resources->TrussMaterial->NormalTexture.Get()->GetImage());
    Core::Resource::Release();
}

}  // namespace
}  // namespace Model::Base
