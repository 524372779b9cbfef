/*
 * Keeps a frame of points with brightness weights worked out from its corners, and packs it into
 * bytes and back. Both SetPoints and Deserialize pass through ComputeWeights, which fills the
 * weights, PathLength and MeanWeight that the two brightness getters draw on. The weights are not
 * serialized but computed again on reading. SetPoints and Serialize take the lock themselves;
 * ComputeWeights and the getters do not.
 */
#include "Communication/Base/LaserImage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstring>

#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"

namespace Communication::Base {

using Core::Types::Ref;

namespace {

constexpr uint8_t formatVersion = 1;
// Version 1, identifier 16, rate 4 and count 4 bytes.
constexpr uint32_t headerSize = 25;
constexpr uint32_t pointSize = 12;
constexpr uint32_t maxCompression = 1032;  // times, by the format; more points are a lie
constexpr float maxCoordinate = 1e6f;      // damaged beyond; the length of a path must stay finite

struct Vector {
    float x, y;
    float GetLength() const { return std::sqrt(x * x + y * y); }
};
Vector operator-(const LaserImage::Point& a, const LaserImage::Point& b) {
    return {a.x - b.x, a.y - b.y};
}

// From 0 for a straight line to 8 for a path that turns back.
float GetCorner(const Vector& a, const Vector& b) {
    const float lengthA = a.GetLength(), lengthB = b.GetLength();
    if (lengthA == 0)
        return 1;
    if (!(lengthB > 0))
        return 0;
    // Both vectors end at the corner in the plain case, so a straight line has cosine -1 and
    // yields 0. A right angle has cosine 0: 8 - 1.5708 * 2.546479 = 4. Rounding can push the
    // cosine just past 1, where acos gives NaN, hence the clamp.
    const double cosine = (double{a.x} * b.x + double{a.y} * b.y) / (double{lengthA} * lengthB);
    return float(8 - std::acos(std::clamp(cosine, -1.0, 1.0)) * 2.546479);
}

uint8_t GetWeight(float corners) {
    // A corner sum of 0 gives 43, 4 gives 212, and 5 or more gives 255; uncapped, the sum would
    // not fit a byte.
    return uint8_t(std::min(42.33f * corners + 43.35f, 255.0f));
}

}  // namespace

void LaserImage::SetPoints(std::span<const Point> points) {
    // Held to the end, so that nobody who locks sees new points with old weights. ComputeWeights
    // must not lock again, as the mutex is not recursive.
    const auto guard = Lock();
    Points.assign(points.begin(), points.end());
    ComputeWeights();
    ++FrameCounter;
}

void LaserImage::ComputeWeights() {
    PathLength = 0;
    MeanWeight = 1;
    const size_t count = Points.size();
    if (count == 0)
        return;
    const auto at = [&](size_t index) -> const Point& { return Points[index % count]; };
    // The weights of a point look at the corners behind it one way and at those before it another.
    const auto getBehind = [&](size_t index) {
        return GetCorner(at(index) - at(index + count - 1), at(index) - at(index + 1));
    };
    // The second vector runs from the next point to the previous one, so a right angle between
    // equal sides counts 2 here but 4 in getBehind.
    const auto getAhead = [&](size_t index) {
        const Point& previous = at(index + count - 1);
        return GetCorner(at(index) - previous, previous - at(index + 1));
    };
    // Windows over the corners index - 3 to index - 1 and index + 1 to index + 3. Starting from 3
    // * count keeps the unsigned index from wrapping when there are fewer than three points.
    std::array behind{getBehind(3 * count - 3), getBehind(3 * count - 2), getBehind(3 * count - 1)};
    std::array ahead{getAhead(1), getAhead(2), getAhead(3)};
    double weighted = 0;
    for (size_t index = 0; index < count; ++index) {
        const float near = behind[1] + behind[2] + ahead[0] + ahead[1];
        Points[index].startWeight = GetWeight(behind[0] + near);
        Points[index].endWeight = GetWeight(near + ahead[2]);
        behind = {behind[1], behind[2], getBehind(index)};
        ahead = {ahead[1], ahead[2], getAhead(index + 4)};
        const float length = (Points[index] - at(index + count - 1)).GetLength();
        PathLength += length;
        // 510 is twice 255: a line with weights 43 and 212 counts for half its length.
        weighted += length * (Points[index].startWeight + Points[index].endWeight) / 510.0;
    }
    if (PathLength > 0)
        MeanWeight = float(std::min(weighted / PathLength, 1.0));
}

float LaserImage::GetWeightedLength() const {
    // Stands in for the length when all points coincide, so that a resting beam still has a
    // weight.
    constexpr float leastLength = 2.0f / 1024;
    return PathLength > 0 ? PathLength * MeanWeight : leastLength;
}

// All points take as long.
float LaserImage::GetDotWeight(float beamWidth) const {
    return Points.empty() ? 0 : GetWeightedLength() / (beamWidth * float(Points.size()));
}

bool LaserImage::Serialize(Core::Types::Collections::ValBuffer<uint8_t>& output) const {
    const auto guard = Lock();
    Core::IO::MemoryStreamWriter writer(output);
    writer.WriteUInt8(formatVersion);
    writer.WriteUuid(Identifier);
    writer.WriteUInt32(Rate);
    writer.WriteUInt32(uint32_t(Points.size()));
    Core::IO::DeflateStreamWriter compressed(writer);
    for (const Point& point : Points) {
        // Only the 11 bytes before startWeight are copied, so the last stays 0.
        uint8_t record[pointSize]{};
        std::memcpy(record, &point, offsetof(Point, startWeight));
        compressed.Write(record, sizeof record);
    }
    compressed.Finish();
    return !compressed.HasFailed();
}

Ref<LaserImage> LaserImage::Deserialize(std::span<const uint8_t> bytes) {
    if (bytes.size() < headerSize || bytes[0] != formatVersion)
        return {};
    Core::IO::MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    reader.ReadUInt8();
    const Ref<LaserImage> image(new LaserImage(reader.ReadUuid()));
    image->Rate = reader.ReadUInt32();
    const uint32_t count = reader.ReadUInt32();
    // With 100 bytes after the header, at most 100 * 1032 / 12 = 8600 points pass. The size check
    // above keeps the subtraction from wrapping.
    if (count > (bytes.size() - headerSize) * maxCompression / pointSize)
        return {};
    Core::IO::InflateStreamReader content(reader);
    for (uint32_t index = 0; index < count; ++index) {
        uint8_t record[pointSize];
        if (content.Read(record, sizeof record) != sizeof record)
            return {};
        Point point{};
        std::memcpy(static_cast<void*>(&point), record, offsetof(Point, startWeight));
        // Written as a negation so that NaN is refused too.
        if (!(std::abs(point.x) < maxCoordinate && std::abs(point.y) < maxCoordinate))
            return {};
        image->Points.push_back(point);
    }
    // The end of the stream proves that all before it was right.
    uint8_t beyond;
    content.ReadSome(&beyond, 1);
    if (content.HasFailed())
        return {};
    // Needs no lock, since nobody else has the image yet.
    image->ComputeWeights();
    return image;
}

}  // namespace Communication::Base
