/*
 * Drives the windows of universes as a user would, with mouse and keys sent to the application,
 * and checks the project and the windows afterwards. The fixture shows a view or the tool pane on
 * the patched project, through services that the windows share. Input and much of the updating
 * take effect later, so the mouse helpers settle after each step, and tests wait with PumpUntil
 * for what has no fixed moment.
 */
#include "UI/Windows/Universes/UniverseWindow.h"

#include "Core/Windows/Controls/PropertyTable.h"
#include "Lumivex/UI/Windows/ApplicationTest.h"
#include "Lumivex/UI/Windows/Universes/PatchedProject.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "Support/PrintString.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Support/Editing/ItemDragAndDrop.h"
#include "UI/Support/Show/ModelViewRegistry.h"
#include "UI/Windows/Universes/UniversesToolPane.h"

namespace UI::Windows {
namespace {

using namespace Core::Windows;
using Core::Types::String;
using Model::Base::ReportItem;

class UniverseWindowTest : public ApplicationTest, protected PatchedProject {
protected:
    // Ten channels to a row, at the corner of the frame.
    UniverseView& ShowView(UniverseView::DisplayMode mode) {
        auto* scrollWindow =
            Controls::ScrollWindow::Create(*frame, Controls::ScrollWindow::Vertical, true);
        // Ten columns take 584 pixels and eleven would take 642, so 630 leaves exactly ten, even
        // beside a scroll bar of up to 46.
        scrollWindow->Move(0, 0, 630, 400);
        UniverseView& view = *UniverseView::Create(*scrollWindow, services);
        view.SetDisplayMode(mode);
        view.SetUniverse(&universe);
        Settle();
        return view;
    }
    void Press(UniverseView& view, Point point) {
        MoveMouse(view, point);
        Do("mousedown 1");
        Settle();
    }
    void DragTo(UniverseView& view, Point point) {
        MoveMouse(view, point);
        Settle();
    }
    void Release() {
        Do("mouseup 1");
        Settle();
    }
    Controls::PropertyTable& OpenPane() {
        UniversesToolPane::CreateFloating(entry, services);
        // The focus is in a child of the table, so its parent is looked at. The result is null
        // until the pane has come up and taken the focus.
        const auto find = [] {
            return dynamic_cast<Controls::PropertyTable*>(
                Window::FromHandle(Native::GetParent(Native::GetFocus())));
        };
        EXPECT_TRUE(PumpUntil(find));
        return *find();
    }

    Communication::Base::CommunicationManager& manager = *GetApplication().CommunicationManager;
    Model::Base::DmxInput input{project, manager};
    Support::ProjectCoordinator coordinator;
    Support::ConsoleLink link{project, manager, input};
    Support::ModelViewRegistry registry{*frame};
    Support::UserActionTable actions;
    // Built from the members above, so it has to stay below them.
    const UniverseServices services{project, input, coordinator, link, registry, actions};
    ToolPaneWindow::Entry entry;
};

TEST_F(UniverseWindowTest, ABlockThatIsDraggedToACellIsPatchedThere) {
    ReportItem& device = AddDevice(0, 3);
    UniverseView& view = ShowView(UniverseView::DisplayMode::Channels);
    Press(view, {30, 45});
    EXPECT_TRUE(device.Selected);
    DragTo(view, {100, 70});
    // The lane of blocks makes the first row 56 pixels high, so y = 70 is in the second row; x =
    // 260 is in column 4, which starts at 236. That is channel 10 + 4.
    DragTo(view, {260, 70});
    Photograph("UniverseDrop");
    Release();
    EXPECT_EQ(device.Patch.Channel, 14);

    // Only the new place has a block.
    device.SetSelected(false, false);
    Press(view, {30, 45});
    Release();
    EXPECT_FALSE(device.Selected);
    // The first row has lost its lane of 16 pixels and the second has moved up: its blocks start
    // at 78 now, no longer at 94, and 85 hits one.
    Press(view, {260, 85});
    Release();
    EXPECT_TRUE(device.Selected);
}

TEST_F(UniverseWindowTest, AMaterialCanBeDroppedWhenItHasAGenerator) {
    using namespace Model::Base;
    Material& material = *project.Materials.Add(std::make_unique<Material>(&project));
    material.Name.Set(U"LED wall", false);
    Support::MaterialDragAndDrop drag(material);
    UniverseView& view = ShowView(UniverseView::DisplayMode::Channels);
    EXPECT_EQ(view.QueryDrop(drag, {90, 10}, 0), NoTarget);

    TextureGenerator* generator = project.TextureGenerators.Add(
        std::make_unique<TextureGenerator>(&project, TextureGenerator::Types::Matrix));
    generator->PatchMode.Set(TextureGenerator::PatchModes::Dimmer, false);
    material.TextureGenerator.Set(generator, false);
    EXPECT_EQ(view.QueryDrop(drag, {60, 10}, 0), NotHere) << "between two cells";
    EXPECT_EQ(view.QueryDrop(drag, {90, 10}, 0), CanDropHereA);
    view.Drop(drag, {90, 10}, 0);
    const std::vector<PatchableGroup> groups = PatchableGroup::Collect(universe);
    ASSERT_EQ(groups.size(), 1u);
    EXPECT_EQ(groups[0].Channel, 1);
    EXPECT_EQ(groups[0].Name, String(U"LED wall"));
}

TEST_F(UniverseWindowTest, AKnobSetsItsLevelAndFollowsALaterOne) {
    ReportItem& device = AddDevice(7, 2);
    UniverseView& view = ShowView(UniverseView::DisplayMode::Fixtures);
    const Point lowEnd{30, 50}, highEnd{140, 50};
    Press(view, lowEnd);
    Do("mousemove_relative 9 0");
    ASSERT_TRUE(PumpUntil([&] { return universe.GetEffectiveLevels()[7] > 0; }));
    Release();

    // It arrives while the knobs rest, and no other follows.
    universe.SetLevel(7, 255);
    // PointerWarp tells that the press has started a drag, which shows that the knob has reached
    // the high end. The level arrives some time after SetLevel, so each try lets go first and
    // presses again.
    EXPECT_TRUE(PumpUntil([&] {
        Release();
        Press(view, highEnd);
        return view.PointerWarp;
    }));
    device.Patch.Set(&universe, 20, true);
    EXPECT_TRUE(PumpUntil([&] { return !view.PointerWarp; })) << "the slider has gone in mid-drag";
    Release();

    coordinator.SnapshotPlaybackActive = true;
    coordinator.Tell(&Support::ProjectCoordinatorHandler::HandlePlaybackChanged, true);
    Settle();
    // Nothing here has raised channel 20, so its knob rests at the low end, where a press would
    // otherwise start a drag as it did above.
    Press(view, lowEnd);
    EXPECT_FALSE(view.PointerWarp);
    Release();
}

TEST_F(UniverseWindowTest, ThePaneSurvivesAUniverseThatIsFreedUnderItsEditor) {
    OpenPane();
    Do("key Tab space Down Return");  // the first in the menu of Add..
    ASSERT_TRUE(PumpUntil([&] { return project.DmxUniverses.GetCount() == 3; }));
    Settle();
    Do("type Floor");
    Do("key Return");
    ASSERT_TRUE(PumpUntil([&] { return project.DmxUniverses[2]->Name.Get() == U"Floor"; }));
    // One step is the fixture's own adding of two universes, the other is this adding together
    // with its name.
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 2) << "the name is part of adding";

    Do("key Return");
    Settle();
    // Return has opened the editor again, on the third universe, which is freed here. The keys
    // that follow must not reach the freed object.
    project.DmxUniverses.DeleteAt(2);
    Do("key a Return");
    Settle();
    EXPECT_EQ(OpenPane().Rows.GetCount(), 2u);
}

TEST_F(UniverseWindowTest, ThePaneOpensAgainAsItWasLeft) {
    Controls::PropertyTable& table = OpenPane();
    EXPECT_EQ(table.GetFirstSelectedRow()->GetId(), universe.Identifier);
    table.SelectRow(*table.Rows[1]);
    table.SortByColumn(2);
    // The table goes with the window, so selection and sorting must come back from what was kept
    // elsewhere, and the reference to the table is dead from here on.
    entry.window.DestroyHandle();
    EXPECT_TRUE(entry.placement.Rectangle.Valid);

    const Controls::PropertyTable& again = OpenPane();
    EXPECT_EQ(again.GetFirstSelectedRow()->GetId(), project.DmxUniverses[1]->Identifier);
    EXPECT_EQ(again.SortColumn, 2);
}

TEST_F(UniverseWindowTest, AUniverseHasOneWindowThatKeepsItsSizeAndGoesWithIt) {
    UniverseWindow* window = UniverseWindow::Open(services, universe, {});
    EXPECT_EQ(UniverseWindow::Open(services, universe, {}), window);
    universe.Name.Set(U"Stage", true);
    EXPECT_EQ(window->GetText(), String(U"Universe - Stage"));
    Settle();
    window->Move(200, 200, 640, 420);
    Settle();
    const Size size = window->GetClientSize();
    coordinator.Tell(&Support::ProjectCoordinatorHandler::HandleProjectClosing, &project);
    EXPECT_EQ(registry.UniverseViews.GetCount(), 0u);

    // Kept as a handle, since the window is to vanish with its universe and only the handle can
    // still be asked about afterwards.
    const WindowHandle again = *UniverseWindow::Open(services, universe, {});
    EXPECT_TRUE(PumpUntil([&] { return again.GetClientSize() == size; }));
    // Frees the universe that the fixture refers to, so nothing below may touch it.
    project.DmxUniverses.DeleteAt(0);
    EXPECT_FALSE(Native::Exists(again.Handle));
    EXPECT_EQ(registry.UniverseViews.GetCount(), 0u);
}

}  // namespace
}  // namespace UI::Windows
