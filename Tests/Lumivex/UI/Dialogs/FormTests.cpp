/*
 * Checks that a form built from fields moves typed values into the variables behind them, and back
 * on cancel. The fixture ties one field of each kind to its members; Answer shows the form and
 * types into it from the idle handler, as Show does not return before the form closes. The tests
 * then compare the members with what was typed.
 */
#include "UI/Dialogs/Form.h"

#include "Application/Settings/Translator.h"
#include "Core/Resource.h"
#include "Core/Windows/Window.h"
#include "Support/Desktop.h"

namespace UI::Dialogs {
namespace {

using Core::Types::String;

class FormTest : public DesktopTest {
protected:
    static void SetUpTestSuite() { ASSERT_TRUE(Core::Resource::Initialize()); }
    static void TearDownTestSuite() { Core::Resource::Release(); }

    // The fields work on the members themselves, and the two functions read them while the form is
    // open: the name can be filled in once the check is set, and the note multiplies count by
    // offset.
    FormTest() {
        form.AddHeading(U"Copies");
        form.AddInteger(U"Count", count, 1, 1000);
        form.AddNumber(U"Offset", offset, Core::Types::Units::Kind::SignedLength);
        form.AddChoice(U"Axis", axis, {U"X", U"Y", U"Z"});
        form.AddCheck(U"Give them a name", isNamed);
        form.AddText(U"Name", name).isEnabled = [this] { return isNamed; };
        form.AddNote(U"In all", [this] {
            return Core::Types::Units::Format(count * offset,
                                              Core::Types::Units::Kind::SignedLength);
        });
    }

    // Shows the form to a user who presses these keys.
    bool Answer(const std::string& keys) {
        auto* owner = new Core::Windows::Window;
        EXPECT_TRUE(owner->Create({}, U"Stage", 0, 100, 100, 600, 400));
        owner->SetVisible(true);
        bool hasTyped = false;
        process.SetIdleHandler([&] {
            const auto* dialog = Core::Windows::Window::FromHandle(form.GetWindow());
            // The order matters: hasTyped is set only once the dialog has the focus, so the keys
            // are neither lost before that nor typed again at the next idle moment.
            if (!dialog || !dialog->HasFocus() || std::exchange(hasTyped, true))
                return;
            Photograph("form");
            Do("key " + keys);
        });
        const bool isAccepted = form.Show(*owner);
        // The handler refers to local variables, so it must be gone before they are.
        process.SetIdleHandler(nullptr);
        owner->DestroyHandle();
        return isAccepted;
    }

    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Form form{U"Duplicate"};
    int32_t count = 1, axis = 0;
    float offset = 1;
    bool isNamed = false;
    String name = U"Spot";
};

TEST_F(FormTest, TheKeyboardFillsItAndEnterWaitsUntilAllIsValid) {
    // The count starts at 1, so the first Return is refused at 0, and the 7 typed next makes it
    // valid. 50 cm is stored as 0.5 m. Space enables the name, which Tab then reaches.
    EXPECT_TRUE(Answer("0 Return 7 Tab 5 0 c m Tab Down Tab space Tab A Return"));
    EXPECT_EQ(count, 7);
    EXPECT_FLOAT_EQ(offset, 0.5f);
    EXPECT_EQ(axis, 1);
    EXPECT_TRUE(isNamed);
    EXPECT_EQ(name.View(), U"A");
}

TEST_F(FormTest, ARefusedOkKeepsItOpenAndCancelChangesNothing) {
    int32_t offered = 0;
    form.onAccept = [&] {
        offered = count;
        return false;
    };
    EXPECT_FALSE(Answer("5 Return Escape"));
    // The typed 5 was in the member when onAccept ran. Refused and then cancelled, the form has
    // put back the 1 from before.
    EXPECT_EQ(offered, 5);
    EXPECT_EQ(count, 1);
}

}  // namespace
}  // namespace UI::Dialogs
