/*
 * Checks operations that move things: framing a camera, transforming, aligning, spreading and
 * mirroring. Each test places objects at round coordinates, runs one operation on the selection
 * and compares positions worked out by hand. Scene positions and plot adjustments are stored
 * apart, and several tests make sure that a change to one leaves the other alone or carries it
 * along.
 */
#include <algorithm>

#include "Lumivex/Model/Operations/OperationTest.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/AlignOperations.h"
#include "Model/Operations/MirrorOperation.h"
#include "Model/Operations/TransformOperation.h"

namespace Model::Operations {
namespace {

using Edge = AlignOperation::Edge;
using PlacementTest = OperationTest;
constexpr auto scene = TransformationTarget::Scene;

TEST_F(PlacementTest, FocusFramesWhatIsShown) {
    project.CreateDefaultSimulatorViews();
    Camera& camera = *project.SimulatorViews[0]->Camera.Get();
    camera.SetFrontView();
    AddBox({3, 4, 0}, {12, 6, 1});
    AddCable({500, 0, 0}, {600, 0, 0}).Hidden.SetWithoutUndo(true);
    Add(std::make_unique<Smoke>(&project), {-300, 0, 0});

    // The camera ends up before the centre of the box. The hidden cable and the smoke would pull
    // it far to the sides if they counted.
    GetExtentOperation::FocusCamera(camera, {}, 16.0f / 9, false);
    EXPECT_AT(GetPosition(camera), 3, 4, 14.666f);

    // An empty extent must still give a usable position close to the origin.
    GetExtentOperation::FocusCamera(camera, {}, 16.0f / 9, true);  // of no selection
    EXPECT_AT(GetPosition(camera), 0, 0, 0.1f);

    const ExtentOptions withHidden{.Query = {}, .IncludeHidden = true};
    EXPECT_GE(GetExtentOperation::Execute(project, withHidden, false).maximum.x, 600);
}

TEST_F(PlacementTest, GroupsStayTogetherInEveryMode) {
    Group& group = AddGroup({10, 0, 0});
    Object &left = AddBox({9, 0, 0}, {1, 1, 1}, &group), &single = AddBox({5, 0, 0});
    AddBox({11, 0, 0}, {1, 1, 1}, &group);
    Select({&group, &single});
    // A quarter turn takes x to -z. World turns all about the origin, so 9 goes to -9 in z. Local
    // turns the group about its own x = 10, which takes the left box from one metre beside to z =
    // 1. Position moves the group to z = -10 but does not turn it, so the box stays one metre to
    // its left.
    const struct {
        TransformationMode mode;
        Vector3f left, single;
    } cases[] = {{TransformationMode::World, {0, 0, -9}, {0, 0, -5}},
                 {TransformationMode::Local, {10, 0, 1}, {5, 0, 0}},
                 {TransformationMode::Position, {-1, 0, -10}, {0, 0, -5}}};
    for (const auto& expected : cases) {
        TransformOperation::Execute(project, Place({}, 90), {.Mode = expected.mode});
        EXPECT_AT(GetPosition(left) - expected.left, 0, 0, 0);
        EXPECT_AT(GetPosition(single) - expected.single, 0, 0, 0);
        // Puts all back for the next mode, which needs the transformation to be a single step.
        history.Undo();
    }
}

TEST_F(PlacementTest, AlignMovesOutermostGroupsByWhatTheyHoldAndSkipsWhatIsHidden) {
    Group& outer = AddGroup({2, 0, 0});
    Object& first = AddBox({0, 0, 0}, {0.2f, 1, 1}, &AddGroup({0, 0, 0}, &outer));
    Object& second = AddBox({4, 0, 0}, {0.2f, 1, 1}, &AddGroup({4, 0, 0}, &outer));
    Object &leader = AddBox({4.5f, 0, 0}), &hidden = AddBox({3, 0, 0});
    hidden.Hidden.SetWithoutUndo(true);
    Select({&outer, &leader, &hidden});

    // The leader's edge is at 4.5 + 0.5 = 5 and that of the outer group at 4 + 0.1 = 4.1, so the
    // whole group moves by 0.9 and its inner groups keep their distance.
    AlignOperation::Execute(project, {}, Axis::X, Edge::Maximum, scene);
    EXPECT_AT(GetPosition(first), 0.9f, 0, 0);
    EXPECT_AT(GetPosition(second), 4.9f, 0, 0);
    EXPECT_AT(GetPosition(leader), 4.5f, 0, 0);
    EXPECT_AT(GetPosition(hidden), 3, 0, 0);
}

TEST_F(PlacementTest, AnAccessoryReturnsWithItsHostWhenAdjustmentsAreCleared) {
    LightingFixture& host = Add(MakeProfile(&project));
    const LightingFixture& yoke = *host.Yoke.Set(MakeYoke(&project), false);
    host.SetSelected(true, true);
    TransformOperation::Execute(project, Place({2, 0, 0}),
                                {.Target = TransformationTarget::PlotTop});
    // Only the host was transformed, and the yoke has to take on its adjustment.
    EXPECT_AT(yoke.PlotTopTransformation->GetTranslation(), 2, 0, 0);
    ResetTransformationOperation::Execute(project, TransformationTarget::PlotTop);
    EXPECT_EQ(yoke.PlotTopTransformation.Get(), Matrix4f());
}

TEST_F(PlacementTest, SpreadingInAPlotLeavesTheRigAlone) {
    Group& group = AddGroup({1, 0, 0});
    Object &member = AddBox({1, 0, 0}, {1, 1, 1}, &group), &last = AddBox({10, 0, 0});
    // Selected out of order on purpose: spreading goes by position along the axis, not by
    // selection.
    Select({&last, &group, &AddBox({0, 0, 0})});

    SpreadEvenOperation::Execute(project, {}, Axis::X, TransformationTarget::PlotTop);
    EXPECT_AT(GetPosition(member), 1, 0, 0);
    // Between 0 and 10 the middle is 5, so the group at 1 is adjusted by 4, and this is stored in
    // its member too.
    EXPECT_AT(member.PlotTopTransformation->GetTranslation(), 4, 0, 0);
    ResetTransformationOperation::Execute(project, TransformationTarget::PlotTop);
    EXPECT_EQ(member.PlotTopTransformation.Get(), Matrix4f());

    SpreadEvenOperation::Execute(project, {}, Axis::X, scene);
    EXPECT_AT(GetPosition(member), 5, 0, 0);
    EXPECT_AT(GetPosition(last), 10, 0, 0);
}

TEST_F(PlacementTest, MirrorReflectsButKeepsTheHand) {
    Object& box = AddBox({});
    box.SetSceneTransformation(Place({3, 6, -2}, 30), false);
    Select({&box});
    // The position gives p.n = 1/√2, so 1 is taken from both x and z: (3, 6, -2) becomes (2, 6,
    // -3).
    MirrorOperation::Execute(project, {}, Vector3f{1, 0, 1}.Normalized());
    EXPECT_AT(GetPosition(box), 2, 6, -3);
    // The first row was (0.866, 0, -0.5), and its reflection is (0.5, 0, -0.866). It is negated so
    // that the determinant stays 1, as a plain reflection would turn the box inside out.
    EXPECT_AT(box.GetSceneTransformation().GetRow(0), -0.5f, 0, 0.866f);
    EXPECT_NEAR(box.GetSceneTransformation().Determinant(), 1, 1e-5f);
}

TEST_F(PlacementTest, AMirroredTrussEndsWhereItsImageDoes) {
    using enum TrussType;
    const struct {
        TrussType type;
        float angle;
        // Indices into LegLengths of the legs to be set.
        std::vector<int> legs;
    } cases[] = {{Square, 90, {}},
                 {Square, 0, {}},
                 {SquareAngled, 120, {0, 1}},
                 {SquareCorner, 0, {0, 1}},
                 {SquareThreeWay, 0, {0, 1, 4}},
                 {TriangleFourWayDown, 0, {0, 1, 2, 4}}};
    for (const auto& [type, angle, legs] : cases) {
        auto made = std::make_unique<Truss>(&project, type);
        made->CircleAngle.SetWithoutUndo(angle);
        for (const int leg : legs)
            made->LegLengths[leg].SetWithoutUndo(0.5f);
        Truss& truss = Add(std::move(made), {5, 0, 0});
        const auto& ends = truss.Body->Model.Get()->Model->SnapLines;
        // Without ends the loop below would pass with nothing checked.
        ASSERT_GE(ends.GetCount(), 2u);
        // Trusses of earlier rows stay in the project, so only the new one may be selected.
        Select({&truss});
        MirrorOperation::Execute(project, {}, {1, 0, 0});
        for (const auto& end : ends) {
            // The truss stands unturned at x = 5, so an end at 5 + x has its image at -5 - x.
            const Vector3f image{-5 - end.Point.x, end.Point.y, end.Point.z};
            // The ends may change places, since the mirrored truss is turned and not reflected.
            EXPECT_TRUE(std::ranges::any_of(ends, [&](const auto& other) {
                return (truss.GetSceneTransformation().TransformPoint(other.Point) - image)
                           .GetLength() < 1e-3f;
            })) << int(type);
        }
    }
}

TEST_F(PlacementTest, LabelsAndAccessoriesFollowAMirroredLamp) {
    LightingFixture& lamp = Add(MakeProfile(&project), {2, 5, 0});
    LightingFixture& yoke = *lamp.Yoke.Set(MakeYoke(&project), false);
    lamp.PlotTopTransformation.SetWithoutUndo(Place({1, 0, 3}, 30));
    Select({&lamp});
    // The side is the sign of x after each pass: the first takes the lamp to -2, the second back
    // to 2.
    for (const float side : {-1.0f, 1.0f}) {
        MirrorOperation::Execute(project, {}, {1, 0, 0});
        EXPECT_AT(GetPosition(yoke), 2 * side, 5, 0);
        EXPECT_AT(GetPosition(*lamp.PlotBlock.Get()), 2 * side, 5, 0);
        EXPECT_AT(yoke.PlotTopTransformation->GetTranslation(), side, 0, 3);
        // Mirroring reverses the angle in the plot, so 30 degrees become -30 and then 30 again.
        EXPECT_AT(yoke.PlotTopTransformation->GetRow(0), 0.866f, 0, -0.5f * side);
        yoke.SetSelected(false, true);  // the second time it is the lamp alone
    }
}

TEST_F(PlacementTest, AMirroredGroupMovesAsAWholeAndItsMembersNeverAlone) {
    Group& group = AddGroup({5, 0, 0});
    Object& member = AddBox({6, 0, 0}, {1, 1, 1}, &group);
    Select({&member});
    MirrorOperation::Execute(project, {1, 0, 0}, {1, 0, 0});
    // A member selected without its group is left where it is.
    EXPECT_AT(GetPosition(member), 6, 0, 0);
    Select({&group});
    MirrorOperation::Execute(project, {1, 0, 0}, {1, 0, 0});
    // The group goes from 5 to -3 about the plane at x = 1, and the member keeps its offset of 1.
    // Reflected by itself it would be at -4.
    EXPECT_AT(GetPosition(member), -2, 0, 0);
}

}  // namespace
}  // namespace Model::Operations
