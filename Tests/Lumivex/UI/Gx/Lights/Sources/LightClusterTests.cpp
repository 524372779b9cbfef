/*
 * Tests the sorting of lights into clusters of the view, first on the lists themselves and then on
 * a picture. The first test throws random cones and spheres at the clusters, picks random points
 * in the view, and demands that a light reaching a point is listed both in the point's cluster and
 * in its tile. The second lights a floor with many faint bulbs and compares the pixels with the
 * inverse square law, so that a light dropped from a tile shows up as a wrong pixel.
 */
#include <random>

#include "Lumivex/UI/Gx/Lights/Sources/LightTest.h"
#include "UI/Gx/Device/LightClusters.h"

namespace UI::Gx {
namespace {

using Core::Types::Cone;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;

// A cone has no end here: a point is inside when the cosine of its angle to the axis is greater
// than that of the half angle. A light that is neither cone nor sphere reaches nothing.
bool Reaches(const LightReach& light, const Vector3f& point) {
    if (const auto* cone = std::get_if<Cone>(&light))
        return (point - cone->apex).Normalized().Dot(cone->axis) > cone->cosine;
    const auto* sphere = std::get_if<Sphere>(&light);
    return sphere && (point - sphere->centre).GetLength() < sphere->radius;
}

// An entry of the table is the start and length of a run in the shared index list. Exactly one
// match is asked for, since a light listed twice is as wrong as one left out.
bool Lists(const LightClusters& clusters, uint32_t range, uint32_t light) {
    const auto [first, count] = clusters.table[range];
    return std::ranges::count(std::span(clusters.indexes).subspan(first, count), light) == 1;
}

TEST(LightClusters, ListEveryLightThatReachesAPointAndFewOthers) {
    // The fixed seed makes the scene the same in each run. The raw numbers are scaled by hand
    // because the standard distributions may differ from one library to another.
    std::mt19937 random(1);
    const auto between = [&](float from, float to) {
        return std::lerp(from, to, float(random()) / float(random.max()));
    };
    std::vector<LightReach> lights(LightClusters::maxLights);  // the first throws nothing
    for (size_t index = 1; index < lights.size(); ++index) {
        const Vector3f place{between(-10, 10), between(0, 8), between(-25, 2)};
        const Vector3f axis{between(-1, 1), between(-1, 1), between(-1, 1)};
        // One light in 16 is a very wide cone of 80° to either side; the other cones are narrow
        // beams of 1° to 12°. Since 1, 17, 33 and so on are not multiples of 4, the wide ones
        // never turn into spheres.
        const float halfAngle = (index % 16 == 1 ? 80 : between(1, 12)) * pi / 180;
        if (index % 4 == 0)
            lights[index] = Sphere{place, between(0.2f, 4)};
        else
            lights[index] =
                Cone{place, axis.Normalized(), std::sin(halfAngle), std::cos(halfAngle)};
    }
    Matrix4f view;
    view.SetLookAt({1, 2, 0}, {0, 3, -10}, {0, 1, 0});
    Matrix4f toWorld = view;
    toWorld.Invert();
    const Matrix4f projection{
        {{1, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, -1.00005f, -1}, {0, 0, -0.1f, 0}}};
    const auto grid = std::make_unique<ClusterGrid>();
    grid->SetView(view, projection);
    const auto clusters = std::make_unique<LightClusters>();
    clusters->Assign(lights, *grid);

    int reached = 0, missed = 0;
    for (int sample = 0; sample < 10'000; ++sample) {
        // Many lie on the very rim of the view.
        const float x = std::clamp(between(-1.2f, 1.2f), -0.9999f, 0.9999f);
        const float y = std::clamp(between(-1.2f, 1.2f), -0.9999f, 0.9999f);
        // Slices grow by a constant factor from 0.1 m to 2000 m, so the depth is the inverse of
        // the slice formula: slice 12 of 24 begins at 0.1 × √20,000, or about 14 m.
        const float slice = between(0, 23.99f), depth = 0.1f * std::pow(20'000.0f, slice / 24);
        // Undoes the projection, which scales x by 1 and y by 2, and then the view, to get from a
        // place on the screen to a point in the scene.
        const Vector3f point = toWorld.TransformPoint(Vector3f{x, y / 2, -1} * depth);
        // There are 16 tiles across and 8 up, counted from the lower left. For x = 0.3 and y =
        // -0.6 the row is 1 and the column 10, so the tile is 26. The clamp to 0.9999 keeps the
        // rim from running into a tile 16 or a row 8.
        const uint32_t tile = uint32_t((y + 1) * 4) * 16 + uint32_t((x + 1) * 8);
        for (uint32_t light = 0; light < lights.size(); ++light) {
            if (!Reaches(lights[light], point))
                continue;
            ++reached;
            // The table holds the tiles of one slice after another. Behind the last slice comes
            // one more set, for tiles over their whole depth, and a light must be in both.
            missed += !Lists(*clusters, uint32_t(slice) * LightClusters::tiles + tile, light) ||
                      !Lists(*clusters, LightClusters::slices * LightClusters::tiles + tile, light);
        }
    }
    // Guards against a scene in which hardly any light reaches a sample, where the next check
    // would prove nothing.
    EXPECT_GT(reached, 10'000);
    EXPECT_EQ(missed, 0);
    EXPECT_EQ(std::ranges::count(clusters->indexes, 0u), 0);
    // Listing all lights everywhere would pass the checks for missing ones, so the lists must also
    // stay below a quarter of that.
    EXPECT_LT(clusters->CountTileEntries(), LightClusters::tiles * lights.size() / 4);
}

using ClusteredShadingTest = LightTest;

// More bulbs than one group takes, each so faint that it reaches only a few tiles.
TEST_F(ClusteredShadingTest, EveryPixelGetsAllItsLights) {
    constexpr int size = 64;
    constexpr float lumen = 5, height = 0.5f, reach = 8;
    AddFloor();
    std::vector<Vector3f> bulbs;
    for (int index = 0; index < 25; ++index)
        bulbs.push_back({index % 5 * 3.9f - 7.7f, height, index / 5 * 3.7f - 7.9f + index % 2});
    for (const Vector3f& bulb : bulbs)
        AddBulb(bulb, lumen).AffectsLight.SetWithoutUndo(false);
    camera.verticalFieldOfView = 10;
    // At this height the view of 10° covers exactly 16 m of floor, from -8 to 8, so a pixel is
    // 0.25 m wide.
    LookAt({0, reach / std::tan(5 * pi / 180), 0.01f}, {});
    const Picture picture = RenderLight(size, size);

    // The distance at which 5 lm fall to 0.1 lux, about 1.99 m, less 0.05 m.
    const float range = std::sqrt(lumen / (4 * pi * 0.1f)) - 0.05f;
    int wrong = 0;
    for (int pixel = 0; pixel < size * size; ++pixel) {
        const Vector3f point =
            Vector3f{pixel % size + 0.5f, 0, pixel / size + 0.5f} * (2 * reach / size) -
            Vector3f{reach, 0, reach};
        float lux = 0;
        bool showsBulb = false;
        for (const Vector3f& bulb : bulbs) {
            const float metres = (bulb - point).GetLength();
            // The light fades out smoothly over the outer half of its range. At 1.5 m of 1.945 m
            // this is 0.54, which leaves some 44 % of the light.
            const float faded = std::clamp(2 * metres / range - 1, 0.0f, 1.0f);
            // Candela over the square of the distance, times the cosine on the floor, which is the
            // height over the distance; hence the third power.
            lux += lumen / (4 * pi) * height / std::pow(metres, 3.0f) *
                   (1 - faded * faded * (3 - 2 * faded));
            // Right below a bulb the eye sees the bulb and not the floor, so pixels within about
            // 0.12 m of its foot are left out.
            showsBulb |= metres < 1.03f * height;
        }
        const float seen = picture.pixels[pixel][1] * pi / reflectedShare;
        wrong += !showsBulb && std::abs(seen - lux) > 0.05f * lux + 0.002f;
    }
    EXPECT_EQ(wrong, 0);
}

}  // namespace
}  // namespace UI::Gx
