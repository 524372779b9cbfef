/*
 * Checks the table of user actions from several sides: its numbers and keys, the file that keeps
 * changed keys, the enabled states and the menu bar built from it. The storage tests write through
 * one table or put raw bytes in place, then build a new table, whose constructor reads the file.
 * The fixture points the data folder at a temporary one, so this must happen before a table is
 * made.
 */
#include <gtest/gtest.h>
#include <stdlib.h>

#include <cstring>
#include <set>

#include "Core/Resource.h"
#include "Model/Base/Document/Document.h"
#include "Support/Desktop.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"
#include "UI/Support/Actions/MainMenu.h"
#include "UI/Support/Actions/UserActionTable.h"

namespace UI::Support {
namespace {

using Core::Windows::KeyBinding;
using Core::Windows::UserAction;

class UserActionTests : public DesktopTest {
protected:
    UserActionTests() {
        // The base class and the members exist by now, so home.path is valid; the third argument
        // makes setenv replace a value that is already there.
        setenv("XDG_DATA_HOME", home.path.c_str(), 1);
        std::filesystem::create_directory(home / "Lumivex 2024");
    }
    ~UserActionTests() override { unsetenv("XDG_DATA_HOME"); }

    // The numbers are as they stand in the file.
    static std::string Encode(std::initializer_list<int32_t> numbers) {
        // Copies the raw memory of the numbers, four bytes each in the byte order of the machine.
        // The length is passed along because zero bytes would otherwise end the string.
        return {reinterpret_cast<const char*>(numbers.begin()), 4 * numbers.size()};
    }

    const TemporaryFolder home;
    const std::string file = "Lumivex 2024/KeyBindings.cnf";
};

TEST_F(UserActionTests, AllHaveNumbersAndKeysOfTheirOwn) {
    const UserActionTable actions;
    EXPECT_EQ(actions.Registry.GetCount(), 139u);
    std::set<int32_t> ids;
    int bound = 0;
    for (const ManagedUserAction* action : actions.Registry) {
        // insert reports false in second when the number is already in the set, so a number used
        // twice fails and is printed.
        EXPECT_TRUE(ids.insert(action->Id).second) << action->Id;
        bound += action->Binding.Kind != KeyBinding::None;
    }
    EXPECT_EQ(bound, 76);
    EXPECT_TRUE(actions.FindDuplicateKeyBindings().empty());
}

TEST_F(UserActionTests, OnlyChangedKeysAreStoredAndComeBack) {
    const KeyBinding ctrlQ{KeyBinding::CharacterKey, 0, 'q', Core::Windows::CtrlKey};
    const KeyBinding f5{KeyBinding::SpecialKey, 132, 0, 0};
    {
        UserActionTable actions;
        actions.NewProject.Binding = {};
        actions.Exit.Binding = ctrlQ;
        actions.About.Binding = f5;
        actions.SaveKeyBindings();
    }
    // The file starts with the count of changed actions, here 3. Each entry is the number of the
    // action, one byte for the kind of key, then the key and its modifiers. A cleared binding has
    // kind 0 and nothing after it, so NewProject takes 5 bytes and the other two 13 each, which
    // with the count makes 35.
    EXPECT_EQ(home.Take(file), Encode({3, 0x1000001}) + '\0' + Encode({0x100000F}) + '\2' +
                                   Encode({'q', 4, 0x6000005}) + '\1' + Encode({132, 0}));
    UserActionTable actions;
    EXPECT_EQ(actions.NewProject.Binding, KeyBinding());
    EXPECT_EQ(actions.Exit.Binding, ctrlQ);
    EXPECT_EQ(actions.About.Binding, f5);
    EXPECT_EQ(actions.FindDuplicateKeyBindings(), std::vector{f5});  // that of the shaders
    for (ManagedUserAction* action : actions.Registry)
        action->Binding = action->DefaultBinding;
    actions.SaveKeyBindings();
    // With all keys back at their defaults no entry is left, but the file is still written, with a
    // count of 0, so that the old entries do not return.
    EXPECT_EQ(home.Take(file), Encode({0}));
}

TEST_F(UserActionTests, TellWhetherTheirKeysAreSaved) {
    std::filesystem::create_directory(home / file);  // so that nothing can be written there
    UserActionTable actions;
    EXPECT_TRUE(actions.SaveKeyBindings()) << "there is nothing to save";
    actions.Exit.Binding = {KeyBinding::SpecialKey, 132, 0, 0};
    EXPECT_FALSE(actions.SaveKeyBindings());
    // A failed save must leave the change pending. If it were marked as saved, this call would
    // report success and the key would be lost.
    EXPECT_FALSE(actions.SaveKeyBindings()) << "the next occasion tries again";
    std::filesystem::remove(home / file);
    EXPECT_TRUE(actions.SaveKeyBindings());
}

TEST_F(UserActionTests, ADamagedFileCountsUpToTheDamage) {
    const std::string exitWithQ = Encode({0x100000F}) + '\2' + Encode({'q', 4});
    for (const std::string& rest :
         {std::string(), Encode({0x1000001}), Encode({0x1000001}) + '\3' + Encode({1, 1})}) {
        // Neither the count of -1 nor the entry 12345 may keep the reader from Exit's entry. After
        // that the file ends cleanly, breaks off behind the number of NewProject, or gives that
        // action the kind 3, and in all three cases NewProject keeps its default.
        home.Put(file, Encode({-1, 12345}) + '\0' + exitWithQ + rest);
        const UserActionTable actions;
        EXPECT_EQ(actions.Exit.Binding.Character, U'q');
        EXPECT_EQ(actions.NewProject.Binding, actions.NewProject.DefaultBinding);
    }
}

TEST_F(UserActionTests, FollowTheProjectAndTheGraphicsDevice) {
    UserActionTable actions;
    actions.RefreshStates(nullptr, true);
    EXPECT_TRUE(actions.Exit.Enabled && actions.NewProject.Enabled);
    EXPECT_FALSE(actions.SaveProject.Enabled || actions.Undo.Enabled || actions.Universes.Enabled);
    Model::Base::Document project;
    actions.RefreshStates(&project, false);
    EXPECT_TRUE(actions.SaveProject.Enabled && actions.Universes.Enabled);
    // NewProject goes off although a project is open, because the second argument is now false.
    // Undo and Redo stay off since nothing has been done in the new document.
    EXPECT_FALSE(actions.NewProject.Enabled || actions.Undo.Enabled || actions.Redo.Enabled);
}

TEST_F(UserActionTests, TheMenuBarShowsThoseOfTheMainWindow) {
    UserActionTable actions;
    const MainMenu menu(actions);
    std::vector<uint32_t> counts;
    // A std::function can call itself by name, which a lambda held in an auto variable cannot. The
    // count of a menu comes before those of its submenus, so the 10 and the 3 nested in Edit
    // follow its 2.
    const std::function<void(const Core::Windows::Menu&)> count = [&](const auto& item) {
        counts.push_back(item.Actions.GetCount());
        for (const Core::Windows::Menu* subMenu : item.SubMenus)
            count(*subMenu);
    };
    count(menu);
    //                  bar  File  Edit  all  only  View  Camera  Store  Window  Help
    const std::vector<uint32_t> expected{0, 1, 2, 10, 3, 15, 11, 5, 3, 1};
    EXPECT_EQ(counts, expected);
}

}  // namespace
}  // namespace UI::Support
