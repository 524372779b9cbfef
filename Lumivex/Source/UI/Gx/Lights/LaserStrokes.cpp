/*
 * Draws a laser frame as flat strokes in the beam's image. The points are followed as a closed
 * path: a lit one at the place of its predecessor becomes a square dot, another lit one a line
 * from its predecessor. StrokeWriter places them and appends six vertices a quad to the returned
 * bytes, with the brightness of lines in the colour and soft edges and thinness in the coverage.
 */
#include "UI/Gx/Lights/LaserStrokes.h"

#include <algorithm>

#include "Communication/Base/LaserImage.h"

namespace UI::Gx {

using Communication::Base::LaserImage;
using Core::Types::Composite::Vector2f;

namespace {

constexpr size_t maxBytes = 2 << 20;
constexpr size_t quadBytes = 6 * sizeof(LaserVertex);

// What is thinner than a texel would fall between two. It is drawn that wide, and dimmer.
class StrokeWriter {
public:
    StrokeWriter(const LaserPen& pen, float dotWeight, std::vector<uint8_t>& bytes)
        : pen(pen), dotWeight(dotWeight), bytes(bytes) {}

    void AddLaserDot(const LaserImage::Point& point) {
        if (bytes.size() + quadBytes > maxBytes)
            return;
        // A dot that is too thin is widened both ways, so its gain counts twice: a pen of a
        // quarter texel gives 1/16.
        const auto corner = [&](float x, float y) {
            return MakeVertex(point, 255, Place(point) + Vector2f{x, y} * (width / 2),
                              dotWeight * gain * gain);
        };
        AddQuad({corner(-1, -1), corner(-1, 1), corner(1, -1), corner(1, 1)});
    }

    // A core, and on either side a fringe that fades over one texel.
    void AddLaserSegment(const LaserImage::Point& from, const LaserImage::Point& to) {
        if (bytes.size() + 3 * quadBytes > maxBytes)
            return;
        const Vector2f start = Place(from), end = Place(to);
        Vector2f across{start.y - end.y, end.x - start.x};
        across.Normalize();
        // The fringes are centred on the true edges, so the coverage adds up to the width: at 3
        // texels, a core of 2 and two fringes worth half a texel each. At one texel the core has
        // no width.
        const float core = (width - pen.texel) / 2, rim = core + pen.texel;
        const float offsets[] = {-rim, -core, core, rim}, coverages[] = {0, gain, gain, 0};
        // Colour and both weights come from the point the line leads to; the one it leaves gives
        // just its place.
        const auto atStart = [&](int line) {
            return MakeVertex(to, to.startWeight, start + across * offsets[line], coverages[line]);
        };
        const auto atEnd = [&](int line) {
            return MakeVertex(to, to.endWeight, end + across * offsets[line], coverages[line]);
        };
        for (int line = 0; line < 3; ++line)
            AddQuad({atStart(line), atEnd(line), atStart(line + 1), atEnd(line + 1)});
    }

private:
    Vector2f Place(const LaserImage::Point& point) const {
        return {(2 * point.x - 1) * pen.scale.x, (2 * point.y - 1) * pen.scale.y};
    }
    static LaserVertex MakeVertex(const LaserImage::Point& point, uint8_t weight,
                                  const Vector2f& position, float coverage) {
        // Colour and weight are both out of 255, so full colour at full weight comes to 1.
        const float factor = weight / (255.0f * 255.0f);
        return {position,
                {point.red * factor, point.green * factor, point.blue * factor, coverage}};
    }
    void AddQuad(const std::array<LaserVertex, 4>& strip) {
        const LaserVertex triangles[] = {strip[0], strip[1], strip[2],
                                         strip[2], strip[1], strip[3]};
        const auto* const first = reinterpret_cast<const uint8_t*>(triangles);
        bytes.insert(bytes.end(), first, first + quadBytes);
    }

    const LaserPen& pen;
    const float dotWeight;
    std::vector<uint8_t>& bytes;
    // Members are initialised in the order declared, so width must stay after pen and before gain.
    const float width = std::max(pen.width, pen.texel);
    const float gain = pen.width / width;
};

}  // namespace

std::vector<uint8_t> BuildLaserStrokes(const LaserImage& frame, const LaserPen& pen) {
    const auto lock = frame.Lock();
    std::vector<uint8_t> bytes;
    // back() below needs at least one point.
    if (frame.Points.empty())
        return bytes;
    bytes.reserve(std::min(frame.Points.size() * 3 * quadBytes, maxBytes));
    // The image is 2 wide, so half the pen's width is its share of the picture.
    StrokeWriter writer(pen, frame.GetDotWeight(pen.width / 2), bytes);
    const LaserImage::Point* previous = &frame.Points.back();
    for (const LaserImage::Point& point : frame.Points) {
        const bool isLit = point.red || point.green || point.blue;
        if (isLit && point.x == previous->x && point.y == previous->y)
            writer.AddLaserDot(point);
        else if (isLit)
            writer.AddLaserSegment(*previous, point);
        // Dark points draw nothing but still move the pen.
        previous = &point;
    }
    return bytes;
}

}  // namespace UI::Gx
