/*
 * Checks light that reaches surfaces and haze indirectly, against values worked out by hand.
 * EnvironmentTest surrounds a scene with a panorama and looks at the sky, at bodies lit by it and
 * at mirrors; FillTest hangs up a lamp and measures the light that its lit surroundings give back.
 * Both add objects to the project, aim the camera, render a small picture and compare its green
 * channel. The camera and the options stay as set until changed, so later measurements in a test
 * rely on earlier lines.
 */
#include <cmath>
#include <functional>
#include <numbers>

#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/Smoke.h"
#include "UI/Gx/Lights/EnvironmentLighting.h"

namespace UI::Gx {
namespace {

using namespace Model::Base;

constexpr float pi = std::numbers::pi_v<float>;

class EnvironmentTest : public SceneTest {
protected:
    // As half floats
    static constexpr uint16_t one = 0x3C00, notANumber = 0x7E00;

    // The third argument is ignored, so every channel of a texel gets the same value.
    EnvironmentImage& AddPanorama(const std::function<uint16_t(int x, int y)>& getGrey) {
        return Add(MakePanorama(*project, [&](int x, int y, int) { return getGrey(x, y); }));
    }
    float GetLuminance(const Vector3f& eye, const Vector3f& target) {
        // The camera stays here afterwards.
        LookAt(eye, target);
        return RenderLight(16, 16).GetCentre()[1];
    }
};

TEST_F(EnvironmentTest, AWhiteBodyVanishesUnderAnEvenSky) {
    // One texel that is no number must not spoil the rest.
    EnvironmentImage& sky =
        AddPanorama([](int x, int y) { return x == 0 && y == 0 ? notANumber : one; });
    Model::Base::Material& material = *AddBox({1, 1, 1}, {}).MaterialSlot.Material.Get();
    material.BaseColor.SetWithoutUndo(MaterialColor::FromRgb({255, 255, 255}));
    const float background = GetLuminance({0, 5, 5}, {0, 5, 0});
    // A texel of 1 is seen as 500, the measure for the other tests with a panorama too.
    EXPECT_NEAR(background, 500, 5);
    // A white surface gives back all the light it gets, and under an even sky that is the sky's
    // own luminance from every side. The body may therefore not stand out, whether metal or not,
    // rough or smooth.
    for (const float metallic : {0.0f, 1.0f}) {
        for (const float roughness : {0.0f, 0.5f, 1.0f}) {
            material.Metallic.SetWithoutUndo(metallic);
            material.Roughness.SetWithoutUndo(roughness);
            EXPECT_NEAR(GetLuminance({2, 0, 2}, {0, 0, 0.5f}), background, 8)
                << metallic << " " << roughness;
        }
    }
    // The first intensity scales the visible sky and the light on bodies, the second the light on
    // bodies alone: 2 for the background, 2 * 0.25 = 0.5 for the box.
    sky.Intensity.SetWithoutUndo(2);
    sky.LightingIntensity.SetWithoutUndo(0.25f);
    EXPECT_NEAR(GetLuminance({0, 5, 5}, {0, 5, 0}), 2 * background, 5);
    EXPECT_NEAR(GetLuminance({0, 0, 2}, {}), background / 2, 5);
    // The sky was added first, so it has index 0. The box stays and has to turn black, with no
    // light kept from the sky.
    project->Objects.RemoveAt(0);
    EXPECT_EQ(GetLuminance({0, 0, 2}, {}), 0);
}

TEST_F(EnvironmentTest, AnEvenSkyStaysEvenInBothMaps) {
    EnvironmentImage& sky = AddPanorama([](int, int) { return one; });
    const auto expectEven = [](const Picture& picture, float value) {
        for (const Picture::Pixel& pixel : picture.pixels)
            ASSERT_NEAR(pixel[1], value, 0.01f * value);
    };
    // The two views look at opposite corners of a cube, where three faces meet each time, so
    // together they take in all six faces and seams between them.
    camera.verticalFieldOfView = 120;
    for (const float blur : {0.02f, 0.25f, 0.5f, 0.75f, 1.0f}) {
        sky.Blur.SetWithoutUndo(blur);
        for (const float side : {-1.0f, 1.0f}) {
            LookAt({}, {side, side, side});
            expectEven(RenderLight(32, 32), 500);
        }
    }
    const EnvironmentLighting& lighting =
        ProjectRenderer::Get(*project, *renderer, *resources).GetEnvironmentLighting();
    // This map holds the light without the factor of 500, hence the 1 expected below.
    const TextureHandle diffuse = lighting.FindLight(MakeView(8, 8))->diffuse;
    const TextureHandle flat = CreateTarget(32, 32, Format::Rgba16Float);
    for (uint32_t face = 0; face < 6; ++face) {
        CommandBuffer& commands = renderer->AcquireCommandBuffer();
        // ReadPicture takes a flat texture, so the faces of the cube are copied into one, each in
        // turn.
        commands.commands.emplace_back(
            CopyTextureRegionCommand{diffuse, flat, {0, 0, 32, 32}, 0, face});
        commands.Submit();
        expectEven(ReadPicture(flat), 1);
    }
}

TEST_F(EnvironmentTest, TheTableOfReflectanceHasItsIntegrals) {
    // An odd size puts the centre of a texel exactly at 0.5, 0.5, so the middle can be compared
    // without interpolation.
    const TextureHandle target = CreateTarget(255, 255);
    CommandBuffer& commands = renderer->AcquireCommandBuffer();
    DrawFullScreenPass(
        commands, *resources,
        {.program = resources->GetProgram(Shaders::IBLPrecalculateBRDFLUTFS), .target = target});
    commands.Submit();
    const Picture table = ReadPicture(target);
    // In the split-sum method one channel scales the surface's own reflectance and the other is
    // added, so their sum is what a fully reflecting surface gives back. In this corner that is 1
    // - ln 2 = 0.307.
    EXPECT_NEAR(table.At(254, 254)[0] + table.At(254, 254)[1], 1 - std::log(2.0f), 0.005f);
    EXPECT_NEAR(table.GetCentre()[0], 0.835f, 0.005f);
    EXPECT_NEAR(table.GetCentre()[1], 0.022f, 0.002f);
}

TEST_F(EnvironmentTest, BackgroundAndLightTurnWithThePanorama) {
    // Bright above the horizon, on the right of who looks towards -z.
    EnvironmentImage& sky = AddPanorama([](int x, int y) { return x >= 32 && y < 16 ? one : 0; });
    Model::Base::Material& material = *AddBox({1, 1, 1}, {}).MaterialSlot.Material.Get();
    material.BaseColor.SetWithoutUndo(MaterialColor::FromRgb({255, 255, 255}));
    material.Roughness.SetWithoutUndo(1);
    // Up to the right is bright; up to the left and down to the right are dark.
    EXPECT_GT(GetLuminance({0, 5, 0}, {1, 6, -1}), 490);
    EXPECT_EQ(GetLuminance({0, 5, 0}, {-1, 6, -1}), 0);
    EXPECT_EQ(GetLuminance({0, -5, 0}, {1, -6, -1}), 0);
    // The side facing +x has half of its surroundings bright, those above the horizon, and gets
    // half of 500. The opposite side faces the dark half.
    EXPECT_NEAR(GetLuminance({3, 0, 0}, {}), 250, 10);
    EXPECT_LT(GetLuminance({-3, 0, 0}, {}), 5);

    sky.Rotation.SetWithoutUndo(90);
    EXPECT_GT(GetLuminance({0, 5, 0}, {-1, 6, -1}), 490);
    // The bright quarter now lies around -z. The side facing it gets the 250, while the side
    // facing -x sees only half of the bright quarter, which gives 125.
    EXPECT_NEAR(GetLuminance({0, 0, -3}, {}), 250, 10);
    EXPECT_NEAR(GetLuminance({-3, 0, 0}, {}), 125, 10);
    sky.Blur.SetWithoutUndo(1);
    // Straight ahead but below the horizon it would be dark; the blur has to carry light down
    // there.
    EXPECT_GT(GetLuminance({0, -5, 0}, {0, -5.3f, -1}), 50);
}

TEST_F(EnvironmentTest, APanoramaIsAsSharpAheadAsAside) {
    AddPanorama([](int x, int) { return x % 2 ? one : 0; });
    LookAt({}, {0, 0, -1});
    camera.verticalFieldOfView = 90;
    const Picture picture = RenderLight(64, 64);
    float darkest = 500, brightest = 0;  // of the two texels that meet in the middle
    // A stripe is 360 / 64 = 5.6 degrees wide, about three pixels here, so the eight middle pixels
    // hold the core of a dark and of a bright one. A blurred panorama would draw both towards 250.
    for (int x = 28; x < 36; ++x) {
        darkest = std::min(darkest, picture.At(x, 32)[1]);
        brightest = std::max(brightest, picture.At(x, 32)[1]);
    }
    EXPECT_LT(darkest, 100);
    EXPECT_GT(brightest, 400);
}

TEST_F(EnvironmentTest, AMirrorShowsBodiesBeforeTheSky) {
    AddPanorama([](int, int) { return one; });
    // The top of the slab lies at y = 0, level with the reflection plane.
    Model::Base::Material& mirror =
        *AddBox({10, 0.1f, 10}, {0, -0.05f, 0}).MaterialSlot.Material.Get();
    mirror.Metallic.SetWithoutUndo(1);
    mirror.Roughness.SetWithoutUndo(0);
    Model::Base::Material& body = *AddBox({1, 1, 1}, {0, 0.5f, 0}).MaterialSlot.Material.Get();
    for (Model::Base::Material* material : {&mirror, &body})
        material->BaseColor.SetWithoutUndo(MaterialColor::FromRgb({255, 255, 255}));
    ReflectionPlane& plane = Add(std::make_unique<ReflectionPlane>(project.get()));
    plane.Width.SetWithoutUndo(10);
    plane.Depth.SetWithoutUndo(10);
    // Sky, body and mirror should all measure 500, so a gap or a dark fringe in the reflection
    // stands out in any pixel.
    LookAt({0, 1, 4}, {});
    for (const Picture::Pixel& pixel : RenderLight(64, 64).pixels)
        ASSERT_NEAR(pixel[1], 500, 15);  // with no line around the body

    body.BaseColor.SetWithoutUndo(MaterialColor::FromRgb({0, 0, 0}));
    // The ray falls 1 m over 2.5 m, bounces at z = 1.5 and meets the front of the black body at z
    // = 0.5, 0.4 m up. Aimed at x = 2 instead, it passes the body at x = 2.8 and reaches the sky.
    EXPECT_LT(GetLuminance({0, 1, 4}, {0, 0, 1.5f}), 50);
    EXPECT_NEAR(GetLuminance({0, 1, 4}, {2, 0, 1.5f}), 500, 15);
}

TEST_F(EnvironmentTest, GlassBesideAMirrorKeepsItsReflectedSky) {
    AddPanorama([](int, int) { return one; });
    Model::Base::Material& glass =
        *AddBox({10, 0.1f, 10}, {0, -0.05f, 0}).MaterialSlot.Material.Get();
    glass.Transparency.SetWithoutUndo(0.5f);
    glass.Roughness.SetWithoutUndo(0);
    // Measured before the plane exists, as the value that the plane must not change.
    const float expected = GetLuminance({3, 1, 4}, {3, 0, 1.5f});
    ReflectionPlane& plane = Add(std::make_unique<ReflectionPlane>(project.get()));
    // The plane ends at x = 2, while the place looked at is at x = 3, on the glass but outside the
    // mirror.
    plane.Width.SetWithoutUndo(4);
    plane.Depth.SetWithoutUndo(10);
    EXPECT_NEAR(GetLuminance({3, 1, 4}, {3, 0, 1.5f}), expected, 0.01f * expected);
}

// A lamp of 10,000 lm, whose light counts as landing 5 m below it.
class FillTest : public SceneTest {
protected:
    // A fifth of the lumens, spread evenly in all directions: 2000 / 12.57 = 159 cd.
    static constexpr float candela = 0.2f * 10000 / (4 * pi);

    // The fixture is completed once its part and light source are in, and its beam is taken after
    // the project has it. The project owns the fixture, so the returned beam must not be used
    // after the lamp is deleted.
    LightBeam& AddLamp(const Vector3f& position, int cells) {
        auto fixture =
            std::make_unique<LightingFixture>(project.get(), LightingFixture::Types::Plain);
        fixture->Parts.AddWithoutUndo(std::make_unique<LightingFixturePart>(
            project.get(), std::make_unique<LightingFixtureBody>(project.get(), Housing())));
        auto& source = *fixture->LightSources.AddWithoutUndo(
            std::make_unique<LightingFixtureLightSource>(project.get()));
        source.Kind = LightSourceKind::Light;
        source.ApertureType = ApertureType::Projector;
        // The cells are as wide as their distance, so they form a row without gaps.
        for (int cell = 0; cell < cells; ++cell)
            source.Apertures.Append({1, {0.1f * cell, 0}, 0.1f, 0.1f});
        fixture->Complete();
        LightBeam& beam = *Add(std::move(fixture), position).GetBeams()[0];
        beam.EditState([&](LightBeamState& state) {
            state.ThrowsLight = true;
            state.Parameters.Transform = Matrix4f::FromTranslation(position);
            state.Parameters.NarrowProfile = state.Parameters.WideProfile = {
                .FieldAngle = 5, .CutoffAngle = 5, .Lumen = 10000, .TailAngle = 5};
            state.Parameters.CellColors.Count = 1;
            state.Parameters.CellColors[0] = {1, 1, 1};
        });
        return beam;
    }
};

TEST_F(FillTest, LampsWithAndWithoutAnImageLightTheFloorAroundThem) {
    Model::Base::Material& floor =
        *AddBox({40, 0.1f, 40}, {0, -0.05f, 0}).MaterialSlot.Material.Get();
    floor.BaseColor.SetWithoutUndo(MaterialColor::FromRgb({255, 255, 255}));
    LookAt({5, 3, 1}, {5, 0, 0});
    // The sum below starts from this level: 0.5 * 159 cd, over 25 for the 5 m from the cluster to
    // the place seen and a further 25, times 0.764 for the floor's slant, over pi for a white
    // surface: 0.387.
    camera.fillLevel = 0.5f;
    // The floor lies edge-on to the cluster.
    const float expected = 0.5f * candela / (25 + 25) * (1 - std::sqrt(0.5f) / 3) / pi;
    for (const int cells : {1, 3}) {
        AddLamp({0, 5, 0}, cells);
        EXPECT_NEAR(RenderLight(16, 16).GetCentre()[1], expected, 0.03f * expected) << cells;
        // The floor is object 0 and the lamp object 1. The lamp has to go before the next is
        // added, or their light would add up.
        project->Objects.DeleteAt(1);
    }
    EXPECT_EQ(RenderLight(16, 16).GetCentre()[1], 0);

    // The whole image counts, and each change of it.
    LightBeam& beam = AddLamp({0, 5, 0}, 1);
    // The image is a square, in which an iris of 0.5 leaves a disc of pi / 4 * 0.5 * 0.5 = pi /
    // 16. At 0 the iris is open, and setting it a second time must change nothing.
    for (const auto& [iris, share] : {std::pair{0.5f, pi / 16}, {0.0f, 1.0f}, {0.0f, 1.0f}}) {
        beam.EditState([iris = iris](LightBeamState& state) { state.Parameters.Iris = iris; });
        EXPECT_NEAR(RenderLight(16, 16).GetCentre()[1] / expected, share, 0.04f * share);
    }
    beam.EditState([](LightBeamState& state) {
        state.Parameters.NarrowProfile.TailImage = state.Parameters.WideProfile.TailImage =
            LuminosityImage::GenerateFaceImage(ApertureType::Projector, 1, true);
        state.Parameters.Wheels.Count = 1;
        state.Parameters.Wheels[0].Slot = {
            .Kind = FrameState::Kinds::Gobo,
            .GoboType = Gobo::Types::SixFacetsInLine,
            .Segments = Gobo::CreateBuiltInSegments(Gobo::Types::SixFacetsInLine)};
    });
    EXPECT_NEAR(RenderLight(16, 16).GetCentre()[1] / expected, 1, 0.04f) << "a prism keeps it";
}

TEST_F(FillTest, HazeScattersItEvenly) {
    AddLamp({0, 5, 0}, 1);
    Smoke& smoke = Add(std::make_unique<Smoke>(project.get()));
    // Even haze right up to its edges is what the formula below assumes.
    smoke.Variation.SetWithoutUndo(0);
    smoke.EdgeSoftness.SetWithoutUndo(0);
    LookAt({0, 0, 20}, {});
    camera.fillLevel = 1;
    camera.verticalFieldOfView = 2;
    // 10 m through the middle of the cluster. The box fades over its last metres, which counts as
    // half a metre less at each end.
    const float expected = 0.015f / (4 * pi) * candela * 2 * std::atan(4.5f / 5) / 5;
    // The sum is the integral of 1 / (x * x + 25) from -4.5 to 4.5, 0.293, times the scattered
    // share of 159 cd: 0.0557. Each pixel of the middle row has to meet it, so noise fails the
    // test as well as a wrong level.
    const Picture still = RenderLight(64, 64);
    for (int x = 0; x < still.width; ++x)
        ASSERT_NEAR(still.At(x, 32)[1], expected, 0.02f * expected) << "grain at " << x;

    // At this preset single pixels may be grainy, so the mean alone is held to the value.
    options = {.qualityPreset = 2, .adaptiveQuality = false};
    double sum = 0;
    for (const Picture::Pixel& pixel : RenderLight(64, 64).pixels)
        sum += pixel[1];
    EXPECT_NEAR(sum / (64 * 64), expected, 0.02f * expected);
}

}  // namespace
}  // namespace UI::Gx
