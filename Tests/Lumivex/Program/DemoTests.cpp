// An evening with the demo show, in the real program.

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <future>
#include <thread>

#include "Core/Imaging/Image.h"
#include "Lumivex/Communication/Packets.h"
#include "Support/DisplayPicture.h"
#include "Support/GetOutput.h"
#include "Support/PointerShape.h"
#include "Support/TemporaryFolder.h"

namespace {

using namespace std::chrono_literals;
using Pixels = std::vector<uint32_t>;

// Measured from the corner of the window. The right and bottom edges are not included, so the
// stage area below has 500 * 240 = 120'000 pixels.
struct Area {
    int left, top, right, bottom;
};
// In a window of 800 by 500 pixels, clear of the captions and buttons that lie over the stage
constexpr Area stageArea{150, 40, 650, 280}, floorArea{330, 290, 650, 320};
// Each serves as the colour that is sent and as the mask that picks its channel out of a pixel.
constexpr uint32_t red = 0xFF0000, green = 0x00FF00;

// The mask keeps the top two bits of each channel, so one channel of 64 or more is enough, while
// 63 in all three is dark.
bool IsLit(uint32_t pixel) {
    return pixel & 0xC0C0C0;
}

// Compares the pixel with a grey made from its own blue: 0x2040FF is held against 0xFFFFFF. Grey
// and white light thus do not count.
bool IsColoured(uint32_t pixel) {
    return !DisplayPicture::AreNear(pixel, (pixel & 0xFF) * 0x010101, 48);
}

// The other two channels must be dark: for green, 0x10A020 counts, but 0x50A020 does not, as its
// red reaches 64.
size_t Count(const Pixels& pixels, uint32_t primary) {
    return std::ranges::count_if(
        pixels, [=](uint32_t pixel) { return IsLit(pixel & primary) && !IsLit(pixel & ~primary); });
}

// Sends the demo's four universes, dark but for one wash that points at the floor.
class ArtNetConsole {
public:
    // Atomic, because the test changes it while the thread sends.
    std::atomic<uint32_t> color = green;

private:
    void Send(std::stop_token stop) const {
        const int sender = socket(AF_INET, SOCK_DGRAM, 0);
        const sockaddr_in program{AF_INET, htons(6454), {htonl(INADDR_LOOPBACK)}};
        // One universe at a time, so each is sent again about every 24 ms.
        for (int universe = 0; !stop.stop_requested(); universe = (universe + 1) % 4) {
            std::string levels(512, 0);
            // Replaces as many bytes as it puts in, so there are still 512 levels. The cast keeps
            // the low byte: green gives 0 for the shift by 16 and FF for the shift by 8.
            if (universe == 1)  // channel 204: pan, tilt, dimmer, shutter, red, green, white, zoom
                levels.replace(333, 11,
                               {'\x80', 0, '\x80', 0, '\xFF', 0, char(color >> 16),
                                char(color >> 8), 0, 0, '\x80'});
            const std::string packet = MakeArtDmx(universe, levels);
            sendto(sender, packet.data(), packet.size(), 0,
                   reinterpret_cast<const sockaddr*>(&program), sizeof program);
            std::this_thread::sleep_for(6ms);
        }
        close(sender);
    }

    // Must stay the last member: the colour is then set before the thread reads it, and on
    // destruction the thread is stopped and joined while the colour still exists.
    std::jthread thread{[this](std::stop_token stop) { Send(stop); }};
};

class DemoTests : public testing::Test {
protected:
    void SetUp() override {
        // The shell writes down its own process number and then becomes the program through exec,
        // so the number is that of the program and signals reach it directly. The data folder is a
        // temporary one, away from the settings of the user.
        const std::string command = "echo $$ >'" + (home / "process").string() +
                                    "'; XDG_DATA_HOME='" + home.path.string() +
                                    "' exec '" PROGRAM "' '" DEMO "'";
        // The call lasts as long as the program runs, hence the future.
        status = std::async([command] { return std::system(command.c_str()); });
        ASSERT_TRUE(WaitForFocus("Northern Lights Tour"));
        firstPointer = GetPointerShape();
        // Going through a number drops the line break after it, so the id can stand in the middle
        // of later commands.
        window = std::to_string(std::stoul(Do("getwindowfocus")));
        // With the pointer in the corner of the window, its place on the screen is the offset that
        // Look needs.
        Do("windowsize --sync " + window + " 800 500 mousemove --window " + window + " 0 0");
        std::sscanf(Do("getmouselocation").c_str(), "x:%d y:%d", &left, &top);
    }
    // The future is valid until WaitForEnd has fetched the status, so this catches a program that
    // still runs after a failed test. Without the kill, the destructor of the future would wait
    // for the program to end.
    void TearDown() override {
        if (status.valid())
            kill(std::stoi(home.Take("process")), SIGKILL);
    }

    // Errors come back as text and never as a failure, so a wait simply tries again while there is
    // no window with the focus.
    static std::string Do(const std::string& actions) {
        return GetOutput("xdotool " + actions + " 2>&1; true");
    }
    // Long enough for a software renderer on a busy machine
    static bool WaitUntil(const std::function<bool()>& condition) {
        const auto limit = std::chrono::steady_clock::now() + 5min;
        while (!condition()) {
            if (std::chrono::steady_clock::now() > limit)
                return false;
            std::this_thread::sleep_for(200ms);
        }
        return true;
    }
    static bool WaitForFocus(const std::string& title) {
        return WaitUntil([&] { return Do("getwindowfocus getwindowname").starts_with(title); });
    }

    // Takes a new picture at each call. The pixels go row by row, so the same index is the same
    // place in two looks at one area.
    Pixels Look(const Area& area) const {
        const DisplayPicture display;
        Pixels pixels;
        for (int y = area.top; y < area.bottom; ++y) {
            for (int x = area.left; x < area.right; ++x)
                pixels.push_back(display.GetPixel(left + x, top + y));
        }
        return pixels;
    }
    bool WaitForLight() const {
        return WaitUntil([&] { return std::ranges::count_if(Look(stageArea), IsColoured) > 2000; });
    }

    // The file dialog and the form after it both have titles that begin with "Render". Only the
    // change of the focused window shows that the first has gone, so its id is kept before the
    // name is typed. The assertions return from this method alone, so callers wrap it in
    // ASSERT_NO_FATAL_FAILURE.
    void RenderImage(const std::string& name, const std::string& choice) const {
        Do("key ctrl+i");
        ASSERT_TRUE(WaitForFocus("Render"));
        const std::string fileDialog = Do("getwindowfocus");
        Do("type '" + (home / name).string() + "'");
        Do("key Return");
        ASSERT_TRUE(WaitUntil([&] { return Do("getwindowfocus") != fileDialog; }));
        ASSERT_TRUE(WaitForFocus("Render"));
        Do("key " + choice);
    }

    int Quit() {
        Do("key alt+F4");
        return WaitForEnd();
    }
    // Gives -1 if the program still runs after the limit. Fetching the status makes the future
    // invalid, so this may succeed only once in a test, and TearDown then has nothing to kill.
    int WaitForEnd() {
        return status.wait_for(5min) == std::future_status::ready ? status.get() : -1;
    }

    // Declared before the future and so destroyed after it: the folder stays until the program has
    // ended.
    const TemporaryFolder home;
    std::future<int> status;
    std::vector<unsigned long> firstPointer;  // before there is a picture
    std::string window;
    int left = 0, top = 0;
};

TEST_F(DemoTests, PlaysByItselfThenFollowsAConsoleAndRendersAnImage) {
    ASSERT_TRUE(WaitForLight());
    EXPECT_NE(GetPointerShape(), firstPointer) << "it does not say that the program was busy";
    // Three times in a row more than a fiftieth of the pixels, 2'400 of 120'000, must differ from
    // a fresh starting picture, so a single jump is not enough.
    for (int step = 0; step < 3; ++step) {
        const Pixels before = Look(stageArea);
        ASSERT_TRUE(WaitUntil([&] {
            const Pixels now = Look(stageArea);
            size_t changed = 0;
            for (size_t i = 0; i < now.size(); ++i)
                changed += !DisplayPicture::AreNear(now[i], before[i], 48);
            return changed > now.size() / 50;
        })) << "nothing moves";
    }

    Do("mousemove --window " + window + " 670 400 click 1");  // External
    ArtNetConsole console;
    // The two exclusive ors turn one colour into the other: red ^ red ^ green is green. None of
    // the other may remain, so the picture has to follow the console and not mix old and new
    // light.
    for (const uint32_t color : {red, green}) {
        console.color = color;
        ASSERT_TRUE(WaitUntil([&] {
            const Pixels floor = Look(floorArea);
            return Count(floor, color) > 100 && Count(floor, color ^ red ^ green) == 0;
        })) << std::hex
            << color;
    }

    // Though the strip of snapshots has the focus; in the smallest size
    ASSERT_NO_FATAL_FAILURE(RenderImage("still.png", "Up Return"));
    ASSERT_TRUE(WaitUntil([&] { return std::filesystem::exists(home / "still.png"); }));
    // The main window must have the focus again before the image is loaded and the closing key is
    // sent.
    ASSERT_TRUE(WaitForFocus("Northern Lights Tour"));
    const auto still = Core::Imaging::Image::LoadFromFile(home.Get("still.png"));
    ASSERT_TRUE(still && still->width == 1280 && still->height == 720);
    const Pixels rendered(still->GetBgraPixels(), still->GetBgraPixels() + 1280 * 720);
    // The console still sends green, the last colour of the loop, so the image has to show the
    // live light.
    EXPECT_GT(Count(rendered, green), 500u);

    EXPECT_EQ(Quit(), 0);
}

TEST_F(DemoTests, QuitsWhileASnapshotPlaysAndAConsoleSends) {
    // Lives to the end of the test, so packets keep arriving while the program shuts down.
    const ArtNetConsole console;
    ASSERT_TRUE(WaitForLight());
    EXPECT_EQ(Quit(), 0);
}

TEST_F(DemoTests, GivesUpTheImageThatItRendersWhenItIsToQuit) {
    ASSERT_TRUE(WaitForLight());
    // Counted before the rendering starts, so that an image left half written would show as one
    // entry too many.
    const size_t entries = home.CountEntries();
    ASSERT_NO_FATAL_FAILURE(RenderImage("still.avif", "Up Return"));  // slow to encode
    // Sent to the program itself; a result of 0 also shows that it was still there to receive it.
    ASSERT_EQ(kill(std::stoi(home.Take("process")), SIGTERM), 0);
    EXPECT_EQ(WaitForEnd(), 0);
    EXPECT_EQ(home.CountEntries(), entries);
}

}  // namespace
