#include <memory>
#include <string>

#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "Core/Windows/Controls/TextWindow.h"
#include "Core/Windows/Controls/WebBrowser.h"
#include "Support/Desktop.h"
#include "Support/GetOutput.h"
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

    void MoveMouseTo(WindowHandle control, Point point) {
        Point at = control.ToScreen(point);
        Do("mousemove " + std::to_string(at.x) + " " + std::to_string(at.y));
    }
    // What a point of the control shows, as #RRGGBB.
    static std::string GetColour(WindowHandle control, Point point) {
        Point at = control.ToScreen(point);
        return GetOutput("import -window root -depth 8 -crop 1x1+" + std::to_string(at.x) + "+" +
                         std::to_string(at.y) + " txt:- | grep -o '#[0-9A-F]\\{6\\}'")
            .substr(0, 7);
    }

    Owner* window = new Owner;
};

TEST_F(ControlTests, SizesButtonsForTheirText) {
    auto measure = [&](const String& text) {
        return PushButton::Create(*window, text, 100)->GetPreferredSize();
    };
    EXPECT_EQ(measure(U"OK").width, 75);
    Size wide = measure(U"Restore the default settings");
    auto* same = Static::Create(*window, U"Restore the default settings");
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
    ImageBox* box = ImageBox::Create(*window, paint(0xFF204060), paint(0xFF806040), 0.5f, false);
    box->Move(10, 10, 100, 100);
    auto shows = [&](std::string colour) {
        return PumpUntil([&] { return GetColour(*box, {50, 50}) == colour; });
    };
    EXPECT_TRUE(shows("#204060"));
    // 32 x 32 at 96 dpi, in the middle.
    EXPECT_EQ(GetColour(*box, {34, 34}), "#204060");
    EXPECT_EQ(GetColour(*box, {33, 33}), GetColour(*window, {5, 5}));
    MoveMouseTo(*box, {50, 50});
    Do("mousedown 1");
    EXPECT_TRUE(shows("#806040"));
    Do("mousemove 20 20 mouseup 1");
    EXPECT_TRUE(shows("#204060"));
}

TEST_F(ControlTests, EditsManyLines) {
    TextWindow* text = TextWindow::Create(*window, TextWindow::SunkenEdge);
    text->Move(0, 0, 300, 60);
    int changes = 0;
    text->Handler = [&](TextWindow&) { ++changes; };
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
    MoveMouseTo(*browser, {50, 212});
    Do("click 1");
    EXPECT_TRUE(PumpUntil([&] { return window->clicked == 7; }));
}

}  // namespace
