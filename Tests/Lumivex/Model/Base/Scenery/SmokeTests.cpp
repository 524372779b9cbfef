/*
 * Checks how a smoke object gets its mesh, its levels and its size. The fixture puts one smoke
 * into a project; the tests then change its measures, the levels of a universe or the other
 * scenery, and look at what the smoke has made of it, partly after undo or after reading it from
 * an older file.
 */
#include "Model/Base/Scenery/Smoke.h"

#include <gtest/gtest.h>

#include "Lumivex/Model/Base/Optics/Records.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

class SmokeTest : public testing::Test {
protected:
    Vector3f GetSize() const { return {smoke.Width, smoke.Height, smoke.Depth}; }

    Project project;
    Smoke& smoke = *project.Objects.AddWithoutUndo(std::make_unique<Smoke>(&project));
};

TEST_F(SmokeTest, GridStaysCoarseAtEverySize) {
    // The expected counts fit cells of 4, rounded down: 30 gives 7 and 403 gives 100. A length of
    // 500 would need 125, and that case fits cells of 40 instead: 12 along it and at least 1
    // across. Beyond that, 100 is the limit.
    const struct {
        Vector3f size;
        uint32_t x, y, z;
    } cases[] = {{{10, 10, 10}, 2, 2, 2},
                 {{40, 20, 30}, 10, 5, 7},
                 {{403, 8, 4}, 100, 2, 1},
                 {{500, 8, 4}, 12, 1, 1},
                 {{1e30f, 1e5f, -1}, 100, 100, 1}};
    for (const auto& [size, x, y, z] : cases) {
        smoke.Width.SetWithoutUndo(size.x);
        smoke.Height.SetWithoutUndo(size.y);
        smoke.Depth.SetWithoutUndo(size.z);
        EXPECT_EQ(smoke.Body->Model.Get()->Model->GetTriangleCount(), 4 * (x * y + x * z + y * z))
            << size.x;
    }
}

TEST_F(SmokeTest, FollowsTheConsoleWhenItsLevelsChange) {
    DmxUniverse* universe =
        project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    universe->SetLevel(510, 255);
    smoke.Patch.Set(universe, 510, false);
    EXPECT_EQ(smoke.Variation, 0) << "its channels lie beyond the universe";
    universe->SetLevel(511, 255);
    EXPECT_EQ(smoke.Density, 1);
    smoke.Density.SetWithoutUndo(0.5f);
    // A change outside the smoke's own channels leaves alone a density that was set by hand.
    universe->SetLevel(0, 1);
    EXPECT_EQ(smoke.Density, 0.5f);
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 0);

    const auto copy = smoke.Clone(&project);
    EXPECT_EQ(static_cast<Smoke&>(*copy).Density, 0.5f);
    EXPECT_FALSE(static_cast<Smoke&>(*copy).Patch);
}

TEST_F(SmokeTest, FitsItselfAroundTheScenery) {
    smoke.AutoSize.Set(true, true);
    EXPECT_EQ(GetSize(), (Vector3f{8, 15, 8}));
    Static* piece = project.Objects.Add(std::make_unique<Static>(&project));
    BodyModelBuilder builder;
    builder.AddBox({2, 4, 6});
    piece->Body->Model.Set(StoredBodyModel::FindOrCreate(builder.Finish(), &project), true);
    piece->SetSceneTransformation(Matrix4f::FromTranslation({10, 0, 0}), true);
    // The piece measures 2, 4 and 6, and the smoke adds the 8, 15 and 8 it has when alone: 10, 19
    // and 14.
    const Core::Types::BoundingBox box = smoke.GetExtent({});
    EXPECT_EQ(box.minimum, (Vector3f{5, -7, -7}));
    EXPECT_EQ(box.maximum, (Vector3f{15, 12, 7}));
    // The smoke's own changes of size and place belong to the steps of the four edits, so undoing
    // those restores it too.
    ASSERT_EQ(project.GetUndo().GetUndoCount(), 4);
    for (int edit = 0; edit < 4; ++edit)
        project.GetUndo().Undo();
    EXPECT_EQ(GetSize(), (Vector3f{10, 10, 10}));
    EXPECT_EQ(smoke.GetSceneTransformation(), Matrix4f());
}

TEST_F(SmokeTest, OlderFilesHaveHarderEdges) {
    smoke.Width.SetWithoutUndo(30);
    for (const auto& [version, softness] : {std::pair{230000021u, 0.3f}, {230000022u, 0.5f}}) {
        // Writing through Object puts 8 bytes ahead of those that Smoke reads, so they are cut
        // off.
        constexpr size_t kindSize = 8;
        const auto read = Records::Read<Smoke>(
            Records::Write(static_cast<Object&>(smoke), version).substr(kindSize), version,
            &project);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->EdgeSoftness, softness);
        EXPECT_EQ(read->Body->Model.Get()->Model, smoke.Body->Model.Get()->Model);
    }
}

}  // namespace
}  // namespace Model::Base
