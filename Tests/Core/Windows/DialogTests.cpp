/*
 * Plays a user's keys and clicks into a modal dialog and checks where the focus goes, what the
 * fields hold and which commands arrive. ShowModal blocks the test, so Play runs the steps from
 * the idle handler, spaced by a few idle calls, and then presses Escape to end the dialog. What a
 * step sends is handled by the dialog only after the step has returned, so a result is checked in
 * a later step.
 */
#include <memory>
#include <string>
#include <vector>

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/SubClassWindow.h"
#include "Core/Windows/Window.h"
#include "Support/Desktop.h"

namespace {

using namespace Core::Windows;
using Native::ControlKind;

struct Control : SubClassWindow {
    Control(WindowHandle parent, Native::ControlOptions options, int y) {
        options.tabStop = options.kind != ControlKind::Label;
        Create(parent, options);
        Move(10, y, 200, 25);
    }
    // Sees the messages before the native control does. Returning 0 swallows a message, while the
    // base class passes on the rest.
    int64_t SubclassProc(const Native::Message& message) override {
        focusLost += message.type == Native::MessageType::FocusLost;
        // Characters below 32 pass, so that control characters such as BackSpace still work. Of
        // "a1b2c3" only "123" gets through.
        if (digitsOnly && message.type == Native::MessageType::Char && message.character >= 32 &&
            (message.character < '0' || message.character > '9'))
            return 0;
        return SubClassWindow::SubclassProc(message);
    }
    bool digitsOnly = false;
    int focusLost = 0;
};

// Hands the focus to the field inside, as controls made of several do.
struct Group : Window {
    // Acts only while the group itself has the focus, so a change that moves it elsewhere does not
    // pull it back.
    void OnFocusChanged(Message&) override {
        if (Native::GetFocus() == Handle)
            field->SetFocus();
    }
    Control* field = nullptr;
};

struct Dialog : Window {
    bool OnCreate(Message&) override {
        new Control(*this, {.kind = ControlKind::Label, .text = U"Name"}, 10);
        name = new Control(*this, {.kind = ControlKind::Edit}, 35);
        auto* group = new Group;
        group->CreateHandle(*this, {.child = true, .tabStop = true});
        group->Move(0, 60, 300, 40);
        group->SetVisible(true);
        group->field = number = new Control(*group, {.kind = ControlKind::Edit}, 5);
        number->digitsOnly = true;
        ok = new Control(*this, {.kind = ControlKind::Button, .text = U"OK", .command = 1}, 100);
        cancel =
            new Control(*this, {.kind = ControlKind::Button, .text = U"Cancel", .command = 2}, 130);
        return true;
    }
    void OnModalShow(Message&) override { name->SetFocus(); }
    // Command 2 comes from the cancel button and ends the modal loop. Command 1 is only noted, so
    // the dialog stays open after OK.
    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t command) override {
        commands.push_back(command);
        if (command == 2)
            EndModal();
    }
    std::string Text(Control* field) { return field->GetText().ToUtf8().get(); }
    // Gives "none" also while the focus is on the group itself, which lets Play wait until the
    // field inside has it.
    std::string GetFocusName() {
        Native::WindowId focus = Native::GetFocus();
        return focus == name->Handle     ? "name"
               : focus == number->Handle ? "number"
               : focus == ok->Handle     ? "ok"
               : focus == cancel->Handle ? "cancel"
                                         : "none";
    }

    // Static, so that the tests can read it after ShowModal has returned without touching the
    // dialog. Play empties it for each run.
    static inline std::vector<int> commands;
    Control *name, *number, *ok, *cancel;
};

class DialogTests : public DesktopTest {
protected:
    // Opens the dialog and takes one step after another as the frames go by, then Esc.
    void Play(std::vector<std::function<void()>> steps) {
        dialog = new Dialog;
        Dialog::commands.clear();
        size_t next = 0;
        int pause = 0;
        process.SetIdleHandler([&] {
            // Idle calls count only while a known control has the focus. Every third one takes a
            // step, which leaves the dialog time to handle the input of the step before.
            if (dialog->GetFocusName() == "none" || ++pause < 3)
                return;
            pause = 0;
            // Once the steps have run out, Escape is repeated at the same pace until the dialog
            // ends.
            next < steps.size() ? steps[next++]() : Do("key Escape");
        });
        EXPECT_TRUE(dialog->ShowModal({}, U"Universe", 0, 300, 200));
    }
    Dialog* dialog;
};

TEST_F(DialogTests, MovesTheFocusWithTab) {
    std::string order;
    std::vector<std::function<void()>> steps;
    for (std::string key : {"Tab", "Tab", "Tab", "Tab", "shift+Tab", "shift+Tab", "shift+Tab"}) {
        steps.push_back([&order, this, key] {
            Do("key " + key);
            // The key just sent is not handled yet, so this notes the focus from before it. The
            // first Tab gives "name", and "number", where the last shift+Tab leads, is not noted.
            order += dialog->GetFocusName() + " ";
        });
    }
    Play(steps);
    EXPECT_EQ(order, "name number ok cancel name cancel ok ");
}

TEST_F(DialogTests, EditsText) {
    // The second field goes from "123" to "23" with Home and Delete, then to "2" with End and
    // BackSpace.
    Play({
        [&] { Do("type --delay 1 Stage"); },
        [&] { Do("key ctrl+a ctrl+c End ctrl+v"); },
        [&] { EXPECT_EQ(dialog->Text(dialog->name), "StageStage"); },
        [&] { Do("key ctrl+z"); },
        [&] { EXPECT_EQ(dialog->Text(dialog->name), "Stage"); },
        [&] { dialog->number->SetFocus(); },
        [&] { Do("type --delay 1 a1b2c3"); },
        [&] { Do("key Home Delete End BackSpace"); },
        [&] { EXPECT_EQ(dialog->Text(dialog->number), "2"); },
    });
}

TEST_F(DialogTests, CopiesWithTheSameKeysInEveryAlphabet) {
    Run("setxkbmap ru");
    // Key codes name the physical key whatever the layout. Code 38 types "ф" here, which is
    // selected, copied and pasted behind itself.
    Play({
        [&] { Do("key 38 keydown ctrl key 38 key 54 keyup ctrl key End"); },  // A, Ctrl+A, Ctrl+C
        [&] { Do("keydown ctrl key 55 keyup ctrl"); },                        // Ctrl+V
        [&] { EXPECT_EQ(dialog->Text(dialog->name), "фф"); },
    });
    // The layout belongs to the whole display, so it is put back for the tests that follow.
    Run("setxkbmap us");
}

TEST_F(DialogTests, AnswersWithEnterAndEscape) {
    // Return in the name field answers with command 1 although OK has no focus. Three Tabs then
    // lead over number and ok to cancel, where Return gives 2.
    Play({[&] { Do("key Return"); }, [&] { Do("key Tab Tab Tab Return"); }});
    EXPECT_EQ(Dialog::commands, (std::vector{1, 2}));
}

TEST_F(DialogTests, EndsOnceWhenAButtonIsClickedTwice) {
    Play({[&] {
        Point at = dialog->cancel->ToScreen({20, 10});
        Do("mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) +
           " click --repeat 2 --delay 1 1");
    }});
    EXPECT_EQ(Dialog::commands, (std::vector{2}));
}

TEST_F(DialogTests, KeepsTheFocusWhileAMenuIsOpen) {
    int lost = 0;
    Play({
        [&] {
            Point at = dialog->name->ToScreen({5, 5});
            Do("mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " click 3");
        },
        [&] {
            Photograph("contextmenu");
            Do("key Escape");
        },
        [&] { lost = dialog->name->focusLost; },
    });
    EXPECT_EQ(lost, 0);
}

}  // namespace
