/*
 * Checks how measured numbers become text in metric and imperial units, and how the user's locale
 * and IPv4 addresses are read. The unit tests steer Format through two shared globals,
 * DecimalSeparator and Imperial, so the fixture sets the separator before a test and resets both
 * after it. The locale test changes the environment of the process instead and puts it back at its
 * end.
 */
#include "Core/Types/Units.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cstdlib>
#include <limits>

#include "Core/Types/IPv4Address.h"
#include "Core/Types/Locale.h"
#include "Support/PrintString.h"

namespace Core::Types::Units {
namespace {

class UnitsTest : public testing::Test {
protected:
    UnitsTest() { DecimalSeparator = '.'; }
    ~UnitsTest() override {
        DecimalSeparator = ',';
        Imperial = false;
    }
};

// Rounding carries into the larger unit: 1.9996 kg leaves 999.6 g, which rounds to 1000, so the
// text is 2kg 0g and not 1kg 1000g. A length or angle that rounds to zero loses its minus sign. A
// ratio of 0.3 is shown as 1 to 1 / 0.3 = 3.33, while 0 has no such form and gives null.
TEST_F(UnitsTest, ShowsMetricValues) {
    const struct {
        Kind kind;
        float value;
        String text;
    } cases[] = {
        {Kind::SignedLength, 0, U"0m"},
        {Kind::SignedLength, 0.012f, U"12mm"},
        {Kind::SignedLength, 0.0125f, U"12.5mm"},
        {Kind::SignedLength, -0.00001f, U"0mm"},
        {Kind::SignedLength, -0.00004f, U"0.0mm"},
        {Kind::SignedLength, 1.2f, U"1.2m"},
        {Kind::SignedLength, 1.25f, U"1.25m"},
        {Kind::SignedLength, -1.234f, U"-1.234m"},
        {Kind::SignedLength, 2, U"2m"},
        {Kind::Length, 4e9f, U"4000000000m"},
        {Kind::Mass, 1.234f, U"1kg 234g"},
        {Kind::Mass, 1.9996f, U"2kg 0g"},
        {Kind::Mass, 1.2f, U"1.2kg"},
        {Kind::Mass, 2, U"2kg"},
        {Kind::Power, 500, U"500W"},
        {Kind::Power, 1200, U"1.2KW"},
        {Kind::Power, 1234, U"1kW 234W"},
        {Kind::Power, 1999.6f, U"2kW 0W"},
        {Kind::Power, 3000, U"3kW"},
        {Kind::Percentage, 0.5f, U"50%"},
        {Kind::Percentage, 0.125f, U"12.5%"},
        {Kind::Ratio, 0.02f, U"1:50"},
        {Kind::Ratio, 0.3f, U"1:3.33"},
        {Kind::Ratio, 1, U"1:1"},
        {Kind::Ratio, 2, U"2:1"},
        {Kind::Ratio, 0, nullptr},
        {Kind::ExposureValue, 1.5f, U"+1.50EV"},
        {Kind::ExposureValue, 0, U"0EV"},
        {Kind::ExposureValue, -2, U"-2EV"},
        {Kind::Angle, -0.f, U"0\u00B0"},
        {Kind::Angle, -0.00001f, U"0.0\u00B0"},
        {Kind::Angle, 12.5f, U"12.5\u00B0"},
        {Kind::Time, 1.5f, U"1.500s"},
        {Kind::Number, 1.5f, U"1.50"},
        {static_cast<Kind>(16), 1, nullptr},
    };
    for (const auto& [kind, value, text] : cases)
        EXPECT_EQ(Format(value, kind), text);

    // The third argument adds the other system in brackets: 1.524 / 0.3048 is 5 feet.
    EXPECT_EQ(Format(1.524f, Kind::Length, true), U"1.524m (5')");
    EXPECT_EQ(Format(1.5f, Kind::Length, true), U"1.5m");
    DecimalSeparator = ',';
    EXPECT_EQ(Format(1.25f, Kind::Length), U"1,25m");
}

// A foot is 0.3048 m, and a remainder that rounds to 12 inches must become a foot: 1.5235 m is 4
// feet and 11.98 inches, shown as 5' and not as 4' 12".
TEST_F(UnitsTest, ShowsImperialValues) {
    Imperial = true;
    const struct {
        float metres;
        String feetAndInches, feet;
    } cases[] = {
        {0, U"0'", U"0'"},
        {1.524f, U"5'", U"5'"},
        {1.6764f, U"5' 6\"", U"5.50'"},
        {-1.6764f, U"-5' 6\"", U"-5.50'"},
        {0.1524f, U"6\"", U"0.50'"},
        {1.53f, U"5' 0.2\"", U"5.02'"},
        // A hair below a whole number of feet.
        {1.52396f, U"5'", U"5'"},
        {1.5235f, U"5'", U"5'"},
        {0.30478f, U"1'", U"1'"},
    };
    for (const auto& [metres, feetAndInches, feet] : cases) {
        EXPECT_EQ(Format(metres, Kind::Length), feetAndInches);
        // A false fourth argument asks for decimal feet, so 1.6764 m is 5.50' instead of 5' 6".
        EXPECT_EQ(Format(metres, Kind::Length, false, false), feet);
    }
    EXPECT_EQ(Format(0, Kind::Length, true), U"0'");
    EXPECT_EQ(Format(1.234f, Kind::Length, true), U"4' 0.6\" (1.234m)");
    EXPECT_EQ(Format(0.45359237f, Kind::Mass), U"1.0lbs");
    EXPECT_EQ(Format(4.5359237f, Kind::Mass), U"10.0lbs");
    EXPECT_EQ(Format(1, Kind::Mass, true), U"2.2lbs (1kg)");
}

// Each character that Format writes must be among those allowed for the kind, those of the second
// unit in brackets included. A plus sign is let through, as exposure values show one.
TEST_F(UnitsTest, LetsUsersTypeWhatItShows) {
    for (int kind = 0; kind < 16; ++kind) {
        const String allowed = GetAllowedCharacters(static_cast<Kind>(kind));
        for (const float value : {0.f, 0.125f, 2.f, 1234.f}) {
            const String text = Format(value, static_cast<Kind>(kind), true);
            for (const char32_t c : text.View())
                EXPECT_TRUE(c == '+' || allowed.View().find(c) != std::u32string_view::npos)
                    << kind << ' ' << static_cast<char>(c);
        }
    }
    EXPECT_TRUE(GetAllowedCharacters(static_cast<Kind>(-1)).IsNull());
}

TEST(Locale, FollowsTheUsersSettings) {
    const struct {
        const char* locale;
        String separator, system, language;
    } cases[] = {
        {"de_DE.UTF-8", U",", U"0", U"de"}, {"en_US.UTF-8", U".", U"1", U"en"},
        {"en_GB.UTF-8", U".", U"0", U"en"}, {"ps_AF", nullptr, U"0", U"ps"},
        {"C", U".", U"0", nullptr},         {"C.UTF-8", U".", U"0", nullptr},
        {"xx_XX", nullptr, U"0", nullptr},
    };
    const char* const previous = std::getenv("LC_ALL");
    // Copied because setenv may overwrite or free what getenv pointed to.
    const std::string saved = previous ? previous : "";
    for (const auto& [locale, separator, system, language] : cases) {
        setenv("LC_ALL", locale, 1);
        EXPECT_EQ(Locale::GetInfo(Locale::Info::DecimalSeparator), separator) << locale;
        EXPECT_EQ(Locale::GetInfo(Locale::Info::MeasurementSystem), system) << locale;
        EXPECT_EQ(Locale::GetInfo(Locale::Info::Language), language) << locale;
    }
    // A variable that was not set before must be unset again, as an empty one is not the same.
    previous ? setenv("LC_ALL", saved.c_str(), 1) : unsetenv("LC_ALL");
}

TEST(IPv4Address, ReadsFourNumbers) {
    EXPECT_EQ(FormatIPv4Address(0x0A0000FF), U"10.0.0.255");
    // Empty parts and stray characters behind digits are skipped, yet exactly four numbers must
    // remain. 4294967297 is 2^32 + 1 and would wrap to 1 in 32 bits, so the range has to be
    // checked before that happens.
    const struct {
        String text;
        uint32_t address;  // 0 for malformed
    } cases[] = {
        {U"192.168.1.10", 0xC0A8010A},
        {U"1..2.3.4", 0x01020304},
        {U" 1.2.3.4.", 0x01020304},
        {U"1x.2.3.4", 0x01020304},
        {U"1.2.3", 0},
        {U"1.2.3.4.5", 0},
        {U"256.1.1.1", 0},
        {U"4294967297.1.1.1", 0},
        {U"www.a.b.c", 0},
        {U"-1.2.3.4", 0},
        {U"", 0},
        {nullptr, 0},
    };
    for (const auto& [text, expected] : cases) {
        // Starts at 0 for each text, so a failed parse must not leave a half-read address behind.
        uint32_t address = 0;
        EXPECT_EQ(ParseIPv4Address(text, address), expected != 0) << testing::PrintToString(text);
        EXPECT_EQ(address, expected) << testing::PrintToString(text);
    }
}

}  // namespace
}  // namespace Core::Types::Units
