/*
 * Paints the cross-section of a beam, from formulas for an aperture type or from measured data,
 * and sums up its light. Both generators hand Fill a function from a point to an intensity; Fill
 * calls it for each pixel and gathers the pixels, the mean and the ring averages in one pass.
 * GetSolidAngle later works from the rings alone. The keys are hashed from the arguments that the
 * generators take, so an argument added to a generator must go into its key as well.
 */
#include "Model/Base/Optics/LuminosityImage.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/Types/Hash.h"
#include "Model/Base/Optics/ApertureTraits.h"
#include "Model/Base/Optics/IesData.h"
#include "Model/Base/Optics/RadialProfile.h"

namespace Model::Base {

using Core::Types::Ref;
using Core::Types::Uuid;

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float degreesPerRadian = 180 / pi;
constexpr float middle = (LuminosityImage::Size - 1) / 2.0f;  // also the pixels in radius 1

// A place in the image; x runs to the right and y upwards, each from -1 to 1.
struct Point {
    float x, y, radius;
};
struct Intensity {
    float plain, faded;
};

// Chains the raw bytes of the values into one hash, so their order and types are part of the key.
// A value with padding would not do, as those bytes can differ between equal values.
template <typename... Values>
Uuid MakeKey(const Uuid& nameSpace, const Values&... values) {
    uint32_t hash = Core::Types::Hash::contentSeed;
    (Core::Types::Hash::AddBytes(hash, &values, sizeof values), ...);
    return Uuid::CreateNameBased(nameSpace, hash);
}

// How many pixels each ring would have in an image large enough for all of it.
const std::array<int32_t, LuminosityImage::ringCount>& GetRingSizes() {
    static const auto sizes = [] {
        std::array<int32_t, LuminosityImage::ringCount> result{};
        // One quarter is counted and taken four times. Pixel centres lie half a pixel off the
        // axes: (0.5, 0.5) is 0.71 from the middle and gives ring 0 its 4 pixels, while (1.5, 0.5)
        // and (0.5, 1.5) give ring 1 its 8.
        for (float y = 0.5f; y < result.size(); ++y) {
            for (float x = 0.5f; std::hypot(x, y) < result.size(); ++x)
                result[static_cast<size_t>(std::hypot(x, y))] += 4;
        }
        return result;
    }();
    return sizes;
}

// 1 up to `start`, then straight down to 0 at `end`.
float Fade(float value, float start, float end) {
    // When start and end are equal, one of the two tests holds and nothing is divided by 0.
    return value <= start ? 1 : value >= end ? 0 : (end - value) / (end - start);
}

float Square(float value) {
    return value * value;
}

float GetRoundIntensity(const ApertureTraits& traits, Point point, float aspect, bool tail) {
    const auto& [profile, fadeRadius, tailRadius, canBeOval] = traits.round;
    // An oval fills the image along its longer side. With aspect 0.5 the point x = 0.5, y = 0
    // moves out to radius 1, and with aspect 2 the point x = 0, y = 0.5 does.
    if (canBeOval && aspect > 0 && aspect < 1)
        point.radius = std::hypot(point.x / aspect, point.y);
    else if (canBeOval && aspect > 1)
        point.radius = std::hypot(point.x, point.y * aspect);
    const float radius = std::min(point.radius, 1.0f);
    if (!tail || tailRadius == 1)
        return profile->GetIntensity(radius) * Fade(radius, fadeRadius, 1);
    // The whole profile is squeezed into the tail radius. The tail then starts from the profile's
    // rim value, so there is no step between them. With a tail radius of 0.8, radius 0.9 gives
    // left = 0.5: halfway between the tail fraction and the rim value, times 0.25.
    if (radius <= tailRadius)
        return profile->GetIntensity(radius / tailRadius);
    const float left = Fade(radius, tailRadius, 1);
    return std::lerp(traits.assumed.tailFraction, profile->GetIntensity(1), left) * Square(left);
}

// The curves of floods are fitted to leave a tenth of the peak at the field angle and a thousandth
// in the corners. Their housings shade the rim.
float GetFloodShade(const Point& point) {
    return Fade(std::abs(point.x), 0.9f, 1) * Fade(std::abs(point.y), 0.6f, 1);
}

float GetSymmetricFlood(const Point& point) {
    // The absolute values are needed, since a negative base with a fractional power gives NaN.
    const float distance = std::pow(std::abs(point.x), 2.44f) + std::pow(std::abs(point.y), 2.44f);
    return 0.9598f * std::exp(-3.43f * distance);
}

// Throws most to the far end of a cloth, and trails off towards the near one.
float GetAsymmetricFlood(const Point& point) {
    const float height = point.y - 0.45f;  // above the peak
    // Both halves give 1 at height 0, so they join there. The factor is down to 0.35 at 0.183
    // above the peak, but only at 0.477 below it.
    const float spread = height > 0 ? 0.183f : 0.477f;
    return 0.9736f * std::exp(-3.43f * std::pow(std::abs(point.x), 1.82f)) *
           std::pow(1 + Square(height / spread), -1.5f);
}

float GetFaceIntensity(ApertureType type, const Point& point, float aspect, bool tail) {
    if (const ApertureTraits& traits = ApertureTraits::Get(type); traits.round.profile)
        return GetRoundIntensity(traits, point, aspect, tail);
    if (type == ApertureType::SymmetricFlood)
        return GetSymmetricFlood(point) * GetFloodShade(point);
    if (type == ApertureType::AsymmetricFlood)
        return GetAsymmetricFlood(point) * GetFloodShade(point);
    return type == ApertureType::Projector ? 1 : 0;
}

// The horizontal angle of a point, within the part that was measured of a symmetric lamp.
float GetPlaneAngle(const IesData::Values& planes, Point point) {
    // Data that ends at 90 or 180 degrees covers a quarter or a half, and the rest mirrors it.
    // Angles run anticlockwise from 0 at the top, so the measured side has x below 0: with data up
    // to 90, the point (0.5, -0.5) folds to (-0.5, 0.5) and gives 45.
    if (!planes.IsEmpty() && planes[0] == 0) {
        if (planes.GetCount() == 1)
            return 0;
        if (planes.Last() == 90)
            point.y = std::abs(point.y);
        if (planes.Last() == 90 || planes.Last() == 180)
            point.x = -std::abs(point.x);
    }
    const float angle = std::atan2(point.y, point.x) * degreesPerRadian - 90;
    return angle < 0 ? angle + 360 : angle;
}

float GetEdgeFade(EdgeMode edge, float offAxis, float coreAngle, float angle) {
    if (edge == EdgeMode::Hard)
        return Fade(offAxis, 0.49f * angle, angle / 2);
    if (edge == EdgeMode::Soft)
        return Fade(offAxis, 0.35f * angle, angle / 2);
    if (edge == EdgeMode::Tail && angle - coreAngle > 0.5f)
        return Square(Fade(offAxis, coreAngle / 2, angle / 2));
    return 1;
}

}  // namespace

template <typename Function>
void LuminosityImage::Fill(Function getIntensity) {
    // Half of each outermost pixel lies outside.
    const auto getShare = [](int32_t index) { return index == 0 || index == Size - 1 ? 0.5f : 1; };
    double sum = 0;
    for (int32_t row = 0; row < Size; ++row) {
        for (int32_t column = 0; column < Size; ++column) {
            const float x = (column - middle) / middle, y = (middle - row) / middle;
            const float radius = std::sqrt(x * x + y * y);
            const auto [plain, faded] = getIntensity(Point{x, y, radius});
            // The root gives dim light more of the 256 steps: 0.01 becomes 25 rather than 2. A
            // value above 1 would not fit the byte, so getIntensity must stay within 0 to 1.
            Pixels[row * Size + column] = static_cast<uint8_t>(std::sqrt(faded) * 255);
            // The mean and the rings take the plain value, so GetSolidAngle does not depend on the
            // edge mode.
            sum += plain;
            // The corner pixels lie 63.5 × √2 = 89.8 from the middle, which is in the last of the
            // 90 rings.
            RingLuminance[static_cast<int32_t>(radius * middle)] +=
                plain * getShare(row) * getShare(column);
        }
    }
    MeanLuminance = static_cast<float>(sum / Pixels.size());
    for (int32_t ring = 0; ring < ringCount; ++ring)
        RingLuminance[ring] /= GetRingSizes()[ring];
}

Uuid LuminosityImage::GetFaceKey(ApertureType type, float aspect, bool tail) {
    static const Uuid nameSpace = Uuid::FromString(U"e508b0a9-18b4-4320-9bcf-d9e1725a0476");
    return MakeKey(nameSpace, type, Size, aspect, tail);
}

Ref<const LuminosityImage> LuminosityImage::GenerateFaceImage(ApertureType type, float aspect,
                                                              bool tail) {
    const Ref image(new LuminosityImage(GetFaceKey(type, aspect, tail)));
    image->Fill([&](const Point& point) {
        const float intensity = GetFaceIntensity(type, point, aspect, tail);
        return Intensity{intensity, intensity};
    });
    return image;
}

Uuid LuminosityImage::GetPhotometricKey(const IesData& data, float coreAngle, float angle,
                                        EdgeMode edge) {
    static const Uuid nameSpace = Uuid::FromString(U"ec74a3ce-dba0-4fbe-9d3c-904c85601432");
    return MakeKey(nameSpace, data.ContentHash, coreAngle, angle, Size, edge);
}

Ref<const LuminosityImage> LuminosityImage::GeneratePhotometricImage(const IesData& data,
                                                                     float coreAngle, float angle,
                                                                     EdgeMode edge) {
    const Ref image(new LuminosityImage(GetPhotometricKey(data, coreAngle, angle, edge)));
    const float peak = data.IsUsable() ? data.GetMaxSample() : 1;
    IesData::Cursor cursor;
    image->Fill([&](const Point& point) {
        const float offAxis = angle / 2 * point.radius;
        const float sample =
            data.Sample(GetPlaneAngle(data.HorizontalAngles, point), offAxis, cursor);
        // Limited to the peak to stay in the range that Fill needs. The comparison also turns a
        // NaN sample into 0.
        const float intensity = sample > 0 ? std::min(sample, peak) / peak : 0;
        return Intensity{intensity, intensity * GetEdgeFade(edge, offAxis, coreAngle, angle)};
    });
    return image;
}

float LuminosityImage::GetSolidAngle(float angle) const {
    const float half = angle / 2 / degreesPerRadian;
    float result = 0, inner = 0;
    for (int32_t ring = 0; ring < ringCount; ++ring) {
        // Past pi the cone would shrink again and take light away. For an angle of 360 the limit
        // is reached in ring 63, and the later rings add nothing.
        const float offAxis = std::min((ring + 1) / middle * half, pi);
        const float cone = 4 * pi * Square(std::sin(offAxis / 2));  // precise for narrow ones too
        result += RingLuminance[ring] * (cone - inner);
        inner = cone;
    }
    return result;
}

}  // namespace Model::Base
