/*
 * Tests lamps that shine all round: tubes made of cells, and round bulbs. Tubes are built as bars
 * of 2 m whose cells share the lumens, and are then checked by lux on nearby surfaces and by the
 * colour of single cells. The bulb is checked by its glow in haze. The expected values come from
 * integrating the light along the tube or along the line of sight, so they hold only for the sizes
 * and distances set up here.
 */
#include "Lumivex/UI/Gx/Lights/Sources/LightTest.h"

namespace UI::Gx {
namespace {

class PixelTubeTest : public LightTest {
protected:
    // Of 1,000 lm and 2 m long, along x, with its front downwards
    LightingFixture& AddTube(const Vector3f& centre, int cells, float degrees) {
        // The pitch shrinks as the cells increase, so the tube stays 2 m long. The housing that
        // MakeBar made is replaced below by that of a tube.
        Lamp tube = MakeBar(ApertureType::PixelTube, cells, 2.0f / cells);
        tube.lumen = 1000;
        tube.housing = {.BodyModel = Model::Base::HousingType::Tube,
                        .BodyWidth = 2,
                        .BodyHeight = 0.06f,
                        .BodyLength = 0.06f,
                        .BodyApertureWidth = 2};
        LightingFixture& added = AddLamp(tube, centre, centre - Vector3f{0, 1, 0});
        Edit(added, [&](BeamState& state) { state.OpticsBodyAngle = degrees * pi / 180; });
        return added;
    }
};

TEST_F(PixelTubeTest, GathersItsLumensInItsEmissionAngle) {
    AddFloor();
    AddMattBox({20, 0.1f, 20}, {0, 12.05f, 0});
    const struct {
        int cells;
        // The tube hangs 6 m from both the floor and the underside of the ceiling. All round, 1000
        // lm give about 2.2 lux on each. Squeezed into half the circle they give twice as much
        // below, and in a quarter four times, with nothing above.
        float degrees, below, above;
    } cases[] = {{8, 360, 2.2f, 2.2f}, {8, 180, 4.4f, 0}, {100, 90, 8.8f, 0}};
    for (const auto& each : cases) {
        LightingFixture& tube = AddTube({0, 6, 0}, each.cells, each.degrees);
        EXPECT_NEAR(MeasureLux({}), each.below, 0.05f * each.below) << each.degrees;
        // An absolute tolerance, 5 % of 2.2 lux, because a relative one would be zero where no
        // light is expected.
        EXPECT_NEAR(MeasureLux({0, 12, 0}, {0, -1, 0}), each.above, 0.11f) << each.degrees;
        Remove(tube);
    }
}

TEST_F(PixelTubeTest, LightsASurfaceBesideItFromEndToEnd) {
    AddFloor();
    constexpr float height = 0.3f;
    // A cell fills 0.9 of its pitch, so a single one shines over 1.8 m. With 100 cells the gaps
    // are only 2 mm, and the light reaches from end to end.
    for (const auto& [cells, length] : {std::pair{1, 1.8f}, {100, 2.0f}}) {
        LightingFixture& tube = AddTube({0, height, 0}, cells, 360);
        for (const float x : {0.0f, 0.9f}) {
            const float left = length / 2 + x, right = length / 2 - x;
            // The inverse square law with its cosine, summed over the length of a tube that shines
            // evenly in all directions. With 100 cells this is about 254 lux below the middle, and
            // about 173 at x = 0.9, where most of the tube lies to one side.
            const float expected =
                1000 / (4 * pi) / (length * height) *
                (left / std::hypot(left, height) + right / std::hypot(right, height));
            EXPECT_NEAR(MeasureLux({x, 0, 0}), expected, 0.05f * expected) << cells << ' ' << x;
        }
        Remove(tube);
    }
}

TEST_F(PixelTubeTest, EachCellShowsAndThrowsItsOwnColour) {
    AddFloor();
    LightingFixture& tube = AddTube({0, 0.3f, 0}, 2, 360);
    for (const int red : {0, 1}) {
        Edit(tube, [&](BeamState& state) {
            // Swaps the colours on the same lamp, so that both a fixed order and colours kept from
            // the last render would be noticed. Cell 0 is the one towards -x.
            state.Parameters.CellColors[red] = {1, 0, 0};
            state.Parameters.CellColors[1 - red] = {0, 0, 1};
        });
        const float x = red == 0 ? -0.6f : 0.6f;
        const Vector3f thrown = MeasureColor({x, 0, 0.1f});
        // The floor also gets some light from the other cell, so red need only prevail here, while
        // the view straight at the cell below must be almost pure.
        EXPECT_GT(thrown.x, 3 * thrown.z);
        LookAt({x, 0.3f, 0.5f}, {x, 0.3f, 0});
        const Picture::Pixel shown = RenderLight(32, 32).GetCentre();
        EXPECT_GT(shown[0], 500);
        EXPECT_LT(shown[2], 0.05f * shown[0]);
    }
}

using BulbTest = LightTest;

// At the distance D from the ray, cd/m² = scattering × candela ÷ D × the integral of the phase
// function over the angles under which the bulb sees the haze: here 45° to 135°, with faded ends.
TEST_F(BulbTest, GlowsInHazeAlikeLiveAndInStills) {
    AddHaze({20, 20, 4});
    AddBulb({0, 2, 0}, 100'000);
    camera.verticalFieldOfView = 2;
    // The line of sight passes 2 m below the bulb, and the haze reaches 2 m to either side of it,
    // which gives the 45° and 135°.
    LookAt({0, 0, 10}, {});
    float integral = 0;
    // Steps of one degree, taken at their middles from 45.5° to 134.5°.
    for (float degrees = 45.5f; degrees < 135; ++degrees) {
        const float angle = degrees * pi / 180;
        // The light fades in over the outermost fifth of each half of the haze, the last 0.4 m of
        // 2 m, along a smooth curve.
        const float inside = std::min((1 - std::abs(1 / std::tan(angle))) / 0.2f, 1.0f);
        // The phase function has the factor 1 / 4π and the step is π / 180 radians; the π cancels,
        // which leaves 4 × 180.
        integral += inside * inside * (3 - 2 * inside) * 0.64f / (4 * 180) /
                    std::pow(1.36f - 1.2f * std::cos(angle), 1.5f);
    }
    const float expected = 0.015f * 100'000 / (4 * pi) / 2 * integral;
    // The last two cases differ only in their number of samples, so they show that it does not
    // change the brightness.
    const struct {
        int32_t preset, level, samples;
    } cases[] = {{0, 2, 128}, {2, 2, 128}, {5, 0, 64}, {5, 0, 256}};
    for (const auto& each : cases) {
        options.qualityPreset = each.preset;
        options.offlineQualityLevel = each.level;
        options.offlineVolumetricSamples = each.samples;
        EXPECT_NEAR(RenderLight(32, 32).GetCentre()[1], expected, 0.05f * expected)
            << &each - cases;
    }
}

}  // namespace
}  // namespace UI::Gx
