/*
 * Renders the navigator into an off-screen picture and samples its pixels, to make sure that what
 * is seen agrees with what can be hit. The navigator fills a buffer of primitives, a command
 * buffer draws it into a texture, and the picture read back is also kept as a photograph. The red
 * and green components tell highlighted parts from others.
 */
#include "Lumivex/UI/Support/Navigation/NavigatorTest.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"

namespace UI::Support {
namespace {

namespace Flags = NavigatorFlags;
using Gx::Picture;

class DrawingTests : public NavigatorTest {
protected:
    Picture Draw(const std::string& name) {
        PrimitiveBuffer buffer;
        space->Draw(buffer, 800, 600);
        Gx::RenderOutputDescriptor output;
        output.colors[0] = {.texture = CreateTarget(800, 600, Gx::Format::Bgra8Srgb),
                            .clearColor = {0, 0, 0, 1}};
        Gx::CommandBuffer& commands = renderer->AcquireCommandBuffer();
        {
            // The encoder must be gone before the commands are submitted, hence the block around
            // it.
            Gx::RenderCommandEncoder encoder(commands, output);
            primitives.Render(encoder, buffer, Gx::OutputColorMode::Standard);
        }
        commands.Submit();
        // Reading comes after Submit, since the texture has no picture before.
        const Picture picture = ReadPicture(output.colors[0].texture);
        picture.Photograph("Navigator" + name);
        return picture;
    }

    // Counts the pixels in which one component is above one half. Right and Bottom belong to the
    // area, so both loops include them.
    static int Count(const Picture& picture, const Rect& area, int component) {
        int lit = 0;
        for (int y = area.Top; y <= area.Bottom; ++y) {
            for (int x = area.Left; x <= area.Right; ++x)
                lit += picture.At(x, y)[component] > 0.5f;
        }
        return lit;
    }

    static constexpr int red = 0, green = 1;
    Gx::PrimitiveRenderer primitives{*ownResources, Gx::PrimitiveRenderer::Flavour::Screen};
};

TEST_F(DrawingTests, HandlesAreDrawnWhereTheyAreHit) {
    for (const int scale : {1, 2}) {
        host.scale = scale;
        // The size is set again after the scale, so that the layout is done at the new scale
        // before anything is drawn or hit.
        navigator->SetSize(800, 600);
        Select(~0u & ~Flags::ClickFocuses);
        const Picture picture = Draw("Handles" + std::to_string(scale));

        const Point band{400 + (scale == 1 ? 115 : 170), 290};
        EXPECT_EQ(picture.At(band.x, band.y)[red], 1);
        EXPECT_EQ(Drag({band}), "BeginRotate; EndRotate");
        // The handle lies 9 scaled pixels outside the corner of the selection at (450, 350), so at
        // (459, 359) and then at (468, 368).
        const Point handle{450 + 9 * scale, 350 + 9 * scale};
        EXPECT_GT(picture.At(handle.x, handle.y)[red], 0);
        EXPECT_EQ(picture.At(handle.x - 7 * scale, handle.y)[red], 0);  // the gap beside it
        EXPECT_EQ(Drag({handle}), "BeginScale; EndScale");
    }
}

TEST_F(DrawingTests, TheCubeLiesAboveTheBandAndTheFrame) {
    const Rect cube = MakeRect({704, 476}, {80, 80});
    const int alone = Count(Draw("Cube"), cube, green);
    EXPECT_GT(alone, 100);
    // The frame of this selection crosses the cube, and the rectangle dragged below covers its
    // lower part. If either were drawn on top, the count of green pixels would fall by more than
    // the tenth allowed.
    Select(0, {700, 500, 1});
    Send(LeftDown, {799, 500}, ShiftKey);
    Send(Move, {600, 599}, ShiftKey);
    EXPECT_NEAR(Count(Draw("Band"), cube, green), alone, alone / 10);
}

TEST_F(DrawingTests, ADragShowsItsKeysAndKeepsItsHintInTheView) {
    // The selection is taller than the view, so a hint placed at its lower edge would be out of
    // sight; it is expected in the last 16 rows instead.
    Select(Flags::Move, {100, 900, 1});
    // The pane covers the left 100 pixels, so the key hints begin to the right of it, at 111.
    navigator->controlPaneRect = MakeRect({}, {100, 600});
    Send(LeftDown, {400, 300});
    navigator->SetHintText(U"ΔX 1 m, ΔY 2 m");
    Hold(CtrlKey);
    const Picture picture = Draw("Hints");
    const Rect shift = MakeRect({111, 12}, {150, 24}), ctrl = MakeRect({111, 48}, {150, 24});
    EXPECT_GT(Count(picture, shift, green), 100);
    EXPECT_GT(Count(picture, ctrl, red), 100);
    EXPECT_EQ(Count(picture, ctrl, green), 0);
    EXPECT_GT(Count(picture, MakeRect({341, 584}, {100, 16}), red), 100);
}

TEST_F(DrawingTests, ABoxShowsItsNearFacesAndOnlyTheDraggedOneWhileItMoves) {
    Select(Flags::Move, {2, 2, 2});
    // The eye is 3 m up and looks straight ahead. The ray through row 410 passes over the front
    // edge and meets the top face, while the one through row 550 meets the front face about 0.33 m
    // below the middle.
    LookFrom({0, 3, 5}, {0, 3, 0});
    const Picture resting = Draw("Box");
    EXPECT_GT(resting.At(400, 410)[red], 0);
    EXPECT_EQ(resting.At(400, 550)[red], resting.At(400, 410)[red]);
    // This grabs the top face, so the front face must vanish while the drag lasts.
    Send(LeftDown, {400, 410});
    const Picture moving = Draw("BoxMoving");
    EXPECT_GT(moving.At(400, 410)[red], 0);
    EXPECT_EQ(moving.At(400, 550)[red], 0);
}

}  // namespace
}  // namespace UI::Support
