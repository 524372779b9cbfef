/*
 * Drives the simulator view, the still image dialog and the visualisation settings with real key
 * presses, and checks the model, the menu actions and the written files. Calls that open a dialog
 * do not return until it closes, so a User window on a timer must be started first to press the
 * keys meanwhile. Frames are counted by a control in the debug pane, and closed dialogs through
 * the global FinishedModalLoops, which is compared with an earlier reading.
 */
#include "Core/IO/MemoryStreamWriter.h"

#include "Core/Windows/ModalLoop.h"
#include "Lumivex/UI/Windows/ApplicationTest.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Dialogs/RenderImageDialog.h"
#include "UI/Support/Actions/MainMenu.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Support/Navigation/DebugPane.h"
#include "UI/Windows/Main/VisualisationSettingsWindow.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {
namespace {

using namespace Core::Windows;
using Model::Base::SimulatorView;

// Counts drawn frames through Refresh, so it has to sit in the visible debug pane of the window
// under test.
struct FrameCounter final : Support::DebugControl {
    explicit FrameCounter(Support::DebugPane& pane) : DebugControl(pane.GetContent(), 0) {}
    void Refresh(const Gx::ViewportRenderer&) override { ++frames; }

    int frames = 0;
};

// Answers dialogs and message boxes, also those behind which no frames run. The key depends on how
// many of them are open and how many have been closed; null for none.
class User final : public Window {
public:
    using ChooseKey = std::function<const char*(int open, int closed)>;

    // The window is created with new and handed out as a handle alone; the caller ends it with
    // DestroyHandle when no more answers are wanted.
    static WindowHandle Start(WindowHandle parent, ChooseKey chooseKey) {
        auto* user = new User(std::move(chooseKey));
        EXPECT_TRUE(user->Create(parent, nullptr, WindowFlags::Child, 0, 0, 1, 1));
        user->StartTimer(1, 300);
        return *user;
    }

    void OnTimer(Message&, uint32_t timer) override {
        // The choice is asked for at each tick, even with no dialog open, but a key is sent only
        // while a modal loop runs. Otherwise it would land in an ordinary window.
        const char* key = chooseKey(ModalLoopDepth, FinishedModalLoops - closedBefore);
        if (key && ModalLoopDepth > 0) {
            EXPECT_EQ(std::system((std::string("xdotool key ") + key).c_str()), 0);
            StartTimer(timer, 300);  // the key is handled before the next
        }
    }

private:
    explicit User(ChooseKey chooseKey) : chooseKey(std::move(chooseKey)) {}

    const ChooseKey chooseKey;
    // Taken at construction, so that closed starts at 0 for each user, however many dialogs
    // earlier tests have finished.
    const int closedBefore = FinishedModalLoops;
};

class ViewWindowTest : public ApplicationTest {
protected:
    ViewWindowTest() {
        EXPECT_TRUE(window->Create(*frame, nullptr, WindowFlags::Child, 0, 0, 200, 150));
        frame->SetMenuBar(&menu);
        window->SetFocus();
        // The action becomes enabled once the menu has followed the focus into the view; keys sent
        // earlier might find their commands disabled.
        EXPECT_TRUE(PumpUntil([&] { return actions.TypePlot.Enabled; }));
    }

    // With the choices that the project remembers: 720p, and this range.
    bool RenderImage(const std::string& name, bool isHighRange, User::ChooseKey chooseKey) {
        // Three 32-bit values under the dialog's name; the last is 1 for high range and 0
        // otherwise. They must be stored before Show, as the tests only confirm the form and
        // choose nothing in it.
        Model::Base::UISettings::Bytes choices;
        Core::IO::MemoryStreamWriter writer(choices);
        for (const uint32_t value : {0u, 0u, uint32_t(isHighRange)})
            writer.WriteUInt32(value);
        project.WindowSettings.Set(U"RenderImageDialog", choices);
        view.Type.SetWithoutUndo(SimulatorView::Types::Live);
        window->SetRenderingSuspended(true);

        // Show blocks until the form is closed, so the user has to be there already.
        const WindowHandle user = User::Start(*frame, std::move(chooseKey));
        const bool isWritten = Dialogs::RenderImageDialog::Show(
            *window,
            {view, window->frame.GetViewportRenderer(), services.resources, services.configuration,
             services.realTime},
            folder.Get(name));
        user.DestroyHandle();
        // Whether the image was written or not, real time must be running again afterwards.
        EXPECT_FALSE(services.realTime.IsFrozen());
        return isWritten;
    }

    Model::Base::Project project;
    SimulatorView& view = *project.SimulatorViews.AddWithoutUndo(
        SimulatorView::CreateDefault(&project, 1, {5, 5, 5}, {}));
    Support::UserActionTable actions;
    Support::MainMenu menu{actions};
    Support::ProjectCoordinator coordinator;
    // Built from actions and coordinator, and itself needed by the window, so these members must
    // keep their order.
    const SimulatorViewWindow::Services services{
        *GetApplication().RenderResources, GetApplication().Configuration,
        *GetApplication().RealTimeManager, actions, coordinator};
    SimulatorViewWindow* const window =
        new SimulatorViewWindow(view, services, InteractionState::Viewing);
    const TemporaryFolder folder;
};

TEST_F(ViewWindowTest, KeysReachTheCommandsAndTheMenuFollows) {
    Do("key ctrl+1 shift+ctrl+5 ctrl+2");
    EXPECT_TRUE(PumpUntil([&] { return view.Camera->IsFrontView(); }));
    // Keys are handled in turn. Once the menu shows the plot, the key before it has been handled
    // too, and the top view needs no wait of its own.
    Do("key ctrl+5 ctrl+e");
    EXPECT_TRUE(PumpUntil([&] { return actions.TypePlot.Checked; }));
    EXPECT_TRUE(view.Camera->IsTopView() && actions.MeasureAction.Enabled);
    EXPECT_FALSE(actions.FixtureInformation.Enabled);
}

TEST_F(ViewWindowTest, OnlyViewsOfLightAndLevelsDrawWhileNothingChanges) {
    const Core::Types::Ref<FrameCounter> counter = new FrameCounter(*window->debugPane);
    window->debugPane->AddControl(counter);
    window->debugPane->SetVisible(true);
    // Uses up the frames still owed for the opening and for the pane, so that the first count can
    // be 0.
    Settle();
    // Calls RunFrame three times without pumping messages, so the idle handler adds no frames. A
    // result of 1 means one redraw for a change, 3 means drawing all the time.
    const auto countFrames = [&] {
        counter->frames = 0;
        for (int pass = 0; pass < 3; ++pass)
            services.realTime.RunFrame();
        return counter->frames;
    };
    EXPECT_EQ(countFrames(), 0);

    // A change made while the window is hidden draws nothing, but is made up for by a single frame
    // once it is shown.
    window->SetVisible(false);
    view.Camera->Zoom(1);
    EXPECT_EQ(countFrames(), 0);
    window->SetVisible(true);
    EXPECT_EQ(countFrames(), 1);

    view.FixtureInformation.SetWithoutUndo(true);
    EXPECT_EQ(countFrames(), 3);
    // Fixture information is still on here, yet a plot is drawn once for the change and then
    // rests.
    view.Type.SetWithoutUndo(SimulatorView::Types::Plot);
    EXPECT_EQ(countFrames(), 1);
    view.Type.SetWithoutUndo(SimulatorView::Types::Live);
    EXPECT_EQ(countFrames(), 3);
    coordinator.Tell(&Support::ProjectCoordinatorHandler::SetRenderingSuspended, true);
    EXPECT_EQ(countFrames(), 0);
}

TEST_F(ViewWindowTest, TheNameOfAStillChoosesItsFormat) {
    // A PNG file has 8 bytes of signature, 8 of chunk length and name, and 4 of width, so offset
    // 22 holds the low half of the height, 0x02D0 = 720, followed by the bit depth, 8 or 16. AVIF
    // starts with a 4-byte box size before its mark. A mark must not contain a zero byte, because
    // a std::string made from a literal ends there.
    const struct {
        std::string name;
        bool isHighRange;
        size_t offset;
        std::string mark;
    } cases[] = {{"a.JPG", true, 0, "\xFF\xD8"},
                 {"a.png", false, 22, "\x02\xD0\x08"},  // 720 lines of 8 bits
                 {"b.png", true, 22, "\x02\xD0\x10"},
                 {"a.exr", false, 0, "v/1\1"},
                 {"a.avif", false, 4, "ftypavif"}};
    for (const auto& [name, isHighRange, offset, mark] : cases) {
        ASSERT_TRUE(RenderImage(name, isHighRange, [](int, int) { return "Return"; })) << name;
        EXPECT_EQ(folder.Take(name).substr(offset, mark.size()), mark) << name;
    }
}

TEST_F(ViewWindowTest, TheUserIsToldWhenAStillCannotBeWritten) {
    int before = FinishedModalLoops;
    EXPECT_FALSE(RenderImage("plan.v2", false, [](int, int) { return "Return"; }));
    EXPECT_EQ(FinishedModalLoops - before, 1);  // the message alone

    before = FinishedModalLoops;
    // The form alone with nothing closed gets Return, which starts the writing. The wait closes by
    // itself, and the message over the form makes two open, so Return again. Then the form is
    // alone with closed above 0, and Escape leaves it.
    EXPECT_FALSE(RenderImage("missing/a.png", false, [](int open, int closed) {
        return open == 1 && closed > 0 ? "Escape" : "Return";
    }));
    EXPECT_EQ(FinishedModalLoops - before, 3);  // the wait, the message and the form behind it
    EXPECT_EQ(folder.CountEntries(), 0u);
}

class SettingsWindowTest : public ViewWindowTest {
protected:
    // Also brings back a window that is already open, which is why Answer can use it to return the
    // focus.
    VisualisationSettingsWindow* Open() {
        auto* opened = VisualisationSettingsWindow::Open(*frame, settings, registry, coordinator);
        EXPECT_TRUE(PumpUntil([&] { return opened->HasFocus(); }));
        return opened;
    }
    // Presses space on the focused control, which has to raise a question, and answers it with the
    // key. The count is read before the press, so even a question that closes at once is noticed.
    void Answer(const char* key) {
        const int before = FinishedModalLoops;
        const WindowHandle user = User::Start(*frame, [key](int, int) { return key; });
        Do("key space");
        EXPECT_TRUE(PumpUntil([&] { return FinishedModalLoops > before; }));
        user.DestroyHandle();
        EXPECT_TRUE(PumpUntil([&] { return Open()->HasFocus(); }));
    }

    Model::Base::RenderingSettings& settings = *project.RenderingSettings.Get();
    Support::ModelViewRegistry registry{*frame};
};

TEST_F(SettingsWindowTest, WritesEveryChangeAndAsksBeforeQualityIsFixed) {
    VisualisationSettingsWindow* opened = Open();
    // End picks the last priority, 4, and Tab moves on to the control that Answer will press.
    Do("key End Tab");
    EXPECT_TRUE(PumpUntil([&] { return settings.Priority == 4; }));
    Answer("Return");  // No
    EXPECT_TRUE(settings.AdaptiveQuality && settings.ResolutionLimit == 0);
    Answer("alt+y");
    EXPECT_TRUE(!settings.AdaptiveQuality && settings.ResolutionLimit == 720);

    // Down takes the limit from 720 to 540, and space turns on the performance information.
    Do("key Tab Down Tab space");
    EXPECT_TRUE(PumpUntil(
        [&] { return settings.ShowPerformanceInformation && settings.ResolutionLimit == 540; }));

    EXPECT_EQ(Open(), opened);
    // A closing project must also take its settings window out of the registry.
    coordinator.Tell(&Support::ProjectCoordinatorHandler::HandleProjectClosing, &project);
    EXPECT_EQ(registry.RenderingSettingsViews.GetCount(), 0u);
}

}  // namespace
}  // namespace UI::Windows
