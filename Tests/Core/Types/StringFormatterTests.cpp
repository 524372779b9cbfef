/*
 * Checks how numbered places in a format are filled with arguments, which are added one after
 * another and joined by ToString. It also covers number output, the locale and the limit on
 * arguments.
 */
#include "Core/Types/StringFormatter.h"

#include <gtest/gtest.h>

#include <clocale>

#include "Support/PrintString.h"

namespace Core::Types {
namespace {

TEST(StringFormatter, PutsArgumentsInTheirPlaces) {
    // The arguments are 3, b and null. A place without an argument becomes empty, but {10} and a
    // lone brace stay as they are.
    const struct {
        String format, expected;
    } cases[] = {
        {U"{0} of {1}", U"3 of b"}, {U"{1}{0}{0}", U"b33"}, {U"{3}", U""},
        {U"{x}{10}{", U"{x}{10}{"}, {U"{{0}}", U"{3}"},     {U"", U""},
        {U"[{2}]{", U"[]{"},        {nullptr, U""},
    };
    for (const auto& [format, expected] : cases)
        EXPECT_EQ(String::FormatWithInt(format, 3).AddArgument(U"b").AddArgument({}).ToString(),
                  expected);
    EXPECT_EQ(String::Formatter(U"{0}{1}").AddArgument({}).AddArgument(U"b").ToString(), U"b");
}

TEST(StringFormatter, WritesNumbersAndBytes) {
    // The second number is a least width filled with zeros, so 12345 is not cut to three digits.
    EXPECT_EQ(String::FormatWithUnsigned(U"{0} {1} {2}", 7, 3)
                  .AppendUnsigned(7)
                  .AppendUnsigned(12345, 3)
                  .ToString(),
              U"007 7 12345");
    EXPECT_EQ(String::FormatWithInt(U"{0}", INT32_MIN).ToString(), U"-2147483648");
    EXPECT_EQ(String::Formatter(U"{0}").AddAsciiArgument("\xE9").ToString(), U"\u00E9");
    // The 70 characters printed are cut to 64.
    EXPECT_EQ(String::Formatter(U"{0}").AddPrintfArgument("%070d", 1).GetLength(), 64u);
}

TEST(StringFormatter, WritesADecimalPointInEveryLocale) {
    // German writes a decimal comma. The locale belongs to the whole process and is set back at
    // the end for later tests.
    ASSERT_TRUE(std::setlocale(LC_ALL, "de_DE.UTF-8"));
    EXPECT_EQ(String::Formatter(U"{0}").AddPrintfArgument("%.*f", 2, 3.14159).ToString(), U"3.14");
    EXPECT_EQ(String(U"2.5").ToFloat(), 2.5f);
    EXPECT_GT(String(U"1.5").CompareNatural(U"1.25", true), 0);
    std::setlocale(LC_ALL, "C");
}

TEST(StringFormatterDeathTest, RefusesMoreArgumentsThanItHasRoomFor) {
    String::Formatter formatter(U"{0}");
    // Eleven arguments fit; the twelfth must end the program.
    for (int i = 0; i < 11; ++i)
        formatter.AppendInt(i);
    EXPECT_DEATH(formatter.AppendInt(11), "StringFormatter:[0-9]+ count < starts.size\\(\\)");
}

}  // namespace
}  // namespace Core::Types
