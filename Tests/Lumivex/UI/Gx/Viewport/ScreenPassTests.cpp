/*
 * Runs the depth passes on made-up depths and compares the result texel by texel. Each test fills
 * a texture from a function of x and y, records one pass, submits it and reads the copy back, so
 * the expected value comes from the same function.
 */
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "UI/Gx/Viewport/ScreenPasses.h"

namespace UI::Gx {

using ScreenPassTest = GraphicsTest;

TEST_F(ScreenPassTest, ASmallDepthKeepsBothSidesOfAnEdgeAndTheNearSideOfASlope) {
    const auto shrink = [](float (*getDepth)(int x, int y)) {
        constexpr int size = 32, smallSize = 8;
        std::vector<float> depths;
        for (int i = 0; i < size * size; ++i)
            depths.push_back(getDepth(i % size, i / size));
        const TextureHandle depth = CreateTarget(size, size, Format::R32Float, depths.data());
        const TextureHandle copy = CreateTarget(smallSize, smallSize, Format::R32Float);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        DownsampleDepth(
            commands, *resources, {depth, {size, size}},
            {CreateTarget(smallSize, smallSize, Format::Depth32), {smallSize, smallSize}}, copy);
        commands.Submit();
        return ReadPicture(copy);
    };
    const auto getSlope = [](int x, int y) { return 0.5f + 0.003f * x + 0.01f * y; };
    const Picture slope = shrink(getSlope);
    const Picture edge = shrink([](int x, int) { return x < 14 ? 0.3f : 0.6f; });
    for (int y = 0; y < 8; ++y) {
        // Each small texel stands for 4 x 4 large ones and takes the one at (1, 1) of them: for
        // (1, 0) that is (5, 1), with a depth of 0.5 + 0.015 + 0.01 = 0.525.
        for (int x = 0; x < 8; ++x)
            EXPECT_FLOAT_EQ(slope.At(x, y)[0], getSlope(4 * x + 1, 4 * y + 1)) << x << ", " << y;
        // Column 3 covers columns 12 to 15, and the edge at 14 divides them. Even rows keep the
        // far side and odd rows the near one, so neither is lost.
        EXPECT_EQ(edge.At(3, y)[0], y % 2 ? 0.3f : 0.6f) << y;
    }
}

// In every row alike, however the device rounds
TEST_F(ScreenPassTest, ACopiedDepthIsThatOfTheFartherNeighbour) {
    constexpr int width = 2, height = 1080;
    for (const int farther : {1, -1}) {
        // Depth changes by 1/2160 from row to row, rising downwards for 1 and upwards for -1, so
        // the farther neighbour is below or above.
        const auto getDepth = [&](int y) { return 0.5f + farther * float(y) / (2 * height); };
        std::vector<float> depths;
        for (int i = 0; i < width * height; ++i)
            depths.push_back(getDepth(i / width));
        const TextureHandle depth = CreateTarget(width, height, Format::R32Float, depths.data());
        const TextureHandle copy = CreateTarget(width, height, Format::Depth32);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        CopyDepth(commands, *resources, {depth, {width, height}}, copy);
        commands.Submit();
        const Picture picture = ReadPicture(copy);
        // The outermost row has no farther neighbour and keeps its own depth, hence the clamp.
        // Equality is exact, so depths must be picked and not blended.
        for (int y = 0; y < height; ++y)
            EXPECT_EQ(picture.At(0, y)[0], getDepth(std::clamp(y + farther, 0, height - 1))) << y;
    }
}

}  // namespace UI::Gx
