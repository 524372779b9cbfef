/*
 * Rounds lengths in metres and writes them out in a chosen unit. FormatLength rounds first, in
 * metres, and then converts, so the later steps must absorb the small errors of float arithmetic
 * instead of showing them as decimals.
 */
#include "Model/Base/Drafting/Length.h"

#include <cmath>

#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"

namespace Model::Base {

using Core::Types::String;
namespace Units = Core::Types::Units;

namespace {

// How far a value that should be whole may be off after a calculation with floats.
double GetTolerance(double value, double least) {
    // The second part grows with the value as float spacing does: for 1000 and a least of 0.00005
    // it comes to about 0.00029.
    return least + std::abs(value) * 0x1p-22;
}

bool IsMultiple(double value, double step) {
    return std::abs(std::remainder(value, step)) < GetTolerance(value, 0.00005);
}

// Cuts off the decimals, but not those of a value that only just misses the next whole number.
double GetWhole(double value, double tolerance) {
    // With a tolerance of 0.00005, 2.99999 gives 3 but 2.9 gives 2. Adding 0.0 turns a negative
    // zero into a plain one, which would otherwise print as -0.
    return std::trunc(value + std::copysign(tolerance, value)) + 0.0;
}

String Format(const String& format, double value, int mostDecimals) {
    // Tests the coarsest step first, as a whole number is also a multiple of 0.1: 2.5 gets one
    // decimal, 2.25 two.
    int decimals = mostDecimals;
    if (IsMultiple(value, 1)) {
        value = GetWhole(value, GetTolerance(value, 0.00005));
        decimals = 0;
    } else if (IsMultiple(value, 0.1)) {
        decimals = 1;
    } else if (IsMultiple(value, 0.01)) {
        decimals = 2;
    }
    return String::Formatter(format).AddPrintfArgument("%.*f", decimals, value).ToString();
}

}  // namespace

float RoundLength(float length, LengthRounding rounding, LengthUnit unit) {
    if (rounding == LengthRounding::None)
        return length;
    const bool isMetric = unit == LengthUnit::Metres || unit == LengthUnit::Millimetres;
    const bool isImperial =
        unit == LengthUnit::Feet || unit == LengthUnit::Inches || (!isMetric && Units::Imperial);
    const double step = rounding == LengthRounding::Coarse
                            ? (isImperial ? Units::metresPerFoot : 0.1)
                            : (isImperial ? Units::metresPerInch : 0.01);
    // Halves go away from zero: at a step of 0.1, 1.26 gives trunc(12.6 + 0.5) = 13 steps, so 1.3,
    // and -1.26 gives -1.3.
    return static_cast<float>(std::trunc(length / step + std::copysign(0.5, length)) * step);
}

String FormatLength(float length, LengthRounding rounding, LengthUnit unit) {
    const float rounded = RoundLength(length, rounding, unit);
    switch (unit) {
        case LengthUnit::Metres:
            return Format(U"{0}m", rounded, 3);
        case LengthUnit::Millimetres: {
            // Fractions are cut, not rounded: 1234.9 shows as 1234, while 1234.996 is within the
            // tolerance and shows as 1235.
            const double millimetres = rounded * 1000.0;
            return String::Formatter(U"{0}mm")
                .AddPrintfArgument("%.0f", GetWhole(millimetres, GetTolerance(millimetres, 0.005)))
                .ToString();
        }
        case LengthUnit::Feet:
            return Format(U"{0}'", rounded / Units::metresPerFoot, 2);
        case LengthUnit::Inches:
            return Format(U"{0}\"", rounded / Units::metresPerInch, 2);
        case LengthUnit::MeasurementSystem:
            break;
    }
    return Units::Format(rounded, Units::Kind::SignedLength, false, Units::IsWholeInches(rounded));
}

}  // namespace Model::Base
