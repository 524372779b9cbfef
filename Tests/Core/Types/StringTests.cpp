/*
 * Checks the UTF-32 string type: conversion to and from other encodings, comparison, number
 * parsing, editing and splitting. The conversions are compared with those of iconv over all of
 * Unicode, and then with hand-made malformed, cut and overlong input. Strings share their text
 * when copied, so the editing tests also check that a change to one copy leaves the others alone,
 * and the last test does so from several threads. A null string and an empty one are distinct, and
 * many cases depend on that.
 */
#include "Core/Types/String.h"

#include <gmock/gmock.h>
#include <iconv.h>

#include <bit>
#include <cstring>
#include <span>
#include <string>
#include <thread>
#include <vector>

#include "Core/Types/Collections/ValBuffer.h"
#include "Support/PrintString.h"

namespace Core::Types {
namespace {

constexpr bool littleEndian = std::endian::native == std::endian::little;
// The byte order is named because plain UTF-32 or UTF-16 may put a byte order mark at the start of
// the output.
constexpr const char* utf32 = littleEndian ? "UTF-32LE" : "UTF-32BE";
constexpr const char* utf16 = littleEndian ? "UTF-16LE" : "UTF-16BE";

// The C library's own conversion, as the reference.
template <typename To, typename From>
std::basic_string<To> Convert(std::basic_string<From> text, const char* to, const char* from) {
    const iconv_t converter = iconv_open(to, from);
    EXPECT_NE(converter, reinterpret_cast<iconv_t>(-1));
    // Here a unit of input gives at most four bytes of output, and a few units are to spare. What
    // remains unused is cut off at the end.
    std::basic_string<To> result(text.size() * 4 / sizeof(To) + 4, 0);
    char* in = reinterpret_cast<char*>(text.data());
    char* out = reinterpret_cast<char*>(result.data());
    size_t inLeft = text.size() * sizeof(From), outLeft = result.size() * sizeof(To);
    // The result counts characters converted irreversibly, so 0 means an exact conversion; a
    // failure would give -1.
    EXPECT_EQ(iconv(converter, &in, &inLeft, &out, &outLeft), 0u);
    iconv_close(converter);
    result.resize(result.size() - outLeft / sizeof(To));
    return result;
}

TEST(String, ConvertsAllOfUnicodeAsTheSystemDoes) {
    // Zero is left out because it ends a text, and the surrogates because they are not characters
    // that UTF-8 or UTF-16 can encode.
    std::u32string all;
    for (char32_t c = 1; c <= 0x10FFFF; ++c)
        if (c < 0xD800 || c > 0xDFFF)
            all += c;
    // Also in an order that mixes the lengths of the encoded characters.
    for (char32_t c = 1; c <= 0x10FFFF; c += 13)
        for (const char32_t mixed : {c, char32_t(c % 0x7F + 1), char32_t(c % 0x7FF + 1)})
            if (mixed < 0xD800 || mixed > 0xDFFF)
                all += mixed;
    const auto utf8Bytes = Convert<char>(all, "UTF-8", utf32);
    const auto utf16Units = Convert<char16_t>(all, utf16, utf32);

    const String fromUtf8 = String::FromUtf8(utf8Bytes.c_str());
    EXPECT_TRUE(fromUtf8.View() == all);
    EXPECT_TRUE(String::FromUtf8(utf8Bytes.data(), utf8Bytes.size()) == fromUtf8);
    EXPECT_TRUE(String::FromUtf16(utf16Units.c_str()) == fromUtf8);

    uint32_t size;
    const auto utf8 = fromUtf8.ToUtf8(&size);
    // The size includes the closing zero, which the comparison of memory below covers as well.
    ASSERT_EQ(size, utf8Bytes.size() + 1);
    EXPECT_EQ(std::memcmp(utf8.get(), utf8Bytes.c_str(), size), 0);
    EXPECT_TRUE(fromUtf8.ToUtf16().get() == utf16Units);

    // Characters 1 to 255 have the same numbers in Latin-1 and Unicode, so the conversion must
    // widen each byte without its sign.
    std::string latin;
    for (int c = 1; c < 256; ++c)
        latin += static_cast<char>(c);
    const String fromLatin = String::FromUcs1(latin.c_str());
    EXPECT_TRUE(fromLatin.View() == Convert<char32_t>(latin, utf32, "ISO-8859-1"));
    EXPECT_EQ(fromLatin.ToUcs1().get(), latin);
}

TEST(String, DecodesOnlyWellFormedUtf8) {
    // Input that is malformed gives null, but a character cut off by the given length is merely
    // left out. With the length 4 the zero after C3 stands where a continuation byte belongs, so
    // it is an error and not an end.
    const struct {
        std::string_view bytes;
        String expected;
    } cases[] = {
        {"", U""},
        {"\x80", nullptr},
        {"\xC3\x41", nullptr},
        {"sixteen bytes and\x80more than sixteen bytes", nullptr},
        {std::string_view("a\xC3\0\xA9", 4), nullptr},  // a zero within a character
        {std::string_view("ab\0cd", 5), U"ab"},         // a zero ends the text
        {"ab\xE2\x82", U"ab"},                          // cut by the length
        {"\xF0\xE2\x82", nullptr},                      // cut, and wrong before that
        {"\xFE|\xFF", U"\u00FE|\u00FF"},                // bytes that begin no character
        {"\xFC\x84\x80\x80\x80\x80", U"\x4000000"},     // the long forms of old files
        {"\xFD\xBF\xBF\xBF\xBF\xBF!", U"\x7FFFFFFF!"},
    };
    for (const auto& [bytes, expected] : cases) {
        // In a block of their own, so that the address sanitizer sees a read past the end.
        const std::vector<char> block(bytes.begin(), bytes.end());
        // An empty vector may return a null pointer, which would ask for a null string and not an
        // empty one.
        const char none = 0;
        EXPECT_EQ(String::FromUtf8(block.empty() ? &none : block.data(), block.size()), expected)
            << testing::PrintToString(bytes);
    }
    // 0x1FFFFF is the largest value that fits in four bytes; 0x4000000 and 0x7FFFFFFF are the
    // smallest and largest that need six.
    const String longForms = U"\x4000000\x7FFFFFFF\x1FFFFF";
    EXPECT_EQ(String::FromUtf8(longForms.ToUtf8().get()), longForms);
    EXPECT_TRUE(String::FromUtf8(nullptr).IsNull());
    // 0x80000000 needs 32 bits, one more than six bytes can carry, and is skipped.
    EXPECT_STREQ(String(U"a\x80000000z").ToUtf8().get(), "az");
}

TEST(String, DecodesTextsOfEveryLength) {
    const std::u32string mixed =
        U"Twenty-five plain letters, \u00E9t\u00E9, \u0416\u0416, then "
        U"\u6F22\u5B57 and \U0001F600 among others";
    // Takes every part of the text, so that characters of one to four bytes fall at many offsets
    // and close to the end, where code that reads several bytes at once has to stop.
    for (size_t start = 0; start < mixed.size(); ++start)
        for (size_t length = 0; length <= mixed.size() - start; ++length) {
            const String text = String::FromUtf32(mixed.substr(start, length));
            uint32_t size;
            const auto utf8 = text.ToUtf8(&size);
            // Without the zero, so that the address sanitizer sees a read past the end.
            const std::vector<char> exact(utf8.get(), utf8.get() + size - 1);
            const char none = 0;
            EXPECT_EQ(String::FromUtf8(exact.empty() ? &none : exact.data(), exact.size()), text);
        }
}

TEST(String, ReplacesOrRefusesWhatAnEncodingCannotHold) {
    const char16_t unpaired[] = {'A', 0xDC00, 'B', 0};
    // The text ends before an unpaired surrogate. The next line has the same result because the
    // length of 2 cuts the pair in half.
    EXPECT_EQ(String::FromUtf16(unpaired), U"A");
    EXPECT_EQ(String::FromUtf16(u"A\U0001F600", 2), U"A");
    // UCS-2 has no pairs, so the unit is kept as it is. The literal is split because B would
    // otherwise be read as another hexadecimal digit.
    EXPECT_EQ(String::FromUcs2(unpaired),
              U"A\xDC00"
              U"B");
    const String text = U"A\u00E9\u0416\U0001F600";
    // Each character that does not fit becomes one space, so the number of characters stays the
    // same.
    EXPECT_STREQ(text.ToAscii().get(), "A   ");
    EXPECT_STREQ(text.ToUcs1().get(), "A\xE9  ");
    EXPECT_EQ(text.ToUcs2().get(), std::u16string(u"A\u00E9\u0416 "));
    // UTF-16 can hold neither a lone surrogate nor a value above 0x10FFFF, and the whole
    // conversion then gives null.
    EXPECT_EQ(String(U"A\xD800").ToUtf16(), nullptr);
    EXPECT_EQ(String(U"\x110000").ToUtf16(), nullptr);
    EXPECT_EQ(String().ToUtf8(), nullptr);
}

TEST(String, OrdersByCharactersAndByValue) {
    // Compare puts null before empty, while the natural order in the table below treats them as
    // equal.
    EXPECT_LT(String().Compare(U""), 0);
    EXPECT_GT(String(U"").Compare(nullptr), 0);
    EXPECT_EQ(String(U"\u00C9ab").Compare(U"\u00E9AB", false), 0);
    EXPECT_GT(String(U"abc").Compare(U"ABC"), 0);
    EXPECT_LT(String(U"ab").Compare(U"ABC", false), 0);

    // Runs of digits compare as numbers, so 2 comes before 10 and 01 equals 1. With a decimal
    // point 1.5 is more than 1.25; without it 5 is less than 25. In 1.5.3 the second point begins
    // no fraction, so 3 comes before 10. The twenty-digit pair differs by one, which a double
    // could not tell apart.
    const struct {
        String a, b;
        int order;
        bool decimalPoint = false;
    } cases[] = {
        {U"a2", U"a10", -1},
        {U"01", U"1", 0},
        {U"01b", U"1a", 1},
        {U"abc", U"ABD", -1},
        {U"a-1", U"a1", -1},
        {U"a", U"1", -1},
        {U"x1.5", U"x1.25", 1, true},
        {U"x1.5", U"x1.25", -1},
        {U"1.50", U"1.5", 0, true},
        {U"1.5.3", U"1.5.10", -1, true},
        {U"18446744073709551615", U"18446744073709551614", 1},
        {U"-9223372036854775808", U"-9223372036854775807", -1},
        {nullptr, U"", 0},
        {U"ab", U"abc", -1},
    };
    for (const auto& [a, b, order, decimalPoint] : cases) {
        EXPECT_EQ(a.CompareNatural(b, decimalPoint), order) << testing::PrintToString(a);
        // Swapping the sides must turn the sign exactly, as sorting relies on it.
        EXPECT_EQ(b.CompareNatural(a, decimalPoint), -order) << testing::PrintToString(a);
    }
}

TEST(String, ReadsNumbers) {
    for (const String& text :
         {String(U"4294967295"), String(U" 12\t"), String(U"+7"), String(U"-0")})
        EXPECT_TRUE(text.ParseUnsigned()) << testing::PrintToString(text);
    // Arithmetic modulo 2^64 would turn both -18446744073709551615 and 2^65 + 1 into 1, so
    // overflow has to be noticed and not just the final value checked.
    for (const String& text : {String(), String(U""), String(U" "), String(U"4294967296"),
                               String(U"12a"), String(U"-18446744073709551615"),
                               String(U"12\xD800"), String(U"36893488147419103233")})  // 2^65 + 1
        EXPECT_FALSE(text.ParseUnsigned()) << testing::PrintToString(text);

    EXPECT_EQ(String(U" -1.25e2 m").ToFloat(), -125.f);
    // A foreign character ends the number, but the surrogate in the next line makes the whole
    // result 0.
    EXPECT_EQ(String(U"1\u00E92").ToFloat(), 1.f);
    EXPECT_EQ(String(U"2\xD800").ToFloat(), 0.f);
    EXPECT_EQ(String().ToFloat(), 0.f);

    int count = 0;
    // Pairs of digits make bytes, and the pair zz counts as 0. An odd number of digits gives null.
    auto bytes = String(U"0aFFzz").HexToBytes(&count);
    EXPECT_THAT(std::span(bytes.get(), count), testing::ElementsAre(0x0A, 0xFF, 0));
    EXPECT_EQ(String(U"abc").HexToBytes(&count), nullptr);
}

TEST(String, EditsACopyAndLeavesSharedTextAlone) {
    const String original = String::FromUtf8("abcdefg");
    // Applies a change to a copy and returns it, while the original shares the same text. The
    // check of the original further down shows that none of the changes wrote through.
    const auto edit = [&original](auto change) {
        String copy = original;
        change(copy);
        return copy;
    };
    EXPECT_EQ(edit([](String& s) { s.Append(U"hi"); }), U"abcdefghi");
    // The source is the text being replaced, so it must stay alive until it has been copied twice.
    EXPECT_EQ(edit([](String& s) { s.Append(s); }), U"abcdefgabcdefg");
    EXPECT_EQ(edit([](String& s) { s.Insert(2, U"--"); }), U"ab--cdefg");
    // Position 8 is past the end of seven characters, and nothing is inserted.
    EXPECT_EQ(edit([](String& s) { s.Insert(8, U"--"); }), U"abcdefg");
    EXPECT_EQ(edit([](String& s) { s.Remove(5, 10); }), U"abcde");
    // Here 1 + SIZE_MAX wraps to 0, so the end must not be found by a plain addition.
    EXPECT_EQ(edit([](String& s) { s.Remove(1, SIZE_MAX); }), U"a");
    EXPECT_EQ(edit([](String& s) { s.ReplaceCharacter('c', 'C'); }), U"abCdefg");
    EXPECT_EQ(edit([](String& s) { s.Replace(U"cd", nullptr); }), U"abefg");
    EXPECT_EQ(edit([](String& s) { s = s; }), U"abcdefg");
    EXPECT_EQ(original, U"abcdefg");
    // Appending nothing should keep the shared text and make no new one.
    EXPECT_EQ(edit([](String& s) { s.Append(U""); }).GetText(), original.GetText());

    // Matches are taken from the left without overlap: aaaa holds two, aaa one with an a left
    // over. The first replacement shortens the text, the second lengthens it.
    String text = U"aaaa";
    text.Replace(U"aa", U"b");
    EXPECT_EQ(text, U"bb");
    text = U"aaa";
    text.Replace(U"aa", U"longer ");
    EXPECT_EQ(text, U"longer a");
    text = nullptr;
    text.Insert(1, U"x");
    EXPECT_TRUE(text.IsNull());
    // A null string has nothing of its own to keep, so it can share the text appended to it.
    text.Append(original);
    EXPECT_EQ(text.GetText(), original.GetText());

    text = U"  set  value";
    // Leading spaces are skipped and one space after the word is removed with it. The second call
    // finds no space after value, so it returns null and leaves the text as it was.
    EXPECT_EQ(text.TakeFirstWord(), U"set");
    EXPECT_EQ(text, U" value");
    EXPECT_TRUE(text.TakeFirstWord().IsNull());
    EXPECT_EQ(text, U" value");
    text = U"set ";
    EXPECT_EQ(text.TakeFirstWord(), U"set");
    EXPECT_EQ(text, U"");
}

TEST(String, CutsAndMaps) {
    // Six bytes but five characters: the positions below count characters, and the second one is
    // the end, not a length. An end past the text or before the start gives null, while equal
    // positions give an empty text.
    const String text = String::FromUtf8("\xC3\x89tude");
    EXPECT_EQ(text.Substring(1, 3), U"tu");
    EXPECT_EQ(text.Substring(2, 2), U"");
    EXPECT_TRUE(text.Substring(3, 2).IsNull());
    EXPECT_TRUE(text.Substring(0, 6).IsNull());
    EXPECT_EQ(text.Substring(0, 5).GetText(), text.GetText());
    EXPECT_EQ(text.SubstringFrom(4), U"e");
    EXPECT_EQ(text.SubstringFrom(5), U"");
    EXPECT_TRUE(text.SubstringFrom(6).IsNull());
    EXPECT_EQ(text.ToLower(), U"\u00E9tude");
    EXPECT_EQ(text.ToLower().ToLower(), text.ToLower());
    EXPECT_TRUE(text.StartsWith(U"\u00C9t"));
    EXPECT_TRUE(text.StartsWith(U""));
    EXPECT_FALSE(text.StartsWith(U"\u00C9tudes"));
    EXPECT_FALSE(text.StartsWith(nullptr));
}

TEST(String, SplitsIntoFields) {
    // A closing separator adds no field. Without keepEmpty, several left at the end still give one
    // empty field, as in a;,; but not in a,,b;c, where there is one. In quoted fields separators
    // are plain text, a doubled quote stands for one, and a missing closing quote lets the field
    // run to the end.
    const struct {
        String text;
        bool quotedFields, keepEmpty;
        std::vector<String> fields;
    } cases[] = {
        {nullptr, false, true, {}},
        {U"a,,b;c,", false, true, {U"a", U"", U"b", U"c"}},
        {U"a,,b;c,", false, false, {U"a", U"b", U"c"}},
        {U";a, ;", false, false, {U"a", U" "}},
        {U"a;,;", false, false, {U"a", U""}},
        {U",;,", false, false, {U""}},
        {U"\"a,b\",\"c \"\"d\"\"\",e\"f", true, true, {U"a,b", U"c \"d\"", U"e\"f"}},
        {U"\"\",\"open,", true, true, {U"", U"open,"}},
        {U"\"a,b\"", false, true, {U"\"a", U"b\""}},
    };
    for (const auto& c : cases)
        EXPECT_THAT(c.text.Split(U",;", c.quotedFields, c.keepEmpty),
                    testing::ElementsAreArray(c.fields))
            << testing::PrintToString(c.text);
}

TEST(String, IsSharedBetweenThreads) {
    String shared = String::FromUtf8("shared");
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([copy = shared] {
            for (int j = 0; j < 10000; ++j) {
                String other = copy;
                // Both strings share one text, so this must write to a new one; otherwise the
                // check below or another thread would see the capital S.
                other.ReplaceCharacter('s', 'S');
                ASSERT_EQ(copy, U"shared");
            }
        });
    // Lets go while the threads may still be running, so that the last holder can be any of them.
    shared = nullptr;
    for (std::thread& thread : threads)
        thread.join();
}

}  // namespace
}  // namespace Core::Types
