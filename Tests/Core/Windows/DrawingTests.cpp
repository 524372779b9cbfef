/*
 * Paints into a real window and checks the pixels that appear on the display. Draw stores the
 * painting function in the sheet, shows it, waits for a fresh paint and takes a picture, which
 * IsAt and FindText then read. Draw therefore has to come first in a test. A last test checks font
 * sizes without a window.
 */
#include <functional>

#include "Core/Windows/Window.h"
#include "Support/Desktop.h"
#include "Support/DisplayPicture.h"

namespace {

using namespace Core::Windows;

constexpr uint32_t blue = 0xFF2040C0;

class DrawingTests : public DesktopTest {
protected:
    // Counts its paints, so that Draw can tell a new one from those before.
    struct Sheet : Window {
        void OnPaint(Message&, DrawingContext& context) override {
            draw(context);
            ++painted;
        }
        std::function<void(DrawingContext&)> draw;
        int painted = 0;
    };

    void Draw(std::function<void(DrawingContext&)> draw) {
        sheet->draw = std::move(draw);
        ASSERT_TRUE(sheet->Create({}, U"", WindowFlags::WhiteBackground, 100, 100, 400, 400));
        sheet->SetVisible(true);
        // The second time it is whole, the window manager has placed it.
        ASSERT_TRUE(PumpUntil([&] { return sheet->HasFocus(); }));
        // Remembered before Invalidate, so that the wait ends only with a paint that came after
        // it.
        int painted = sheet->painted;
        sheet->Invalidate();
        ASSERT_TRUE(PumpUntil([&] { return sheet->painted > painted; }));
        process.PumpMessages();
        picture = DisplayPicture();
    }
    void TearDown() override { sheet->DestroyHandle(); }

    // Takes client coordinates. On a mismatch it reports the colour and place, and the comma
    // expression then makes the result false.
    bool IsAt(int x, int y, uint32_t colour) {
        Point at = sheet->ToScreen({x, y});
        uint32_t shown = picture.GetPixel(at.x, at.y);
        return DisplayPicture::AreNear(shown, colour) ||
               (ADD_FAILURE() << std::hex << shown << " at " << std::dec << x << ", " << y, false);
    }
    // Rows of the sheet that hold something dark between two columns.
    Rect FindText(const Rect& area) {
        // Stays invalid when nothing dark is found. The rows are read downwards, so the first hit
        // fixes Top and each later one moves Bottom.
        Rect found;
        for (int y = area.Top; y <= area.Bottom; ++y) {
            for (int x = area.Left; x <= area.Right; ++x) {
                Point at = sheet->ToScreen({x, y});
                // Looks at the lowest byte only, which is enough to tell dark text from the white
                // sheet.
                if ((picture.GetPixel(at.x, at.y) & 0xFF) > 0x80)
                    continue;
                if (!found.Valid)
                    found = {x, y, x, y, true};
                found = {std::min(x, found.Left), found.Top, std::max(x, found.Right), y, true};
            }
        }
        return found;
    }

    Sheet* sheet = new Sheet;
    DisplayPicture picture;
};

TEST_F(DrawingTests, FillsFramesAndBlends) {
    // Half covered red over white, and the same rows from the bottom up.
    const uint8_t pixels[] = {0, 0, 255, 128, 0, 0, 255, 128, 255, 0, 0, 255, 255, 0, 0, 255};
    Draw([&](DrawingContext& context) {
        // The right and bottom edges belong to the rectangle: 10 to 29 is 20 pixels wide, and the
        // frame covers column 29 but not 30.
        context.FillFramedRect({10, 10, 29, 19, true}, blue, 0xFF000000);
        context.DrawImage(pixels, true, 2, 2, {40, 10, 79, 49, true});
        context.BottomUp = true;
        context.DrawImage(pixels, true, 2, 2, {100, 10, 139, 49, true});
    });
    EXPECT_TRUE(IsAt(10, 10, 0) && IsAt(29, 19, 0) && IsAt(11, 11, blue) && IsAt(28, 18, blue));
    EXPECT_TRUE(IsAt(9, 9, 0xFFFFFF) && IsAt(30, 20, 0xFFFFFF));
    // Each source row becomes 20 rows high, so 13 lies in the first and 46 in the second. Red with
    // alpha 128 over white leaves 255 - 128 = 127 of green and blue.
    EXPECT_TRUE(IsAt(60, 13, 0xFF7F7F) && IsAt(60, 46, 0x0000FF));
    EXPECT_TRUE(IsAt(120, 13, 0x0000FF) && IsAt(120, 46, 0xFF7F7F));
}

TEST_F(DrawingTests, CentresTextInOneLineOrAsABlock) {
    Rect line{10, 10, 309, 109, true};
    Rect block{10, 150, 129, 349, true};
    Size lineSize;
    Draw([&](DrawingContext& context) {
        lineSize = context.MeasureText(U"Stage");
        context.DrawText(U"Stage", line, DrawingContext::Centre, DrawingContext::Block);
        context.DrawText(U"Stage left, stage right and the grid above them", block,
                         DrawingContext::Left, DrawingContext::Block);
    });
    Rect text = FindText(line);
    ASSERT_TRUE(text.Valid);
    // The middle of 10 to 309 is about 160. The tolerance is there because the dark pixels of the
    // letters do not fill the measured box evenly.
    EXPECT_NEAR((text.Left + text.Right) / 2, 160, 3);
    EXPECT_NEAR((text.Top + text.Bottom) / 2, 60, 6);
    EXPECT_NEAR(text.GetWidth(), lineSize.width, 4);
    text = FindText(block);
    EXPECT_GT(text.GetHeight(), 2 * lineSize.height);  // several lines
    EXPECT_NEAR((text.Top + text.Bottom) / 2, 250, 6);
    EXPECT_LE(text.Right, block.Right);
}

TEST(FontTests, ScalesTheMessageFontWithTheDensity) {
    EXPECT_EQ(Window::DpiFont::Get(96, false).pixels, 12);
    // 12 pixels at 96 dots per inch grow in proportion: 12 * 144 / 96 = 18.
    EXPECT_EQ(Window::DpiFont::Get(144, true), (Native::Font{18, true}));
    EXPECT_EQ(Window::DpiFont::Get(192, false).pixels, 24);
}

}  // namespace
