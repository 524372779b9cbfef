/*
 * Exercises the measuring tool of the simulator window with mouse and key messages in a view from
 * above. The fixture places two boxes, at the origin and at {3, 0, 4}, opens the window for
 * viewing only and starts the tool. Clicks then build a chain of points, which the button beside
 * it turns into a measure in the project. Thirty pixels make one unit and {400, 300} is the
 * origin, from which the expected points and lengths follow.
 */
#include "UI/Support/Editing/Drafter.h"

#include <gmock/gmock.h>

#include "Lumivex/UI/Windows/Simulator/ViewTest.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Project/Layer.h"
#include "Support/Near.h"
#include "UI/Support/Navigation/Navigator.h"

namespace UI::Windows {
namespace {

using namespace Model::Base;
using Core::Windows::AltKey;
using Core::Windows::CtrlKey;
using Core::Windows::ShiftKey;

class Drafting : public ViewTest {
protected:
    Drafting() {
        AddBox({2, 2, 2}, {});
        AddBox({2, 2, 2}, {3, 0, 4});
        Open(InteractionState::Viewing);
        // An ASSERT would not compile here, since it returns from the function with an expression,
        // which a constructor cannot do.
        EXPECT_TRUE(Invoke(actions.MeasureAction));
    }

    void Click(Point point, uint32_t modifiers = 0) {
        Send(MouseEvent::LeftDown, point, modifiers);
        Send(MouseEvent::LeftUp, point, modifiers);
    }
    void Drag(MouseEvent press, MouseEvent release, Point from, Point to, uint32_t modifiers = 0) {
        Send(press, from, modifiers);
        Send(MouseEvent::Move, to, modifiers);
        Send(release, to, modifiers);
    }
    void Hold(uint32_t modifiers) { window->OnKey(message, 0, modifiers != 0, modifiers); }
    void Escape() {
        for (const bool down : {true, false})
            window->OnKey(message, Core::Windows::SpecialKeys::Escape, down, 0);
    }
    const std::vector<Vector3f>& GetChain() const { return window->drafter->GetChain(); }
    Vector3f GetFocus() const { return view.Camera->GetPose().GetFocusPoint(); }
};

TEST_F(Drafting, ClicksSnapToObjectsWithoutAnyMove) {
    Hold(ShiftKey);
    Click({404, 297});
    // This is 2.9 and 4.1 units from the origin, close enough to the second box to snap to its
    // centre; 3 and 4 make the length of 5.
    Click({487, 424});
    ASSERT_EQ(GetChain().size(), 2u);
    EXPECT_TRUE(IsNear(GetChain()[1], {3, 0, 4}));
    EXPECT_NEAR(window->drafter->GetLength(), 5, 1e-4);

    // A new chain, with Ctrl
    Click({404, 297}, CtrlKey);
    // Ctrl turns the snapping off, and the point lies under the middle of the pixel: 404.5 - 400
    // and 297.5 - 300, each divided by 30.
    EXPECT_TRUE(IsNear(GetChain()[0], Vector3f{4.5f, 0, -2.5f} / 30));
    EXPECT_FALSE(window->snapping.GetSnapMatrix());
}

TEST_F(Drafting, NothingSnapsWhileThePointerIsOutsideOfTheView) {
    Send(MouseEvent::Move, {487, 424});
    Render();
    EXPECT_TRUE(window->snapping.GetSnapMatrix());
    // The pointer at {487, 424} now lies outside of 400 by 300, though no mouse message says so.
    window->OnSize(message, 400, 300);  // as at the end of full screen
    Render();
    EXPECT_FALSE(window->snapping.GetSnapMatrix());
}

TEST_F(Drafting, ShiftGoesOnAndTheButtonLeavesAMeasure) {
    Layer* layer = project.Layers.AddWithoutUndo(std::make_unique<Layer>(&project));
    project.CurrentDrawingLayer.Set(layer, false);
    Click({400, 300});
    Click({490, 300}, ShiftKey);
    Hold(0);
    EXPECT_EQ(GetChain().size(), 2u);
    Hold(ShiftKey);
    Click({490, 420});
    EXPECT_NEAR(window->drafter->GetLength(), 7, 1e-4);

    // The button sits 18 pixels to the right of the last point and 18 below it.
    Click({508, 438});
    EXPECT_TRUE(GetChain().empty());
    ASSERT_EQ(project.Objects.GetCount(), 3u);
    const auto& measure = dynamic_cast<const Measure&>(*project.Objects[2]);
    ASSERT_EQ(measure.Handles.GetCount(), 3u);
    EXPECT_NEAR(measure.GetLength(0, 2), 7, 1e-4);
    EXPECT_EQ(measure.SegmentLabels.GetCount(), 2u);
    EXPECT_TRUE(measure.Cumulative);
    EXPECT_EQ(measure.Handles[2]->Layer.Get(), layer);

    Escape();
    EXPECT_TRUE(Invoke(actions.Undo));
    EXPECT_EQ(project.Objects.GetCount(), 2u);
}

TEST_F(Drafting, NavigatingAddsNoPoint) {
    Drag(MouseEvent::MiddleDown, MouseEvent::MiddleUp, {100, 100}, {130, 160});
    Drag(MouseEvent::LeftDown, MouseEvent::LeftUp, {100, 100}, {130, 100}, AltKey);
    // The first drag of 30 by 60 pixels moves the focus by -1 in x and -2 in z, the second by
    // another -1 in x.
    EXPECT_TRUE(IsNear(GetFocus(), {-2, 0, -2}));

    window->OnMouse(message, MouseEvent::Wheel, {700, 300}, {2, 2}, 0);
    EXPECT_LT(view.Camera->FocalDistance, 10);
    EXPECT_GT(GetFocus().x, -2);
    EXPECT_NEAR(GetFocus().y, 0, 1e-4);

    // Half a click: losing the focus before the release must not add a point.
    Send(MouseEvent::LeftDown, {100, 100});
    window->space->HandleHostFocusLost();
    EXPECT_TRUE(GetChain().empty());
}

TEST_F(Drafting, EscapeDropsTheChainAndThenCloses) {
    Click({400, 300});
    EXPECT_FALSE(window->HandleUserAction(actions.SwingToFront));
    EXPECT_TRUE(Invoke(actions.DimBackground));
    Escape();
    EXPECT_TRUE(GetChain().empty());
    Escape();
    EXPECT_FALSE(window->drafter);
    EXPECT_TRUE(window->navigator->IsVisible());
    EXPECT_FALSE(window->snapping.GetSnapMatrix());
    EXPECT_THAT(std::span(*project.WindowSettings.Find(U"Drafter[1]")),
                testing::ElementsAre(1, 0, 0, 0, 0));

    // A mark set from outside does not last; the reopened tool shows its own state instead.
    actions.DimBackground.SetChecked(true);
    EXPECT_TRUE(Invoke(actions.MeasureAction));
    EXPECT_FALSE(actions.DimBackground.Checked);
    Click({778, 22});  // its own exit button
    EXPECT_EQ(window->selection.GetEditMode(), EditMode::Normal);
}

TEST_F(Drafting, TheCrossHairFollowsTheSnapAboveTheVeil) {
    for (const auto type : {SimulatorView::Types::Wireframe, SimulatorView::Types::Plot}) {
        const bool isPlot = type == SimulatorView::Types::Plot;
        window->drafter->Close();
        view.Type.SetWithoutUndo(type);
        Invoke(actions.MeasureAction);
        Click({400, 300});
        // Six pixels off the centre of the second box in both directions, which is drawn at {490,
        // 420}.
        Send(MouseEvent::Move, {484, 426});
        const Gx::Picture picture = Render();
        picture.Photograph(isPlot ? "drafter-plot" : "drafter");
        // Row 550 lies below both boxes, the lower of which ends at 450, so the cross hair can be
        // told from their outlines there. Its stroke is dark on a plot and bright otherwise.
        const auto isStroke = [&](int x) { return picture.At(x, 550)[0] == (isPlot ? 0 : 1); };
        EXPECT_NE(isStroke(489), isStroke(490));  // it lies between these two
        EXPECT_FALSE(isStroke(484));
    }
}

}  // namespace
}  // namespace UI::Windows
