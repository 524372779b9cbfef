#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

// One frame of a laser show: a closed path of coloured points in a square from (0, 0) to (1, 1).
//
// A producer refills one image frame after frame, while others draw it:
//
//   const auto lock = image->Lock();
//   if (image->FrameCounter != last) ...       a new frame; all members are readable now
class LaserImage : public Core::ReferenceCounted {
public:
    struct Point {
        float x, y;                // finite
        uint8_t red, green, blue;  // of the beam on its way to this point
        // How bright it looks there: a beam that turns stays longer. Only Points have them.
        uint8_t startWeight = 0, endWeight = 0;
    };

    explicit LaserImage(const Core::Types::Uuid& identifier = Core::Types::Uuid::CreateRandom())
        : Identifier(identifier) {}

    [[nodiscard]] std::unique_lock<std::mutex> Lock() const { return std::unique_lock(lock); }

    void SetPoints(std::span<const Point> points);

    // What the light of the frame spreads over: the length of its path, with the weights.
    float GetWeightedLength() const;
    // How bright a beam looks that rests for one point. Its width is a share of the picture's.
    float GetDotWeight(float beamWidth) const;

    // u8 1 | identifier | u32 rate | u32 count | a zlib stream of the points: f32 x, f32 y, u8 red,
    // green, blue, 0. False when there is no memory.
    bool Serialize(Core::Types::Collections::ValBuffer<uint8_t>& output) const;
    // Null for damaged data.
    static Core::Types::Ref<LaserImage> Deserialize(std::span<const uint8_t> bytes);

    const Core::Types::Uuid Identifier;
    std::vector<Point> Points;
    float PathLength = 0;
    float MeanWeight = 1;   // along the path, 0 to 1
    uint32_t Rate = 30000;  // points a second
    uint32_t FrameCounter = 0;

private:
    void ComputeWeights();

    mutable std::mutex lock;
};

}  // namespace Communication::Base
