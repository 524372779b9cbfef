#pragma once

#include <vector>

#include "Core/Types/Composite/Vector2f.h"
#include "Model/RealTime/EmitterColorimetry.h"

namespace Model::RealTime {

// The chromaticities that the channels of an emitter can mix: the convex hull of their own.
class GamutHull {
public:
    using Vector2f = Core::Types::Composite::Vector2f;

    explicit GamutHull(const EmitterColorimetry& calibration);

    // Counter-clockwise. None, one or two when the channels span no area.
    const std::vector<Vector2f>& GetCorners() const { return corners; }
    bool HasArea() const { return corners.size() >= 3; }

    // A colour outside goes towards the white of the temperature until it is on the hull, and gains
    // or loses luminance as a full mix would. One inside stays, as does one whose way misses it.
    Core::Types::XyyColor GamutMap(const Core::Types::XyyColor& color, float kelvin) const;

private:
    bool Contains(const Vector2f& point) const;

    std::vector<Vector2f> corners;
};

}  // namespace Model::RealTime
