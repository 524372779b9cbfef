/*
 * Checks the blur by running it on a small texture and reading the pixels back, and the inverse
 * tone scale by calling it with known values.
 */
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "UI/Gx/Resources/GaussianBlur.h"
#include "UI/Gx/Resources/ToneScale.h"

namespace UI::Gx {

using Blur = GraphicsTest;

// As SciPy's gaussian_filter1d gives them with sigma 0.21027 * 4, radius 3 and mode "nearest"
TEST_F(Blur, HasGaussianWeightsAndRepeatsTheEdgeOfItsRegion) {
    constexpr float inMiddle[] = {0.00082f, 0.02807f, 0.23395f, 0.47432f,
                                  0.23395f, 0.02807f, 0.00082f};
    // Weights beyond the edge fall on its last texel: 0.47432 + 0.23395 + 0.02807 + 0.00082 =
    // 0.73716.
    constexpr float atEdge[] = {0, 0, 0, 0.00082f, 0.02889f, 0.26284f, 0.73716f};
    // The 9s around the region would spoil the results visibly if the blur read beyond it.
    std::vector<Picture::Pixel> pixels(10 * 10, {9, 9, 9, 9});
    for (int i = 0; i < 7 * 7; ++i)
        pixels[i / 7 * 10 + i % 7] = {float(i == 3 * 7 + 3), float(i == 6 * 7 + 6), 1, 0.5f};
    const TextureHandle texture = CreateTarget(10, 10, Format::Rgba32Float, pixels.data());
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    ApplyGaussianBlur(
        commands, *resources,
        {texture, CreateTarget(10, 10), texture, 0, 3, GaussianBlur::Channels::Rgba, {{7, 7}}});
    commands.Submit();

    const Picture picture = ReadPicture(texture);
    for (int i = 0; i < 7 * 7; ++i) {
        const int x = i % 7, y = i / 7;
        // The blur is separable, so a single bright texel spreads as the product of a weight for x
        // and one for y.
        EXPECT_THAT(picture.At(x, y), testing::Pointwise(testing::FloatNear(2e-4f),
                                                         {inMiddle[x] * inMiddle[y],
                                                          atEdge[x] * atEdge[y], 1.0f, 0.5f}));
    }
    EXPECT_EQ(picture.At(7, 7)[2], 0);
    EXPECT_EQ(ComputeGaussianKernel(40).radius, 31);
    EXPECT_EQ(ComputeGaussianKernel(0).weights[0], 1);
}

TEST(ToneScale, InverseIsThePublishedOne) {
    EXPECT_NEAR(InverseToneScale(4.8f, InitToneScaleParameters(100, 0)), 0.18, 1e-5);
    EXPECT_NEAR(InverseToneScale(7.5f, InitToneScaleParameters(100, 0)), 0.24339, 1e-5);
    EXPECT_NEAR(InverseToneScale(15, InitToneScaleParameters(1000, 0)), 0.39409, 1e-5);
    // Parameters for this display bring 7.5 back to 0.18, where the plain ones above give 0.24339.
    EXPECT_NEAR(InverseToneScale(7.5f, GetDisplayToneScale(7.5f, 100)), 0.18, 1e-5);
}

}  // namespace UI::Gx
