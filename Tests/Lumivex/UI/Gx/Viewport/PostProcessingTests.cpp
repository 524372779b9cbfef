/*
 * Sends light of one colour through the post-processing and compares the developed pixels with
 * known values. Develop stretches a single texel over the part of the light target that is in use,
 * runs the passes into an output of another size and reads it back. The targets and the
 * PostProcessing object live as long as the test, so the adapted exposure passes from one call to
 * the next, and the order of calls and their seconds matter.
 */
#include "Application/Settings/Configuration.h"
#include "Lumivex/UI/Gx/GraphicsTest.h"
#include "UI/Gx/Scene/RenderCamera.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Viewport/PostProcessing.h"
#include "UI/Gx/Viewport/ScreenPasses.h"

namespace UI::Gx {

using Core::Types::AcesColor;
using Core::Types::Color;
using Core::Types::Composite::Vector3f;

namespace {

// Develops a picture of one colour, which fills only a part of its targets.
class Development : public GraphicsTest {
protected:
    Development() {
        view.hdrOutput = true;
        view.outputColorMode = OutputColorMode::HdrDisplay;  // which is not dithered
        camera.automaticExposure = false;
        camera.bloomAmount = 0;
        camera.whiteBalance = 6504;
    }

    // The grey that the fixed exposure takes to this value
    static Vector3f GetGrey(float exposed) {
        // An exposed value of 1 stands for 500 cd/m², so a grey of 0.18 is a light of 90.
        return AcesColor::XyzToAp1(Color::SrgbToXyz({1, 1, 1})) * (exposed * 500);
    }

    Picture Develop(const Vector3f& light, float seconds = 0) {
        const Picture::Pixel texel{light.x, light.y, light.z, 1};
        const TextureHandle output = CreateTarget(50, 100);
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        // This has to come first, since the copy below writes into the light target that it
        // prepares.
        EXPECT_TRUE(targets.UpdateInternal(commands, {sizes.internal, true, view.hdrOutput}));
        CopyScaled(commands, *resources, {CreateTarget(1, 1, Format::Rgba32Float, &texel), {1, 1}},
                   {targets.light, sizes.requested});
        post.Develop({commands, targets, sizes, view, camera}, output, seconds);
        commands.Submit();
        return ReadPicture(output);
    }

    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    const Application::Configuration configuration{*translator};
    RenderView view{{0, 0, 50, 100}, configuration};
    RenderCamera camera;
    RenderTargets targets{*renderer};
    // The frame fills 40 x 80 of targets of 64 x 128 and is enlarged to an output of 50 x 100, so
    // reading past the used part would show at the right or lower rim.
    const FrameSizes sizes{{64, 128}, {40, 80}};
    PostProcessing post{*resources};
};

}  // namespace

// The values of the reference transforms, as OpenColorIO computes them
TEST_F(Development, GreysFollowThePublishedToneScale) {
    const float greys[] = {0.018f, 0.18f, 1, 16};
    const struct {
        float peak, nits[4];
    } displays[] = {{1000, {0.423f, 15, 107.4f, 620.7f}}, {2000, {0.418f, 15, 118, 913.3f}}};
    view.outputColorMode = OutputColorMode::HdrImage;
    view.midGreyLuminance = 15;
    for (const auto& [peak, nits] : displays) {
        // With the scale equal to the peak, pixels compare directly with the nits of the table. A
        // grey of 0.18 gives 15 at both peaks, as set by midGreyLuminance.
        view.peakLuminance = view.outputScale = peak;
        for (int i = 0; i < 4; ++i) {
            const Picture picture = Develop(GetGrey(greys[i]));
            for (int channel = 0; channel < 3; ++channel)
                EXPECT_NEAR(picture.GetCentre()[channel] / nits[i], 1, 0.005) << peak << " " << i;
        }
    }
}

TEST_F(Development, GreysOfAnOrdinaryScreen) {
    view.hdrOutput = false;
    view.outputColorMode = OutputColorMode::Standard;
    // Encode brings the pixel to the scale of the table, where a grey of 0.18 must land between 75
    // and 79.
    for (const auto& [grey, shown] : {std::pair{0.018f, 6}, {0.18f, 77}, {1, 174}, {4, 230}})
        EXPECT_NEAR(Picture::Encode(Develop(GetGrey(grey)).GetCentre()[1]), shown, 2);
}

TEST_F(Development, UniformLightStaysUniformUpToTheLastRow) {
    // Measured while bloom is still off: a bloom of 0.1 is expected to brighten an even picture by
    // 4.75 percent, the same for every pixel.
    const float expected = Develop(GetGrey(0.18f * 1.0475f)).GetCentre()[1];
    camera.bloomAmount = 0.1f;
    for (const auto& pixel : Develop(GetGrey(0.18f)).pixels)
        ASSERT_NEAR(pixel[1] / expected, 1, 0.004);
}

TEST_F(Development, LightOfTheWhiteBalanceIsNeutral) {
    const Vector3f xy = Color::ChromaticityFromTemperature(camera.whiteBalance = 3200);
    // Dividing by y turns the chromaticity into XYZ with a luminance of 90, which is 0.18 of the
    // 500 that the exposure takes to 1.
    const auto pixel =
        Develop(AcesColor::XyzToAp1(Vector3f{xy.x, xy.y, 1 - xy.x - xy.y} * (90 / xy.y)))
            .GetCentre();
    EXPECT_NEAR(pixel[0] / pixel[1], 1, 0.12);  // D65 lies a little beside the glowing bodies
    EXPECT_NEAR(pixel[2] / pixel[1], 1, 0.12);
}

TEST_F(Development, AutomaticExposureFollowsInHalfASecond) {
    // Half way between lights of 100 and 400 the exposure is set for 250, so a light of 400 then
    // looks like a grey of 0.18 * 400 / 250 = 0.288.
    const float halfWay = Develop(GetGrey(0.18f * 400 / 250)).GetCentre()[1];
    camera.automaticExposure = true;
    EXPECT_NEAR(Develop(GetGrey(100.0f / 500)).GetCentre()[1], 0.075, 0.001);  // at once at first
    // With a time constant of half a second, 0.5 ln 2 seconds leave exp(-ln 2) = 1/2 of the
    // distance. The next call passes no time and must change nothing, and 10 seconds complete the
    // adaptation.
    EXPECT_NEAR(Develop(GetGrey(400.0f / 500), 0.5f * std::log(2.0f)).GetCentre()[1], halfWay,
                0.002);
    EXPECT_NEAR(Develop(GetGrey(400.0f / 500), 0).GetCentre()[1], halfWay, 0.002);
    EXPECT_NEAR(Develop(GetGrey(400.0f / 500), 10).GetCentre()[1], 0.075, 0.001);
    view.options.qualityPreset = RenderOptions::offlinePreset;
    // The offline preset adapts at once, even with no time passed and after a light twenty times
    // as strong.
    EXPECT_NEAR(Develop(GetGrey(20.0f / 500), 0).GetCentre()[1], 0.075, 0.001);
}

TEST_F(Development, ABlackoutIsBlackAndNoNumberSpoilsAPicture) {
    view.hdrOutput = false;
    view.outputColorMode = OutputColorMode::Standard;
    camera.automaticExposure = true;
    camera.bloomAmount = 0.1f;
    // Exposure adapts for 10 seconds to each of these, so a NaN kept in its state would spoil the
    // black and grey pictures that follow.
    for (const float light : {NAN, INFINITY, -1.0f, 65000.0f})
        EXPECT_TRUE(Develop({light, light, light}, 10).IsFinite()) << light;
    EXPECT_THAT(Develop({}, 10).pixels, testing::Each(testing::ElementsAre(0, 0, 0, 1)));
    EXPECT_NEAR(Develop(GetGrey(0.18f), 10).GetCentre()[1], 0.075, 0.004);
}

}  // namespace UI::Gx
