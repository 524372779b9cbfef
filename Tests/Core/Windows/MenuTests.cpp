/*
 * Drives menus, key bindings and popup menus on a real desktop with simulated keys and clicks. A
 * top window holds two child views of the same class; the view with the focus decides through its
 * claimed list which actions become enabled, and its ran list shows what reached it. Input is sent
 * first, then messages are pumped until a counter, a list or an action's state shows the effect.
 * The popup test can't pump for itself while the menu is open, so a timer sends its keys from
 * within the menu's own loop.
 */
#include "Core/Windows/Menu.h"

#include <string>
#include <vector>

#include "Core/Windows/Controls/ListEditButtons.h"
#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Window.h"
#include "Support/Desktop.h"
#include "Support/PrintString.h"

namespace {

using namespace Core::Windows;
using Core::Types::String;

constexpr KeyBinding MakeKey(char32_t character, uint32_t modifiers) {
    return {KeyBinding::CharacterKey, 0, character, modifiers};
}

TEST(UserActionTests, NamesKeys) {
    constexpr uint32_t all = ShiftKey | CtrlKey | AltKey;
    auto special = [](uint32_t code, uint32_t modifiers) {
        return KeyBinding{KeyBinding::SpecialKey, code, 0, modifiers};
    };
    // Letters are written as capitals, and modifiers come in the order Shift, Ctrl, Alt whatever
    // the key. An empty binding gives an empty text, and for Home only the modifier part is
    // expected.
    struct {
        KeyBinding key;
        String text;
    } cases[] = {
        {{}, {}},
        {MakeKey('s', CtrlKey), U"Ctrl+S"},
        {special(SpecialKeys::F1 + 4, all), U"Shift+Ctrl+Alt+F5"},
        {special(SpecialKeys::F19, 0), U"F19"},
        {special(SpecialKeys::Enter, CtrlKey), U"Ctrl+Enter"},
        {special(SpecialKeys::Delete, 0), U"Del"},
        {special(SpecialKeys::Home, ShiftKey), U"Shift+"},
    };
    for (auto& [key, text] : cases)
        EXPECT_EQ(UserAction::FormatKeyBinding(key), text);
}

// Claims some actions and writes down which ones it has run.
struct Handler : Window {
    // The base class runs first, so that the claims made here have the last word on the state. The
    // counter lets tests wait for an update or prove that there was just one.
    void UpdateUserActionStates(Message& message, Window& menuWindow) override {
        Window::UpdateUserActionStates(message, menuWindow);
        ++updates;
        for (UserAction* action : claimed) {
            action->Available = true;
            action->SetEnabled(true);
        }
    }
    bool HandleUserAction(UserAction& action) override {
        ran.push_back(&action);
        return true;
    }
    // Takes the focus on a left press, which is what makes a click on a view change the enabled
    // actions.
    void OnMouse(Message&, MouseEvent event, Point, std::pair<float, float>, uint32_t) override {
        if (event == MouseEvent::LeftDown && !HasFocus())
            SetFocus();
    }
    // Stops the timer first so that it fires once per popup. The depth of 1 proves that the call
    // comes from inside the menu's loop, which reads the keys after this handler has returned.
    void OnTimer(Message&, uint32_t timer) override {
        StopTimer(timer);
        EXPECT_EQ(ModalLoopDepth, 1);
        EXPECT_EQ(std::system(("xdotool key " + keys).c_str()), 0);
    }
    std::string keys;
    std::vector<UserAction*> claimed;
    std::vector<UserAction*> ran;
    int updates = 0;
};

class MenuTests : public DesktopTest {
protected:
    // Both views cover the same 100 by 100 area, and a click there is expected to reach views[1].
    // Tests that need views[0] under the mouse move the other one away.
    void SetUp() override {
        ASSERT_TRUE(window->Create({}, U"Menus", 0, 100, 100, 400, 300));
        for (Handler*& view : views) {
            view = new Handler;
            view->Create(*window, {}, WindowFlags::Child, 0, 0, 100, 100);
        }
        window->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return window->HasFocus(); }));
    }
    void TearDown() override { window->DestroyHandle(); }

    // Takes client coordinates of the top window, so a negative y lands above the client area, on
    // the menu bar.
    void Click(int x, int y) {
        Point at = window->ToScreen({x, y});
        Do("mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " click 1");
    }

    Handler* window = new Handler;
    Handler* views[2];
};

// Two actions share one key, and the enabled one must get it. views[0] claims second but not
// first, so second runs; views[1] claims both, and first wins because it comes earlier in the
// menu.
TEST_F(MenuTests, RunsKeysOfTheActionsThatTheFocusAllows) {
    UserAction first(U"First", false, MakeKey('A', ShiftKey));
    UserAction second(U"Second", false, MakeKey('A', ShiftKey));
    UserAction third(U"Third", false, MakeKey('a', ShiftKey));  // no key press gives this
    UserAction button(U"Not in the menu");
    Menu bar(false);
    bar.AppendSubMenu(U"Edit")->AppendAction(third);
    bar.AppendSubMenu(U"View")->AppendAction(first);
    // The tail is the View menu appended just before, so second follows first there.
    bar.SubMenus.GetTail()->value->AppendAction(second);
    views[0]->claimed = {&second, &third};
    views[1]->claimed = {&first, &second, &third};
    window->SetMenuBar(&bar);
    // Lets the update caused by the new menu bar pass, so that it isn't counted below.
    PumpUntil([&] { return window->updates > 0; });

    // Several changes of the focus are one update.
    int updates = window->updates;
    for (int i : {0, 1, 0})
        views[i]->SetFocus();
    PumpUntil([&] { return second.Enabled; });
    EXPECT_EQ(window->updates, updates + 1);
    EXPECT_FALSE(first.Available || first.Enabled);
    // Updates leave an action alone that is in no menu: it keeps the enabled state it was made
    // with.
    EXPECT_TRUE(button.Enabled);
    Do("key shift+a");
    EXPECT_TRUE(PumpUntil([&] { return !views[0]->ran.empty(); }));
    EXPECT_EQ(views[0]->ran, std::vector{&second});

    views[1]->SetFocus();
    PumpUntil([&] { return first.Enabled; });
    Do("key shift+a");
    EXPECT_TRUE(PumpUntil([&] { return !views[1]->ran.empty(); }));
    EXPECT_EQ(views[1]->ran, std::vector{&first});
}

TEST_F(MenuTests, RunsTheActionsOfTheViewThatWasJustClicked) {
    UserAction remove(U"Delete", false, {KeyBinding::SpecialKey, SpecialKeys::Delete});
    Menu bar(false);
    bar.AppendAction(remove);
    window->SetMenuBar(&bar);
    views[1]->claimed = {&remove};
    views[0]->SetFocus();
    ASSERT_TRUE(PumpUntil([&] { return views[0]->updates > 0; }));
    // Both wait for the same frame.
    Click(50, 90);
    // Nothing waits for remove to become enabled between the click and this key. The action may
    // still be disabled on behalf of views[0], yet it has to run in views[1].
    Do("key Delete");
    EXPECT_TRUE(PumpUntil([&] { return views[1]->ran.size() == 1; }));

    // The press moves the focus to the button, which must stay pressed while the actions follow.
    auto* buttons = Controls::ListEditButtons::Create(*views[1], {}, remove, {});
    buttons->Move(0, 0, 80, 30);
    views[0]->SetFocus();
    // Waiting for the disabled state first keeps the next wait from passing on the old enabled
    // state.
    ASSERT_TRUE(PumpUntil([&] { return !remove.Enabled; }));
    views[1]->SetFocus();
    ASSERT_TRUE(PumpUntil([&] { return remove.Enabled; }));
    const int updates = views[1]->updates;
    const Point at = buttons->ToScreen({20, 10});
    // The button is held down until views[1] has had another update, and only then released. The
    // second entry in ran shows that the update did not cancel the press.
    Do("mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " mousedown 1");
    EXPECT_TRUE(PumpUntil([&] { return views[1]->updates > updates; }));
    Do("mouseup 1");
    EXPECT_TRUE(PumpUntil([&] { return views[1]->ran.size() == 2; }));
    window->SetMenuBar(nullptr);
    // The buttons refer to remove, a local of this test, so they go while it still exists.
    buttons->DestroyHandle();
}

TEST_F(MenuTests, GivesChoicesOfTheMenuBarToTheFocus) {
    // Held by pointer so that one action can be destroyed before the menu, which locals in this
    // order would not allow.
    auto open = std::make_unique<UserAction>(U"Open");
    auto exit = std::make_unique<UserAction>(U"Save & exit");
    Menu bar(false);
    Menu* file = bar.AppendSubMenu(U"File");
    file->AppendAction(*open);
    file->AppendSeparator();
    file->AppendAction(*exit);
    window->SetMenuBar(&bar);
    views[0]->claimed = {open.get(), exit.get()};
    views[0]->SetFocus();
    PumpUntil([&] { return exit->Enabled; });
    int frames = 0;
    process.SetIdleHandler([&] { ++frames; });
    Click(15, -10);
    // Frames go on while the menu is open.
    PumpUntil([&] { return frames > 20; });
    Photograph("menu");
    // The first Down reaches Open and the second passes over the separator to the exit action.
    Do("key Down Down Return");
    EXPECT_TRUE(PumpUntil([&] { return !views[0]->ran.empty(); }));
    EXPECT_EQ(views[0]->ran, std::vector{exit.get()});
    // Actions may go before their menu.
    open.reset();
    // A destroyed action takes itself out of the menu's list; the separator is not counted there.
    EXPECT_EQ(file->Actions.GetCount(), 1u);
    window->SetMenuBar(nullptr);
}

// Leaves the menu bar in four ways: by Escape, by a letter no menu has, by a click and by a change
// of window. Down is the probe, since a bar that still held the keyboard would use it to open or
// walk a menu.
TEST_F(MenuTests, TheMenuBarGivesTheKeyboardBack) {
    UserAction letter(U"Letter", false, MakeKey('a', 0));
    UserAction down(U"Down", false, {KeyBinding::SpecialKey, SpecialKeys::Down});
    Menu bar(false);
    Menu* edit = bar.AppendSubMenu(U"Edit");
    edit->AppendAction(letter);
    edit->AppendAction(down);
    window->SetMenuBar(&bar);
    views[0]->claimed = {&letter, &down};
    views[0]->SetFocus();
    views[1]->Move(100, 0, 100, 100);
    ASSERT_TRUE(PumpUntil([&] { return letter.Enabled; }));
    // Clears the list first so that an earlier run can't satisfy the wait. The && keeps ran[0]
    // from being read while the list is empty.
    const auto runs = [&](const std::string& keys, UserAction& action) {
        views[0]->ran.clear();
        Do(keys);
        return PumpUntil([&] { return !views[0]->ran.empty(); }) && views[0]->ran[0] == &action;
    };

    int frames = 0;
    process.SetIdleHandler([&] { ++frames; });
    Click(15, -10);
    ASSERT_TRUE(PumpUntil([&] { return frames > 20; }));
    EXPECT_TRUE(runs("key Escape Down", down)) << "after a menu";
    EXPECT_TRUE(runs("key alt a", letter)) << "a key that no menu has";
    Do("key alt");
    Settle();
    Click(50, 50);
    EXPECT_TRUE(runs("key Down", down)) << "after a click";

    Do("key alt");
    Settle();
    auto* other = new Handler;
    ASSERT_TRUE(other->Create({}, U"Other", 0, 600, 100, 100, 100));
    other->SetVisible(true);
    ASSERT_TRUE(PumpUntil([&] { return other->HasFocus(); }));
    other->DestroyHandle();
    ASSERT_TRUE(PumpUntil([&] { return views[0]->HasFocus(); }));
    EXPECT_TRUE(runs("key Down", down)) << "after another window";
    window->SetMenuBar(nullptr);
}

// Cut is disabled, so the first Down lands on More: Right and Return then choose Copy, while a
// second Down reaches Paste. Escape gives null, as does a menu without items.
TEST_F(MenuTests, WaitsForTheChoiceFromAPopupMenu) {
    UserAction cut(U"Cut", false), copy(U"Copy"), paste(U"Paste");
    Menu popup(true);
    EXPECT_EQ(popup.TrackPopup(*window, {}), nullptr);
    popup.AppendAction(cut);
    popup.AppendSeparator();
    popup.AppendSubMenu(U"More")->AppendAction(copy);
    popup.AppendAction(paste);
    struct {
        const char* keys;
        UserAction* chosen;
    } cases[] = {
        {"Down Right Return", &copy}, {"Down Down Return", &paste}, {"Down Escape", nullptr}};
    for (auto& [keys, chosen] : cases) {
        window->keys = keys;
        // Must be started before TrackPopup, which does not return until the menu has closed.
        window->StartTimer(1, 50);
        EXPECT_EQ(popup.TrackPopup(*window, window->ToScreen({150, 100})), chosen) << keys;
    }
}

}  // namespace
