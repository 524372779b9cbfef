/*
 * Checks lasers at two levels: the vertices that BuildLaserBeams makes from a frame of scanner
 * points, and the light that ends up in rendered pictures. LaserTest aims a laser at a wall and
 * hands it its frame through the media broker, so a test can change the points, or swap the whole
 * frame, between two renders. The rendering tests reduce pictures to a green sum and centre with
 * Weigh and compare them with one another, except for one that works out the brightness of a sheet
 * from the lumens. Their points are pure green because Weigh reads no other channel.
 */
#include <cstring>

#include "Lumivex/UI/Gx/Lights/Sources/LightTest.h"
#include "UI/Gx/Lights/LaserBeams.h"

namespace UI::Gx {
namespace {

using Communication::Base::LaserImage;
using Core::Types::Ref;
using Points = std::vector<LaserImage::Point>;

Ref<LaserImage> MakeFrame(const Points& points) {
    const Ref<LaserImage> frame(new LaserImage);
    frame->SetPoints(points);
    return frame;
}

// Green, there and back
Points MakeLine(float fromX, float toX, float y) {
    return {{fromX, y, 0, 255, 0}, {toX, y, 0, 255, 0}};
}

TEST(LaserBeams, AreRaysWhereTheScannerRestsAndSheetsWhereItMoves) {
    // A move is drawn in the colour of the point it leads to, and the last point leads back to the
    // first. So the lit square has four sides of length 1, each cut into 16 sheets. In the last
    // case the move of 0.05 to the lit point is one sheet, the repeated point is one ray, and the
    // way back to the dark point gives nothing.
    const struct {
        Points points;
        uint32_t rays, sheets;
    } cases[] = {{{}, 0, 0},
                 {{{0, 0, 9, 0, 0}}, 1, 0},
                 {{{0, 0, 0, 0, 0}, {1, 0, 0, 0, 0}}, 0, 0},
                 {{{0, 0, 9, 0, 0}, {1, 0, 9, 0, 0}, {1, 1, 9, 0, 0}, {0, 1, 9, 0, 0}}, 0, 4 * 16},
                 {{{0, 0, 0, 0, 0}, {0.05f, 0, 9, 0, 0}, {0.05f, 0, 9, 0, 0}}, 1, 1}};
    for (const auto& each : cases) {
        const LaserGeometry geometry = BuildLaserBeams(*MakeFrame(each.points), {}, 1, false, 0);
        EXPECT_EQ(geometry.rayVertices, 6 * each.rays) << &each - cases;
        EXPECT_EQ(geometry.sheetVertices, 6 * each.sheets) << &each - cases;
    }
    // The size counts bytes, so the limit is 2 MiB. A ray for each of these points would take
    // 600,000 vertices, which is over the limit even at four bytes a vertex; the builder has to
    // bound its output for long frames.
    const Ref<LaserImage> endless = MakeFrame(Points(100'000, {0, 0, 9, 0, 0}));
    EXPECT_LE(BuildLaserBeams(*endless, {}, 1, false, 0).vertices.size(), 2u << 20);
}

TEST(LaserBeams, FlickerLeavesThePointJustPassedBrightest) {
    const Ref<LaserImage> frame = MakeFrame(Points(10, {0, 0, 255, 0, 0}));
    frame->Rate = 10;
    // With Rate in points a second and the time in milliseconds, 7300 means that 73 points have
    // passed, and 73 modulo 10 is point 3.
    const LaserGeometry geometry = BuildLaserBeams(*frame, {}, 2.0f / 1024, true, 7300);
    LaserBeamVertex rays[10][6];
    // The buffer holds raw bytes; the copy below is only valid if it holds exactly ten rays of six
    // vertices, so a mismatch must stop the test here.
    ASSERT_EQ(geometry.vertices.size(), sizeof rays);
    std::memcpy(rays, geometry.vertices.data(), sizeof rays);
    // Point 3 is the brightest, and the light falls by a fifth for each point further back: 2, 1,
    // 0, then round the end to 9. The factor of 0.1 below is the share of one point among ten.
    const float shares[] = {0.4f, 0.6f, 0.8f, 1, 0, 0, 0, 0, 0, 0.2f};
    for (int point = 0; point < 10; ++point)
        EXPECT_NEAR(rays[point][0].color.x, 0.1f * shares[point], 1e-6f) << point;
}

// A laser of 10 lm at the origin, 10 m before a wall towards -z
class LaserTest : public LightTest {
protected:
    // The box is 0.1 m thick, so its centre at -10.05 puts the lit face at exactly z = -10.
    LaserTest() { AddMattBox({40, 40, 0.1f}, {0, 0, -10.05f}); }

    LightingFixture& AddLaser(const Ref<LaserImage>& frame, float angle = 40) {
        LightingFixture& laser = AddLamp({.type = ApertureType::Projector,
                                          .angle = angle,
                                          .lumen = 10,
                                          .kind = Kind::Laser,
                                          .cells = {{.Cell = 1, .DimA = 0.01f, .DimB = 0.005f}}},
                                         {}, {0, 0, -10});
        // The laser keeps this frame until a test sets another. The caller holds a reference to
        // the same object, so changing its points also changes what the laser shows.
        laser.GetMediaBroker().SetSnapshotFrame(nullptr, frame);
        return laser;
    }

    // What the picture shows of the wall or of the air, in green
    struct Glow {
        float sum = 0, x = 0, y = 0;  // with its centre, in pixels
    };
    // Takes the mean pixel position weighted by green, with 0.5 added to count from pixel centres.
    // In a black picture the centre is 0 / 0, which is not a number, and any comparison with it
    // fails; so a test that uses the centre also fails if nothing was drawn.
    static Glow Weigh(const Picture& picture) {
        Glow glow;
        for (int pixel = 0; pixel < picture.width * picture.height; ++pixel) {
            const float green = picture.pixels[pixel][1];
            glow.sum += green;
            glow.x += green * (pixel % picture.width + 0.5f);
            glow.y += green * (pixel / picture.width + 0.5f);
        }
        return {glow.sum, glow.x / glow.sum, glow.y / glow.sum};
    }
};

TEST_F(LaserTest, ShowsEachNewFrameThoughItHasAsManyPoints) {
    const Ref<LaserImage> frame = MakeFrame(MakeLine(0.2f, 0.8f, 0.75f));
    AddLaser(frame);
    LookAt({0, 0, -0.5f}, {0, 0, -10});
    EXPECT_LT(Weigh(RenderLight(128, 128)).y, 40);
    // The frame object and its number of points stay the same and only the coordinates differ, so
    // geometry kept from the last render must not be recognised by those two alone. The line drops
    // from the upper to the lower part of the picture; 88 is 128 - 40, the mirrored limit.
    frame->SetPoints(MakeLine(0.2f, 0.8f, 0.25f));
    EXPECT_GT(Weigh(RenderLight(128, 128)).y, 88);
}

// From the lens, a ray would be seen end on; so the haze is a thin slab just before the wall.
TEST_F(LaserTest, ItsSheetsEndInItsPictureOnTheWall) {
    LightingFixture& laser = AddLaser(MakeFrame(MakeLine(0.6f, 0.8f, 0.7f)));
    LookAt({0, 4, -2}, {1, 1, -10});
    for (const float shift : {0.0f, -0.2f}) {
        // The second pass moves the image sideways, to show that the sheets in the air follow the
        // shift just as the picture on the wall does.
        Edit(laser, [&](BeamState& state) { state.Parameters.Media.XShift = shift; });
        const Picture wall = RenderLight(128, 128);
        // The slab reaches from -9.9 to -9.5, so the sheets in it have almost arrived at the wall.
        // The wall is rendered first, without haze, and then subtracted to leave the light of the
        // air alone.
        Model::Base::Smoke& haze = AddHaze({20, 20, 0.4f}, {0, 0, -9.7f});
        Picture air = RenderLight(128, 128);
        Remove(haze);
        for (size_t pixel = 0; pixel < air.pixels.size(); ++pixel)
            air.pixels[pixel][1] -= wall.pixels[pixel][1];
        EXPECT_NEAR(Weigh(air).x, Weigh(wall).x, 2) << shift;
        EXPECT_NEAR(Weigh(air).y, Weigh(wall).y, 4) << shift;
    }
}

TEST_F(LaserTest, ASheetIsOneMilliradianThickAndEndsAtWhatStandsInIt) {
    AddHaze();
    AddLaser(MakeFrame(MakeLine(0, 1, 0.5f)));
    camera.verticalFieldOfView = 2;
    LookAt({0, 5, -5.001f}, {0, 0, -5});
    // 16 times its lumens in 40° by 1 mrad, seen at a right angle 5 m from the lens
    const float lux = 16 * 10 / (40 * pi / 180 * 0.001f) / 25, phase = 0.0321f, green = 0.916f;
    // Scattering per metre × phase function at 90° × lux × the path through the sheet. The eye
    // looks down through its thickness, which is 1 mrad × 5 m = 0.005 m. The result is about 0.02
    // cd/m².
    const float expected = 0.015f * phase * lux * 0.005f * green;
    for (const int32_t preset : {0, RenderOptions::offlinePreset}) {
        options.qualityPreset = preset;
        EXPECT_NEAR(RenderLight(32, 32).GetCentre()[1], expected, 0.05f * expected) << preset;
    }
    // Stands in the beam between the lens and the place looked at, so the sheet must end there.
    Model::Base::Static& caster = AddMattBox({0.3f, 0.3f, 0.1f}, {0, 0, -2});
    EXPECT_LT(RenderLight(32, 32).GetCentre()[1], 0.01f * expected);
    // Taken away first, so that the darkness below can come only from the box between the eye and
    // the sheet, which does not touch the beam.
    Remove(caster);
    AddMattBox({1, 0.1f, 1}, {0, 2, -5});  // before the eye
    EXPECT_EQ(RenderLight(32, 32).GetCentre()[1], 0);
}

TEST_F(LaserTest, ARayGivesTheSameLightAtEverySizeAndSlant) {
    AddHaze({1, 1, 1}, {0, 0, -5});
    AddLaser(MakeFrame({{0.5f, 0.5f, 0, 255, 0}}));
    camera.verticalFieldOfView = 20;
    const auto measure = [&](int size, const Vector3f& side) {
        // Looking almost straight down, the small offset decides which way is up in the picture.
        // Along x it lays the ray level; along x and z it turns it by 45°.
        LookAt(Vector3f{0, 5, -5} + side, {0, 0, -5});
        // Divided by the number of pixels, the sum becomes a mean that does not depend on the size
        // of the picture, provided the ray is neither widened nor thinned without a matching
        // change in brightness.
        return Weigh(RenderLight(size, size)).sum / (size * size);
    };
    const float mean = measure(64, {0.01f, 0, 0});
    ASSERT_GT(mean, 0);
    EXPECT_NEAR(measure(256, {0.01f, 0, 0}), mean, 0.05f * mean);
    EXPECT_NEAR(measure(128, {0.01f, 0, 0.01f}), mean, 0.05f * mean);
}

// As one does that hangs at the height of the eye
TEST_F(LaserTest, ASheetGivesTheSameLightHoweverFlatItIsSeen) {
    AddHaze({1, 1, 1}, {0, 0, -5});
    AddLaser(MakeFrame(MakeLine(0, 1, 0.5f)));
    camera.verticalFieldOfView = 20;
    float mean = 0;
    // The eye circles the axis of the beam at 5 m, so the angle to the light and the haze in view
    // stay alike. At 0° the sheet is seen edge on, and its 5 mm are less than half a pixel of
    // about 14 mm.
    for (const float degrees : {90.0f, 30.0f, 2.0f, 0.3f, 0.0f}) {
        const float angle = degrees * pi / 180;
        LookAt({5 * std::cos(angle), 5 * std::sin(angle), -5}, {0, 0, -5});
        const float sum = Weigh(RenderLight(128, 128)).sum;
        // The first angle, square onto the sheet, sets the value that the others are held to.
        mean = mean > 0 ? mean : sum;
        EXPECT_NEAR(sum, mean, 0.15f * mean) << degrees;
    }
}

// The scanner spends its time on the beams, wherever they go.
TEST_F(LaserTest, SeveralBeamsShareTheLightOfOne) {
    AddHaze({1, 1, 1}, {0, 0, -5});
    LightingFixture& laser = AddLaser(MakeFrame(Points(48, {0.5f, 0.5f, 0, 255, 0})), 20);
    camera.verticalFieldOfView = 30;
    LookAt({0.01f, 5, -5}, {0, 0, -5});
    const float alone = Weigh(RenderLight(256, 256)).sum;
    for (const int beams : {2, 4, 8}) {
        // The 48 points are dealt out in equal runs by integer division: with 4 beams, points 0 to
        // 11 stay at 0.5, 12 to 23 at 0.52, and so on. The widest fan ends at 0.64, about 2.8° off
        // the axis, and so stays inside the haze.
        Points fan;
        for (int point = 0; point < 48; ++point)
            fan.push_back({0.5f + 0.02f * (point * beams / 48), 0.5f, 0, 255, 0});
        for (int beam = 0; beam < beams; ++beam)
            fan[beam * 48 / beams].green = 0;  // on its way
        laser.GetMediaBroker().SetSnapshotFrame(nullptr, MakeFrame(fan));
        // One dark point per beam is lost from the scan: 4 beams of 48 points leave 44 / 48, or
        // 0.917, of the light of the single beam.
        const float lit = 1 - beams / 48.0f;
        EXPECT_NEAR(Weigh(RenderLight(256, 256)).sum / alone, lit, 0.15f * lit) << beams;
    }
}

}  // namespace
}  // namespace UI::Gx
