/*
 * Converts a filter's colour for lamps and for the screen, and repairs colours read from streams.
 * Both conversions pass through GetXyzUnder, which adapts the stored colour from its reference
 * white to the white asked for.
 */
#include "Model/Base/Optics/FilterColor.h"

#include <cmath>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

namespace Model::Base {

using Core::Types::Color;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;

namespace {

constexpr Vector3f d65{0.95047f, 1, 1.08883f};

Vector3f GetXyzUnder(const FilterColor& color, const Vector3f& white) {
    const Vector3f reference = XyyColor::FromTemperature(color.ReferenceTemperature).ToXyz();
    return color.ToXyz() * Color::ChromaticAdaptation(reference, white);
}

}  // namespace

FilterColor FilterColor::FromSrgb(Color color) {
    // The reference temperature keeps its default of 6504 K, close to the D65 white of sRGB.
    return {XyyColor::FromSrgb(color)};
}

Vector3f FilterColor::GetColorForLamp(float kelvin) const {
    const Vector3f lamp = FromTemperature(kelvin).ToXyz();
    return Core::Types::AcesColor::XyzToSaturatedAp1(GetXyzUnder(*this, lamp));
}

Color FilterColor::GetDisplayColor() const {
    return FromXyz(GetXyzUnder(*this, d65)).ToSrgb();
}

void FilterColor::Serialize(Core::IO::StreamWriter& writer) const {
    writer.Write(this, sizeof *this);
}

FilterColor FilterColor::Deserialize(Core::IO::StreamReader& reader) {
    FilterColor color;
    reader.Read(&color, sizeof color);
    color.ResetIfInvalid();
    return color;
}

void FilterColor::ResetIfInvalid() {
    // Black has X + Y + Z = 0, so its chromaticity is 0 / 0. It becomes that of D65 with Y = 0,
    // which is still black. The temperature is carried over here and checked on its own below.
    if (!Vector3f{x, y, Y}.IsFinite())
        *this = {{{0.31271592f, 0.32900149f}, 0}, ReferenceTemperature};
    if (!std::isfinite(ReferenceTemperature))
        ReferenceTemperature = FilterColor().ReferenceTemperature;
}

}  // namespace Model::Base
