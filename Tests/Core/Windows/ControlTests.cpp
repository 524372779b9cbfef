/*
 * Checks buttons, tabs, picture boxes, text windows and the web browser one by one, then together
 * in a modal options dialog. Controls are made inside a focused owner window; where input is
 * needed, it is sent with Do and its effect awaited. The effect is read from the controls, from
 * the owner's last command id or from the pixels of the screen. The dialog test runs inside
 * ShowModal, so an idle handler plays the user's part.
 */
#include <memory>
#include <string>
#include <vector>

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/IntEditBoxFormatter.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "Core/Windows/Controls/TextWindow.h"
#include "Core/Windows/Controls/WebBrowser.h"
#include "Core/Windows/TableLayout.h"
#include "Platform/Windowing/Painter.h"
#include "Support/Desktop.h"
#include "Support/DisplayPicture.h"
#include "Support/PrintString.h"

namespace {

using namespace Core::Windows;
using namespace Controls;
using Core::Imaging::Image;
using Core::Types::String;

struct Owner : Window {
    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t command) override {
        clicked = command;
    }
    int clicked = 0;
};

class ControlTests : public DesktopTest {
protected:
    void SetUp() override {
        ASSERT_TRUE(window->Create({}, U"Controls", 0, 100, 100, 400, 300));
        window->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return window->HasFocus(); }));
    }
    void TearDown() override { window->DestroyHandle(); }

    // Takes a point within the control, since the mouse itself is moved in screen coordinates.
    void MoveMouseTo(WindowHandle control, Point point) {
        Point at = control.ToScreen(point);
        Do("mousemove " + std::to_string(at.x) + " " + std::to_string(at.y));
    }
    Owner* window = new Owner;
};

TEST_F(ControlTests, SizesButtonsForTheirText) {
    auto measure = [&](const String& text) {
        return PushButton::Create(*window, text, 100)->GetPreferredSize();
    };
    // A short text gets the least width of 75 instead of one made to fit it.
    EXPECT_EQ(measure(U"OK").width, 75);
    Size wide = measure(U"Restore the default settings");
    auto* same = Static::Create(*window, U"Restore the default settings");
    // A label counts as 2 wider and 1 taller than its text, a button as 28 wider and 8 taller: for
    // a label of 150 the button has 150 - 2 + 28 = 176.
    EXPECT_EQ(wide.width, same->GetPreferredSize().width - 2 + 28);
    EXPECT_EQ(wide.height, same->GetPreferredSize().height - 1 + 8);
}

TEST_F(ControlTests, ChoosesPagesByTheirTabs) {
    TabWindow* tabs = TabWindow::Create(*window);
    tabs->Move(0, 0, 400, 300);
    Window* pages[3];
    for (Window*& page : pages) {
        page = new Window;
        page->Create(*tabs, {}, WindowFlags::Child | WindowFlags::Borderless);
        EXPECT_TRUE(tabs->AddTab(*page, U"Page"));
    }
    auto getShown = [&] {
        return std::string{pages[0]->IsVisible() ? '1' : '-', pages[1]->IsVisible() ? '2' : '-',
                           pages[2]->IsVisible() ? '3' : '-'};
    };
    EXPECT_EQ(getShown(), "1--");
    // The third page is hidden but already has the size of the first, before it is chosen.
    EXPECT_EQ(pages[2]->GetClientSize(), pages[0]->GetClientSize());
    tabs->SetFocus();
    Do("key Right Right");
    EXPECT_TRUE(PumpUntil([&] { return getShown() == "--3"; }));
    EXPECT_EQ(tabs->SelectedIndex, 2);
}

TEST_F(ControlTests, ShowsAnotherPictureWhilePressed) {
    auto paint = [](uint32_t colour) {
        auto image = Image::Create({}, 64, 64);
        std::fill_n(image->GetBgraPixels(), 64 * 64, colour);
        return image;
    };
    // The factor 0.5 turns 64 pixels into 32 at 96 dpi. The fill colours carry an alpha byte of
    // 0xFF, which the pixels read from the screen lack.
    ImageBox* box = ImageBox::Create(*window, paint(0xFF204060), paint(0xFF806040), 0.5f, false);
    box->Move(10, 10, 100, 100);
    auto shows = [&](Point point, uint32_t colour) {
        Point at = box->ToScreen(point);
        return DisplayPicture().GetPixel(at.x, at.y) == colour;
    };
    Point middle{50, 50};
    EXPECT_TRUE(PumpUntil([&] { return shows(middle, 0x204060); }));
    // As large as 32 x 32 at 96 dpi.
    int32_t start = (100 - 32 * int32_t(box->GetDpi()) / 96) / 2;
    // At 96 dpi start is (100 - 32) / 2 = 34, so 34 is the first pixel of the picture and 33 still
    // belongs to the background.
    EXPECT_TRUE(shows({start, start}, 0x204060));
    EXPECT_FALSE(shows({start - 1, start}, 0x204060));
    MoveMouseTo(*box, middle);
    Do("mousedown 1");
    EXPECT_TRUE(PumpUntil([&] { return shows(middle, 0x806040); }));
    // The mouse button is released outside the box, and the box must still hear of it to show the
    // first picture again.
    Do("mousemove 20 20 mouseup 1");
    EXPECT_TRUE(PumpUntil([&] { return shows(middle, 0x204060); }));
}

TEST_F(ControlTests, EditsManyLines) {
    TextWindow* text = TextWindow::Create(*window, TextWindow::SunkenEdge);
    text->Move(0, 0, 300, 60);
    int changes = 0;
    text->Handler = [&](TextWindow&) { ++changes; };
    // SetText is not reported but typing is, so three keys make three changes. The typed text ends
    // up in front, as the caret is at the start after SetText.
    text->SetText(U"one\ntwo");
    EXPECT_EQ(changes, 0);
    text->SetFocus();
    Do("key a Return b");
    EXPECT_TRUE(PumpUntil([&] { return text->GetText() == String(U"a\nbone\ntwo"); }));
    EXPECT_EQ(changes, 3);
}

TEST_F(ControlTests, ShowsPagesWithoutAMenu) {
    WebBrowser* browser = WebBrowser::Create(*window);
    browser->Move(0, 0, 300, 200);
    browser->SetHtml(U"<p>First</p>");
    browser->SetHtml(U"<h1>Second &amp; last</h1><img src='/etc/hostname'>");
    EXPECT_TRUE(browser->GetText().StartsWith(U"Second & last"));
    // A menu would take the second click.
    PushButton::Create(*window, U"Close", 7)->Move(0, 200, 75, 24);
    MoveMouseTo(*browser, {50, 50});
    Do("click 3");
    // The browser is 200 high and starts at the owner's top, so y = 212 is the middle of the 24
    // high button below it.
    MoveMouseTo(*browser, {50, 212});
    Do("click 1");
    EXPECT_TRUE(PumpUntil([&] { return window->clicked == 7; }));
}

// Every control of this folder, as the options of the program have them.
struct OptionsDialog : Window {
    struct Page : Window {
        void OnSize(Message&, uint16_t width, uint16_t height) override {
            layout.Arrange(*this, 0, 0, width, height);
        }
        BoxLayout layout{BoxLayout::Vertical};
    };

    // Builds the whole tree of layouts before the dialog is shown: the dialog's layout holds the
    // tabs and the button row, the page's layout its heading, the table of fields, the text and
    // the note. A control's parent is the window it sits on, whatever nested layout arranges it.
    bool OnCreate(Message&) override {
        using WindowFlags::Borderless, WindowFlags::Child, WindowFlags::WhiteBackground;
        TabWindow* tabs = TabWindow::Create(*this);
        layout.AddWindow(*tabs, {460, 340}, {1, 1});
        auto* page = new Page;
        page->Create(*tabs, {}, Child | Borderless | WhiteBackground);
        AddLabel(page->layout, *page, U"Universes & patch", Static::Bold);

        TableLayout* table = page->layout.AddTableLayout(2, 4);
        table->Stretch = {1, 0};
        count = EditBox::CreateIntegerInput(*page, nullptr, EditBox::SunkenEdge);
        count->SetText(U"12");
        auto* height = EditBox::CreateNumberInput(*page, nullptr, Core::Types::Units::Kind::Length,
                                                  EditBox::SunkenEdge);
        height->SetNumber(5.5f);
        auto* start = EditBox::CreateFormatted(*page, nullptr, new IntEditBoxFormatter(1, 512),
                                               EditBox::SunkenEdge);
        start->SetText(U"600");
        auto* adapter = EditBox::Create(*page, nullptr, EditBox::SunkenEdge | EditBox::ReadOnly);
        adapter->SetText(U"eth0, 192.168.1.20");
        uint32_t row = 0;
        for (auto& [text, field] : {std::pair<String, EditBox*>(U"Number of universes:", count),
                                    {U"Trim height:", height},
                                    {U"Start address (1 to 512):", start},
                                    {U"Adapter:", adapter}}) {
            auto* label = Static::Create(*page, text);
            labels.push_back(label);
            table->SetWindow(*label, label->GetPreferredSize(), {}, 0, row,
                             LayoutWindowItem::NotTaller);
            // The row goes up only after the field is placed, so a label and its field share one
            // of the rows 0 to 3.
            table->SetWindow(*field, {160, 23}, {1, 0}, 1, row++);
        }

        auto* text = TextWindow::Create(*page, TextWindow::SunkenEdge | TextWindow::ReadOnly);
        text->SetText(
            U"Cue 12: blackout, then a slow fade into the blue wash.\nWait for the curtain.");
        page->layout.AddWindow(*text, {100, 60}, {1, 1});
        BoxLayout* note = page->layout.AddBoxLayout(BoxLayout::Horizontal);
        note->Stretch = {1, 0};
        auto image = Image::Create({}, 32, 32);
        std::fill_n(image->GetBgraPixels(), 32 * 32, 0xFF30A040);
        note->AddWindow(*ImageBox::Create(*page, image, nullptr, 1, false), {32, 32});
        AddLabel(*note, *page, U"Two consoles send levels for these universes.");
        tabs->AddTab(*page, U"Universes");

        WebBrowser* about = WebBrowser::Create(*tabs);
        about->SetHtml(U"<h1>Lumivex</h1><p>Built on the work of many others.</p>");
        tabs->AddTab(*about, U"About");

        BoxLayout* buttons = layout.AddBoxLayout(BoxLayout::Horizontal);
        buttons->Stretch = {1, 0};
        // The empty space takes the spare width and so pushes the buttons to the right.
        buttons->AddSpace({0, 0}, {1, 0});
        auto* restore = PushButton::Create(*this, U"Restore default settings", 100);
        buttons->AddWindow(*restore, restore->GetPreferredSize());
        buttons->AddButtonPair(*PushButton::Create(*this, U"OK", 1),
                               *PushButton::Create(*this, U"Cancel", 2));
        SetContentSizeCallback([this] { return layout.GetMinimumSize(*this); });
        return true;
    }
    void AddLabel(BoxLayout& to, WindowHandle parent, const String& text, uint32_t flags = 0) {
        auto* label = Static::Create(parent, text, flags);
        labels.push_back(label);
        to.AddWindow(*label, label->GetPreferredSize());
    }
    // The walk with Tab in the test starts at this field, which OnCreate must have set by now.
    void OnModalShow(Message&) override { count->SetFocus(); }
    void OnSize(Message&, uint16_t width, uint16_t height) override {
        layout.Arrange(*this, 0, 0, width, height);
    }
    // Ends the dialog whatever the command id, so OK, Cancel and the restore button act alike.
    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t) override { EndModal(); }

    BoxLayout layout{BoxLayout::Vertical};
    EditBox* count;
    std::vector<Static*> labels;
};

TEST_F(ControlTests, ShowsAllTextsInADialogOfEveryControl) {
    auto* dialog = new OptionsDialog;
    std::vector<Native::WindowId> visited;
    int frame = 0;
    // ShowModal returns only after the dialog has ended, so the test has to act from within its
    // message loop.
    process.SetIdleHandler([&] {
        // Acts on each fifth call only, which gives a sent key time to move the focus before it is
        // read.
        if (++frame % 5)
            return;
        // The calls before the 20th are left for the dialog to appear and be painted. Then the
        // picture is taken, the labels are measured and the walk begins.
        if (frame == 20) {
            Photograph("options");
            for (Static* label : dialog->labels) {
                Size text = Native::MeasureText(Window::DpiFont::Get(label->GetDpi(), false),
                                                Native::GetText(label->Handle));
                EXPECT_LE(text.width, label->GetClientSize().width);
                EXPECT_LE(text.height, label->GetClientSize().height + 1);
            }
        }
        Native::WindowId focus = Native::GetFocus();
        if (frame < 20 || !focus)
            return;
        // Back at the first control the round is complete, and Escape ends the dialog.
        if (!visited.empty() && focus == visited.front())
            return Do("key Escape");
        visited.push_back(focus);
        Do("key Tab");
    });
    EXPECT_TRUE(dialog->ShowModal(*window, U"Options", WindowFlags::CentreOnParent));
    // The page with the browser is hidden behind the first tab, so it does not count.
    EXPECT_EQ(visited.size(), 9u);  // 4 fields, the text, 3 buttons and the tabs
}

}  // namespace
