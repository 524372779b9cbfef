/*
 * Exercises nested modal loops, message boxes and calls from other threads. ShowModal and
 * ShowMessageBox block the test, so what happens meanwhile comes either from an idle handler that
 * counts frames or from a second thread that plays the user. Posted calls append words to a shared
 * string, whose final order shows which windows were served and when.
 */
#include <string>
#include <thread>
#include <vector>

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Window.h"
#include "Support/Desktop.h"

namespace {

using namespace Core::Windows;

class ModalTests : public DesktopTest {
protected:
    void SetUp() override {
        ASSERT_TRUE(main->Create({}, U"Stage", 0, 100, 100, 600, 400));
        main->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return main->HasFocus(); }));
    }
    void TearDown() override { main->DestroyHandle(); }

    // Calls `step` with 0, 1, 2... once a frame.
    void EachFrame(std::function<void(int)> step) {
        // The count starts anew with each handler, and it goes on inside nested loops because they
        // run the same idle handler.
        frame = 0;
        process.SetIdleHandler([this, step = std::move(step)] { step(frame++); });
    }

    Window* main = new Window;
    std::string order;
    int frame = 0;
};

// The call to main is posted first but runs last, since main is blocked until both dialogs have
// ended. The second call to outer is held back while inner is open and then dropped, because outer
// ends before its turn.
TEST_F(ModalTests, BlocksTheOtherWindowsAndKeepsTheirMessages) {
    auto* outer = new Window;
    auto* inner = new Window;
    WindowHandle outerHandle;
    EachFrame([&](int frame) {
        if (frame == 1) {
            // Taken in a frame because outer has no handle until ShowModal has created it. The
            // copy serves the later checks and calls.
            outerHandle = *outer;
            main->PostCall([&] { order += "main "; });
            outer->PostCall([&] {
                order += "outer ";
                EXPECT_FALSE(Native::IsEnabled(main->Handle));
                EXPECT_TRUE(inner->ShowModal(outerHandle, U"Inner", 0, 200, 100));
                EXPECT_TRUE(Native::IsEnabled(outerHandle.Handle));
                outer->EndModal();
            });
        } else if (frame == 5) {
            EXPECT_EQ(ModalLoopDepth, 2);
            EXPECT_FALSE(Native::IsEnabled(outerHandle.Handle));
            outerHandle.PostCall([&] { order += "outer again "; });
            inner->PostCall([&] { order += "inner "; });
        } else if (frame == 10) {
            inner->EndModal();
        }
    });
    EXPECT_TRUE(outer->ShowModal(*main, U"Outer", 0, 300, 200));
    EXPECT_TRUE(Native::IsEnabled(main->Handle));
    EXPECT_TRUE(PumpUntil([&] { return order.ends_with("main "); }));
    EXPECT_EQ(order, "outer inner main ");
}

// One quit has to end the message box, which answers 0, and the dialog around it. The first
// PumpMessages afterwards still reports the quit and leaves the posted call waiting; the second
// runs it.
TEST_F(ModalTests, EndsWithTheProgram) {
    auto* dialog = new Window;
    std::thread user([] {
        Do("search --sync --onlyvisible --name Caption >/dev/null");
        Native::PostQuit();
    });
    EachFrame([&](int frame) {
        if (frame == 3) {
            dialog->PostCall([&] {
                EXPECT_EQ(dialog->ShowMessageBox(U"Text", U"Caption", MessageBox::Ok, 0), 0u);
            });
        }
    });
    EXPECT_TRUE(dialog->ShowModal(*main, U"Question", 0, 300, 200));
    user.join();
    main->PostCall([&] { order += "late"; });
    EXPECT_FALSE(process.PumpMessages());
    EXPECT_EQ(order, "");
    EXPECT_TRUE(process.PumpMessages());
    EXPECT_EQ(order, "late");
}

// In the first round the dialog is destroyed and its owner is cleaned up below; in the second the
// owner is destroyed under the open dialog. ShowModal must return true in both.
TEST_F(ModalTests, SurvivesTheDestructionOfItsWindowOrItsOwner) {
    for (bool owner : {false, true}) {
        auto* around = new Window;
        ASSERT_TRUE(around->Create({}, U"Tools", 0, 300, 300, 300, 200));
        auto* dialog = new Window;
        EachFrame([&](int frame) {
            if (frame == 3)
                (owner ? around : dialog)->DestroyHandle();
        });
        EXPECT_TRUE(dialog->ShowModal(*around, U"Question", 0, 300, 200));
        if (!owner)
            around->DestroyHandle();
    }
}

// Without a default button, Return gives the first answer. In the question without Cancel, Escape
// does nothing, so Tab moves from No to Yes before Return.
TEST_F(ModalTests, AsksWithAMessageBox) {
    using namespace MessageBox;
    struct {
        uint32_t buttons, defaultButton;
        const char* keys;
        uint32_t answer;
    } cases[] = {
        {Ok, 0, "Return", Ok},
        {Ok, 0, "Escape", Ok},
        {Yes | No, 0, "Return", Yes},
        {Yes | No, No, "Return", No},
        {Yes | No, No, "Escape Tab Return", Yes},  // a question without Cancel is answered
        {Yes | No | Cancel, 0, "Escape", Cancel},
    };
    std::string caption = "Question 0";  // another one each time, so that the user finds it
    for (auto& test : cases) {
        ++caption.back();
        int finished = FinishedModalLoops;
        // The box runs a loop of its own, so the user is another thread.
        std::thread user([&] {
            Do("search --sync --onlyvisible --name '" + caption + "' windowfocus --sync");
            Do(std::string("key ") + test.keys);
        });
        EXPECT_EQ(main->ShowMessageBox(U"Replace \"<b>Stage</b>\"?",
                                       Core::Types::String::FromUtf8(caption.c_str()), test.buttons,
                                       Question, test.defaultButton),
                  test.answer)
            << test.keys;
        // The thread reads caption and test by reference, so it must end before the next round
        // changes them.
        user.join();
        EXPECT_EQ(FinishedModalLoops, finished + 1);
    }
}

// Only two things are allowed to other threads.
TEST_F(ModalTests, ServesOtherThreads) {
    auto* window = new Window;
    ASSERT_TRUE(window->Create({}, U"Tools", 0));
    WindowHandle handle = *window;
    std::atomic<bool> destroyed = false;
    // The worker uses the copied handle after the destruction, not the window object. This thread
    // keeps pumping until the worker reports, and joins only then.
    std::thread worker([&] {
        destroyed = window->DestroyHandle();
        handle.PostCall([] { ADD_FAILURE() << "called for a destroyed window"; });
    });
    EXPECT_TRUE(PumpUntil([&] { return destroyed.load(); }));
    worker.join();
    EXPECT_FALSE(Native::Exists(handle.Handle));
    // Gives a call that was wrongly kept the chance to run and fail the test.
    process.PumpMessages();
}

}  // namespace
