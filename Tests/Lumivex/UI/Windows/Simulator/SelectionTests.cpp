/*
 * Checks what a selection leads to in the view: which handles the navigator offers, whether its
 * box is shown, where its pivot lies, when a new frame is asked for and what a pick finds. Two
 * boxes are in the project before the window opens. The tests change them, the view or the edit
 * mode, let the window settle, and then read its state directly. Most need no picture, but waiting
 * for a redraw makes sense only after a frame has been rendered.
 */
#include "Lumivex/UI/Windows/Simulator/ViewTest.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "UI/Support/Navigation/Navigator.h"

namespace UI::Windows {
namespace {

using namespace Support::NavigatorFlags;

class ViewSelectionTests : public ViewTest {
protected:
    // The boxes below are initialized before this body runs, so the window opens on a project that
    // has them.
    ViewSelectionTests() { Open(); }

    uint32_t GetFlags() const {
        return window->selection.GetNavigatorFlags(window->selection.Summarize());
    }
    // Settles first, as a change in the project reaches the window through that and would
    // otherwise go unnoticed.
    bool WantsFrame() {
        Settle();
        return window->host.TakeRedrawRequest();
    }

    Model::Base::Static &a = AddBox({1, 1, 1}, {2, 0, 0}), &b = AddBox({1, 1, 1}, {-4, 0, 0});
};

TEST_F(ViewSelectionTests, OffersTheHandlesThatTheViewAllows) {
    constexpr uint32_t viewing = SelectionMenuButton | InformationButton;
    // The flags are compared as a whole, so a handle too many fails just as one too few does.
    constexpr uint32_t editing = viewing | EditMenuButton | DragButton | Move;
    Select({&a});
    EXPECT_EQ(GetFlags(), editing | Rotate | RotateEach | Snap);  // its label counts too
    Select({&a, &b});
    // Scaling spreads objects apart, so it takes at least two.
    EXPECT_EQ(GetFlags(), editing | Rotate | RotateEach | Scale | Snap);
    Invoke(actions.TypePlot);
    EXPECT_TRUE(GetFlags() & PlotAdjustmentsOption);
    Invoke(actions.TypeLive);
    EXPECT_EQ(GetFlags(), editing);

    Invoke(actions.TypeWireframe);
    Open(InteractionState::Viewing);
    EXPECT_EQ(GetFlags(), viewing | Snap);
}

TEST_F(ViewSelectionTests, FocusPlanesHaveABoxAndMoveWhileFocusing) {
    auto& plane =
        *project.Objects.AddWithoutUndo(std::make_unique<Model::Base::FocusPlane>(&project));
    Select({&plane});
    EXPECT_TRUE(window->selection.IsBoxShown());
    window->selection.SetEditMode(EditMode::Focus);
    constexpr uint32_t focusing =
        SelectionMenuButton | ExitButton | ClickFocuses | RightButtonFocuses | FocusPlaneOption;
    EXPECT_EQ(GetFlags(), focusing | Move);
    // The plane moves in this mode when it is selected alone. Together with a box the handle goes.
    Select({&plane, &a});
    EXPECT_EQ(GetFlags(), focusing);
}

TEST_F(ViewSelectionTests, ShowsNoBoxAroundWhatIsHiddenOrUnwanted) {
    b.Hidden.SetWithoutUndo(true);
    Select({&a});
    EXPECT_TRUE(window->selection.IsBoxShown());
    Select({&b});
    EXPECT_FALSE(window->selection.IsBoxShown());
    Invoke(actions.HiddenObjects);
    EXPECT_TRUE(window->selection.IsBoxShown());
    Invoke(actions.SelectionNavigator);
    EXPECT_FALSE(window->selection.IsBoxShown());
    // Switches the navigator on again, without which the second round of the loop below could not
    // show a box.
    Invoke(actions.SelectionNavigator);

    // For a selection made from outside, the setting decides whether the box appears. Object b is
    // still selected, and hidden objects are still shown.
    project.SelectedByConsole = true;
    for (const bool isWanted : {false, true}) {
        configuration.NavigatorOnExternalSelection.SetValue(isWanted);
        window->selection.RefreshSelectionState(false, false);
        EXPECT_EQ(window->selection.IsBoxShown(), isWanted);
    }
}

TEST_F(ViewSelectionTests, ThePivotFollowsANewSelectionOnly) {
    Select({&a});
    a.SetSceneTransformation(Matrix4f::FromTranslation({8, 0, 0}), false);
    Settle();
    // The box went to 8 by other means than the navigator, and the pivot stays where the selection
    // was made.
    EXPECT_EQ(window->navigator->GetPivot().x, 2);

    // Also when both wait at once
    a.SetSceneTransformation(Matrix4f::FromTranslation({6, 0, 0}), false);
    // No settling in between, so the new place and the new selection arrive together. The pivot
    // has to use the new place: (6 - 4) / 2 = 1, where the old one of 8 would give 2.
    Select({&a, &b});
    EXPECT_EQ(window->navigator->GetPivot().x, 1);
}

TEST_F(ViewSelectionTests, AsksForAFrameWhenSomethingHasChanged) {
    const std::function<void()> changes[] = {
        [&] { a.SetSceneTransformation({}, false); },
        [&] { a.Highlighted.SetWithoutUndo(true); },
        [&] { a.Hidden.SetWithoutUndo(true); },
        [&] { view.Camera->Zoom(1); },
        [&] { view.GridWidth.SetWithoutUndo(2); },
        [&] { project.Objects.RemoveAt(1); },
        [&] { project.GetUndo().Undo(); },
    };
    // Drops what opening the window has asked for.
    WantsFrame();
    // The order counts, as the undo at the end brings back the object removed just before it. A
    // failure prints the index of the change.
    for (const auto& change : changes) {
        Render();
        EXPECT_FALSE(WantsFrame());
        change();
        EXPECT_TRUE(WantsFrame()) << &change - changes;
    }
}

TEST_F(ViewSelectionTests, PicksByPointAndRectangle) {
    const auto pick = [&](Point from, Point to, SimulatorViewFrame::PickOptions options = {}) {
        return window->frame.PickInRect(from, to, options)->GetCount();
    };
    // The right box starts at 1.5 m, and 400 + 1.5 * 30 = 445.
    const Point edgeOfA{445, 300};
    EXPECT_EQ(pick(edgeOfA, edgeOfA), 1u);
    // Column 460 cuts through a, which reaches to 475, so to the right b alone is enclosed. The
    // same band drawn to the left takes both.
    EXPECT_EQ(pick({200, 200}, {460, 400}), 1u);
    EXPECT_EQ(pick({460, 200}, {200, 400}), 2u);

    a.Marked.SetWithoutUndo(true);
    EXPECT_EQ(pick(edgeOfA, edgeOfA, {.hideMarked = true}), 0u);

    auto& layer = *project.Layers.AddWithoutUndo(std::make_unique<Model::Base::Layer>(&project));
    layer.Unselectable.SetWithoutUndo(true);
    a.Layer.Set(&layer, false);
    EXPECT_EQ(pick(edgeOfA, edgeOfA), 0u);
    EXPECT_EQ(pick(edgeOfA, edgeOfA, {.includeAll = true}), 1u);
    // A window opened for picking everything finds the locked object without the option.
    Open(InteractionState::PickingAll);
    EXPECT_EQ(pick(edgeOfA, edgeOfA), 1u);

    Invoke(actions.TypeCustom);
    // The hit is on the top of the box, half its height above the origin. Column 800 is the first
    // one past the window and gives no point.
    EXPECT_NEAR(window->frame.PickAtPixel({460, 300}).value().y, 0.5f, 0.01f);
    EXPECT_FALSE(window->frame.PickAtPixel({800, 300}));
}

}  // namespace
}  // namespace UI::Windows
