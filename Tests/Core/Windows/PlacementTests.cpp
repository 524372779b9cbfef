/*
 * Checks where windows open, how they go to full screen and back, and how they follow the density
 * of the screen. A global environment sets up the desktop's settings before the first test, and
 * the density test changes them through a shared pointer while its window is open. The expected
 * numbers rest on a screen of 1920 by 1200. Since the desktop answers with a delay, changes to a
 * visible window are awaited by pumping messages.
 */
#include "Core/Windows/SubClassWindow.h"
#include "Core/Windows/Window.h"
#include "Support/Desktop.h"
#include "Support/DesktopSettings.h"

namespace Core::Windows {
// Stands in the namespace of Rect because GoogleTest finds it by argument-dependent lookup;
// failures then show the four edges.
void PrintTo(const Rect& rect, std::ostream* out) {
    *out << rect.Left << ", " << rect.Top << ", " << rect.Right << ", " << rect.Bottom;
}
}  // namespace Core::Windows

namespace {

using namespace Core::Windows;
using Placement = Window::Placement;

// Must be there before the program opens its first window.
struct SettingsEnvironment : testing::Environment {
    void SetUp() override {
        settings = std::make_unique<DesktopSettings>();
        // Some desktops ask for magnified windows, which ours do by the density.
        setenv("QT_SCREEN_SCALE_FACTORS", "2", true);
    }
    void TearDown() override { settings.reset(); }
    std::unique_ptr<DesktopSettings> settings;
};
// Registered during static initialisation, before the tests run. GoogleTest owns the object, so
// this pointer must not be deleted.
auto* desktop =
    static_cast<SettingsEnvironment*>(testing::AddGlobalTestEnvironment(new SettingsEnvironment));

class PlacementTests : public DesktopTest {
protected:
    void Show(Window* shown) {
        shown->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return shown->HasFocus(); }));
    }
    void TearDown() override { window->DestroyHandle(); }

    // Of a window, as 96 dpi would have it.
    static Native::Rect At96Dpi(Native::Rect rect) {
        int32_t dpi = Native::GetDpi({});
        return {rect.x, rect.y, rect.width * 96 / dpi, rect.height * 96 / dpi};
    }

    Window* window = new Window;
};

TEST_F(PlacementTests, ReopensAWindowWhereItWas) {
    ASSERT_TRUE(window->Create({}, U"Stage", 0, -1, -1, 500, 400));
    Placement stored{{100, 50, 900, 650, true}, Placement::Normal};
    window->SetPlacement(stored);
    EXPECT_EQ(window->GetPlacement().Rectangle, stored.Rectangle);
    Show(window);
    EXPECT_EQ(window->GetPlacement().Rectangle, stored.Rectangle);

    // From beyond the screen it comes back to it.
    window->SetPlacement({{5000, -3000, 5400, -2700, true}, Placement::Normal});
    // The size of 400 by 300 is kept and the window is pushed to the nearest corner: right edge
    // 1920, top 0.
    EXPECT_TRUE(PumpUntil([&] {
        return window->GetPlacement().Rectangle == Rect{1520, 0, 1920, 300, true};
    })) << testing::PrintToString(window->GetPlacement().Rectangle);
}

// While the window fills the screen, GetPlacement keeps giving the rectangle to return to, so a
// placement stored in that state still holds the normal position.
TEST_F(PlacementTests, ReturnsFromFullScreenToItsPlace) {
    ASSERT_TRUE(window->Create({}, U"Stage", 0, 100, 100, 500, 400));
    Show(window);
    Placement before = window->GetPlacement();
    Size size = window->GetClientSize();

    window->SetFullScreen(true);
    EXPECT_TRUE(PumpUntil([&] { return window->GetClientSize() == Size{1920, 1200}; }));
    EXPECT_EQ(window->GetPlacement().State, Placement::FullScreen);
    EXPECT_EQ(window->GetPlacement().Rectangle, before.Rectangle);

    window->SetFullScreen(false);
    EXPECT_TRUE(PumpUntil([&] { return window->GetClientSize() == size; }));
    EXPECT_EQ(window->GetPlacement().Rectangle, before.Rectangle);

    window->SetPlacement({before.Rectangle, Placement::Maximised});
    EXPECT_TRUE(PumpUntil([&] { return window->GetClientSize().width >= 1900; }));
    EXPECT_EQ(window->GetPlacement().State, Placement::Maximised);
}

TEST_F(PlacementTests, CreatesWindowsForTheDensityOfTheScreen) {
    ASSERT_TRUE(window->Create({}, U"Stage", 0, 100, 100, 800, 600));
    EXPECT_EQ(At96Dpi(Native::GetWindowRect(window->Handle)), (Native::Rect{100, 100, 800, 600}));

    auto* child = new Window;
    ASSERT_TRUE(child->Create(*window, U"", WindowFlags::Child, 0, 0, 80, 60));
    // Unlike the top window, a child keeps the size it was given, without scaling.
    EXPECT_EQ(Native::GetWindowRect(child->Handle), (Native::Rect{0, 0, 80, 60}));
}

TEST_F(PlacementTests, FollowsAChangeOfTheDensity) {
    struct Control : SubClassWindow {
        int64_t SubclassProc(const Native::Message& message) override {
            // Collected with |= so that later messages don't wipe out the one that was seen.
            changing |= message.type == Native::MessageType::DpiChanging;
            return SubClassWindow::SubclassProc(message);
        }
        bool changing = false;
    };
    ASSERT_TRUE(window->Create({}, U"Stage", WindowFlags::NoDpiScaling, 100, 100, 500, 400));
    auto* control = new Control;
    ASSERT_TRUE(control->Create(*window, {.kind = Native::ControlKind::Button}));
    Show(window);
    int32_t dpi = window->GetDpi();
    // The content asks for 390 at the first density and 585 at one and a half times that, the
    // height awaited below.
    window->SetContentSizeCallback([&] {
        return Size{300, 390 * int32_t(window->GetDpi()) / dpi};
    });
    Native::Rect before = Native::GetWindowRect(window->Handle);

    desktop->settings->SetDpi(dpi * 3 / 2);
    EXPECT_TRUE(PumpUntil([&] { return window->GetClientSize().height >= 585; }));
    EXPECT_TRUE(control->changing);
    EXPECT_TRUE(PumpUntil(
        [&] { return Native::GetWindowRect(window->Handle).width == before.width * 3 / 2; }));
    // The settings are shared by the tests that follow, so the old density is restored and its
    // arrival awaited.
    desktop->settings->SetDpi(dpi);
    EXPECT_TRUE(PumpUntil([&] { return int32_t(window->GetDpi()) == dpi; }));
}

TEST_F(PlacementTests, CentresAndGrowsToItsContent) {
    struct Dialog : Window {
        bool OnCreate(Message&) override {
            // Set during creation, so Create already returns a window grown from 10 by 10 to its
            // content.
            SetContentSizeCallback([] { return Size{500, 333}; });
            return true;
        }
    };
    ASSERT_TRUE(window->Create({}, U"Stage", WindowFlags::NoDpiScaling, 300, 200, 900, 700));
    auto* dialog = new Dialog;
    ASSERT_TRUE(dialog->Create(*window, U"", WindowFlags::CentreOnParent, -1, -1, 10, 10));
    EXPECT_TRUE(dialog->GetClientSize() == (Size{500, 333}));
    Show(dialog);
    Native::Rect rect = Native::GetWindowRect(dialog->Handle);
    // The parent's centre is 300 + 900 / 2 = 750 and 200 + 700 / 2 = 550. The dialog must be
    // centred by its grown size; the tolerance of 1 allows for halves lost in rounding.
    EXPECT_NEAR(rect.x + rect.width / 2, 750, 1);
    EXPECT_NEAR(rect.y + rect.height / 2, 550, 1);
}

TEST_F(PlacementTests, KeepsRectanglesOnTheMonitor) {
    ASSERT_TRUE(window->Create({}, U"", 0));
    struct {
        Native::Rect from, to;
    } cases[] = {
        {{10, 20, 300, 200}, {10, 20, 300, 200}},
        {{1800, 1100, 300, 200}, {1620, 1000, 300, 200}},
        {{-50, -60, 300, 200}, {0, 0, 300, 200}},
        {{-500, 100, 3000, 200}, {0, 100, 3000, 200}},  // too wide: its left edge shows
    };
    // Takes copies because ClampRectToMonitor changes its argument. A rectangle at 1800, 1100
    // moves to 1920 - 300 = 1620 and 1200 - 200 = 1000 with its size unchanged.
    for (auto [from, to] : cases) {
        ClampRectToMonitor(from);
        EXPECT_EQ(from, to);
    }
}

}  // namespace
