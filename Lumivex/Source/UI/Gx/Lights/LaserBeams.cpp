/*
 * Turns one laser frame into triangles for the light seen along its way through the air. Lit
 * points are walked twice: first those where the scanner rests, as rays, then those it reaches by
 * moving, as sheets cut into narrow strips. Both passes append to one byte buffer, so the two
 * vertex counts mark off its parts. The frame stays locked until the geometry is complete.
 */
#include "UI/Gx/Lights/LaserBeams.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

using Communication::Base::LaserImage;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

// A frame from a file or the network may have any number of points.
constexpr size_t maxLaserBytes = 2 << 20;

// A sheet seen edge on is lit as its middle is, so wide ones are cut.
constexpr float maxSheetWidth = 0.125f;  // in the beam image, which reaches from -1 to 1
constexpr uint32_t maxSheets = 32;       // of one line

// Calls `add(index, point, from, to)` for the lit points, with their ends in the beam image.
template <typename Add>
void ForEachLitPoint(const LaserImage& frame, Vector2f scale, Add add) {
    const auto place = [&](const LaserImage::Point& point) {
        return Vector2f{(2 * point.x - 1) * scale.x, (2 * point.y - 1) * scale.y};
    };
    // The path is closed: the first point is drawn from the last one. A lone point is its own
    // predecessor and so becomes a ray; an empty frame never reaches the modulo.
    const size_t count = frame.Points.size();
    for (size_t index = 0; index < count; ++index) {
        if (const LaserImage::Point& point = frame.Points[index];
            point.red || point.green || point.blue)
            add(index, point, place(frame.Points[(index + count - 1) % count]), place(point));
    }
}

Vector3f GetColor(const LaserImage::Point& point) {
    return Vector3f{float(point.red), float(point.green), float(point.blue)} / 255;
}

}  // namespace

LaserGeometry BuildLaserBeams(const LaserImage& frame, const MediaValues& media, float rayWidth,
                              bool flicker, uint32_t milliseconds) {
    constexpr float fadeSeconds = 0.5f;
    const auto lock = frame.Lock();
    const float rayWeight = frame.GetDotWeight(rayWidth);
    // A frame without a rate is taken at 30000 points per second; 64 bits keep count * 1000 from
    // overflowing.
    const uint64_t count = frame.Points.size(), rate = frame.Rate ? frame.Rate : 30000;
    const uint64_t duration = count * 1000 / rate;
    // The point the scanner has reached: 600 points at 30000 last 20 ms, so at 45 ms it is 5 ms
    // in, at point 150. A frame shorter than 1 ms has duration 0, hence the test.
    const uint64_t scanned = duration ? milliseconds % duration * count / duration : 0;
    LaserGeometry geometry;
    std::vector<uint8_t>& bytes = geometry.vertices;
    for (const bool wantsRays : {true, false}) {
        ForEachLitPoint(
            frame, {media.XScale, media.YScale},
            [&](size_t index, const LaserImage::Point& point, Vector2f from, Vector2f to) {
                // Room is asked for the most sheets a line can have, so a line is added whole or
                // not at all.
                if ((from == to) != wantsRays ||
                    bytes.size() + maxSheets * 6 * sizeof(LaserBeamVertex) > maxLaserBytes)
                    return;
                // Adding count first keeps the unsigned difference from wrapping: with 150 of 600
                // scanned, point 160 is 590 points old.
                const float age = float((scanned + count - index) % count) / rate;
                const float weight =
                    wantsRays ? rayWeight : (point.startWeight + point.endWeight) / 510.0f;
                const Vector3f color =
                    GetColor(point) *
                    (weight * (flicker ? std::max(1 - age / fadeSeconds, 0.0f) : 1));
                // A length of 0.3 gives 2.4, so 3 sheets; a ray has length 0 and still needs one.
                const auto sheets = uint32_t(std::clamp(
                    std::ceil((to - from).GetLength() / maxSheetWidth), 1.0f, float(maxSheets)));
                // Neighbours share their edges to the last bit, so that no pixel lies between them.
                const auto getEdge = [&](uint32_t edge) {
                    return edge == sheets ? to : from + (to - from) * (float(edge) / sheets);
                };
                for (uint32_t sheet = 0; sheet < sheets; ++sheet) {
                    const Vector2f start = getEdge(sheet), end = getEdge(sheet + 1);
                    const LaserBeamVertex triangles[] = {{{start.x, start.y, 0, -1}, end, color},
                                                         {{start.x, start.y, 1, -1}, end, color},
                                                         {{end.x, end.y, 1, 1}, start, color},
                                                         {{end.x, end.y, 1, 1}, start, color},
                                                         {{end.x, end.y, 0, 1}, start, color},
                                                         {{start.x, start.y, 0, -1}, end, color}};
                    const auto* first = reinterpret_cast<const uint8_t*>(triangles);
                    bytes.insert(bytes.end(), first, first + sizeof triangles);
                }
            });
        // In the first pass rayVertices is still 0, so the total is taken; the second subtracts
        // the rays.
        const auto vertices = uint32_t(bytes.size() / sizeof(LaserBeamVertex));
        (wantsRays ? geometry.rayVertices : geometry.sheetVertices) =
            vertices - geometry.rayVertices;
    }
    return geometry;
}

}  // namespace UI::Gx
