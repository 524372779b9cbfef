/*
 * Checks that expressions with units are read into base units, that bad ones give the right error,
 * and that text from Units::Format reads back as the value shown. Check sends a table of cases
 * through both Evaluate and Validate. The unit system and the decimal separator are global, so a
 * test that needs its own holds a Settings object for as long as it runs.
 */
#include "Core/Types/Expression.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "Support/PrintString.h"

namespace Core::Types::Expression {
namespace {

using Units::Kind;

// Puts the settings back that the whole process shares.
class Settings {
public:
    explicit Settings(bool imperial, char32_t separator = '.') {
        Units::Imperial = imperial;
        Units::DecimalSeparator = separator;
    }
    // Sets fixed values instead of those found at construction, so Settings objects must not be
    // nested: the inner one would end the outer one's settings.
    ~Settings() {
        Units::Imperial = false;
        Units::DecimalSeparator = ',';
    }
};

// The value is what Evaluate returns even with an error: -1 as a Length gives -1 together with
// OutOfRange.
struct Case {
    String text;
    Kind kind;
    float value;
    Error error = Error::None;
};

void Check(std::initializer_list<Case> cases) {
    for (const auto& [text, kind, value, expectedError] : cases) {
        // Has no value yet, so Evaluate must set it on success too.
        Error error;
        EXPECT_EQ(Evaluate(text, kind, error), value) << testing::PrintToString(text);
        EXPECT_EQ(error, expectedError) << testing::PrintToString(text);
        EXPECT_EQ(Validate(text, kind), expectedError == Error::None);
    }
}

TEST(Expression, ReadsMeasurements) {
    // Measurements side by side add up: 5' 6 1/2" is 5 * 0.3048 + 6.5 * 0.0254 = 1.6891. A leading
    // minus covers them all, so -5' 6" is -1.6764 and not -1.524 + 0.1524. Point and comma both
    // work as decimal separator, and a bare percentage is divided by 100 just like one with its
    // sign.
    Check({
        {U"", Kind::Length, 0},
        {U"1m 20cm", Kind::Length, 1.2f},
        {U"120mm", Kind::Length, 0.12f},
        {U"5' 6\"", Kind::Length, 1.6764f},
        {U"5'6\"", Kind::Length, 1.6764f},
        {U"-5' 6\"", Kind::SignedLength, -1.6764f},
        {U"5 1/2\"", Kind::Length, 0.1397f},
        {U"-5 1/2\"", Kind::SignedLength, -0.1397f},
        {U"5' 6 1/2\"", Kind::Length, 1.6891f},
        {U"1/2\"", Kind::Length, 0.0127f},
        {U"2 * 5 1/2\"", Kind::Length, 0.2794f},
        {U"(1+2)/4\"", Kind::Length, 0.01905f},
        {U"\t2 * 1,5 m ", Kind::Length, 3},
        {U"5kg", Kind::Mass, 5},
        {U"500g", Kind::Mass, 0.5f},
        {U"1lb", Kind::Mass, 0.45359237f},
        {U"2kw", Kind::Power, 2000},
        {U"2kW 5W", Kind::Power, 2005},
        {U"1.2KW", Kind::Power, 1200},
        {U"45\u00B0", Kind::Angle, 45},
        {U"50%", Kind::Percentage, 0.5f},
        {U"50", Kind::Percentage, 0.5f},
        {U"100/4", Kind::Percentage, 0.25f},
        {U"(20+5)%", Kind::Percentage, 0.25f},
        {U"1:50", Kind::Ratio, 0.02f},
        {U"+1.5EV", Kind::ExposureValue, 1.5f},
    });
}

TEST(Expression, GivesNumbersTheDefaultUnitOnce) {
    const Settings settings(true);
    // A bare length is in feet here. The unit goes to the result of 2*3, 6 feet or 1.8288 m, since
    // giving it to both factors would convert twice. In 6m/2 the divisor stays a plain number, and
    // in 1m + 1 just the second term is in feet. A bare mass is still in kilograms.
    Check({
        {U"5", Kind::Length, 1.524f},
        {U"2*3", Kind::Length, 1.8288f},
        {U"(1+2)*2", Kind::Length, 1.8288f},
        {U"5 1/2", Kind::Length, 1.6764f},
        {U"5 6\"", Kind::Length, 1.6764f},
        {U"1m + 1", Kind::Length, 1.3048f},
        {U"1/2\"", Kind::Length, 0.0127f},
        {U"6m/2", Kind::Length, 3},
        {U"5", Kind::Mass, 5},
    });
}

TEST(Expression, Calculates) {
    // Operators of equal rank run from left to right, so 8/2/2 is 2. Parentheses side by side add
    // up like measurements, and one left open at the end counts as closed, whereas one that was
    // never opened is an error.
    Check({
        {U"2*3*4", Kind::Number, 24},
        {U"8/2/2", Kind::Number, 2},
        {U"2*(3+4)", Kind::Number, 14},
        {U"-3+5", Kind::Number, 2},
        {U"10-2*3-1", Kind::Number, 3},
        {U"2*-3", Kind::Number, -6},
        {U"5/-2", Kind::Number, -2.5f},
        {U"1--2", Kind::Number, 3},
        {U"-(1+2)", Kind::Number, -3},
        {U"(1)(2)", Kind::Number, 3},
        {U"(1+2", Kind::Number, 3},
        {U"((1))", Kind::Number, 1},
        {U"1,5e2", Kind::Number, 150},
    });
}

TEST(Expression, RefusesWhatIsNoMeasurement) {
    // Nesting needs a limit, since a parser that calls itself for each parenthesis could run out
    // of stack. 256 levels must still work.
    const String tooDeep = String::FromUtf32(std::u32string(100000, '(') + U"1");
    const String deep = String::FromUtf32(std::u32string(256, '(') + U"1");
    Check({
        {nullptr, Kind::Number, 0, Error::NoText},
        {deep, Kind::Number, 1},
        {tooDeep, Kind::Number, 0, Error::NoNumber},
        {U"1/0", Kind::Number, 0, Error::DivisionByZero},
        {U"5+(1/0)", Kind::Number, 0, Error::DivisionByZero},
        {U"1:0", Kind::Ratio, 0, Error::DivisionByZero},
        {U"-1", Kind::Length, -1, Error::OutOfRange},
        {U"0", Kind::Ratio, 0, Error::OutOfRange},
        {U"5kg", Kind::Length, 0, Error::WrongUnit},
        {U"1)", Kind::Number, 0, Error::UnopenedParenthesis},
    });
    // Each text must be refused as a whole and not read up to where it goes wrong, which would
    // make 5 of "5 x" and 1 of "1 234". Digit grouping is therefore no number, and neither is a
    // bare number after a metric unit, as in "5m 6".
    for (const String& text :
         {String(U" "),     String(U")"),       String(U"( (1))"),    String(U"5 x"),
          String(U"5+"),    String(U"5*"),      String(U"5("),        String(U"*5"),
          String(U"-"),     String(U"5+*3"),    String(U"(7)%3"),     String(U"1,234.5"),
          String(U"1 234"), String(U"1 000 m"), String(U"10.0.0.1"),  String(U"5m 6"),
          String(U"5mm2"),  String(U"2(3)"),    String(U"1m (20cm)"), String(U"12:30"),
          String(U"0x10"),  String(U"5\xD800"), String(U"5\u6F22"),   String(U"five feet"),
          String(U"5\n6m")}) {
        Error error;
        EXPECT_EQ(Evaluate(text, Kind::Length, error), 0) << testing::PrintToString(text);
        EXPECT_EQ(error, Error::NoNumber) << testing::PrintToString(text);
    }
    // These are numbers to the parser but not finite floats, so the error is the range and not the
    // syntax. 1e999 is too large even for a double.
    for (const String& text : {String(U"nan"), String(U"-inf"), String(U"1e999"),
                               String(U"999999999999999999999999999999999999999999999")}) {
        Error error;
        EXPECT_EQ(Evaluate(text, Kind::SignedLength, error), 0) << testing::PrintToString(text);
        EXPECT_EQ(error, Error::OutOfRange) << testing::PrintToString(text);
    }
}

// The last digit that is shown of a value, in its base unit.
double GetResolution(Kind kind, bool feetAndInches) {
    return kind == Kind::Power  ? 1
           : kind == Kind::Mass ? (Units::Imperial ? 0.045359237 : 0.001)
           : !Units::Imperial   ? 0.001
           : feetAndInches      ? 0.00254
                                : 0.003048;
}

TEST(Expression, ReadsEveryTextThatValuesAreShownAs) {
    for (const bool imperial : {false, true}) {
        for (const char32_t separator : {U'.', U','}) {
            const Settings settings(imperial, separator);
            for (const Kind kind : {Kind::Length, Kind::SignedLength, Kind::Mass, Kind::Power}) {
                for (int i = 0; i < 4000; ++i) {
                    // Round values of both systems, and ones beside them, from 0.1 mm to 3 km.
                    const double step = i % 4 == 0 ? 0.0254 : i % 4 == 1 ? 0.045359237 : 0.0001;
                    // The remainders by 4 and by 5 are independent, so within 20 values of i each
                    // step meets each power of ten. At i = 4 the size is 0.0254 * 4 * 10000 / 10 =
                    // 101.6.
                    const double size = step * i * std::pow(10, i % 5) / 10;
                    // Length refuses negative values, so just SignedLength gets them, at odd i.
                    const bool negative = kind == Kind::SignedLength && i % 2;
                    const float value = static_cast<float>(negative ? -size : size);
                    for (const bool withAlternative : {false, true}) {
                        for (const bool feetAndInches : {false, true}) {
                            const String text =
                                Units::Format(value, kind, withAlternative, feetAndInches);
                            Error error;
                            const float read = Evaluate(text, kind, error);
                            ASSERT_EQ(error, Error::None) << testing::PrintToString(text);
                            // Rounding to the last digit shown loses at most half of it. The extra
                            // hundredth and the share of the size make room for float rounding, so
                            // a metric length may be off by 0.51 mm and a little more.
                            ASSERT_NEAR(read, value,
                                        GetResolution(kind, feetAndInches) * 0.51 + size * 1e-6)
                                << testing::PrintToString(text);
                            // What was read is shown as it was, but for needless zeros.
                            const String again =
                                Units::Format(read, kind, withAlternative, feetAndInches);
                            // This time the match is exact: the value has already been rounded to
                            // what the text can show, so showing it again must lose nothing.
                            ASSERT_EQ(Evaluate(again, kind, error), read)
                                << testing::PrintToString(text) << testing::PrintToString(again);
                        }
                    }
                }
            }
        }
    }
}

TEST(ShownValue, StaysWhatItWasUntilTheTextChanges) {
    const Settings settings(true);
    ShownValue shown(Kind::SignedLength);
    // 1.2346 m is about 4.0505 feet, more digits than the text shows, so reading the text alone
    // would change the value.
    const String text = shown.Show(1.2346f);
    Error error;
    // A new string with the same characters still counts as unchanged, so the exact value comes
    // back.
    EXPECT_EQ(shown.Evaluate(String::FromUtf32(text.View()), error), 1.2346f);
    // Any other text is evaluated afresh: 4 feet are 1.2192 m, and bad text gives its error
    // instead of the old value.
    EXPECT_EQ(shown.Evaluate(U"4'", error), 1.2192f);
    EXPECT_EQ(shown.Evaluate(U"4' x", error), 0);
    EXPECT_EQ(error, Error::NoNumber);
}

}  // namespace
}  // namespace Core::Types::Expression
