#include <set>

#include "Lumivex/UI/Windows/ApplicationTest.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Windows/Options/BindableCommands.h"
#include "UI/Windows/Options/OptionsWindow.h"

namespace UI::Windows {
namespace {

using namespace Core::Windows;

class OptionsTest : public ApplicationTest {
protected:
    // Opens the options and presses the keys, a group at a time. The last closes them.
    void Operate(const std::vector<std::string>& groups) {
        size_t next = 0, passes = 0;
        GetApplication().SetIdleHandler([&] {
            const bool isReady = Native::GetFocus() && !frame->HasFocus();
            if (isReady && ++passes % 10 == 0 && next < groups.size())
                Do("key " + groups[next++]);
        });
        OptionsWindow::Create(*frame, actions);
        GetApplication().SetIdleHandler(nullptr);
        EXPECT_EQ(next, groups.size());
    }

    Support::UserActionTable actions;
};

TEST_F(OptionsTest, EachCommandIsListedOnce) {
    std::multiset<int32_t> listed;
    for (const BindableCommands& menu : BindableCommands::GetAll(actions)) {
        for (const BindableCommands::Command& command : menu.commands)
            listed.insert(command.action->Id);
    }
    EXPECT_EQ(listed.size(), 122u);
    EXPECT_EQ(std::adjacent_find(listed.begin(), listed.end()), listed.end());
}

TEST_F(OptionsTest, AKeyIsRecordedSavedAndReset) {
    // From the second tab to the third, and to its last row. Esc closes the editor first.
    Operate({"Right Tab End", "Return", "k Up Escape", "Return", "ctrl+shift+k", "Escape"});
    const KeyBinding wanted{KeyBinding::CharacterKey, 0, 'K', ShiftKey | CtrlKey};
    EXPECT_EQ(actions.About.Binding, wanted);
    EXPECT_EQ(Support::UserActionTable().About.Binding, wanted);

    Operate({"Right Tab End", "Return", "shift+F5", "Escape"});
    EXPECT_EQ(actions.About.Binding, (KeyBinding{KeyBinding::SpecialKey, 132, 0, ShiftKey}));

    Operate({"Right Tab ctrl+a", "Tab space", "Escape"});  // Clear
    EXPECT_EQ(actions.Undo.Binding, KeyBinding());
    EXPECT_EQ(actions.Cut.Binding, actions.Cut.DefaultBinding);
    Operate({"Right Tab ctrl+a", "Tab space", "Escape"});  // Reset, as Clear is disabled
    EXPECT_EQ(actions.Undo.Binding, actions.Undo.DefaultBinding);
}

}  // namespace
}  // namespace UI::Windows
