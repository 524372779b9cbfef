/*
 * Measures how bright a beam looks in haze, against arithmetic or against a second measurement. A
 * test adds lamps and boxes of haze to the scene, and Measure aims the narrow camera and averages
 * a small picture. Quality settings are changed between measurements, since different presets have
 * to agree on the same scene.
 */
#include <array>

#include "Lumivex/UI/Gx/Lights/Sources/LightTest.h"
#include "Model/Base/Scenery/ReflectionPlane.h"

namespace UI::Gx {
namespace {

using namespace Model::Base;

// An even beam of 20° and 100,000 cd runs along x, from an apex at (0, 10, 0).
class HazeTest : public LightTest {
protected:
    static constexpr float acrossAtTenMetres = 1.707f;  // cd/m²

    HazeTest() { camera.verticalFieldOfView = 1; }

    LightingFixture& AddBeam(Lamp lamp = {.type = ApertureType::Projector, .lumen = 12'066}) {
        // The lens stands 0.2836 m along x because a beam 10 degrees to each side is 0.2836 * tan
        // 10 = 0.05 m from its axis there, and so starts from a point at x = 0.
        return AddLamp(lamp, {0.2836f, 10, 0}, {10, 10, 0});
    }
    float Measure(const Vector3f& eye, const Vector3f& target) {
        LookAt(eye, target);
        const Picture picture = RenderLight(16, 16);
        float sum = 0;
        for (const Picture::Pixel& pixel : picture.pixels)
            sum += pixel[1];
        return sum / picture.pixels.size();
    }
    float MeasureAcross(float x = 10) { return Measure({x, 10, 8}, {x, 10, 0}); }
};

TEST_F(HazeTest, ABeamIsAsBrightAsArithmeticSaysAtEveryQuality) {
    AddBeam();
    AddHaze();
    constexpr int32_t still = RenderOptions::offlinePreset;
    for (const RenderOptions& each : std::initializer_list<RenderOptions>{
             {.qualityPreset = 0, .adaptiveQuality = false},
             {.qualityPreset = 4, .adaptiveQuality = false},
             {.qualityPreset = still, .offlineVolumetricSamples = 20, .offlineQualityLevel = 0},
             {.qualityPreset = still, .offlineVolumetricSamples = 256, .offlineQualityLevel = 2}}) {
        options = each;
        // The two stills do not set this themselves, and the assignment above resets it to its
        // default.
        options.adaptiveQuality = false;
        EXPECT_NEAR(MeasureAcross(), acrossAtTenMetres, 0.05f * acrossAtTenMetres)
            << each.qualityPreset << ' ' << each.offlineVolumetricSamples;
    }
}

TEST_F(HazeTest, AStillLosesNothingInItsManySmallSteps) {
    AddHaze();
    const Lamp lamp = MakeBar(ApertureType::RoundLed, 2, 0.05f);
    AddBeam(lamp).AffectsLight.SetWithoutUndo(false);
    const float single = MeasureAcross();
    for (int more = 0; more < 7; ++more)
        AddBeam(lamp).AffectsLight.SetWithoutUndo(false);
    options.offlineQualityLevel = 0;
    options.offlineVolumetricSamples = 512;
    // Eight equal beams in one place have to give eight times the light of one. With 512 samples
    // each step adds very little, so light lost to rounding would show here.
    EXPECT_NEAR(MeasureAcross() / single, 8, 0.1f);
}

TEST_F(HazeTest, ItIsSeenFromInsideAndEndsAtBodiesAndAtItsLens) {
    AddBeam();
    AddHaze();
    // Backwards, from the near plane to the end of the haze
    const float along = 0.015f * 0.01243f * 100'000 * (1 / 5.1f - 1 / 90.0f);
    // Light on the axis falls with the square of the distance, so its sum from 5.1 m to 90 m is 1
    // / 5.1 - 1 / 90 = 0.185, which makes 3.45 in all.
    EXPECT_NEAR(Measure({5, 10, 0}, {10, 10, 0}), along, 0.05f * along);
    // At x = -5 the view passes behind the lens.
    EXPECT_EQ(MeasureAcross(-5), 0);
    // The box stands halfway between the camera and the beam and fills the view.
    AddBox({1, 1, 0.1f}, {10, 10, 4});
    EXPECT_EQ(MeasureAcross(), 0);
}

TEST_F(HazeTest, AMirrorShowsIt) {
    AddBeam();
    AddHaze();
    // Seen from the mirror image of the later eye, at y = -3 instead of 3. This has to come before
    // the floor, which would stand in the way.
    const float direct = Measure({10, -3, 8}, {10, 10, 0});
    Model::Base::Material& floor = *AddFloor().MaterialSlot.Material.Get();
    floor.Metallic.SetWithoutUndo(1);
    floor.Roughness.SetWithoutUndo(0);
    ReflectionPlane& plane = Add(std::make_unique<ReflectionPlane>(project.get()));
    plane.Width.SetWithoutUndo(100);
    plane.Depth.SetWithoutUndo(100);
    EXPECT_NEAR(Measure({10, 3, 8}, {10, -10, 0}) / direct, 1, 0.05f);
}

TEST_F(HazeTest, ABeamFinerThanAPixelHasNoGaps) {
    AddHaze();
    AddLamp({.type = ApertureType::Beam, .angle = 1}, {-15, 10, 0}, {15, 12, 0});
    camera.verticalFieldOfView = 20;
    LookAt({0, 11, 120}, {0, 11, 0});
    // The mean light of each sixty-fourth of the picture's width
    const auto measureColumns = [&](int size) {
        // At 512 pixels eight columns fall into each of the 64 means, at 64 one, so that both
        // sizes can be compared directly.
        const Picture picture = RenderLight(size, size);
        std::array<float, 64> means{};
        for (int pixel = 0; pixel < size * size; ++pixel)
            means[pixel % size * 64 / size] += picture.pixels[pixel][1] * 64 / (size * size);
        return means;
    };
    const auto fine = measureColumns(512);
    for (const int32_t preset : {0, 2, RenderOptions::offlinePreset}) {
        options.qualityPreset = preset;
        const auto coarse = measureColumns(64);
        // The picture is 42 m wide at the beam, so its middle half reaches 10.6 m to each side and
        // stays clear of the beam's ends at 15 m.
        for (int column = 16; column < 48; ++column)
            EXPECT_NEAR(coarse[column] / fine[column], 1, 0.3f) << preset << ' ' << column;
    }
}

TEST_F(HazeTest, WhatStandsBeforeItHasNoHalo) {
    AddBeam();
    AddHaze();
    options.qualityPreset = 2;
    LookAt({10, 10, 8}, {10, 10, 0});
    // The edge lies on the border of the haze's texels, and in their middle.
    for (const int edge : {16, 17}) {
        // One pixel is a sixteenth of half the picture, which is 4 * tan 0.5 degrees at the box's
        // distance of 4 m. Edge 16 is the middle, and 17 one pixel to the right.
        const float left = 10 + (edge - 16) / 16.0f * 4 * std::tan(pi / 360);
        Static& screen = AddBox({1, 1, 0.001f}, {left + 0.5f, 10, 4});
        const Picture picture = RenderLight(32, 32);
        for (const int y : {15, 16, 17, 18}) {
            EXPECT_NEAR(picture.At(edge - 1, y)[1], acrossAtTenMetres, 0.05f * acrossAtTenMetres);
            EXPECT_LT(picture.At(edge, y)[1], 0.01f * acrossAtTenMetres);
        }
        // Left standing, the first box would also cover pixel 16, which has to show the beam in
        // the second round.
        Remove(screen);
    }
}

TEST_F(HazeTest, BoxesAreWhereTheyStandAndAddUp) {
    AddBeam();
    EXPECT_EQ(MeasureAcross(), 0);
    AddHaze({40, 20, 30}, {0, 10, 0});
    EXPECT_NEAR(MeasureAcross(), acrossAtTenMetres, 0.05f);
    // The box is 40 m long around x = 0 and ends at 20.
    EXPECT_EQ(MeasureAcross(21), 0);
    AddHaze({4, 6, 6}, {10, 10, 0});
    AddHaze({0, 6, 6}, {10, 10, 0});
    // The 4 m box doubles the haze at x = 10, while the one without width adds nothing, or this
    // would be three times as bright.
    EXPECT_NEAR(MeasureAcross(), 2 * acrossAtTenMetres, 0.1f);
    // Here the large box is alone. The beam is twice as bright at half the distance: four times
    // the light over half the depth.
    EXPECT_NEAR(MeasureAcross(5), 2 * acrossAtTenMetres, 0.1f);
}

TEST_F(HazeTest, FromAfarCellsAreAsBrightAsOneLens) {
    AddHaze();
    Lamp lamp{.type = ApertureType::RoundLed};
    LightingFixture& single = AddBeam(lamp);
    const float expected = MeasureAcross();
    // Otherwise the single lens would add its light to that of the cells.
    Remove(single);

    // Six rows of six cells, 0.02 m apart and centred on the axis, take the place of the default
    // lens.
    lamp.cells.clear();
    for (int cell = 0; cell < 36; ++cell)
        lamp.cells.push_back(
            {cell + 1, {0.02f * (cell % 6) - 0.05f, 0.02f * (cell / 6) - 0.05f}, 0.02f});
    AddBeam(lamp);
    for (const bool merges : {false, true}) {
        options.mergeCellsOffline = merges;
        EXPECT_NEAR(MeasureAcross(), expected, 0.05f * expected) << merges;
    }
}

}  // namespace
}  // namespace UI::Gx
