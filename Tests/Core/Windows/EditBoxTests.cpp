/*
 * Types into edit boxes and checks what they tell their handler, which text they accept and which
 * value they give back. Open creates a box of a given kind in a shared window and gives it the
 * focus, and a Recorder notes every call as a word. The tests empty that list before they act,
 * since it is shared by all the boxes of a test. They cover keys, loss of focus, destruction from
 * within a call and use inside a modal dialog.
 */
#include "Core/Windows/Controls/EditBox.h"

#include <string>
#include <vector>

#include "Core/Windows/Controls/IntEditBoxFormatter.h"
#include "Core/Windows/Window.h"
#include "Support/Desktop.h"
#include "Support/PrintString.h"

namespace {

using namespace Core::Windows;
using Controls::EditBox;
using Controls::IntEditBoxFormatter;
using Core::Types::String;
using Core::Types::Units::Kind;
using Words = std::vector<std::string>;

// Writes down what it is told.
struct Recorder : Controls::EditBoxHandler {
    void OnEditCancel(EditBox& box) override { Note(box, "cancel"); }
    void OnEditChange(EditBox& box) override { Note(box, "change"); }
    bool OnEditCommit(EditBox& box, bool byEnter) override {
        Note(box, byEnter ? "enter" : "commit");
        return accepts;
    }
    void OnEditLeave(EditBox& box) override { Note(box, "leave"); }
    // Notes the word first, so that the test still finds it when the box is destroyed here.
    void Note(EditBox& box, const std::string& what) {
        told.push_back(what);
        if (what == destroying) {
            // A closing box tells nothing about losing the focus, so its destruction adds no
            // further words. The box is not touched again after DestroyHandle.
            box.Closing = true;
            box.DestroyHandle();
        }
    }
    Words told;
    bool accepts = true;
    std::string destroying;  // the box, when told so
};

class EditBoxTests : public DesktopTest {
protected:
    void SetUp() override {
        ASSERT_TRUE(window->Create({}, U"Fields", 0, 100, 100, 400, 300));
        window->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return window->HasFocus(); }));
    }
    void TearDown() override { window->DestroyHandle(); }

    // Any kind that is not listed gives a plain box without a formatter.
    EditBox* Open(const std::string& kind, EditBox::Styles style = EditBox::SunkenEdge) {
        EditBox* box =
            kind == "integer"  ? EditBox::CreateIntegerInput(*window, &handler, style)
            : kind == "length" ? EditBox::CreateNumberInput(*window, &handler, Kind::Length, style)
            : kind == "1-512"  ? EditBox::CreateFormatted(*window, &handler,
                                                          new IntEditBoxFormatter(1, 512), style)
                               : EditBox::Create(*window, &handler, style);
        box->Move(10, 10, 200, 24);
        box->SetFocus();
        return box;
    }
    std::string GetText(EditBox* box) { return box->GetText().ToUtf8().get(); }

    Window* window = new Window;
    Recorder handler;
};

// A formatted box ignores characters that do not fit and does not report Enter while its text is
// invalid. In the "1-512" case the minus is dropped, 600 is out of range, and only after BackSpace
// does 60 give "enter".
TEST_F(EditBoxTests, TellsWhatTheUserDoes) {
    struct {
        std::string kind;
        std::string keys;
        std::string text;
        Words told;  // after the changes
    } cases[] = {
        {"plain", "A b Return", "Ab", {"enter"}},
        {"integer", "x minus a 1 plus 2 Return", "-12", {"enter"}},
        {"length", "q 1 plus Return 2 m Return", "1+2m", {"enter"}},
        {"1-512", "6 minus 0 0 Return BackSpace Return", "60", {"enter"}},
        {"plain", "a Escape", "a", {"cancel"}},
        {"plain", "a b ctrl+a ctrl+c End ctrl+v Return", "abab", {"enter"}},
        {"plain", "a b c ctrl+a Delete ctrl+z Return", "abc", {"enter"}},
    };
    for (auto& [kind, keys, text, told] : cases) {
        SCOPED_TRACE(kind + ": " + keys);
        EditBox* box = Open(kind);
        handler.told.clear();
        Do("key " + keys);
        // Waits for the last expected word, as the changes before it may come in several rounds.
        EXPECT_TRUE(
            PumpUntil([&] { return !handler.told.empty() && handler.told.back() == told.back(); }));
        EXPECT_EQ(GetText(box), text);
        EXPECT_EQ(handler.told.front(), "change");
        // Only the first change is checked. The others are removed, so the cases need not say how
        // many there are.
        std::erase(handler.told, "change");
        EXPECT_EQ(handler.told, told);
        // The box stays in the window, and without this it would tell "commit" when the next one
        // takes the focus.
        box->Closing = true;
    }
}

// Destroying a focused box counts as leaving it. Valid text is offered with "commit", and "leave"
// follows only if the handler refuses. Invalid text such as 600 or the unfinished "2+" goes
// straight to "leave".
TEST_F(EditBoxTests, CommitsWhenTheFocusLeaves) {
    struct {
        std::string kind;
        String text;
        bool accepts;
        bool closing;
        Words told;
    } cases[] = {
        {"plain", U"any", true, false, {"commit"}},
        {"plain", U"any", false, false, {"commit", "leave"}},
        {"1-512", U"512", true, false, {"commit"}},
        {"1-512", U"600", true, false, {"leave"}},
        {"length", U"2+", true, false, {"leave"}},
        {"plain", U"any", true, true, {}},
    };
    for (auto& [kind, text, accepts, closing, told] : cases) {
        EditBox* box = Open(kind);
        box->SetText(text);
        box->Closing = closing;
        // Comes after SetText, so a change told by that is not counted.
        handler.told.clear();
        handler.accepts = accepts;
        box->DestroyHandle();
        EXPECT_EQ(handler.told, told) << kind;
    }
}

TEST_F(EditBoxTests, KeepsTheTextBeforeTheWindowAsksWhetherToSave) {
    struct Asking : Window {
        explicit Asking(Recorder& handler) : handler(handler) {}
        // Does not call the base class, so the window stays open. The words are copied here to
        // show what had been told by the time the question would be asked.
        void OnClose(Message&) override { toldBefore = handler.told; }  // and stays
        Recorder& handler;
        Words toldBefore;
    };
    auto* asking = new Asking(handler);
    ASSERT_TRUE(asking->Create({}, U"Project", 0, 150, 150, 300, 200));
    EditBox* box = EditBox::Create(*asking, &handler, 0);
    asking->SetVisible(true);
    ASSERT_TRUE(PumpUntil([&] { return asking->HasFocus(); }));
    box->SetFocus();
    Do("key a alt+F4");
    EXPECT_TRUE(PumpUntil([&] { return !asking->toldBefore.empty(); }));
    EXPECT_EQ(asking->toldBefore, (Words{"change", "commit"}));
    // The commit happened although the box has kept the focus.
    EXPECT_EQ(Native::GetFocus(), box->Handle);
    asking->DestroyHandle();
}

// As editors in the cells of a table do.
TEST_F(EditBoxTests, MayBeDestroyedByWhatItTells) {
    // Without a refusal "leave" would never come, because an accepted commit is not followed by
    // it.
    handler.accepts = false;
    for (std::string told : {"change", "enter", "cancel", "commit", "leave"}) {
        // Keeps a copy of the handle and not the pointer, because the box is destroyed during the
        // test.
        WindowHandle box = *Open("plain");
        handler.told.clear();
        handler.destroying = told;
        // These two words need the focus to go elsewhere, the other three a key.
        if (told == "commit" || told == "leave")
            window->SetFocus();
        else
            Do(told == "enter" ? "key Return" : told == "cancel" ? "key Escape" : "key a");
        EXPECT_TRUE(PumpUntil([&] { return !Native::Exists(box.Handle); }));
        // The word that destroyed the box must also be the last one told.
        EXPECT_EQ(handler.told.back(), told);
    }
}

TEST_F(EditBoxTests, KeepsEnterAndEscapeFromADialogWhenAsked) {
    struct Dialog : Window {
        bool OnCreate(Message&) override {
            box = EditBox::Create(*this, handler, EditBox::KeepDialogKeys);
            return true;
        }
        void OnModalShow(Message&) override { box->SetFocus(); }
        // Would note "dialog" if Enter or Escape reached the dialog as a command.
        void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t) override {
            handler->told.push_back("dialog");
        }
        Recorder* handler;
        EditBox* box = nullptr;
    };
    auto* dialog = new Dialog;
    // Has to be set before ShowModal, since OnCreate hands it to the box.
    dialog->handler = &handler;
    bool typed = false;
    process.SetIdleHandler([&] {
        // The exchange is reached only once the box has the focus, and lets the keys be sent a
        // single time.
        if (dialog->box->Handle == Native::GetFocus() && !std::exchange(typed, true))
            Do("key a Return Escape");
        if (handler.told.size() == 3)
            dialog->EndModal();
    });
    dialog->ShowModal(*window, {}, 0, 200, 100);
    // The idle handler refers to local variables of this test, so it is removed before they go.
    process.SetIdleHandler({});
    handler.told.resize(3);  // and the loss of the focus at the end
    EXPECT_EQ(handler.told, (Words{"change", "enter", "cancel"}));
}

// Its text shows less digits than the value has.
TEST_F(EditBoxTests, KeepsAMeasuredValueThatNobodyChanges) {
    EditBox* box = Open("length");
    // GetNumber must return this very value and not one read back from the shortened text. Only
    // typing replaces it.
    box->SetNumber(1.2346f);
    EXPECT_EQ(box->GetNumber(), 1.2346f);
    Do("key 3");  // replaces the selected text
    EXPECT_TRUE(PumpUntil([&] { return !handler.told.empty(); }));
    EXPECT_EQ(box->GetNumber(), 3);
}

// Spaces around the number and a leading plus are fine, while a sign alone is not. 2147483648 is
// one more than an int32_t holds and must be refused, not wrapped round.
TEST(IntEditBoxFormatterTests, AcceptsWholeNumbersOfItsRange) {
    struct {
        int32_t minimum, maximum;
        String text;
        bool valid;
    } cases[] = {
        {1, 512, U"1", true},
        {1, 512, U"512", true},
        {1, 512, U" 42 ", true},
        {1, 512, U"0", false},
        {1, 512, U"513", false},
        {1, 512, U"12a", false},
        {1, 512, U"", false},
        {1, 512, {}, false},
        {-10, 10, U"-10", true},
        {-10, 10, U"+7", true},
        {-10, 10, U"-", false},
        {0, INT32_MAX, U"2147483647", true},
        {0, INT32_MAX, U"2147483648", false},
    };
    for (auto& [minimum, maximum, text, valid] : cases)
        EXPECT_EQ(IntEditBoxFormatter(minimum, maximum).Validate(text), valid)
            << testing::PrintToString(text);
}

}  // namespace
