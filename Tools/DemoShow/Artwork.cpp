/*
 * Computes the gobo pictures and the laser file from formulas. For a gobo, a shape function tells
 * how far a point lies inside an opening, CutGobo turns that into brightness, and Paint calls it
 * for each pixel. The laser file is a string of frames, each a header followed by its points.
 */
#include "DemoShow/Artwork.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace DemoShow {

using Core::Imaging::Image;
using Core::Types::Ref;

namespace {

constexpr float fullTurn = 360 * radiansPerDegree;

// The function is given the middle of each pixel, from -1 to 1 and from the top; it gives sRGB.
Ref<Image> Paint(uint32_t width, uint32_t height,
                 const std::function<Vector3f(float, float)>& getColor) {
    // Clamping matters, as CutGobo passes values far outside 0 to 1; 0.5 becomes 128.
    const auto toByte = [](float value) {
        return uint8_t(std::clamp(value, 0.f, 1.f) * 255 + 0.5f);
    };
    Ref<Image> image = Image::Create(Core::Types::Uuid::CreateRandom(), width, height);
    uint32_t* pixel = image->GetBgraPixels();
    for (uint32_t y = 0; y < height; ++y) {
        for (uint32_t x = 0; x < width; ++x) {
            // With a width of 4, x takes -0.75, -0.25, 0.25 and 0.75.
            const Vector3f color =
                getColor(float(2 * x + 1) / float(width) - 1, float(2 * y + 1) / float(height) - 1);
            *pixel++ = Color{toByte(color.x), toByte(color.y), toByte(color.z)}.ToArgb();
        }
    }
    return image;
}

// These say how far a point lies inside an opening; below 0 it is on the metal.

float Dots(float x, float y) {
    float inside = 0.17f - std::hypot(x, y);
    for (int i = 0; i < 7; ++i) {
        const float angle = fullTurn * float(i) / 7;
        // The larger value joins the holes: one in the middle and seven around it.
        inside = std::max(
            inside, 0.17f - std::hypot(x - 0.7f * std::cos(angle), y - 0.7f * std::sin(angle)));
    }
    return inside;
}

float Rays(float x, float y) {
    const float radius = std::hypot(x, y);
    // The cosine opens six rays, and the second term keeps the hub closed up to 0.25. The factor
    // radius / 6 turns the cosine's slope into roughly a distance.
    return std::min(radius * (std::cos(6 * std::atan2(y, x)) - 0.3f) / 6, radius - 0.25f);
}

float Leaves(float x, float y) {
    const float tangle =
        std::sin(11 * x + 2.5f * std::sin(6 * y)) * std::sin(9 * y + 2.2f * std::sin(7 * x + 1));
    return (tangle - 0.25f) / 12;
}

float Ring(float x, float y) {
    // Open from 0.75 to 0.89.
    return 0.07f - std::abs(std::hypot(x, y) - 0.82f);
}

Ref<Image> CutGobo(float (*getInside)(float, float)) {
    constexpr uint32_t size = 256;
    return Paint(size, size, [&](float x, float y) {
        const float inside = std::min(getInside(x, y), 0.95f - std::hypot(x, y));
        // One unit is 128 pixels, so brightness rises from 0 to 1 across one pixel, with 0.5 right
        // on the edge.
        return Vector3f{1, 1, 1} * (0.5f + inside * size / 2);
    });
}

void AppendBigEndian(std::string& bytes, int value) {
    // Negative values come out in two's complement: -32000 becomes 83 00.
    bytes += {char(value >> 8), char(value)};
}

// Of a frame of flat points in true colour. One without points ends the file.
void AppendLaserHeader(std::string& bytes, int pointCount, int frame, int frameCount) {
    // The length is given because the text contains zeros, which would end it early.
    bytes.append("ILDA\0\0\0\5Wave    Lumivex ", 24);
    for (const int value : {pointCount, frame, frameCount, 0})
        AppendBigEndian(bytes, value);
}

}  // namespace

std::span<const GoboPicture> GetGoboPictures() {
    // Painted on the first call and then kept, so the returned span stays valid.
    static const GoboPicture pictures[] = {{U"Dots", CutGobo(Dots)},
                                           {U"Rays", CutGobo(Rays)},
                                           {U"Leaves", CutGobo(Leaves)},
                                           {U"Ring", CutGobo(Ring)}};
    return pictures;
}

std::string MakeLaserFile() {
    constexpr int frameCount = 100, pointCount = 120;
    constexpr char blanked = 0x40, last = char(0x80);
    std::string bytes;
    for (int frame = 0; frame < frameCount; ++frame) {
        AppendLaserHeader(bytes, pointCount, frame, frameCount);
        for (int point = 0; point < pointCount; ++point) {
            const float x = Spread(point, pointCount);
            // The phase makes one full turn in 100 frames, so the last frame leads smoothly into
            // the first.
            const float wave = std::sin(fullTurn * (1.5f * x + float(frame) / frameCount));
            AppendBigEndian(bytes, int(32'000 * x));
            AppendBigEndian(bytes, int(4'000 * wave));
            // The first point is blanked, so the beam returns from the end of the sheet unseen.
            const char status = point == 0 ? blanked : point == pointCount - 1 ? last : 0;
            bytes += {status, char(uint8_t(127 + 127 * wave)), char(255), 0};  // blue, green, red
        }
    }
    AppendLaserHeader(bytes, 0, 0, frameCount);
    return bytes;
}

}  // namespace DemoShow
