#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/XyyColor.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Model::Base {

// What a filter lets through of the white that it was measured under. Y is the transmission.
// Clear by default. Tagged files hold it as it lies in memory.
struct FilterColor : Core::Types::XyyColor {
    static FilterColor FromSrgb(Core::Types::Color color);

    // Linear ACEScg; what is left of a lamp of that temperature.
    Core::Types::Composite::Vector3f GetColorForLamp(float kelvin) const;
    Core::Types::Color GetDisplayColor() const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    static FilterColor Deserialize(Core::IO::StreamReader& reader);
    // For colours from files, which hold black as a chromaticity that is no number.
    void ResetIfInvalid();

    bool operator==(const FilterColor&) const = default;

    float ReferenceTemperature = 6504;  // kelvin
};
static_assert(sizeof(FilterColor) == 16);

}  // namespace Model::Base
