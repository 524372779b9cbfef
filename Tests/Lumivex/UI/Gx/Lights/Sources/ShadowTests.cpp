/*
 * Tests the shadows that lamps and bulbs cast on surfaces and in haze, once for each of two
 * quality presets. A test usually measures a lit value first, then adds a caster and measures
 * again, so that light and shade are judged against the same lamp. The casters are placed by
 * simple proportion: one halfway between lamp and floor shades the point at twice its offset.
 * Checks that something is dark are often paired with one that it would be lit without the caster,
 * since a lamp that throws nothing would pass them too.
 */
#include "Lumivex/UI/Gx/Lights/Sources/LightTest.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "UI/Gx/Lights/LightSources.h"

namespace UI::Gx {
namespace {

using Model::Base::Static;

// With the quality presets of both kinds of shadow map
class ShadowTest : public LightTest, public testing::WithParamInterface<int32_t> {
protected:
    // The preset is set before the body of a test runs, so it applies to the first picture too.
    ShadowTest() { options.qualityPreset = GetParam(); }
};
INSTANTIATE_TEST_SUITE_P(, ShadowTest, testing::Values(0, 2));

TEST_P(ShadowTest, FollowsItsCaster) {
    AddFloor();
    AddLamp({.type = ApertureType::Projector, .angle = 40}, {0, 8, 0}, {});
    // The lamp hangs at 8 m above the origin and the caster at 4 m, so a caster at x = 0.75, z =
    // 0.5 shades the point at x = 1.5, z = 1.
    const Vector3f first{1.5f, 0, 1}, second{-1.5f, 0, 1};
    const float lit = MeasureLux(first);
    ASSERT_GT(lit, 100);

    Static& caster = AddMattBox({0.5f, 0.1f, 0.5f}, {0.75f, 4, 0.5f});
    // The three mirrored points must stay lit, which catches a shadow map that is flipped along
    // either axis.
    EXPECT_LT(MeasureLux(first), 0.01f * lit);
    for (const Vector3f& mirrored : {second, Vector3f{1.5f, 0, -1}, Vector3f{-1.5f, 0, -1}})
        EXPECT_NEAR(MeasureLux(mirrored), lit, 0.04f * lit);

    // Moves the caster of the scene already drawn, so a map kept from the last picture would leave
    // the shadow at the first point.
    caster.SetSceneTransformation(Matrix4f::FromTranslation({-0.75f, 4, 0.5f}), false);
    EXPECT_NEAR(MeasureLux(first), lit, 0.04f * lit);
    EXPECT_LT(MeasureLux(second), 0.01f * lit);

    Model::Base::Material& material = *caster.MaterialSlot.Material.Get();
    // At this transparency the box counts as casting no shadow at all, rather than as taking a
    // tenth of the light.
    material.Transparency.SetWithoutUndo(0.9f);
    EXPECT_NEAR(MeasureLux(second), lit, 0.04f * lit) << "clear glass";
    // Made opaque and dark again first, so that only the switch below can bring the light back.
    material.Transparency.SetWithoutUndo(0);
    EXPECT_LT(MeasureLux(second), 0.01f * lit);

    caster.AffectsLight.SetWithoutUndo(false);
    EXPECT_NEAR(MeasureLux(second), lit, 0.04f * lit);
}

// It lies on a floor, and behind a ground row that hides it from the stalls.
TEST_P(ShadowTest, WhatLiesBesideABarLeavesItsLight) {
    Lamp bar = MakeBar(ApertureType::RoundLed, 12, 0.1f);
    bar.angle = 40;
    AddLamp(bar, {0, 0.15f, 0}, {0, 1.15f, -2});
    AddMattBox({10, 6, 0.1f}, {0, 3.01f, -2.05f});
    const Vector3f front{0, 0, 1};
    const float heights[] = {0.3f, 0.6f, 1, 1.5f, 2};
    float lit[std::size(heights)];
    const auto measure = [&](size_t i) { return MeasureLux({0, heights[i], -2}, front); };
    // Measured with nothing but the wall. The floor right below the bar and the ground row behind
    // it come later, and must not take any of this light.
    for (size_t i = 0; i < std::size(heights); ++i)
        lit[i] = measure(i);
    AddFloor();
    AddMattBox({6, 0.4f, 0.02f}, {0, 0.2f, 0.15f});
    for (size_t i = 0; i < std::size(heights); ++i)
        EXPECT_NEAR(measure(i), lit[i], 0.05f * lit[i]) << heights[i];

    // Stands between the bar and the wall, and shows that the bar does cast shadows; otherwise the
    // checks above would pass without any.
    AddMattBox({0.4f, 1, 0.1f}, {0, 0.5f, -1});
    EXPECT_LT(measure(1), 0.1f * lit[1]);
}

// More than are drawn together, in several layers
TEST_P(ShadowTest, EachOfManyLampsHasItsOwn) {
    constexpr int count = 18;
    AddFloor();
    const auto getPlace = [](int lamp) { return 6.0f * (lamp - count / 2); };
    // Every third lamp has its caster towards +z and the others towards -z, so many mix-ups of
    // maps between two lamps would put a shadow on the wrong side.
    const auto getSide = [](int lamp) { return lamp % 3 == 0 ? 0.4f : -0.4f; };
    for (int lamp = 0; lamp < count; ++lamp) {
        const float x = getPlace(lamp);
        // The lamps are 6 m apart, and at 60° from a height of 4 m a beam reaches only about 2.3 m
        // to each side, so neighbours do not light each other's points.
        AddLamp({.type = ApertureType::Beam, .angle = 60}, {x, 4, 0}, {x, 0, 0});
        // At half the height, the box from 0.05 to 0.55 m off the axis shades the floor from about
        // 0.1 to 1.1 m, which includes the point at 0.4 m but not its mirror image.
        AddMattBox({1, 0.1f, 0.5f}, {x, 2, getSide(lamp) * 0.75f});
    }
    for (const int lamp : {0, 1, 3, 4, 14, 15, 16, 17}) {
        const float lit = MeasureLux({getPlace(lamp), 0, -getSide(lamp)});
        EXPECT_GT(lit, 100) << lamp;
        EXPECT_LT(MeasureLux({getPlace(lamp), 0, getSide(lamp)}), 0.01f * lit) << lamp;
    }
}

TEST_P(ShadowTest, AStillBetweenTwoFramesGetsMapsOfItsOwnKind) {
    AddFloor();
    AddLamp({.type = ApertureType::Beam}, {0, 4, 0}, {});
    const float lit = MeasureLux({});
    RenderView view = MakeView(16, 16);
    view.purpose = RenderPurpose::HdrImage;
    view.hdrOutput = true;
    const TextureHandle output = CreateTarget(16, 16, Format::Rgba16Float);
    // Drawn by the same viewport and with the offline preset, right after a picture with the
    // preset of the test, so maps made for the one must not serve the other.
    viewport.Render(output, view, camera, {RenderOptions::offlinePreset, false, 16});
    EXPECT_NEAR(ReadPicture(output).GetCentre()[1] * pi / reflectedShare, lit, 0.04f * lit);
    // The brightness alone would not tell which kind of map was used, so its format is checked as
    // well.
    EXPECT_EQ(ProjectRenderer::Get(*project, *renderer, *resources)
                  .GetLightSources()
                  .GetGroups()[0]
                  .shadowFormat,
              Format::Rgba32Float);
}

TEST_P(ShadowTest, IsDarkCloseBehindItsCasterFarFromTheLamp) {
    AddFloor();
    AddLamp({.type = ApertureType::Projector, .angle = 10}, {0, 20, 0}, {});
    const float lit = MeasureLux({});
    // The floor is only 0.39 m behind the caster but 20 m from the lamp, some 2 % of the whole
    // depth. A tolerance in the depth test that grows too much with distance would let light in
    // here.
    AddMattBox({1, 0.02f, 1}, {0, 0.4f, 0});
    EXPECT_LT(MeasureLux({}), 0.05f * lit);
}

// Each lamp hangs 30° above the horizon, and shines with its faint tail.
TEST_P(ShadowTest, PerformersDrapesAndCornersLookRightUnderEveryLamp) {
    using enum ApertureType;
    constexpr struct {
        ApertureType type;
        float angle, away;
        float contact = 0.15f;  // metres behind a performer where the shadow is dark
    } lamps[] = {{Profile, 25, 9},         {Fresnel, 25, 12},        {Fresnel, 50, 9},
                 {SymmetricFlood, 120, 6}, {RectangularLed, 100, 9}, {RectangularLed, 120, 9},
                 {Profile, 5, 120, 0.5f}};
    const Vector3f front{0, 0, -1};
    AddFloor();
    for (const auto& each : lamps) {
        SCOPED_TRACE(testing::Message() << int(each.type) << ", " << each.angle << "°");
        // Puts the lens at the distance away from a point 1 m above the origin: half of it upwards
        // and 0.866 of it back is the direction at 30°.
        LightingFixture& lamp =
            AddLamp({.type = each.type, .angle = each.angle, .lumen = 1e5f * each.away},
                    {0, 1 + each.away / 2, -0.866f * each.away}, {0, 1, 0});
        Edit(lamp, [](BeamState& state) { state.Photometry = true; });
        // The performer is 0.3 m deep, so its back is at z = 0.15 and the contact distance counts
        // from there. The drape fills z = 0 to 0.02, so its lit front is at zero, with one point
        // just before it and one close behind.
        const Vector3f behind{0, 0, 0.15f + each.contact}, close{0, 0, 0.2f}, before{0, 0, -0.05f},
            onDrape{0, 0.1f, 0};
        const float litBehind = MeasureLux(behind), litClose = MeasureLux(close),
                    litBefore = MeasureLux(before);

        Static& performer = AddMattBox({0.45f, 1.75f, 0.3f}, {0, 0.875f, 0});
        EXPECT_LT(MeasureLux(behind), 0.1f * litBehind);
        Remove(performer);

        Static& drape = AddMattBox({8, 5, 0.02f}, {0, 2.5f, 0.01f});
        EXPECT_LT(MeasureLux(close), 0.05f * litClose);
        EXPECT_NEAR(MeasureLux(before), litBefore, 0.05f * litBefore);
        const float onShadedDrape = MeasureLux(onDrape, front);
        // With the drape out of the shadow map but still in the picture, any difference is a
        // shadow that it throws on itself.
        drape.AffectsLight.SetWithoutUndo(false);
        const float litOnDrape = MeasureLux(onDrape, front);
        EXPECT_NEAR(onShadedDrape, litOnDrape, 0.1f * litOnDrape);
        Remove(drape);
        Remove(lamp);
    }
}

// The lamp turns about its lens, so the shadows of the two tubes should not change.
TEST_P(ShadowTest, OfThinThingsHoldStillWhileALampPans) {
    using enum ApertureType;
    // The coarser preset may change more from one step to the next.
    const float mostJump = GetParam() == 0 ? 0.5f : 0.22f;  // of the brightness, as eyes see it
    const Vector3f lens{0, 9, 0};
    // A tenth of a degree per step, about a slanted axis, so that the shadows cross the pixels of
    // the map in both directions. The pivot is the lens; about any other point the lamp would move
    // and so would the shadows.
    const Matrix4f turn = Model::Base::MakeRotation({1, 0, 0.3f}, 0.1f * pi / 180, lens);
    AddFloor();
    camera.verticalFieldOfView = 40;
    // The eye is below the tubes, so it sees only the floor and their shadows, about 7 cm wide at
    // some 17 mm a pixel.
    LookAt({0, 1.5f, 0.001f}, {});
    for (const auto& [type, angle] : {std::pair(RoundLed, 25), {Fresnel, 50}, {Profile, 26}}) {
        SCOPED_TRACE(angle);
        LightingFixture& lamp = AddLamp({.type = type, .angle = float(angle)}, lens, {});
        // Taken before the tubes are added, as the full brightness for the scale below.
        const float lit = RenderLight(64, 64).GetCentre()[1];
        const auto see = [&](const Picture::Pixel& pixel) { return std::sqrt(pixel[1] / lit); };
        Static* const tubes[] = {&AddMattBox({4, 0.05f, 0.05f}, {0, 2.5f, -0.2f}),
                                 &AddMattBox({4, 0.05f, 0.05f}, {0, 2.5f, 0.2f})};
        Picture before = RenderLight(64, 64);
        float jump = 0, darkest = 1;
        for (int step = 0; step < 9; ++step) {
            Edit(lamp, [&](BeamState& state) {
                state.Parameters.Transform = state.Parameters.Transform * turn;
            });
            const Picture now = RenderLight(64, 64);
            for (size_t i = 0; i < now.pixels.size(); ++i) {
                // Compares with the step before and not with the first picture, because a sudden
                // change is what the eye notices as flicker.
                jump = std::max(jump, std::abs(see(now.pixels[i]) - see(before.pixels[i])));
                darkest = std::min(darkest, see(now.pixels[i]));
            }
            before = now;
        }
        EXPECT_LT(jump, mostJump);
        // As a square root, 0.7 means less than half the light. Without this check, tubes that
        // cast no shadow would hold perfectly still and pass.
        EXPECT_LT(darkest, 0.7f);
        for (Static* tube : tubes)
            Remove(*tube);
        Remove(lamp);
    }
}

TEST_P(ShadowTest, ABoardIsDarkBelowTheLightOnIt) {
    AddFloor();
    const auto renderBelow = [&] {
        camera.verticalFieldOfView = 90;
        LookAt({0, 1.5f, 0.001f}, {});
        return RenderLight(200, 200);
    };
    // The top of the board is at 2 m, so the smallest gap brings the bulb almost into contact with
    // it.
    for (const float gap : {0.06f, 0.3f, 1.0f}) {
        auto& bulb = AddBulb({0, 2 + gap, 0}, 50'000);
        Static& board = AddMattBox({12, 0.04f, 12}, {0, 1.98f, 0});
        const auto isLit = [](const Picture::Pixel& pixel) { return pixel[1] > 0.5f; };
        EXPECT_EQ(std::ranges::count_if(renderBelow().pixels, isLit), 0) << gap;
        board.AffectsLight.SetWithoutUndo(false);
        // Shows that the floor would be lit if the board let the light pass, so the zero count
        // above is due to its shadow.
        EXPECT_TRUE(isLit(renderBelow().GetCentre()));
        Remove(board);
        Remove(bulb);
    }
}

TEST_P(ShadowTest, NoLightComesThroughATableUnderAGrating) {
    AddFloor();
    AddLamp({.type = ApertureType::Projector, .angle = 50}, {0, 8, 0}, {});
    const float lit = MeasureLux({});
    // The table is the caster nearest to the floor; the bar and the grating above it lie at other
    // depths in the same map. Their edges must not lighten the shade under the table.
    AddMattBox({3, 0.1f, 3}, {0, 0.8f, 0});
    AddMattBox({3, 0.05f, 0.3f}, {0, 4, 0});
    for (int bar = -7; bar <= 7; ++bar)
        AddMattBox({0.05f, 0.02f, 3}, {bar * 0.2f, 1.2f, 0});
    for (int i = 0; i < 20; ++i) {
        // Steps along x while z runs through five rows from -0.6 to 0.6, so that the points fall
        // under bars, gaps and edges. All of them lie well inside the shadow of the table.
        const Vector3f point{-1 + i * 0.1f, 0, (i % 5 - 2) * 0.3f};
        EXPECT_LT(MeasureLux(point), 0.02f * lit) << point.x << ", " << point.z;
    }
}

TEST_P(ShadowTest, NorThroughARiserUnderATruss) {
    AddFloor();
    AddLamp({.type = ApertureType::Fresnel, .angle = 48}, {0, 9, 0}, {});
    camera.verticalFieldOfView = 110;
    // The eye is just under the riser, whose lower face is at 0.46 m, and so sees about 1.3 m of
    // floor that should be wholly dark.
    LookAt({0, 0.44f, 0.001f}, {});
    const float lit = RenderLight(64, 64).GetCentre()[1];
    AddMattBox({6, 0.04f, 3}, {0, 0.48f, 0});
    for (const float height : {3.8f, 4.2f}) {
        for (const float z : {-0.2f, 0.2f})
            AddMattBox({6, 0.05f, 0.05f}, {0, height, z});
    }
    // Looks for the brightest pixel, since light that leaks along the edges of the truss would
    // show as thin lines and vanish in a mean.
    float most = 0;
    for (const Picture::Pixel& pixel : RenderLight(64, 64).pixels)
        most = std::max(most, pixel[1]);
    EXPECT_LT(most, (GetParam() == 0 ? 0.1f : 0.02f) * lit);
}

TEST_P(ShadowTest, ASurfaceInGrazingLightDoesNotShadeItself) {
    Static& floor = AddFloor();
    AddLamp({.type = ApertureType::Fresnel, .angle = 50}, {0, 1.5f, -8}, {});
    AddBulb({20, 0.5f, 0}, 5000);
    // The first two points are lit mainly by the lamp and the other two by the bulb. At the
    // farthest of each pair the light comes in at only about 7° and 4° above the floor.
    for (const Vector3f& point :
         {Vector3f{0, 0, -3}, Vector3f{1, 0, 4}, Vector3f{22, 0, 1}, Vector3f{26, 0, -3}}) {
        // Without the floor in the shadow map there is nothing that could shade it, so this is the
        // value to keep.
        floor.AffectsLight.SetWithoutUndo(false);
        const float lit = MeasureLux(point);
        floor.AffectsLight.SetWithoutUndo(true);
        EXPECT_NEAR(MeasureLux(point), lit, 0.05f * lit) << point.x << ", " << point.z;
    }
}

TEST_P(ShadowTest, ABulbCastsThemTheRightWayRoundOnAllSixSides) {
    AddBulb({100, 0, 0}, 500);  // takes the first cube
    AddBulb({}, 5000);
    const Vector3f axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    for (int face = 0; face < 6; ++face) {
        // Faces 0 to 2 look along +x, +y and +z, and 3 to 5 the opposite way. The two other axes
        // follow in cyclic order, so the same offsets serve on each face.
        const Vector3f ahead = axes[face % 3] * (face < 3 ? 1.0f : -1.0f);
        const Vector3f right = axes[(face + 1) % 3], up = axes[(face + 2) % 3];
        Static& wall = AddMattBox((right + up) * 8 + axes[face % 3] * 0.1f, ahead * 4.05f);
        // Halfway between the bulb and the point at 2 right and 1 up on the wall, which stands 4 m
        // away.
        Static& caster = AddMattBox({0.3f, 0.3f, 0.3f}, ahead * 2 + right + up * 0.5f);
        EXPECT_LT(MeasureLux(ahead * 4 + right * 2 + up, -ahead), 0.2f) << face;
        // Mirror images of the shaded point and the one with its axes swapped, to catch a face
        // that is flipped or turned. All are √21 m from the bulb: 5000 / 4π × 4 / 21^1.5 is about
        // 16.5 lux.
        for (const Vector3f& mirrored : {right * 2 - up, up - right * 2, right + up * 2})
            EXPECT_NEAR(MeasureLux(ahead * 4 + mirrored, -ahead), 16.5f, 0.9f) << face;
        Remove(wall);
        Remove(caster);
    }
}

TEST_P(ShadowTest, CutsAShaftOutOfTheHaze) {
    AddHaze();
    AddLamp({.type = ApertureType::Projector}, {0, 10, 0}, {});
    camera.verticalFieldOfView = 20;
    LookAt({0, 0, 12}, {});
    const Picture before = RenderLight(64, 64);
    Static& caster = AddMattBox({1, 0.1f, 2}, {0.5f, 6, 0});  // over one half of the beam
    const Picture after = RenderLight(64, 64);
    // Column 46 looks into the haze about 1 m to the right of the axis, below the caster, and
    // column 18 at nearly the same distance to the left, where nothing blocks the beam. The beam
    // must be visible there to begin with.
    ASSERT_GT(before.At(46, 32)[1], 0.5f);
    EXPECT_LT(after.At(46, 32)[1], 0.02f * before.At(46, 32)[1]);
    EXPECT_NEAR(after.At(18, 32)[1], before.At(18, 32)[1], 0.04f * before.At(18, 32)[1]);

    // Before its caster the haze is lit, all the way from the lens.
    LookAt({6, 8.5f, 0}, {0, 8.5f, 0});
    // This view spans heights from about 7.4 to 9.6 m, wholly above the caster at 6 m, so the
    // middle column must look the same with and without it.
    const Picture shaded = RenderLight(64, 64);
    Remove(caster);
    const Picture lit = RenderLight(64, 64);
    for (int y = 0; y < 64; ++y)
        EXPECT_NEAR(shaded.At(32, y)[1], lit.At(32, y)[1], 0.04f * lit.At(32, y)[1]) << y;
}

}  // namespace
}  // namespace UI::Gx
