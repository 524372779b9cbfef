// Ear clipping (Meisters 1975): cuts off corners with no other point in them until none is left.

#include "Core/Types/TriangulateOutline.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Core::Types {

using Composite::Vector2f;

namespace {

struct Corner {
    Vector2f point;
    bool outlineFollows = true;  // the side to the next corner is no cut
    bool wasTried = false;       // and was no ear between its present neighbours
    bool turnsInwards = false;
};

// A simple outline needs about three tries for each of its points. One that crosses itself may need
// any number, and is given up in less than a second.
size_t GetMaxTries(size_t pointCount) {
    return std::max(4 * pointCount, 300'000'000 / (pointCount + 1));
}

// Twice the area; positive when the points run counter-clockwise.
double GetArea(const Vector2f& a, const Vector2f& b, const Vector2f& c) {
    return (double(b.x) - a.x) * (double(c.y) - a.y) - (double(b.y) - a.y) * (double(c.x) - a.x);
}

std::vector<Corner> MakeCounterClockwiseRing(std::span<const Vector2f> outline) {
    std::vector<Corner> ring;
    for (const Vector2f& point : outline) {
        if (std::isfinite(point.x) && std::isfinite(point.y) &&
            (ring.empty() || ring.back().point != point))
            ring.push_back({point});
    }
    if (ring.size() > 1 && ring.front().point == ring.back().point)
        ring.pop_back();
    double area = 0;
    for (size_t next = 2; next < ring.size(); ++next)
        area += GetArea(ring[0].point, ring[next - 1].point, ring[next].point);
    if (area < 0)
        std::ranges::reverse(ring);
    return ring;
}

void UpdateTurn(std::vector<Corner>& ring, size_t index) {
    const size_t count = ring.size();
    ring[index].turnsInwards = GetArea(ring[(index + count - 1) % count].point, ring[index].point,
                                       ring[(index + 1) % count].point) <= 0;
}

// Where anything lies in the way, so does a corner that turns inwards. The others must not count:
// those of an outline that touches itself, as a ring does at its seam, lie on both sides.
bool IsEar(const std::vector<Corner>& ring, const Corner& a, const Corner& b, const Corner& c,
           bool mayShareTip) {
    return GetArea(a.point, b.point, c.point) > 0 &&
           std::ranges::none_of(ring, [&](const Corner& corner) {
               const Vector2f& p = corner.point;
               return corner.turnsInwards && p != a.point && p != c.point &&
                      !(mayShareTip && p == b.point) && GetArea(c.point, a.point, p) >= 0 &&
                      GetArea(a.point, b.point, p) >= 0 && GetArea(b.point, c.point, p) >= 0;
           });
}

}  // namespace

void TriangulateOutline(std::span<const Vector2f> outline, const OutlineTriangleSink& add) {
    std::vector<Corner> ring = MakeCounterClockwiseRing(outline);
    for (size_t index = 0; index < ring.size(); ++index)
        UpdateTurn(ring, index);
    size_t triesLeft = GetMaxTries(ring.size());
    // Only the neighbours of an ear are likely to become ears when it goes. After a round without
    // one, all corners are tried again; after another, those without area may go. What is left then
    // are ears at a slanting seam, whose tip the outline visits twice.
    for (size_t index = 0, misses = 0;
         ring.size() >= 3 && misses < 4 * ring.size() && triesLeft > 0; ++index) {
        const size_t count = ring.size();
        index %= count;
        Corner &a = ring[(index + count - 1) % count], &b = ring[index],
               &c = ring[(index + 1) % count];
        const bool isWorthATry = misses < count ? !b.wasTried : misses / count != 2;
        triesLeft -= isWorthATry;
        if (isWorthATry && IsEar(ring, a, b, c, misses >= 3 * count)) {
            const bool closes = count == 3 && c.outlineFollows;
            add({a.point, b.point, c.point},
                a.outlineFollows | b.outlineFollows << 1 | closes << 2);
            a.outlineFollows = false;
        } else if (misses >= 2 * count && GetArea(a.point, b.point, c.point) == 0) {
            a.outlineFollows = a.outlineFollows && b.outlineFollows;
        } else {
            b.wasTried = true;
            ++misses;
            continue;
        }
        a.wasTried = c.wasTried = false;
        ring.erase(ring.begin() + index);
        UpdateTurn(ring, (index + ring.size() - 1) % ring.size());
        UpdateTurn(ring, index % ring.size());
        misses = 0;
    }
}

}  // namespace Core::Types
