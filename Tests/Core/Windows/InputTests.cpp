#include <string>
#include <vector>

#include "Core/Windows/Window.h"
#include "Support/Desktop.h"

namespace {

using namespace Core::Windows;
using Words = std::vector<std::string>;

// Writes down what it is told, one word for each message.
struct Recorder : Window {
    void OnKey(Message& message, uint32_t key, bool down, uint32_t modifiers) override {
        Note(down ? "down" : "up", key, modifiers);
        message.Handled = false;
    }
    void OnChar(Message&, uint16_t character, uint32_t modifiers) override {
        Note("char", character, modifiers);
    }
    void OnMouse(Message&, MouseEvent event, Point point, std::pair<float, float> wheel,
                 uint32_t) override {
        if (event == MouseEvent::Wheel)
            Note("wheel", wheel.first, wheel.second);
        else if (event != MouseEvent::Move)
            Note("mouse" + std::to_string(int(event)) + "@", point.x, point.y);
        else if (PointerWarp)
            last = point;
        if (PointerWarp && event == MouseEvent::LeftUp)
            EndPointerWarp();
    }
    void OnContextMenu(Message&, Point point) override { Note("menu@", point.x, point.y); }

    void Note(const std::string& what, int a, int b) {
        told.push_back(what + std::to_string(a) + "," + std::to_string(b));
    }
    Words told;
    Point last;
};

class InputTests : public DesktopTest {
protected:
    void Open(uint32_t flags = 0) {
        ASSERT_TRUE(window->Create({}, U"Stage", flags, 200, 200, 400, 300));
        window->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return window->HasFocus(); }));
    }
    void TearDown() override { window->DestroyHandle(); }

    // What the window is told after the user's actions, until so many words have come.
    Words After(const std::string& actions, size_t count) {
        window->told.clear();
        Do(actions);
        EXPECT_TRUE(PumpUntil([&] { return window->told.size() >= count; })) << actions;
        return window->told;
    }

    Recorder* window = new Recorder;
};

TEST_F(InputTests, TellsKeysAndWhatTheyType) {
    Open();
    struct {
        const char* keys;
        Words told;
    } cases[] = {
        {"a", {"down0,0", "char97,0", "up0,0"}},
        {"Delete", {"down127,0", "up127,0"}},  // types nothing
        {"F5", {"down132,0", "up132,0"}},
        {"ctrl+s", {"down1,4", "down0,4", "char19,4", "up1,0", "up0,0"}},
    };
    for (auto& [keys, told] : cases)
        EXPECT_EQ(After(std::string("key ") + keys, told.size()), told) << keys;
    // A dead key and a letter are one character.
    Run("setxkbmap us -variant intl");
    EXPECT_EQ(After("key dead_acute e", 2).front(), "char233,0");
    Run("setxkbmap us");
}

// The digit row types other characters with Shift or on other keyboards, but keys stay the same.
TEST_F(InputTests, TellsTheKeyItselfToWindowsThatWantAllKeys) {
    Open(WindowFlags::WantAllKeys);
    Words told = After("key ctrl+shift+5", 6);
    EXPECT_TRUE(std::count(told.begin(), told.end(), "char53,5"));
    Run("setxkbmap fr");
    told = After("key ctrl+shift+10", 6);  // by its code: the key labelled 1
    EXPECT_TRUE(std::count(told.begin(), told.end(), "char49,5"));
    Run("setxkbmap us");
}

TEST_F(InputTests, TellsClicksInClientCoordinates) {
    Open();
    Point corner = window->ToScreen({20, 30});
    std::string move = "mousemove " + std::to_string(corner.x) + " " + std::to_string(corner.y);
    EXPECT_EQ(After(move + " click --repeat 2 --delay 20 1", 4),
              (Words{"mouse0@20,30", "mouse2@20,30", "mouse1@20,30", "mouse2@20,30"}));
    EXPECT_EQ(After("click 3", 3), (Words{"mouse5@20,30", "mouse6@20,30", "menu@20,30"}));
    EXPECT_EQ(After("click 4", 1), (Words{"wheel2,2"}));
    EXPECT_EQ(After("click 5", 1), (Words{"wheel-2,-2"}));
    // A button pressed here is released here, wherever the cursor has gone.
    EXPECT_EQ(After("mousedown 1 mousemove_relative -- -25 0 mouseup 1", 2),
              (Words{"mouse0@20,30", "mouse2@-5,30"}));
}

// The cursor stays about its place while the reported points go all the way.
TEST_F(InputTests, ReportsMovementsWiderThanTheScreenInRelativeMode) {
    Open();
    Point centre = window->ToScreen({200, 150});
    Do("mousemove " + std::to_string(centre.x) + " " + std::to_string(centre.y) + " mousedown 1");
    ASSERT_TRUE(PumpUntil([&] { return !window->told.empty(); }));
    window->BeginPointerWarp();
    // Wider than the screen and as quick as a hand.
    std::string swipe;
    for (int i = 0; i < 200; ++i)
        swipe += "mousemove_relative 13 0 sleep 0.002 ";
    // A last one that ends where the cursor was before it was brought back would not be told.
    Do(swipe + "mousemove_relative 0 1 &");
    EXPECT_TRUE(PumpUntil([&] {
        return window->last == Point{200 + 200 * 13, 151};
    })) << window->last.x;
    EXPECT_TRUE(PumpUntil([&] { return std::abs(GetCursorPosition()->x - centre.x) <= 10; }));
    window->EndPointerWarp();
    EXPECT_EQ(GetCursorPosition(), centre);
    Do("mouseup 1");
}

// As behind a slow frame: the hand has dragged, let go and gone on before the press is acted on.
TEST_F(InputTests, ADragInRelativeModeRunsFromItsPressToItsRelease) {
    Open();
    const Point start = window->ToScreen({200, 150});
    After("mousemove " + std::to_string(start.x) + " " + std::to_string(start.y) + " mousedown 1",
          1);
    Do("mousemove_relative 50 20 mouseup 1 mousemove_relative 70 0");
    window->BeginPointerWarp();
    ASSERT_TRUE(PumpUntil([&] { return !window->PointerWarp; }));
    EXPECT_EQ(window->last, (Point{250, 170}));
    EXPECT_EQ(GetCursorPosition(), start);
}

}  // namespace
