/*
 * Tests a window that hosts widgets, using real mouse and key input on a real desktop. Pane stacks
 * a link, a slider, a label and an edit box, and counts frames and commits; slider and label are
 * bound to one number of the project. SetUp waits for the first frame, after which DoAt sends
 * input and RunUntil pumps messages and runs real-time frames until the effect shows. Input
 * arrives later than the call that sends it, so results must be waited for and not read at once.
 */
#include "UI/Windows/Panes/GxUiSpaceWindow.h"

#include "Application/Settings/Configuration.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/FontList.h"
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Support/Desktop.h"
#include "UI/Support/Properties/GxUiDocumentPropertyExpressionLabel.h"
#include "UI/Support/Properties/GxUiDocumentPropertySlider.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiLinkButton.h"
#include "UI/Windows/Panes/InformationWindow.h"

namespace UI::Windows {
namespace {

using namespace Support;
using Core::Types::Ref;
using Core::Windows::Window;

// From the top, 30 pixels each: a link, a slider whose track is 200 wide, its label, an edit box.
class Pane final : public GxUiSpaceWindow, GxUiLinkButtonHandler, GxUiEditBoxHandler {
public:
    Pane(Gx::RenderResources& resources, Model::Base::DocumentProperty<float>& number)
        : GxUiSpaceWindow(resources, U"Pane", {16, 16, 16}), number(number) {}

    int frames = 0, commits = 0;
    std::function<void()> onClick;
    Ref<GxUiSlider> slider;
    Ref<GxUiLabel> label;
    Ref<GxUiEditBox> box;

private:
    // The widgets need the space, which is there only after the base class has succeeded.
    bool InitializeGx() override {
        if (!GxUiSpaceWindow::InitializeGx())
            return false;
        root = new GxUiWindow(*space, nullptr);
        link = new GxUiLinkButton(*root, U"Click here", *this);
        slider = new GxUiDocumentPropertySlider(*root, number, 0, 10);
        label =
            new GxUiDocumentPropertyExpressionLabel(*root, number, Core::Types::Units::Kind::Power);
        box = new GxUiEditBox(*root, *this);
        root->SetRect(MakeRect({}, {300, 120}));
        int32_t top = 0;
        // The exchange yields the old top and stores the next, giving rows at 0, 30, 60 and 90.
        // Each widget is 28 high, which leaves 2 pixels between them.
        for (GxUiWindow* widget :
             std::array<GxUiWindow*, 4>{link.Get(), slider.Get(), label.Get(), box.Get()})
            widget->SetRect(MakeRect({0, std::exchange(top, top + 30)}, {204, 28}));
        return true;
    }
    // The widgets are released while the space still exists; the base class handles the
    // destruction last.
    void WindowDestroy(Message& message) override {
        box = nullptr;
        label = nullptr;
        slider = nullptr;
        root = link = nullptr;
        GxUiSpaceWindow::WindowDestroy(message);
    }
    void EndRender() override { ++frames; }
    void HandleLinkButtonClicked(GxUiLinkButton&) override {
        // The copy keeps the function alive while it runs, even if the pane that holds onClick
        // goes.
        const auto action = onClick;  // it may destroy this window
        action();
    }
    bool IsEditBoxTextValid(GxUiEditBox&) override { return true; }
    void HandleEditBoxCommit(GxUiEditBox&) override { ++commits; }

    Model::Base::DocumentProperty<float>& number;
    Ref<GxUiWindow> root, link;
};

class SpaceWindowTest : public DesktopTest {
protected:
    // Only opens up what GraphicsTest keeps for its subclasses, as this fixture derives from
    // DesktopTest instead.
    struct Graphics : Gx::GraphicsTest {
        using GraphicsTest::LoadFonts;
        using GraphicsTest::renderer;
    };

    void SetUp() override {
        resources = Gx::RenderResources::Create(
            *Graphics::renderer, [fonts = Graphics::LoadFonts()](bool) { return fonts; });
        // Puts the knob at the left end, where the drags at x 3 take hold of it.
        number.SetWithoutUndo(0);
        ASSERT_TRUE(frame->Create({}, U"Stage", 0, 100, 100, 400, 300));
        pane = new Pane(*resources, number);
        ASSERT_TRUE(pane->Create(*frame, configuration));
        pane->Move(0, 0, 300, 120);
        frame->SetVisible(true);
        ASSERT_TRUE(RunUntil([&] { return pane->frames > 0; }));
        Settle();
    }
    void TearDown() override {
        // A test may end or fail with the button still down, and the desktop would carry that into
        // the next one.
        Do("mouseup 1");
        frame->DestroyHandle();
    }

    // No idle handler runs frames here, so each check of the condition runs one first.
    bool RunUntil(const std::function<bool()>& condition) {
        return PumpUntil([&] {
            realTime.RunFrame();
            return condition();
        });
    }
    void DoAt(Point point, const std::string& actions) {
        const auto [x, y] = pane->ToScreen(point);
        Do("mousemove " + std::to_string(x) + " " + std::to_string(y) + " " + actions);
    }

    Communication::Base::CommunicationManager communication;
    Model::RealTime::RealTimeManager realTime{communication};
    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Application::Configuration configuration{*translator};
    Model::Base::Project project;
    // Refers into a layer that the project owns, so project must be declared before it.
    Model::Base::DocumentProperty<float>& number =
        project.Layers.AddWithoutUndo(std::make_unique<Model::Base::Layer>(&project))->PaperWeight;
    std::unique_ptr<Gx::RenderResources> resources;
    Window* frame = new Window;
    Pane* pane = nullptr;
};

TEST_F(SpaceWindowTest, EveryQuickClickCountsAndTheLastMayCloseTheWindow) {
    // The handle is copied because the pane may not be touched after the fourth click, which
    // destroys it inside its own handler.
    const Core::Windows::WindowHandle handle = *pane;
    int clicks = 0;
    pane->onClick = [&] {
        if (++clicks == 4)
            handle.DestroyHandle();
    };
    // At 50 ms apart the clicks are quick enough to count as double clicks, and each must still
    // reach the link.
    DoAt({20, 10}, "click --repeat 4 --delay 50 1");
    EXPECT_TRUE(RunUntil([&] { return !Window::FromHandle(handle); }));
}

TEST_F(SpaceWindowTest, ADragIsOneUndoStepAndLeavesTheCursorOnTheKnob) {
    DoAt({3, 44}, "mousedown 1");
    ASSERT_TRUE(RunUntil([&] { return pane->PointerWarp; }));
    // Ten steps of 20 pixels make 200, the whole track, yet the number is to reach 5 of 10: the
    // drag runs at half the speed of the mouse. After step 3, for example, it must have passed
    // 1.4.
    for (int step = 1; step <= 10; ++step) {
        // Qt drops a move to the very pixel of the last one that it has told, and on a busy machine
        // it has not told of the cursor's way back. So no two steps end in the same row.
        Do("mousemove_relative 20 " + std::to_string(step));
        ASSERT_TRUE(RunUntil([&] { return number > step * 0.5f - 0.1f; }));
        Settle();
    }
    Do("mouseup 1");
    ASSERT_TRUE(RunUntil([&] { return !pane->PointerWarp; }));
    EXPECT_NEAR(number, 5, 0.03);
    // The track starts 2 pixels in, so the knob for 5 of 10 stands at 2 + 200 / 2 = 102.
    EXPECT_NEAR(pane->ToClient(*Core::Windows::GetCursorPosition()).x, 102, 1);

    // One undo has to take back all ten steps.
    project.GetUndo().Undo();
    EXPECT_TRUE(RunUntil([&] { return pane->slider->value == 0; }));
}

TEST_F(SpaceWindowTest, WindowsMayGoInTheMidstOfADrag) {
    // A second pane on the same number, so that the drag changes a widget there as well. The
    // dragged pane goes first, with the button still held.
    auto* other = new Pane(*resources, number);
    ASSERT_TRUE(other->Create(*frame, configuration));
    other->Move(0, 150, 300, 120);
    DoAt({3, 44}, "mousedown 1");
    ASSERT_TRUE(RunUntil([&] { return pane->PointerWarp; }));
    Do("mousemove_relative 5 0");
    pane->DestroyHandle();
    Settle();
    other->DestroyHandle();
}

TEST_F(SpaceWindowTest, ItDrawsOnlyWhenSomethingHasChanged) {
    // Takes up whatever is still due, so that the next frame has no reason to draw.
    realTime.RunFrame();
    const int frames = pane->frames;
    realTime.RunFrame();
    EXPECT_EQ(pane->frames, frames);

    // The number is set on another thread, and join makes sure it is done. The widgets follow at
    // the next frame, with the slider's value as a share of its range: 8 / 10.
    std::thread([&] { number.Set(8, false); }).join();
    realTime.RunFrame();
    EXPECT_EQ(pane->frames, frames + 1);
    EXPECT_EQ(pane->slider->value, 0.8f);
    EXPECT_EQ(pane->label->text, Core::Types::Units::Format(8, Core::Types::Units::Kind::Power));
}

TEST_F(SpaceWindowTest, KeysReachTheEditBox) {
    DoAt({20, 100}, "click 1");
    ASSERT_TRUE(RunUntil([&] { return pane->box->HasFocus() && pane->HasFocus(); }));
    // 13 becomes 123 by way of Left; ctrl+s must not type an s; the 9 is added at the end and
    // deleted again. Return commits once.
    Do("key 1 3 Left 2 ctrl+s End 9 BackSpace Return");
    ASSERT_TRUE(RunUntil([&] { return pane->commits == 1; }));
    EXPECT_EQ(pane->box->GetText().View(), U"123");
    Photograph("widgets");
    // Escape leaves the box with the committed text, without the 4.
    Do("key 4 Escape");
    ASSERT_TRUE(RunUntil([&] { return !pane->box->HasFocus(); }));
    EXPECT_EQ(pane->box->GetText().View(), U"123");
}

TEST_F(SpaceWindowTest, ANoteEndsADragAndGoesAtTheNextClick) {
    // The first point lies on the slider, the second in the empty part of the pane to the right of
    // the widgets. Either click must close the note.
    for (const Point click : {Point{3, 44}, Point{280, 110}}) {
        DoAt({3, 44}, "mousedown 1");
        ASSERT_TRUE(RunUntil([&] { return pane->PointerWarp; }));
        ASSERT_TRUE(InformationWindow::Show(*frame, U"Nothing is selected."));
        // The drag has to end while the button is still down, before the mouseup that follows.
        EXPECT_TRUE(RunUntil([&] { return !pane->PointerWarp; }));
        Do("mouseup 1");
        Core::Windows::WindowHandle note;  // the window manager hands it the focus a little later
        // The focus may still be in another window or in none, so the note is recognised by its
        // type. Its handle is kept to see later that it is gone.
        ASSERT_TRUE(RunUntil([&] {
            note = Platform::Windowing::GetFocus();
            return dynamic_cast<InformationWindow*>(Window::FromHandle(note)) != nullptr;
        }));
        Photograph("note");
        DoAt(click, "click 1");
        EXPECT_TRUE(RunUntil([&] { return !Window::FromHandle(note); }));
        Settle();
    }
}

}  // namespace
}  // namespace UI::Windows
