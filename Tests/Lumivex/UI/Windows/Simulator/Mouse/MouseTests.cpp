// What needs a real pointer or a real menu, in a view that edits.

#include "Communication/Base/CommunicationManager.h"
#include "Lumivex/UI/Windows/ApplicationTest.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Wizards/Box.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Windows/Simulator/SimulatorViewNavigatorHandler.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {
namespace {

using Core::Types::String;
using Core::Windows::Point;
using Mode = Support::Navigator::Mode;

// Types into a menu once that is open.
struct Typist final : Core::Windows::Window {
    void OnTimer(Message&, uint32_t number) override {
        // Stopped before typing, so that the keys are sent once and not again at the next tick.
        StopTimer(number);
        type();
    }
    // Must be set before the timer starts, as calling an empty function throws.
    std::function<void()> type;
};

// A wireframe from the top, 400 x 300 pixels of 1/15 m around a selected box.
class MouseTests : public ApplicationTest {
protected:
    // A field of 90 degrees at 10 m shows 20 m of height, which over 300 pixels gives the 1/15 m.
    // The view is set up before the window is made, and the window has the focus before any test
    // sends keys.
    MouseTests() {
        view.Camera->VerticalFieldOfView.SetWithoutUndo(90);
        view.Camera->Zoom(10 - view.Camera->FocalDistance);
        Model::Base::Selection::Select(box);
        Application::Lumivex& application = GetApplication();
        window = new SimulatorViewWindow(view,
                                         {.resources = *application.RenderResources,
                                          .configuration = application.Configuration,
                                          .realTime = *application.RealTimeManager,
                                          .actions = actions,
                                          .coordinator = coordinator,
                                          .communication = application.CommunicationManager.get()},
                                         InteractionState::Editing);
        using namespace Core::Windows::WindowFlags;
        EXPECT_TRUE(window->Create(*frame, nullptr, Child | Borderless, 0, 0, 400, 300));
        EXPECT_TRUE(typist->Create(*frame, nullptr, Child | Borderless, 500, 0, 10, 10));
        window->SetVisible(true);
        window->SetFocus();
        Settle();
    }

    // Waits for the navigator to take up the expected mode, so that later motion belongs to the
    // drag. A failed assertion leaves this method but not the test that called it.
    void Press(Point point, int button, Mode expected) {
        MoveMouse(*window, point);
        Do("mousedown " + std::to_string(button));
        ASSERT_TRUE(PumpUntil([&] { return window->navigator->GetMode() == expected; }));
    }
    // Settling after each group of actions keeps the window from seeing several motions as one.
    void Step(const std::string& actions) {
        Do(actions);
        Settle();
    }
    // Showing a menu blocks until it closes, so the timer that types has to run beforehand. The
    // keys are captured by value, because the function stays in the typist after this call
    // returns.
    void Choose(void (Support::NavigatorHandler::*showMenu)(), const std::string& keys) {
        typist->type = [=] { Do("key " + keys); };
        typist->StartTimer(1, 50);
        (*window->navigatorHandler.*showMenu)();
        Settle();
    }

    // Declared ahead of the view and the box, whose initializers add them to it.
    Model::Base::Project project;
    Model::Base::SimulatorView& view = *project.SimulatorViews.AddWithoutUndo(
        Model::Base::SimulatorView::CreateDefault(&project, 1, {0, 10, 0}, {}));
    Model::Base::Object& box =
        *project.Objects.AddWithoutUndo(std::make_unique<Model::Wizards::Box>(&project));
    Support::UserActionTable actions;
    Support::ProjectCoordinator coordinator;
    SimulatorViewWindow* window;
    Typist* const typist = new Typist;
};

TEST_F(MouseTests, ADragOf1440PixelsTurnsTheCameraTwiceRound) {
    // From front to side is a quarter turn for 180 pixels, or half a degree a pixel. With the
    // seven further steps that makes 1440 pixels and 720 degrees, which ends at the front again.
    view.Camera->SetFrontView();
    Press({50, 50}, 2, Mode::Navigate);
    Step("mousemove_relative 180 0");
    EXPECT_TRUE(view.Camera->IsSideView());
    for (int i = 0; i < 7; ++i)
        Step("mousemove_relative 180 0");
    Step("mouseup 2");
    EXPECT_TRUE(view.Camera->IsFrontView());
    // However far the drag went, the cursor is back where the button was pressed.
    EXPECT_EQ(Core::Windows::GetCursorPosition(), window->ToScreen({50, 50}));
}

// The menu would take the release, and leave the cursor hidden and the camera on the mouse.
TEST_F(MouseTests, InFullScreenARightClickDuringADragOpensNoMenu) {
    actions.Fullscreen.SetChecked(true);
    // Should a menu open after all, Escape closes it, so that the test fails instead of waiting
    // for ever.
    typist->type = [] { Do("mouseup 2 key Escape"); };
    Press({50, 50}, 2, Mode::Navigate);
    Do("click 3");
    // The release is left to the timer, so the right click falls within the drag.
    typist->StartTimer(1, 500);
    EXPECT_TRUE(PumpUntil([&] { return window->navigator->GetMode() == Mode::Idle; }));
}

// Runs the pointer far past the left edge, so that the view has to slide along. The double dash in
// the steps keeps a negative distance from being read as an option.
TEST_F(MouseTests, TheSelectionStaysUnderThePointerWhileTheViewSlides) {
    Press({195, 155}, 1, Mode::Move);
    // On a row of its own each, as one that ended where the cursor was before would not be told.
    for (const char* distance : {"-180 1", "-150 2", "-150 -4", "15 3", "30 -1"})
        Step("mousemove_relative -- " + std::string(distance));
    Step("mouseup 1");
    EXPECT_EQ(Core::Windows::GetCursorPosition(), window->ToScreen({45, 155}));
    EXPECT_NEAR(view.Camera->GetPose().GetFocusPoint().x, -20, 0.01f);
    // The steps add up to -435 pixels, which at 15 pixels to the metre is -29 m. The 20 m that the
    // view has slid must neither be lost nor counted twice.
    EXPECT_NEAR(box.GetSceneTransformation().GetTranslation().x, -29, 0.01f);
}

// The keys count menu entries from the top or the bottom, so a change to the order of a menu
// changes what is chosen here.
TEST_F(MouseTests, MenusRunCommandsAndChooseMappingRegions) {
    Choose(&Support::NavigatorHandler::ShowViewMenu, "Down Down Return");
    EXPECT_EQ(view.Type, Model::Base::SimulatorView::Types::Plot);
    Choose(&Support::NavigatorHandler::ShowEditMenu, "Down Down Return");
    EXPECT_EQ(window->selection.GetEditMode(), EditMode::Replace);
    Step("key Escape");
    EXPECT_EQ(window->selection.GetEditMode(), EditMode::Normal);

    // Added before the menu opens, so that the submenu reached with Right has a region to offer.
    const auto* region = project.MappingRegions.AddWithoutUndo(
        std::make_unique<Model::Base::MappingRegion>(&project));
    window->selection.SetEditMode(EditMode::MaterialMapping);
    Choose(&Support::NavigatorHandler::ShowEditMenu, "Down Down Down Right Return");
    EXPECT_EQ(window->selection.GetMappingRegion(), region);

    window->selection.SetEditMode(EditMode::Normal);
    Choose(&Support::NavigatorHandler::ShowSelectionMenu, "Up Return");
    EXPECT_FALSE(box.Selected);
}

TEST_F(MouseTests, TheCueMenuRecordsAndClears) {
    struct Desk final : Communication::Base::CueRecorder {
        void RecordCue(std::span<const RecordingValue>) override { told += "record "; }
        void ClearRecorder() override { told += "clear "; }
        String GetName() const override { return U"Desk"; }
        bool IsRecordingAvailable() const override { return true; }
        std::vector<RecordingOption> GetRecordingOptions() const override { return {}; }
        bool SupportsClearing() const override { return true; }
        bool CanClearNow() const override { return true; }
        std::string told;
    } desk;
    // Registered by reference although it is a local, so it has to be removed again before the
    // test ends. The last menu below does that.
    GetApplication().CommunicationManager->AddCueRecorder(desk);
    Choose(&Support::NavigatorHandler::ShowRecordCueMenu, "Down Return");
    Choose(&Support::NavigatorHandler::ShowRecordCueMenu, "Down Down Return");
    EXPECT_EQ(desk.told, "record clear ");

    // It goes while the menu is open.
    typist->type = [&] {
        // Removed before the keys are sent, so the entry chosen belongs to a recorder that is
        // gone. The choice must then do nothing, and the text stays as it was.
        GetApplication().CommunicationManager->RemoveCueRecorder(desk);
        Do("key Down Return");
    };
    typist->StartTimer(1, 50);
    // Called directly, as Choose would replace the function that was just set.
    window->navigatorHandler->ShowRecordCueMenu();
    EXPECT_EQ(desk.told, "record clear ");
}

}  // namespace
}  // namespace UI::Windows
