/*
 * Renders lamps over a matt floor and checks the pictures against photometric arithmetic: lumens,
 * candela, solid angles and the inverse square law. The floor is laid before a test adds its
 * lamps, since the lumens are read from the light it sends back. A test then edits a lamp's beam
 * state, measures again, and in loops removes the lamp before the next case so that their light
 * does not add up. Other tests aim the camera at the lens or housing and judge the pixels
 * themselves. Camera, render options and scene last for the whole test, so a setting holds until
 * something changes it.
 */
#include "Lumivex/UI/Gx/Lights/Sources/LightTest.h"
#include "Model/Base/Project/ModelResources.h"

namespace UI::Gx {
namespace {

using namespace Model::Base;

class SurfaceLightTest : public LightTest {
protected:
    SurfaceLightTest() { AddFloor(); }

    // Sums the lux on the floor, out to that many metres from the origin.
    float MeasureLumens(float reach) {
        constexpr int size = 128;
        // Half of this angle is 5 degrees, so from a height of reach / tan(5°) the picture spans
        // the floor from -reach to reach. For a reach of 3 the eye is 34.3 m up.
        camera.verticalFieldOfView = 10;
        LookAt({0, reach / std::tan(5 * pi / 180), 0.001f}, {});
        // A double, because thousands of small values added to a growing float would lose digits.
        double sum = 0;
        for (const Picture::Pixel& pixel : RenderLight(size, size).pixels)
            sum += pixel[1];
        // A matt floor under E lux sends back E * reflectedShare / pi, so the inverse turns pixels
        // into lux. The square is the floor area of one pixel: for a reach of 3 it is 0.047 m
        // wide, or 0.0022 m². Light that lands outside the picture is not counted, so the reach
        // must enclose the whole beam.
        return float(sum) * pi / reflectedShare * std::pow(2 * reach / size, 2.0f);
    }
};

TEST_F(SurfaceLightTest, AnEvenBeamGivesItsLumensOverItsSolidAngleAtEveryQuality) {
    AddLamp({.type = ApertureType::Projector}, {0, 10, 0}, {});
    for (const int32_t preset : {0, 2, RenderOptions::offlinePreset}) {
        options.qualityPreset = preset;
        EXPECT_NEAR(MeasureLux({}), 784, 784 * 0.04f) << preset;
    }
    // 10'000 lumens at 784 lux fill about 12.8 m², a square that ends 1.79 m from its middle. So
    // 1.7 m along both axes is still lit, which a round beam would miss, and 1.95 m is dark. These
    // two run at the last preset of the loop.
    EXPECT_GT(MeasureLux({1.7f, 0, 1.7f}), 600);
    EXPECT_EQ(MeasureLux({1.95f, 0, 0}), 0);
}

TEST_F(SurfaceLightTest, EdgesOfLightAreTheSameFarFromTheOrigin) {
    const auto render = [&](const Vector3f& venue) {
        AddMattBox({20, 0.1f, 20}, venue + Vector3f{0, -0.05f, 0});
        AddLamp({}, venue + Vector3f{3, 6, 3}, venue);
        LookAt(venue + Vector3f{0, 2, 6}, venue);
        return RenderLight(128, 64);
    };
    // At 16'384 m neighbouring floats are about 2 mm apart, so shadow and edge arithmetic done in
    // world coordinates would show here. The first venue stays in the scene while the second is
    // rendered.
    const Picture near = render({}), far = render({16'384, 0, 16'384});
    for (size_t pixel = 0; pixel < near.pixels.size(); ++pixel)
        ASSERT_NEAR(far.pixels[pixel][1], near.pixels[pixel][1], 0.1f * near.GetCentre()[1]);
}

TEST_F(SurfaceLightTest, AFloorDoesNotShadeItselfHoweverFarTheEye) {
    AddLamp({.type = ApertureType::Projector}, {0, 2, 0}, {});
    // What a pixel should hold: the inverse of the conversion in MeasureLumens.
    const float expected = MeasureLux({}) * reflectedShare / pi;
    camera.verticalFieldOfView = 0.1f;
    // The eye is 89 m away at the first step, where the picture covers only 0.16 m, well inside
    // the beam. The odd step varies the distance, so that a shadow offset that works at just some
    // distances is caught.
    for (float metres = 80; metres < 160; metres += 5.3f) {
        LookAt({metres, metres / 2, 0}, {});
        EXPECT_NEAR(RenderLight(16, 16).GetCentre()[1], expected, 0.05f * expected) << metres;
    }
}

TEST_F(SurfaceLightTest, ABulbGivesItsLumensAllRound) {
    AddBulb({0, 2, 0}, 500);
    // 500 lm over the whole sphere are 500 / (4 * pi) = 39.8 cd, and at 2 m that is 39.8 / 4 =
    // 9.95 lux.
    EXPECT_NEAR(MeasureLux({}), 9.95f, 0.2f);
}

TEST_F(SurfaceLightTest, AMeasuredLampReachesItsCandela) {
    for (const float power : {1, 4}) {  // of the cosine: a flat panel, and a wash
        IesData::Values angles, planes, samples;
        planes.Append(0);
        for (float angle = 0; angle <= 90; ++angle) {
            angles.Append(angle);
            // Rounding can put the cosine of 90 degrees just below zero, and the clamp keeps a
            // negative candela out of the web.
            samples.Append(1000 * std::pow(std::max(std::cos(angle * pi / 180), 0.0f), power));
        }
        LightingFixture& lamp = AddLamp(
            {.type = ApertureType::RectangularLed,
             .web = new IesData(1, std::move(angles), std::move(planes), std::move(samples))},
            {0, 10, 0}, {});
        Edit(lamp, [](BeamState& state) { state.Photometry = true; });
        const float peak = (power + 1) * 10'000 / (2 * pi) / 100;
        EXPECT_NEAR(MeasureLux({}), peak, 0.03f * peak) << power;
        // At 30 degrees off the axis the web gives cos^n, the longer way to the floor cos², and
        // the slanting arrival another cos, hence power + 3. For n = 1 that is 0.5625 of the peak.
        EXPECT_NEAR(MeasureLux({10 * std::tan(pi / 6), 0, 0}),
                    peak * std::pow(std::cos(pi / 6), power + 3), 0.02f * peak)
            << power;
        Remove(lamp);
    }
}

TEST_F(SurfaceLightTest, AllLumensArriveAtAnyZoomAndThroughFrostAndPrisms) {
    using enum ApertureType;
    using enum Gobo::Types;
    // The reach has to enclose the light at the given height. A 50 degree beam from 5 m ends at
    // 2.33 m, inside a reach of 3, while zoomed to 5 degrees it ends at 0.22 m, inside 0.6. A
    // needlessly large reach would leave few pixels on the spot.
    struct {
        Lamp lamp;
        float zoom, frost, reach;
        Gobo::Types prism = Gobo::Types::Image;  // none
        float blend = 1, height = 5;
    } cases[] = {{{.angle = 50, .narrowAngle = 5}, 0, 0, 3},
                 {{.angle = 50, .narrowAngle = 5}, 0.5f, 0, 2},
                 {{.angle = 50, .narrowAngle = 5}, 1, 0, 0.6f},
                 {{.type = Par, .angle = 60}, 0, 0, 7},
                 {{.type = Fresnel, .angle = 30}, 0, 1, 4},
                 {{.type = SymmetricFlood, .angle = 50}, 0, 0, 6},
                 {MakeBar(RoundLed, 6, 0.1f), 0, 0, 3},
                 {MakeBar(RectangularLed, 40, 0.02f), 0, 0, 3},
                 {MakeBar(RoundLed, 4, 0.25f), 0, 0, 0.8f, {}, 1, 0.1f},
                 {{.type = Beam, .angle = 10}, 0, 0, 3, FourFacets},
                 {MakeBar(RoundLed, 6, 0.1f), 0, 0, 5, FourFacets},
                 {{.angle = 40}, 0, 0, 20, SixFacetsInLine},
                 {{.angle = 40}, 0, 0, 20, SixFacetsInLine, 0.4f}};
    for (auto& each : cases) {
        each.lamp.housing.BodyWidth = each.lamp.housing.BodyHeight = 0.001f;  // hides no floor
        LightingFixture& lamp = AddLamp(each.lamp, {0, each.height, 0}, {});
        Edit(lamp, [&](BeamState& state) {
            state.Parameters.Zoom = each.zoom;
            state.Parameters.Frost = each.frost;
            state.Parameters.Wheels.Count = 1;
            state.Parameters.Wheels[0].NextSlot = {
                .Kind = FrameState::Kinds::Gobo,
                .GoboType = each.prism,
                .Segments = Gobo::CreateBuiltInSegments(each.prism)};
            state.Parameters.Wheels[0].Blend = each.blend;
        });
        // Zoom, frost and prisms may only move the light about, so the same 10'000 lm must arrive
        // in every case. The number printed is the index of the case.
        EXPECT_NEAR(MeasureLumens(each.reach), 10'000, 500) << &each - cases;
        Remove(lamp);
    }
}

TEST_F(SurfaceLightTest, ALongLensLightsAWallBesideItEvenly) {
    Lamp batten = MakeBar(ApertureType::RectangularLed, 1, 1);
    batten.cells[0].DimB = 0.05f;
    batten.lumen = 1000;
    AddLamp(batten, {0, 0.3f, 0}, {});
    const float middle = MeasureLux({});
    // This point is as far aside as the lens is high, so a single point with equal intensity all
    // round would give just cos³(45°) = 0.35 of the middle here. Only light gathered along the
    // length of the lens comes within 5 %.
    EXPECT_NEAR(MeasureLux({0.3f, 0, 0}), middle, 0.05f * middle);
}

TEST_F(SurfaceLightTest, OnlyLampsThatThrowLightAddToTheOthers) {
    options.qualityPreset = 0;  // whose shadows are the quickest
    // With two cells it needs no image, which would take most of the time.
    const Lamp even{.type = ApertureType::Projector,
                    .lumen = 100,
                    .cells = {{1, {-0.025f, 0}, 0.05f, 0.1f}, {2, {0.025f, 0}, 0.05f, 0.1f}}};
    for (int lamp = 0; lamp < 130; ++lamp)  // more than one group holds
        AddLamp(even, {0, 10, 0}, {});
    // Each lamp has a hundredth of the lumens that give 784 lux, so 7.84 lux, and 130 of them give
    // 1019. That lies within 50 of the rounded 1040.
    EXPECT_NEAR(MeasureLux({}), 130 * 8, 50);

    // 5 m aside is beyond the beams of the weak lamps, so this lamp alone lights the point and
    // switching it off must leave exactly zero.
    LightingFixture& strong = AddLamp({.type = ApertureType::Projector}, {5, 10, 0}, {5, 0, 0});
    EXPECT_NEAR(MeasureLux({5, 0, 0}), 784, 40);
    strong.ThrowsLightOverride.SetWithoutUndo(false);
    EXPECT_EQ(MeasureLux({5, 0, 0}), 0);
}

TEST_F(SurfaceLightTest, CellsKeepTheirColoursBehindAFilterAndFollowFrost) {
    Lamp bar = MakeBar(ApertureType::RoundLed, 2, 0.5f);
    bar.angle = 5;
    // Cells are numbered from 1, so this one takes its colour from CellColors[299]. The first cell
    // reads entry 0, which stays black.
    bar.cells[1].Cell = 300;
    LightingFixture& lamp = AddLamp(bar, {0, 2, 0}, {});
    Edit(lamp, [](BeamState& state) {
        state.Parameters.CellColors.Count = 300;
        state.Parameters.CellColors.fill({});
        state.Parameters.CellColors[299] = {1, 1, 0};
        state.Parameters.SlotFrames.Count = 1;
        state.Parameters.SlotFrames[0] = {.Kind = FrameState::Kinds::Filter,
                                          .FilterColor = {0.5f, 1, 1}};
    });
    // The cells are 0.5 m apart, and a 5 degree beam is just 0.09 m in radius after 2 m, so each
    // point sees one cell.
    EXPECT_EQ(MeasureColor({-0.25f, 0, 0}), Vector3f());
    const Vector3f lit = MeasureColor({0.25f, 0, 0});
    EXPECT_GT(lit.y, 100);
    // Filter times cell colour is (0.5, 1, 1) * (1, 1, 0) = (0.5, 1, 0).
    EXPECT_NEAR(lit.x / lit.y, 0.5f, 0.02f);
    EXPECT_EQ(lit.z, 0);

    Edit(lamp, [](BeamState& state) { state.Parameters.Frost = 1; });
    EXPECT_LT(MeasureLux({0.25f, 0, 0}), 0.97f * lit.y);
}

TEST_F(SurfaceLightTest, BladesAndBarnDoorsCutTheSameSides) {
    LightingFixture& lamp = AddLamp({}, {0, 10, 0}, {});
    // In the order of the blades: the side of the floor that each one darkens without rotation.
    const Vector3f sides[] = {{0, 0, -1}, {-1, 0, 0}, {0, 0, 1}, {1, 0, 0}};
    for (const bool hasDoors : {false, true}) {
        for (const size_t turns : {0, 1}) {
            for (size_t blade = 0; blade < 4; ++blade) {
                Edit(lamp, [&](BeamState& state) {
                    state.ExternalShutters = hasDoors;
                    // Clears the blade of the previous pass, so that a single one is in the beam.
                    state.Parameters.Shutters = {};
                    state.Parameters.Shutters[blade].Position = 0.75f;
                    state.Parameters.ShutterRotation = 90.0f * turns;
                });
                SCOPED_TRACE(testing::Message() << hasDoors << turns << blade);
                // A quarter turn moves each blade one place back in the list: blade 0 then cuts
                // sides[3], which is +x. The + 4 keeps the unsigned sum from wrapping below zero.
                const Vector3f& side = sides[(blade + 4 - turns) % 4];
                EXPECT_EQ(MeasureLux(side * 0.7f), 0);
                EXPECT_GT(MeasureLux(side * 0.2f), 500);
            }
        }
    }
}

TEST_F(SurfaceLightTest, ABarnDoorShieldsTheEyeFromTheLens) {
    LightingFixture& lamp = AddLamp({.lumen = 10}, {0, 10, 0}, {});
    camera.verticalFieldOfView = 1;
    // The eye stands towards -z, the side that blade 0 cuts.
    LookAt({0, 1, -1}, {0, 10, 0});
    const float glare = RenderLight(16, 16).GetCentre()[1];
    Edit(lamp, [](BeamState& state) {
        state.ExternalShutters = true;
        state.Parameters.Shutters[0].Position = 0.75f;
    });
    EXPECT_LT(RenderLight(16, 16).GetCentre()[1], glare / 100);
}

TEST_F(SurfaceLightTest, TheRimOfARoundLensIsAsSoftOnAllSides) {
    constexpr int size = 16;
    AddLamp({.lumen = 10}, {0, 10, 0}, {});
    camera.verticalFieldOfView = 0.96f;
    LookAt({0, 1, 0}, {0, 10, 0});
    // The width of one pixel at the lens, 9 m from the eye: 2 * 9 * tan(0.48°) / 16 = 0.0094 m.
    // The lens radius of 0.05 m is then 5.3 pixels.
    const float pixel = 2 * 9 * std::tan(camera.verticalFieldOfView / 360 * pi) / size;
    const Picture picture = RenderLight(size, size);
    picture.Photograph("round-lens", picture.GetCentre()[1], 16);
    for (int i = 0; i < size * size; ++i) {
        const int x = i % size, y = i / size;
        const float radius = std::hypot(x + 0.5f - size / 2, y + 0.5f - size / 2);
        // The expected edge is a ramp one pixel wide: full up to 4.8 pixels from the middle, half
        // at 5.3 and nothing from 5.8.
        EXPECT_NEAR(picture.At(x, y)[1] / picture.GetCentre()[1],
                    std::clamp(0.05f / pixel - radius + 0.5f, 0.0f, 1.0f), 0.06f)
            << x << ' ' << y;
    }
}

TEST_F(SurfaceLightTest, RoundCellsAreNoBrighterWhereAPixelCoversThem) {
    Lamp lamp{.lumen = 10, .kind = Kind::Glow, .cells = {}};
    for (int cell = 0; cell < 256; ++cell)
        lamp.cells.push_back(
            {cell + 1, {(cell % 16 - 7.5f) * 0.07f, (cell / 16 - 7.5f) * 0.07f}, 0.012f});
    AddLamp(lamp, {0, 10, 0}, {});
    camera.verticalFieldOfView = 10;
    for (const Vector3f eye : {Vector3f{0, 2, 0}, {7, 7, 0}}) {
        LookAt(eye, {0, 10, 0});
        const auto getMean = [&](int size) {
            const Picture picture = RenderLight(size, size);
            float sum = 0;
            for (const Picture::Pixel& pixel : picture.pixels)
                sum += pixel[1];
            return sum / (size * size);
        };
        // The mean over the picture must not depend on its resolution. From 8 m the picture is 1.4
        // m high, so a pixel is 1.4 mm at 1024 but 58 mm at 24, far more than the 12 mm of a cell.
        const float expected = getMean(1024);
        for (const int size : {24, 48, 96})
            EXPECT_NEAR(getMean(size) / expected, 1, 0.35f) << size << " from x = " << eye.x;
    }
}

TEST_F(SurfaceLightTest, AProjectorPutsItsLumensIntoItsPictureAndShiftsIt) {
    const auto models = ModelResources::Load();
    LightingFixture& lamp =
        AddLamp({.type = ApertureType::Projector, .kind = Kind::Video}, {0, 10, 0}, {});
    Core::Imaging::Image& card = *models->GetTestCardImage();
    // The lamp is given no picture of its own and shows this test card, so painting it white
    // spreads the full lumens evenly.
    std::ranges::fill_n(card.GetBgraPixels(), card.width * card.height, 0xFFFFFFFF);
    EXPECT_NEAR(MeasureLumens(2.5f), 10'000, 500);
    Edit(lamp, [](BeamState& state) { state.Parameters.Media.XShift = 0.5f; });
    EXPECT_EQ(MeasureLux({-0.3f, 0, 0}), 0);
    // All the light was found within 2.5 m before, so light at 3.3 m and none at -0.3 m mean that
    // the picture moved as a whole.
    EXPECT_GT(MeasureLux({3.3f, 0, 0}), 500);
}

TEST_F(SurfaceLightTest, AWidePanelShowsItsWholePictureWhateverItsCells) {
    const auto models = ModelResources::Load();
    Core::Imaging::Image& card = *models->GetTestCardImage();
    for (uint32_t pixel = 0; pixel < card.width * card.height; ++pixel) {
        const uint32_t x = pixel % card.width, y = pixel / card.width;
        // As a little-endian word BGRA reads 0xAARRGGBB, so the top third is green and below it
        // the left half is red and the right half blue. A flipped, mirrored or per-cell repeated
        // picture would fail.
        card.GetBgraPixels()[pixel] = y < card.height / 3  ? 0xFF00FF00
                                      : x < card.width / 2 ? 0xFFFF0000
                                                           : 0xFF0000FF;
    }
    LookAt({0, 2, 1}, {0, 2, 0});
    for (const int cells : {1, 8}) {
        SCOPED_TRACE(cells);
        // The size of a cell shrinks as their number grows, so the panel stays 1 m long.
        Lamp panel = MakeBar(ApertureType::LedPanel, cells, 1.0f / cells);
        panel.kind = Kind::VideoPanel;
        for (Model::Base::Aperture& cell : panel.cells)
            cell.DimB = 0.5f;
        LightingFixture& away = AddLamp(panel, {50, 2, 0}, {50, 2, 1});
        LightingFixture& lamp = AddLamp(panel, {0, 2, 0}, {0, 2, 1});  // second in the texture
        const Picture picture = RenderLight(64, 64);
        const auto expectColor = [&](int x, int y, int channel) {
            const Picture::Pixel& pixel = picture.At(x, y);
            for (const int other : {0, 1, 2})
                EXPECT_TRUE(other == channel || pixel[channel] > 2 * pixel[other])
                    << x << ", " << y << ": " << pixel[0] << ' ' << pixel[1] << ' ' << pixel[2];
        };
        for (const int x : {10, 17, 24}) {  // in the middle of cells
            for (const int side : {x, 63 - x}) {
                expectColor(side, 23, 1);
                expectColor(side, 32, side < 32 ? 0 : 2);
                expectColor(side, 40, side < 32 ? 0 : 2);
            }
        }
        const auto countLit = [](const Picture& shown) {
            int count = 0;
            for (int x = 0; x < 64; ++x)
                count += shown.At(x, 40)[0] + shown.At(x, 40)[2] > 0;
            return count;
        };
        // Blackens every second cell, so half the row stays lit with eight cells. With a single
        // cell these entries belong to no cell and the row must stay as it was. Row 40 lies below
        // the green third, hence the count of red and blue.
        Edit(lamp, [](BeamState& state) {
            for (int cell = 1; cell < 8; cell += 2)
                state.Parameters.CellColors[cell] = {};
        });
        EXPECT_NEAR(countLit(RenderLight(64, 64)), countLit(picture) / (cells > 1 ? 2 : 1), 6)
            << "each cell has its own dimmer";
        Remove(away);
        Remove(lamp);
    }
}

TEST_F(SurfaceLightTest, DarkGlassIsWholeFromEverywhere) {
    using Model::Base::HousingType;
    camera.ambientLevel = 1;
    const Vector3f centre{3, 2, 1}, front = Vector3f{0.7f, -0.2f, 4}.Normalized();
    for (const HousingType type : {HousingType::Tube, HousingType::Batten, HousingType::Panel}) {
        const bool isTube = type == HousingType::Tube;
        Lamp bar =
            MakeBar(isTube ? ApertureType::PixelTube : ApertureType::RectangularLed, 1, 1.2f);
        bar.cells[0].DimA = bar.cells[0].DimB = 0.001f;  // which would cover it
        bar.lumen = 0;
        bar.housing.BodyModel = type;
        bar.housing.BodyHeight = bar.housing.BodyLength = 0.2f;
        bar.housing.BodyColor = {255, 0, 0};
        LightingFixture& lamp = AddLamp(bar, centre, centre + front);
        for (int pose = 0; pose < 40; ++pose) {
            // The 40 poses back away from 0.7 m to 29 m and circle the axis by 137.5 degrees a
            // step, while leaning ever further aside, to some 50 degrees.
            const float distance = 0.7f * std::pow(1.1f, float(pose)), around = 2.4f * pose;
            const Vector3f aside{std::cos(around), std::sin(around), 0};
            LookAt(centre + (front + aside * (0.03f * pose)).Normalized() * distance, centre);
            camera.verticalFieldOfView = 3 / distance;  // 5 cm
            const Picture picture = RenderLight(8, 8);
            // The red housing is the one strongly red thing in view, so a single such pixel means
            // a gap in the glass.
            const auto isHousing = [](const Picture::Pixel& p) { return p[0] > 2 * p[1]; };
            EXPECT_EQ(std::ranges::count_if(picture.pixels, isHousing), 0)
                << int(type) << " from " << distance << " m";
        }
        Remove(lamp);
    }
}

TEST_F(SurfaceLightTest, DegenerateLampsLeaveThePictureFinite) {
    AddHaze();
    AddLamp({.angle = 0}, {-1, 3, 0}, {});
    AddLamp({.angle = 200}, {1, 3, 0}, {});
    // Parallel normal and direction span no plane, and a zero direction cannot be normalised.
    // Either can produce NaN, which would spread to every pixel that sums the lamp.
    Edit(AddLamp({}, {0, 3, 0}, {}), [](BeamState& state) { state.Normal = state.Direction; });
    Edit(AddLamp({}, {0, 3, 1}, {}), [](BeamState& state) { state.Direction = {}; });
    Edit(AddLamp({}, {0, 3, -1}, {}), [](BeamState& state) {
        state.Parameters.NarrowProfile = state.Parameters.WideProfile = {};
    });
    LookAt({0, 1, 6}, {0, 1.5f, 0});
    EXPECT_TRUE(RenderLight(64, 64).IsFinite());
    // A finite picture could also be a black one, so the floor must still receive light.
    EXPECT_GT(MeasureLux({0.2f, 0, 0}), 1000);
}

}  // namespace
}  // namespace UI::Gx
