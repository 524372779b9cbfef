/*
 * Sends real keys and clicks to a property list and to a row of list buttons, and checks what
 * reaches the properties and the parent window. The fixture is itself the handler of the list and
 * keeps the last reported property in selected, which the tests poll while they pump messages. The
 * frame keeps the text of the last action in ran in the same way. Where nothing should happen
 * there is no condition to wait for, so those checks let the messages settle first.
 */
#include "Core/Windows/Controls/PropertyList.h"

#include <memory>
#include <string>

#include "Core/Types/AlternativesProperty.h"
#include "Core/Types/ColorProperty.h"
#include "Core/Types/ExpressionProperty.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringProperty.h"
#include "Core/Windows/Controls/ListEditButtons.h"
#include "Core/Windows/ModalLoop.h"
#include "Support/Desktop.h"
#include "Support/PrintString.h"

namespace {

using namespace Core::Types;
using namespace Core::Windows;
using namespace Core::Windows::Controls;

class PropertyListTests : public DesktopTest, protected PropertyListHandler {
protected:
    struct Frame : Window {
        bool HandleUserAction(UserAction& action) override {
            ran = action.Text;
            return true;
        }
        // The open menu runs its own loop inside PumpUntil, so the test cannot send keys after the
        // click. This timer goes on in that loop and does it instead: it stops itself, so that the
        // keys are sent once, and picks the first entry.
        void OnTimer(Message&, uint32_t timer) override {
            if (ModalLoopDepth == 0)
                return;  // the menu is not open yet
            StopTimer(int32_t(timer));
            Photograph("list-buttons");
            Do("key Down Return");
        }
        String ran;
    };

    void SetUp() override {
        ASSERT_TRUE(frame->Create({}, U"Options", 0, 100, 100, 460, 320));
        frame->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return frame->HasFocus(); }));
    }
    void TearDown() override { frame->DestroyHandle(); }

    // The property is null when the selected line is a caption.
    void SelectionChanged(PropertyList&, Property* property) override { selected = property; }

    Frame* frame = new Frame;
    Property* selected = nullptr;
    IntProperty port{U"Port", 3032, 0, 65535};
    StringProperty console{U"Name of the console", U"Front of house"};
};

TEST_F(PropertyListTests, EditsTheSelectedLine) {
    PropertyList* list = PropertyList::Create(*frame, this);
    list->Move(12, 12, 420, 280);
    list->AddCaption(U"Network");
    // Passed by reference, a property stays with the fixture and can be read after the edit. Those
    // passed as a unique_ptr belong to the list.
    list->AddProperty(port);
    list->AddProperty(console);
    list->AddCaption(U"Drawing");
    list->AddProperty(std::make_unique<ColorProperty>(U"Grid", 0x487900));
    auto locked = std::make_unique<ExpressionProperty>(U"Shadow strength", Units::Kind::Percentage,
                                                       0.2f, 0, 1);
    locked->ReadOnly = true;
    list->AddProperty(std::move(locked));

    list->SetFocus();
    ASSERT_TRUE(PumpUntil([&] { return selected == &port; }));
    const Native::WindowId view = list->GetHostHandle().Handle;
    // The list counts as focused while an editor inside it has the focus, so only the native focus
    // tells the two apart.
    const auto isEditing = [&] { return list->HasFocus() && Native::GetFocus() != view; };
    Do("key Return");
    ASSERT_TRUE(PumpUntil(isEditing));
    Photograph("list");
    // The number is above the upper limit of the property, so 65535 is stored.
    Do("type 99999");
    Do("key Return");
    ASSERT_TRUE(PumpUntil([&] { return port.GetValue() == 65535 && !isEditing(); }));

    // No editor opens on a caption, on what is read-only, or anywhere in a list that is.
    Do("key Up Return");
    ASSERT_TRUE(PumpUntil([&] { return !selected; }));
    Do("key End Return");
    ASSERT_TRUE(PumpUntil([&] { return selected && selected->Name == U"Shadow strength"; }));
    list->ReadOnly = true;
    // From the last line the three steps pass Grid and the caption Drawing and end on the console.
    // That property is not read-only itself, so only the flag of the list can keep the editor
    // shut.
    Do("key Up Up Up Return");
    ASSERT_TRUE(PumpUntil([&] { return selected == &console; }));
    Settle();
    EXPECT_FALSE(isEditing());
}

TEST_F(PropertyListTests, AClickMeetsTheLineUnderThePointerAtItsWholeWidth) {
    PropertyList* list = PropertyList::Create(*frame, this);
    list->Move(12, 12, 420, 200);
    list->AddCaption(U"Network");
    for (int32_t i = 0; i < 30; ++i)
        list->AddProperty(std::make_unique<IntProperty>(U"Port", i, 0, 100));
    list->AddProperty(port);
    const Point end = list->ToScreen({380, 185});
    // Button 5 is the wheel turned down. Twenty turns bring the last of the 32 lines under the
    // pointer, and scrolling alone must select nothing.
    Do("mousemove " + std::to_string(end.x) + " " + std::to_string(end.y) + " click --repeat 20 5");
    Settle();
    Photograph("list-scrolled");
    EXPECT_FALSE(selected);

    // The list has no focus yet.
    Do("click --repeat 2 1");
    ASSERT_TRUE(PumpUntil([&] { return selected == &port; }));
    ASSERT_TRUE(PumpUntil([&] { return Native::GetFocus() != list->GetHostHandle().Handle; }));
    // The key must replace the old text: added to 3032 it would give 30327 instead of 7.
    Do("key 7 Return");
    EXPECT_TRUE(PumpUntil([&] { return port.GetValue() == 7; }));
}

TEST_F(PropertyListTests, ButtonsFollowTheirActions) {
    UserAction add(U"Add universe...");
    UserAction remove(U"Delete", false);
    UserAction rename(U"Rename");
    UserAction sort(U"Sort", false);
    ListEditButtons* buttons = ListEditButtons::Create(*frame, {.Actions = {&add}}, remove,
                                                       {U"More", {&rename, nullptr, &sort}});
    const Size size = buttons->GetPreferredSize();
    const uint32_t dpi = frame->GetDpi();
    // The preferred size is in units of 96 dpi. Multiplying first keeps the fraction: at 144 dpi a
    // width of 200 becomes 300, while 144 / 96 alone would be cut to 1.
    buttons->Move(12, 12, size.width * int32_t(dpi) / 96, size.height * int32_t(dpi) / 96);
    const auto click = [&](int32_t x) {
        const Point at = buttons->ToScreen({x, 10});
        Do("mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " click 1");
    };
    click(20);
    ASSERT_TRUE(PumpUntil([&] { return frame->ran == U"Add universe..."; }));

    const int32_t middle = buttons->GetClientSize().width / 2;
    click(middle);  // is disabled
    Settle();
    EXPECT_EQ(frame->ran, U"Add universe...");
    remove.SetEnabled(true);
    click(middle);
    ASSERT_TRUE(PumpUntil([&] { return frame->ran == U"Delete"; }));

    // Started before the click, because PumpUntil does not come back while the menu is open.
    frame->StartTimer(1, 20);
    click(buttons->GetClientSize().width - 10);
    EXPECT_TRUE(PumpUntil([&] { return frame->ran == U"Rename"; }));
}

}  // namespace
