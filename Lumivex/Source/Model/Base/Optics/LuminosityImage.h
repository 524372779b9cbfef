#pragma once

#include <array>
#include <cstdint>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Optics/ApertureType.h"

namespace Model::Base {

class IesData;

// How a photometric image fades before its rim.
enum class EdgeMode : uint32_t {
    None,
    Hard,  // over the last 2 % of the angle
    Soft,  // over the last 30 %
    Tail,  // from the core angle on
};

// The cross-section of a beam: its intensity L, from 0 to 1, by direction. The axis of the beam is
// in the middle, and half of its angle lies at radius 1, the centres of the outermost pixels. The
// radius is in proportion to the angle: seen on a flat wall, a lamp that shines to all sides would
// leave no pixels for its middle. It is handed out as const, by the project's LuminosityImageCache.
class LuminosityImage final : public Core::ReferenceCounted {
public:
    static constexpr int32_t Size = 128;
    static constexpr int32_t ringCount = 90;  // one pixel wide each, out to the corners

    // `aspect` is the width of an oval beam over its height.
    static Core::Types::Uuid GetFaceKey(ApertureType type, float aspect, bool tail);
    static Core::Types::Ref<const LuminosityImage> GenerateFaceImage(ApertureType type,
                                                                     float aspect, bool tail);
    // Full angles in degrees. The image spans `angle`.
    static Core::Types::Uuid GetPhotometricKey(const IesData& data, float coreAngle, float angle,
                                               EdgeMode edge);
    static Core::Types::Ref<const LuminosityImage> GeneratePhotometricImage(const IesData& data,
                                                                            float coreAngle,
                                                                            float angle,
                                                                            EdgeMode edge);

    // The integral of L over all directions, in steradians, when the image spans that full angle
    // (degrees). Lumens divided by it are the candela where L is 1.
    float GetSolidAngle(float angle) const;

    const Core::Types::Uuid Key;              // of what it was made from
    std::array<uint8_t, Size * Size> Pixels;  // 255 × √L, row by row from the top
    float MeanLuminance = 0;                  // of L, before the edge mode fades it
    // The same by ring. Ring k begins k pixels from the middle; what it has outside radius 1 in x
    // or y counts as dark.
    std::array<float, ringCount> RingLuminance{};

private:
    explicit LuminosityImage(const Core::Types::Uuid& key) : Key(key) {}

    template <typename Function>
    void Fill(Function getIntensity);
};

}  // namespace Model::Base
