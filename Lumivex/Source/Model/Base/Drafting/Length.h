#pragma once

#include <cstdint>

#include "Core/Types/String.h"

// Lengths in labels, which have a unit and a rounding of their own. All values are in metres.
namespace Model::Base {

enum class LengthUnit : int32_t { MeasurementSystem, Metres, Millimetres, Feet, Inches };
enum class LengthRounding : int32_t {
    None,
    Fine,   // to a centimetre or an inch
    Coarse  // to a decimetre or a foot
};

float RoundLength(float length, LengthRounding rounding, LengthUnit unit);
Core::Types::String FormatLength(float length, LengthRounding rounding, LengthUnit unit);

}  // namespace Model::Base
