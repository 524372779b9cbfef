#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "Core/Types/String.h"

// Measured values: how they are shown, and the units they may be typed in. Stored values are always
// in the base unit of their kind.
namespace Core::Types::Units {

// Set once at start-up, before any window exists.
inline bool Imperial = false;
inline char32_t DecimalSeparator = U',';

enum class Kind : int32_t {
    Number,
    Length,        // metres
    SignedLength,  // metres
    Mass,          // kilograms
    Power,         // watts
    Time,          // seconds
    Angle,         // degrees
    Frequency,     // hertz
    Percentage,    // a fraction: 1 is 100 %
    Ratio,
    Points,
    Luminance,          // nits
    LuminousFlux,       // lumens
    ExposureValue,      // EV
    ColourTemperature,  // kelvins
    Illuminance,        // lux
};

// The value in the user's measurement system. withAlternative adds the other system's in brackets
// where the value is round in that one only. feetAndInches is for imperial lengths, which are
// decimal feet otherwise. Null for an unknown kind and for a ratio that is not above 0.
String Format(float value, Kind kind, bool withAlternative = false, bool feetAndInches = true);

// Not 0, and a whole number of inches, or of tenths of an inch up to a foot.
bool IsWholeInches(float metres);

// What an edit box of that kind lets through; null for an unknown kind.
String GetAllowedCharacters(Kind kind);

constexpr double metresPerFoot = 0.3048, metresPerInch = 0.0254;

struct Unit {
    std::string_view text;  // ISO 8859-1
    Kind kind;              // Length stands for SignedLength too
    double factor;          // to the base unit
};
// A text that begins another comes after it: the first that fits is meant.
std::span<const Unit> GetUnits();

}  // namespace Core::Types::Units
