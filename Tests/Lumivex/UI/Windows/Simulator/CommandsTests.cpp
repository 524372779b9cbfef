/*
 * Invokes the commands of the simulator window and checks the project, the view and the enabled
 * states afterwards. The first fixture provides three boxes and an open window; the second derives
 * from it, selects one box and enters material mapping. Steps within a test build on the selection
 * and the undo history left by the steps before. The mapping tests turn the camera first, because
 * its direction picks the face that the picture is laid on.
 */
#include "Lumivex/UI/Windows/Simulator/ViewTest.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Objects/Group.h"
#include "UI/Support/Navigation/DebugPane.h"

namespace UI::Windows {
namespace {

using Core::Windows::UserAction;
using Model::Base::MappingRegion;
using Model::Base::SimulatorView;

// The boxes are members and so exist before the constructor's body opens the window. Box a has a
// size of its own, while b and c are equal and count as the same model.
class ViewCommandsTests : public ViewTest {
protected:
    ViewCommandsTests() { Open(); }

    Model::Base::Static &a = AddBox({2, 4, 6}, {10, 20, 30}), &b = AddBox({1, 1, 1}, {2, 0, 0}),
                        &c = AddBox({1, 1, 1}, {5, 0, 0});
};

TEST_F(ViewCommandsTests, EditsUndoesAndRedoes) {
    Select({&a, &b, &c});
    ASSERT_TRUE(Invoke(actions.GroupAction));
    ASSERT_EQ(project.Objects.GetCount(), 1u);
    const auto& group = static_cast<Model::Base::Group&>(*project.Objects[0]);

    // Breaking one box out leaves two objects, the group and the box. The undo puts the box back,
    // so that the delete below has to reach into the group.
    Select({&a});
    ASSERT_TRUE(Invoke(actions.BreakOutOfGroupAction));
    EXPECT_EQ(project.Objects.GetCount(), 2u);
    ASSERT_TRUE(Invoke(actions.Undo));

    Select({&a});
    ASSERT_TRUE(Invoke(actions.DeleteAction));
    EXPECT_EQ(project.Objects.GetCount(), 1u);
    EXPECT_EQ(group.Members.GetCount(), 2u);
    EXPECT_FALSE(window->selection.IsBoxShown());

    // Takes back the delete and then the grouping, which leaves three loose boxes and nothing more
    // to undo. The reference to the group is read again after the redo, so this relies on the
    // history bringing back the same object.
    ASSERT_TRUE(Invoke(actions.Undo) && Invoke(actions.Undo));
    EXPECT_EQ(project.Objects.GetCount(), 3u);
    EXPECT_FALSE(Invoke(actions.Undo));
    ASSERT_TRUE(Invoke(actions.Redo) && Invoke(actions.Redo));
    EXPECT_EQ(group.Members.GetCount(), 2u);
    EXPECT_FALSE(window->HandleUserAction(actions.Exit));
}

TEST_F(ViewCommandsTests, AViewThatOnlyShowsOffersNoEdits) {
    Open(InteractionState::Viewing);
    Select({&a, &b, &c});
    for (UserAction* edit : {&actions.DeleteAction, &actions.GroupAction, &actions.TransformAction,
                             &actions.Align, &actions.Mirror, &actions.DuplicateAction})
        EXPECT_TRUE(edit->Available && !edit->Enabled);
    ASSERT_TRUE(Invoke(actions.DeselectAction));
    EXPECT_FALSE(a.Selected || actions.DeselectAction.Enabled || actions.FocusSelection.Enabled);
}

TEST_F(ViewCommandsTests, AligningNeedsAPlanAndEnoughObjects) {
    const auto getStates = [&] {
        return std::array{actions.Mirror.Enabled, actions.Align.Enabled,
                          actions.SpreadEven.Enabled};
    };
    Select({&a, &b});
    // The parentheses keep the macro from splitting its arguments at the commas in the braces.
    EXPECT_EQ(getStates(), (std::array{true, true, false}));
    Select({&a, &b, &c});
    EXPECT_EQ(getStates(), (std::array{true, true, true}));
    Invoke(actions.GroupAction);
    EXPECT_EQ(getStates(), (std::array{true, false, false}));
    Invoke(actions.BreakGroupAction);
    Invoke(actions.TypeLive);
    EXPECT_EQ(getStates(), (std::array{false, false, false}));
}

TEST_F(ViewCommandsTests, AModeBarsOtherEditsAndEndsWithTheSelection) {
    Select({&a});
    ASSERT_TRUE(Invoke(actions.ReplaceAction));
    EXPECT_EQ(window->selection.GetEditMode(), EditMode::Replace);
    EXPECT_FALSE(actions.DeleteAction.Enabled || actions.DeselectAction.Enabled);
    EXPECT_TRUE(actions.SelectAllByModelAction.Enabled);
    Select({});
    EXPECT_EQ(window->selection.GetEditMode(), EditMode::Normal);
}

TEST_F(ViewCommandsTests, TheTypeOfTheViewDecidesWhatItOffers) {
    const struct {
        UserAction& type;
        bool projectInformation, fixtureInformation, renders;
    } cases[] = {{actions.TypePlot, false, false, false},
                 {actions.TypeLive, true, true, true},
                 {actions.TypeCustom, false, true, false},
                 {actions.TypeWireframe, false, true, false}};
    // Exactly one type may be checked at a time. The comparison is by address, so both loops must
    // run over references into the table and not over copies.
    for (const auto& expected : cases) {
        ASSERT_TRUE(Invoke(expected.type));
        for (const auto& other : cases)
            EXPECT_EQ(other.type.Checked, &other == &expected);
        EXPECT_EQ(actions.ProjectInformation.Enabled, expected.projectInformation);
        EXPECT_EQ(actions.FixtureInformation.Enabled, expected.fixtureInformation);
        EXPECT_EQ(actions.RenderImage.Enabled, expected.renders);
        EXPECT_EQ(actions.SaveImage.Enabled, !expected.renders);
    }
}

TEST_F(ViewCommandsTests, SwitchesFollowTheirCommandsAndUndo) {
    // Live is the type under which both information switches are enabled, and the table holds
    // both.
    Invoke(actions.TypeLive);
    const struct {
        UserAction& action;
        const bool& isOn;
    } cases[] = {{actions.Grid, view.Grid},
                 {actions.Widgets, view.Widgets},
                 {actions.HiddenObjects, view.HiddenObjects},
                 {actions.ProjectInformation, view.ProjectInformation},
                 {actions.FixtureInformation, view.FixtureInformation},
                 {actions.SelectionNavigator, view.SelectionNavigator},
                 {actions.ViewNavigator, view.ViewNavigator}};
    for (const auto& [action, isOn] : cases) {
        const bool before = isOn;
        ASSERT_TRUE(Invoke(action));
        EXPECT_TRUE(isOn != before && action.Checked == isOn);
        Invoke(actions.Undo);
        EXPECT_TRUE(isOn == before && action.Checked == isOn);
    }
    Invoke(actions.DebugPane);
    EXPECT_TRUE(window->debugPane->IsVisible() && actions.DebugPane.Checked);
}

TEST_F(ViewCommandsTests, SelectsByRuleOnlyWhatTheViewShows) {
    // Equal to b and c in size, so only its being hidden can keep it out of the selection.
    auto& hidden = AddBox({1, 1, 1}, {});
    hidden.Hidden.SetWithoutUndo(true);
    Select({&b});
    ASSERT_TRUE(Invoke(actions.SelectAllByModelAction));
    EXPECT_TRUE(c.Selected && !hidden.Selected);
    Invoke(actions.HiddenObjects);
    Invoke(actions.SelectAllByModelAction);
    EXPECT_TRUE(hidden.Selected);
}

class MappingTests : public ViewCommandsTests {
protected:
    MappingTests() {
        Select({&a});
        window->HandleUserAction(actions.MapMaterialAction);
    }

    // Where on the stage a point of the picture lies.
    void ExpectAt(float u, float v, const Vector3f& expected) const {
        const auto& slot = a.MaterialSlot;
        const Vector3f inMetres{u * slot.Material->Width, v * slot.Material->Height};
        // From the picture to the box and then to the stage: the left factor is applied first.
        const Vector3f point = (slot.MappingTransformation.Get() * a.GetSceneTransformation())
                                   .TransformPoint(inMetres);
        EXPECT_LT((point - expected).GetLength(), 0.001f)
            << point.x << " " << point.y << " " << point.z;
    }
};

TEST_F(MappingTests, MapsOntoTheFaceThatTheCameraSees) {
    // Box a reaches from 9 to 11 in x, from 18 to 22 in y and from 27 to 33 in z, so the expected
    // points are corners of it. In the last case z leads by only 0.1, and the front face wins.
    const struct {
        Vector3f eye, lowerLeft, upperRight;
    } cases[] = {{{0, 1, 0}, {9, 22, 33}, {11, 22, 27}},   {{0, -1, 0}, {9, 18, 27}, {11, 18, 33}},
                 {{0, 0, 1}, {9, 18, 33}, {11, 22, 33}},   {{0, 0, -1}, {11, 18, 27}, {9, 22, 27}},
                 {{-1, 0, 0}, {9, 18, 27}, {9, 22, 33}},   {{1, 0, 0}, {11, 18, 33}, {11, 22, 27}},
                 {{1, 1, 1.1f}, {9, 18, 33}, {11, 22, 33}}};
    for (const auto& [eye, lowerLeft, upperRight] : cases) {
        Model::Base::CameraPose pose;
        // Only the direction counts: from {0, 0, 20} the camera looks at the origin with the box
        // behind it at z = 27 to 33, and the front face is mapped all the same.
        pose.SetLookAt(eye * 20, {});
        view.Camera->SetPose(pose);
        ASSERT_TRUE(Invoke(actions.MapMappingToExtentsAction));
        ExpectAt(0, 0, lowerLeft);
        ExpectAt(1, 1, upperRight);
    }
}

TEST_F(MappingTests, ARegionFillsTheFaceUnlessItIsInvalidOrGone) {
    MappingRegion& region =
        *project.MappingRegions.AddWithoutUndo(std::make_unique<MappingRegion>(&project));
    region.XOffset.Edit() = region.Width.Edit() = 960;
    region.Height.Edit() = 270;  // the top quarter of the right half
    window->selection.SetMappingRegion(&region);
    Invoke(actions.SwingToFront);
    Invoke(actions.MapMappingToExtentsAction);
    // The region covers u from 0.5 to 1 and v from 0.75 to 1, and its corners land on those of the
    // face. The whole picture is thus 4 wide and 16 high, and most of it lies outside.
    ExpectAt(0.5f, 0.75f, {9, 18, 33});
    ExpectAt(1, 1, {11, 22, 33});

    region.Width.Edit() = 0;
    Invoke(actions.MapMappingToExtentsAction);
    // The mapping has been left alone. With the whole picture on the face this point would lie at
    // {10, 21, 33}.
    ExpectAt(0.5f, 0.75f, {9, 18, 33});

    EXPECT_TRUE(actions.ClearMappingRegionAction.Enabled);
    project.MappingRegions.DeleteAt(0);
    Invoke(actions.MapMappingToExtentsAction);
    ExpectAt(0, 0, {9, 18, 33});
    EXPECT_FALSE(actions.ClearMappingRegionAction.Enabled);
}

TEST_F(MappingTests, LeavesWhatIsSeenEdgeOn) {
    // A box without height: seen from the front it has no area to map onto.
    auto& floor = AddBox({4, 0, 4}, {});
    Select({&floor});
    Invoke(actions.SwingToFront);
    const int32_t undoCount = project.GetUndo().GetUndoCount();
    ASSERT_TRUE(Invoke(actions.MapMappingToExtentsAction));
    EXPECT_EQ(project.GetUndo().GetUndoCount(), undoCount);
}

}  // namespace
}  // namespace UI::Windows
