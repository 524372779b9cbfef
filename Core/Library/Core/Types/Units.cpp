/*
 * Turns stored base-unit values into text for people, and lists the characters and unit names for
 * typing them in. Format chooses a routine by kind, which picks the unit and the number of
 * decimals by how round the value is, with some room for float errors. Until the very end numbers
 * carry a decimal point; the user's separator is then put in once for the whole text, including an
 * alternative in brackets. Lengths and masses consult Imperial on every call.
 */
#include "Core/Types/Units.h"

#include <cmath>

#include "Core/Types/StringFormatter.h"

namespace Core::Types::Units {

namespace {

constexpr double kilogramsPerPound = 0.45359237;

// Stored values are 32-bit floats, so what was typed as 3 may come back a little beside it.
constexpr double tolerance = 5e-5;

// Moves the value away from 0 by the tolerance before cutting off the fraction: 2.99999 gives 3
// and -2.99999 gives -3, but 2.9 gives 2.
double GetWhole(double value) {
    return std::trunc(value + std::copysign(tolerance, value));
}

// The rest of a near multiple may lie just below the step as well as just above 0: fmod(0.3, 0.1)
// comes out just under 0.1. The step must be well over twice the tolerance, or every value would
// pass.
bool IsMultiple(double value, double step) {
    const double rest = std::abs(std::fmod(value, step));
    return rest < tolerance || rest > step - tolerance;
}

String::Formatter Print(const String& format, double value, int decimals = 0) {
    // What is shown as 0 has no sign.
    if (std::abs(value) * std::pow(10, decimals) <= 0.5)
        value = 0;
    // The formatter is returned unfinished, so that a caller can add the argument for "{1}".
    String::Formatter formatter(format);
    formatter.AddPrintfArgument("%.*f", decimals, value);
    return formatter;
}

String PrintWhole(const String& format, double value) {
    return Print(format, GetWhole(value)).ToString();
}

String LocalizeDecimalSeparator(String text) {
    text.ReplaceCharacter('.', DecimalSeparator);
    text.ReplaceCharacter(',', DecimalSeparator);
    return text;
}

// "{0}kg {1}g" of a value in thousandths, rounded as a whole so that no part reaches 1000.
String PrintThousands(const String& format, double thousandths) {
    // The sign is taken off for rounding and put back on the first part only, where it survives
    // even a zero: -550 gives "-0kg 550g".
    const double rounded = std::round(std::abs(thousandths));
    return String::Formatter(format)
        .AddPrintfArgument("%.0f", std::copysign(std::floor(rounded / 1000), thousandths))
        .AddPrintfArgument("%.0f", std::fmod(rounded, 1000))
        .ToString();
}

String FormatMetricLength(double metres) {
    if (metres == 0)
        return U"0m";
    const double whole = GetWhole(metres);
    // Less than a metre is shown in millimetres, with a decimal only where it matters: 0.0123
    // gives "12.3mm" and 0.012 gives "12mm", although as a float it is not exactly that.
    if (whole == 0) {
        const double millimetres = metres * 1000;
        return std::abs(millimetres - GetWhole(millimetres)) >= 0.01
                   ? Print(U"{0}mm", millimetres, 1).ToString()
                   : PrintWhole(U"{0}mm", millimetres);
    }
    if (metres == whole)
        return PrintWhole(U"{0}m", metres);
    // As few decimals as the value needs, up to three: 1.5 takes one, 1.25 two and 1.234 three.
    const int decimals = IsMultiple(metres, 0.1) ? 1 : IsMultiple(metres, 0.01) ? 2 : 3;
    return Print(U"{0}m", metres, decimals).ToString();
}

String FormatImperialLength(double metres, bool feetAndInches) {
    // Rounded as a whole, so that 11.96 inches become a foot.
    const double tenths = std::round(metres / metresPerInch * 10);
    // A foot has 120 tenths of an inch. 1.75 m is 689 tenths: 5 feet, and 89 tenths left, which
    // gives 5' 8.9". Both parts take the sign of the length.
    const double feet = std::trunc(tenths / 120);
    const double inches = std::fmod(tenths, 120) / 10;
    if (inches == 0)
        return Print(U"{0}'", feet).ToString();
    // Decimal feet start from the unrounded length: 1.75 m gives 5.74'.
    if (!feetAndInches)
        return Print(U"{0}'", metres / metresPerFoot, 2).ToString();
    const int decimals = std::fmod(inches, 1) == 0 ? 0 : 1;
    if (feet == 0)
        return Print(U"{0}\"", inches, decimals).ToString();
    // The feet already show the sign, so the inches go without.
    return Print(U"{0}' {1}\"", feet)
        .AddPrintfArgument("%.*f", decimals, std::abs(inches))
        .ToString();
}

String FormatKilograms(double kilograms) {
    if (kilograms == GetWhole(kilograms))
        return PrintWhole(U"{0}kg", kilograms);
    // 2.5 gives "2.5kg", but 1.234 gives "1kg 234g".
    return IsMultiple(kilograms, 0.1) ? Print(U"{0}kg", kilograms, 1).ToString()
                                      : PrintThousands(U"{0}kg {1}g", kilograms * 1000);
}

String FormatPounds(double kilograms) {
    // The factor is the reciprocal of kilogramsPerPound.
    const double pounds = kilograms * 2.2046226218487757;
    return pounds == GetWhole(pounds) ? PrintWhole(U"{0}lbs", pounds)
                                      : Print(U"{0}lbs", pounds, 1).ToString();
}

String FormatPower(double watts) {
    // Rounding to float drops the tiny error of the multiplication by 0.001, so that whole
    // kilowatts pass the exact comparison below.
    const float kilowatts = static_cast<float>(watts * 0.001);
    // Written as a negation so that NaN ends here too, as do negative values of whatever size:
    // -1500 gives "-1500W".
    if (!(kilowatts >= 1))
        return Print(U"{0}W", watts).ToString();
    if (kilowatts == GetWhole(kilowatts))
        return PrintWhole(U"{0}kW", kilowatts);
    return IsMultiple(kilowatts, 0.1) ? Print(U"{0}KW", kilowatts, 1).ToString()
                                      : PrintThousands(U"{0}kW {1}W", watts);
}

String FormatRatio(double ratio) {
    const auto print = [](const String& format, double value) {
        const double fraction = std::fmod(value, 1);
        // Within 0.0099 of a whole number the decimals are dropped: a ratio of 0.3333 gives "1:3",
        // while 0.3 gives "1:3.33".
        return Print(format, value, fraction >= 0.0099 && fraction <= 1 - 0.0099 ? 2 : 0)
            .ToString();
    };
    // The negation also catches NaN.
    if (!(ratio > 0))
        return {};
    return ratio < 1 ? print(U"1:{0}", 1 / ratio) : print(U"{0}:1", ratio);
}

String AddAlternative(const String& text, const String& alternative) {
    return String::FormatWithString(U"{0} ({1})", text).AddArgument(alternative).ToString();
}

String FormatPlainPoint(float value, Kind kind, bool withAlternative, bool feetAndInches) {
    // Exact, without the tolerance: whole values lose their decimals, and others get the full
    // number for their kind, as in "0.50" for a plain 0.5.
    const bool hasFraction = std::fmod(value, 1) != 0;
    const auto print = [&](const String& format, int decimals) {
        return Print(format, value, hasFraction ? decimals : 0).ToString();
    };
    switch (kind) {
        case Kind::Number:
            return print(U"{0}", 2);
        case Kind::Length:
        case Kind::SignedLength: {
            const String text =
                Imperial ? FormatImperialLength(value, feetAndInches) : FormatMetricLength(value);
            // The alternative is left out if the value is round in the user's own system, or in
            // neither. With metric units 0.0254 is a whole inch and gives 25.4mm (1").
            if (!withAlternative || value == 0 || IsWholeInches(value) == Imperial)
                return text;
            return AddAlternative(text, Imperial ? FormatMetricLength(value)
                                                 : FormatImperialLength(value, feetAndInches));
        }
        case Kind::Mass: {
            const String text = Imperial ? FormatPounds(value) : FormatKilograms(value);
            // Tenths of a pound are round enough here.
            const bool wholePounds = IsMultiple(value, kilogramsPerPound / 10);
            if (!withAlternative || value == 0 || wholePounds == Imperial)
                return text;
            return AddAlternative(text, Imperial ? FormatKilograms(value) : FormatPounds(value));
        }
        case Kind::Power:
            return FormatPower(value);
        case Kind::Time:
            return print(U"{0}s", 3);
        case Kind::Angle:
            return print(U"{0}°", 1);
        case Kind::Frequency:
            return print(U"{0}Hz", 1);
        case Kind::Percentage:
            // The test is made on the fraction, where one percent is 0.01: 0.12 gives "12%" and
            // 0.125 gives "12.5%".
            return Print(U"{0}%", value * 100.f, IsMultiple(value, 0.01) ? 0 : 1).ToString();
        case Kind::Ratio:
            return FormatRatio(value);
        case Kind::Points:
            return print(U"{0}pt", 2);
        case Kind::Luminance:
            return print(U"{0}nit", 2);
        case Kind::LuminousFlux:
            return print(U"{0}lm", 2);
        case Kind::ExposureValue:
            return print(value > 0 ? String(U"+{0}EV") : String(U"{0}EV"), 2);
        case Kind::ColourTemperature:
            return print(U"{0}K", 1);
        case Kind::Illuminance:
            return print(U"{0}lx", 1);
    }
    return {};
}

}  // namespace

String Format(float value, Kind kind, bool withAlternative, bool feetAndInches) {
    return LocalizeDecimalSeparator(FormatPlainPoint(value, kind, withAlternative, feetAndInches));
}

bool IsWholeInches(float metres) {
    return metres != 0 &&
           IsMultiple(metres, metres > metresPerFoot ? metresPerInch : metresPerInch / 10);
}

String GetAllowedCharacters(Kind kind) {
    // Indexed by Kind, so the order must be that of the enumeration. A new unit in GetUnits needs
    // its letters here as well, or it cannot be typed.
    constexpr const char32_t* extra[] = {
        U"+-*/()",        // Number
        U"+-*/()mcd'\"",  // Length
        U"+-*/()mcd'\"",  // SignedLength
        U"+-*/()kglbs",   // Mass
        U"+-*/()kwvaKW",  // Power
        U"+-*/()s",       // Time
        U"+-*/()°",       // Angle
        U"+-*/()Hz",      // Frequency
        U"+-*/()%",       // Percentage
        U":",             // Ratio
        U"pt",            // Points
        U"nit",           // Luminance
        U"lm",            // LuminousFlux
        U"EV",            // ExposureValue
        U"K",             // ColourTemperature
        U"lx",            // Illuminance
    };
    // Unsigned, so that a negative kind becomes a large index and fails the same test.
    const auto index = static_cast<uint32_t>(kind);
    if (index >= std::size(extra))
        return {};
    // The common part includes the backspace character, which an edit box has to let through for
    // deleting.
    return String::FormatWithString(U".,-0123456789 \t\b{0}", String::FromUtf32(extra[index]))
        .ToString();
}

std::span<const Unit> GetUnits() {
    // Static, because the returned span refers to the table after the call.
    static constexpr Unit units[] = {
        {"mm", Kind::Length, 0.001},
        {"cm", Kind::Length, 0.01},
        {"dm", Kind::Length, 0.1},
        {"m", Kind::Length, 1},
        {"'", Kind::Length, metresPerFoot},
        {"\"", Kind::Length, metresPerInch},
        {"kgs", Kind::Mass, 1},
        {"kg", Kind::Mass, 1},
        {"gs", Kind::Mass, 0.001},
        {"g", Kind::Mass, 0.001},
        {"lbs", Kind::Mass, kilogramsPerPound},
        {"lb", Kind::Mass, kilogramsPerPound},
        {"kw", Kind::Power, 1000},
        {"kW", Kind::Power, 1000},
        {"KW", Kind::Power, 1000},
        {"kva", Kind::Power, 1000},
        {"w", Kind::Power, 1},
        {"W", Kind::Power, 1},
        {"va", Kind::Power, 1},
        {"s", Kind::Time, 1},
        {"\xB0", Kind::Angle, 1},
        {"Hz", Kind::Frequency, 1},
        {"%", Kind::Percentage, 0.01},
        {"pt", Kind::Points, 1},
        {"nit", Kind::Luminance, 1},
        {"lm", Kind::LuminousFlux, 1},
        {"EV", Kind::ExposureValue, 1},
        {"K", Kind::ColourTemperature, 1},
        {"lx", Kind::Illuminance, 1},
    };
    return units;
}

}  // namespace Core::Types::Units
