// Finds the sides of triangles that are drawn as the edges of a model.

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "Model/Base/Bodies/BodyModel.h"

namespace Model::Base {

using Core::Types::Composite::Vector3f;

namespace {

constexpr float tolerance = 0.001f;  // metres, in each component
constexpr uint32_t none = 0xFFFFFFFF;
// The newest of a bucket. A damaged model may have all its sides in one; those that are missed
// are merely drawn.
constexpr uint32_t maxSearchedSides = 256;

bool IsNear(const Vector3f& a, const Vector3f& b) {
    return std::abs(a.x - b.x) < tolerance && std::abs(a.y - b.y) < tolerance &&
           std::abs(a.z - b.z) < tolerance;
}

// The sides that triangles share, found through a hashed grid over their middles. A side is named
// by the vertex at which it starts.
class SharedSides {
public:
    struct Side {
        uint32_t first;  // the two users that came first
        uint32_t second = none;
        uint32_t users = 1;
        uint32_t nextInBucket;
    };

    explicit SharedSides(const BodyModel::Array<Vector3f>& positions)
        : positions(positions), buckets(std::bit_ceil(size_t(positions.GetCount()) + 1), none) {
        Sides.reserve(positions.GetCount() / 2);
    }

    void Add(uint32_t vertex) {
        const Vector3f middle = 0.5f * positions[vertex] + 0.5f * GetEnd(vertex);
        if (const uint32_t found = Find(vertex, middle); found != none) {
            if (++Sides[found].users == 2)
                Sides[found].second = vertex;
            return;
        }
        uint32_t& bucket = GetBucket(GetCell(middle.x), GetCell(middle.y), GetCell(middle.z));
        Sides.push_back({.first = vertex, .nextInBucket = bucket});
        bucket = uint32_t(Sides.size() - 1);
    }

    std::vector<Side> Sides;

private:
    // Round coordinates lie in the middle of a cell, where one cell is all there is to search.
    static int32_t GetCell(float metres) {
        constexpr float cellsPerMetre = 100;
        return int32_t(std::floor(std::clamp(metres, -1e6f, 1e6f) * double(cellsPerMetre) + 0.5));
    }

    uint32_t& GetBucket(uint32_t x, uint32_t y, uint32_t z) {
        return buckets[(x * 73856093u + y * 19349663u + z * 83492791u) & (buckets.size() - 1)];
    }

    const Vector3f& GetEnd(uint32_t vertex) const {
        return positions[vertex % 3 == 2 ? vertex - 2 : vertex + 1];
    }

    // The earliest side with these ends, in either order.
    uint32_t Find(uint32_t vertex, const Vector3f& middle) {
        const Vector3f &start = positions[vertex], &end = GetEnd(vertex);
        uint32_t found = none;
        const auto search = [&](uint32_t side) {
            for (uint32_t left = maxSearchedSides; left > 0 && side != none; --left) {
                const Vector3f &a = positions[Sides[side].first], &b = GetEnd(Sides[side].first);
                if ((IsNear(a, end) && IsNear(b, start)) || (IsNear(a, start) && IsNear(b, end)))
                    found = std::min(found, side);
                side = Sides[side].nextInBucket;
            }
        };
        const auto getCells = [](float metres) {
            return std::pair(GetCell(metres - tolerance), GetCell(metres + tolerance));
        };
        const auto xs = getCells(middle.x), ys = getCells(middle.y), zs = getCells(middle.z);
        for (int32_t x = xs.first; x <= xs.second; ++x) {
            for (int32_t y = ys.first; y <= ys.second; ++y) {
                for (int32_t z = zs.first; z <= zs.second; ++z)
                    search(GetBucket(x, y, z));
            }
        }
        return found;
    }

    const BodyModel::Array<Vector3f>& positions;
    std::vector<uint32_t> buckets;
};

// Between two faces with these normals.
bool IsVisible(const Vector3f& a, const Vector3f& b, float creaseAngle) {
    constexpr float pi = std::numbers::pi_v<float>;
    constexpr float flatAngle = 0.005f;
    const float angle = Vector3f::AngleBetween(a, b);
    const float bend = std::min(angle, pi - angle);
    if (bend > creaseAngle)
        return true;
    if (bend <= flatAngle)
        return false;
    const Vector3f other = angle < pi / 2 ? b : -b;
    return (a.x >= 0) != (other.x >= 0) || (a.y >= 0) != (other.y >= 0) ||
           (a.z >= 0) != (other.z >= 0);
}

}  // namespace

void BodyModel::DetectEdges(float degrees, bool keep) {
    SharedSides shared(Positions);
    std::vector<Vector3f> faceNormals(GetTriangleCount());
    for (uint32_t triangle = 0; triangle < faceNormals.size(); ++triangle) {
        const Vector3f* const p = &Positions[3 * triangle];
        if (p[0] == p[1] || p[1] == p[2] || p[2] == p[0])
            continue;
        faceNormals[triangle] = (p[1] - p[0]).Cross(p[2] - p[0]).Normalized();
        for (uint32_t corner = 0; corner < 3; ++corner)
            shared.Add(3 * triangle + corner);
    }

    Array<uint8_t> flags;
    flags.SetCount(Positions.GetCount());
    std::ranges::fill(flags, 0);
    const float creaseAngle = degrees * 0.017453294f;
    for (const SharedSides::Side& side : shared.Sides) {
        if (side.users != 2 ||
            IsVisible(faceNormals[side.first / 3], faceNormals[side.second / 3], creaseAngle))
            flags[side.first] = keep ? EdgeFlags[side.first] : 1;
    }
    EdgeFlags.Swap(flags);
}

}  // namespace Model::Base
