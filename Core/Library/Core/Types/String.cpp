/*
 * Keeps zero-terminated UTF-32 text in reference-counted heap blocks, converts it to and from
 * other encodings, and compares, parses and edits it. New text starts in Allocate, which hands its
 * caller a writable pointer to fill before the string is shared. Append, Insert, Remove and
 * Replace read views of the old text, build the whole result and only then assign it, so an
 * argument may be the string itself. ReplaceCharacter writes in place instead, after MakeUnique.
 * Lengths are found by scanning for the zero, so a zero among the copied characters ends the text
 * early.
 */
#include "Core/Types/String.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <limits>
#include <new>
#include <string>

#include "Core/Assert.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Platform/System/Numbers.h"

namespace Core::Types {

namespace {

constexpr char sourcePath[] = "Core/Library/Core/Types/String";

constexpr bool IsSurrogate(char32_t c) {
    return c >= 0xD800 && c <= 0xDFFF;
}
// Surrogate codes are excluded because UTF-16 uses them only as halves of a pair.
constexpr bool HasUtf16Form(char32_t c) {
    return c <= 0x10FFFF && !IsSurrogate(c);
}
// ASCII digits alone, so that subtracting '0' yields 0 to 9 wherever this has been true.
constexpr bool IsDigit(char32_t c) {
    return c >= '0' && c <= '9';
}

char32_t ToLowerCharacter(char32_t c) {
    // ASCII is mapped here without a call into ICU.
    if (c < 0x80)
        return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c;
    return static_cast<char32_t>(u_tolower(static_cast<UChar32>(c)));
}

// The memory comes from malloc because FreeConverted gives it back with free. It can be null,
// which the callers have to check before writing.
template <typename Unit>
String::Converted<Unit> AllocateConverted(size_t units) {
    return String::Converted<Unit>(static_cast<Unit*>(std::malloc(units * sizeof(Unit))));
}

// One unit a character; those above the largest become blanks.
template <typename Unit>
void Narrow(std::u32string_view text, char32_t largest, Unit* out) {
    // The output needs room for one unit more than the text has, for the zero written at the end.
    for (const char32_t c : text)
        *out++ = static_cast<Unit>(c <= largest ? c : ' ');
    *out = 0;
}

// The name is what a report of too little memory calls the result.
template <typename Unit>
String::Converted<Unit> ConvertNarrow(const String& text, char32_t largest, const char* name) {
    // A null string stays distinguishable: it gives a null pointer, whereas an empty one gives a
    // buffer holding just the zero.
    if (text.IsNull())
        return {};
    const std::u32string_view characters = text.View();
    auto result = AllocateConverted<Unit>(characters.size() + 1);
    if (!result)
        Assert::Fail(sourcePath, __LINE__, name);
    Narrow(characters, largest, result.get());
    return result;
}

}  // namespace

// --- Ownership

String String::Allocate(size_t length, char32_t*& characters) {
    // The count takes exactly one character's place, so GetCount finds it at text[-1].
    static_assert(sizeof(std::atomic<int32_t>) == sizeof(char32_t));
    // Two places more than the length: one for the count and one for the zero. A text of four
    // characters takes 24 bytes.
    void* block = ::operator new((length + 2) * sizeof(char32_t));
    new (block) std::atomic<int32_t>(1);
    characters = static_cast<char32_t*>(block) + 1;
    // Written at once, so callers fill in only the characters and never the terminator.
    characters[length] = 0;
    String result;
    result.text = characters;
    result.owned = true;
    return result;
}

// Only for an owned text, as a literal has no count in front of it. The block begins at the count,
// so that is the address to delete.
void String::Release() {
    // The only holder need not count down: nobody else can share the text any more.
    if (GetCount().load(std::memory_order_acquire) == 1 ||
        GetCount().fetch_sub(1, std::memory_order_acq_rel) == 1)
        ::operator delete(&GetCount());
    text = nullptr;
    owned = false;
}

// Also copies a single text for FromUtf32. Views without characters still give an owned empty
// string, not a null one.
String String::Join(std::u32string_view a, std::u32string_view b, std::u32string_view c) {
    char32_t* out;
    String result = Allocate(a.size() + b.size() + c.size(), out);
    for (const std::u32string_view part : {a, b, c})
        out = std::copy(part.begin(), part.end(), out);
    return result;
}

// Must come before any write through text: a literal is constant, and a shared block is seen by
// other strings. A count of 1 means this string is the sole holder, so no copy is made; null stays
// null.
void String::MakeUnique() {
    if (text && (!owned || GetCount().load(std::memory_order_acquire) > 1))
        *this = FromUtf32(View());
}

size_t String::GetLength() const {
    // The scan uses wcslen, which reads the text correctly only where wchar_t is four bytes wide.
    static_assert(sizeof(wchar_t) == sizeof(char32_t));
    return text ? std::wcslen(reinterpret_cast<const wchar_t*>(text)) : 0;
}

// --- From other encodings

String String::FromUtf32(std::u32string_view text) {
    return Join(text, {});
}

String String::FromUcs1(const char* text, int64_t length) {
    if (!text)
        return {};
    const size_t size = length < 0 ? std::strlen(text) : static_cast<size_t>(length);
    char32_t* out;
    String result = Allocate(size, out);
    // Read as unsigned bytes, or those above 127 would be sign-extended: 0xE9 has to become
    // U+00E9, not 0xFFFFFFE9.
    std::copy_n(reinterpret_cast<const uint8_t*>(text), size, out);
    return result;
}

String String::FromUcs2(const char16_t* text, int64_t length) {
    if (!text)
        return {};
    const size_t size = length < 0 ? std::char_traits<char16_t>::length(text) : length;
    char32_t* out;
    String result = Allocate(size, out);
    // Units are widened one for one, so a surrogate pair remains two characters here; FromUtf16 is
    // the one that joins them.
    std::copy_n(text, size, out);
    return result;
}

String String::FromUtf16(const char16_t* text, int64_t length) {
    if (!text)
        return {};
    // An unpaired surrogate ends the text, as a zero does.
    const char16_t* const end =
        length < 0 ? text + std::char_traits<char16_t>::length(text) : text + length;
    // Gives the number of units of the character at this place, or 0 where the text ends. The end
    // is tested first, so nothing is read beyond a given length.
    const auto getUnits = [end](const char16_t* at) {
        if (at == end || !*at)
            return 0;
        if (!IsSurrogate(*at))
            return 1;
        // Only a high surrogate directly followed by a low one counts; a low one in front, or a
        // high one at the end, gives 0.
        return *at < 0xDC00 && at + 1 != end && (at[1] & 0xFC00) == 0xDC00 ? 2 : 0;
    };
    size_t count = 0;
    for (const char16_t* at = text; const int units = getUnits(at); at += units)
        ++count;
    char32_t* out;
    String result = Allocate(count, out);
    // The first pass has checked these characters, so the second unit of a pair can be read
    // without another test. D83D DE00 becomes 0x10000 + (0x3D << 10) + 0x200 = U+1F600.
    for (; count; --count) {
        char32_t c = *text++;
        if (IsSurrogate(c))
            c = 0x10000 + ((c - 0xD800) << 10) + (*text++ - 0xDC00);
        *out++ = c;
    }
    return result;
}

// --- UTF-8, in the scheme of up to six bytes a character

namespace {

constexpr bool IsContinuation(uint8_t byte) {
    return (byte & 0xC0) == 0x80;
}

// Of the sequence that the byte begins. FE and FF begin none and stand for themselves.
constexpr int GetSequenceLength(uint8_t lead) {
    // The leading one bits give the length: E2 is 11100010, hence three bytes. ASCII has none and
    // a continuation byte has one; both yield 1, so callers must test for continuation bytes
    // themselves.
    const int ones = std::countl_one(lead);
    return ones < 2 || ones > 6 ? 1 : ones;
}

constexpr uint64_t highBits = 0x8080808080808080;

uint64_t LoadWord(const uint8_t* bytes) {
    uint64_t word;
    std::memcpy(&word, bytes, sizeof word);
    return word;
}

// False when one of the bytes is zero or above 127.
bool IsPlainAscii(const uint8_t* bytes, size_t size) {
    constexpr uint64_t ones = 0x0101010101010101;
    // A byte above 127 has its high bit set already, and a zero byte gets it by borrowing when 1
    // is subtracted. Bytes from 1 to 127 become 0 to 126 and borrow nothing.
    const auto isPlain = [](uint64_t word) { return !((word | (word - ones)) & highBits); };
    // Subtracting 1u wraps zero round to a huge value, so one comparison rejects both zero and
    // bytes above 127. Empty input counts as plain.
    if (size < 8)
        return std::all_of(bytes, bytes + size, [](uint8_t b) { return b - 1u < 127; });
    for (size_t i = 0; i < size - 8; i += 8)
        if (!isPlain(LoadWord(bytes + i)))
            return false;
    // The last word ends exactly at the end and may overlap the one before: for 20 bytes the words
    // start at 0, 8 and 12.
    return isPlain(LoadWord(bytes + size - 8));
}

// Without __restrict the compiler takes the two for overlapping and goes byte by byte.
void Widen8(const uint8_t* __restrict in, char32_t* __restrict out) {
    for (int i = 0; i < 8; ++i)
        out[i] = in[i];
}

// The last eight bytes may be widened twice, which is quicker than one by one.
void WidenAll(const uint8_t* in, size_t size, char32_t* out) {
    // Below eight bytes, size - 8 would wrap round and the last block would start before the text.
    if (size < 8) {
        std::copy_n(in, size, out);
        return;
    }
    for (size_t i = 0; i < size - 8; i += 8)
        Widen8(in + i, out + i);
    Widen8(in + size - 8, out + size - 8);
}

// Every character has exactly one byte that is no continuation.
size_t CountCharacters(const uint8_t* bytes, size_t size) {
    size_t continuations = 0;
    const uint8_t* const end = bytes + size;
    while (end - bytes >= 8) {
        // 255 words at most, so that no byte of the sum overflows.
        uint64_t sums = 0;
        const size_t words = std::min<size_t>((end - bytes) / 8, 255);
        for (size_t i = 0; i < words; ++i, bytes += 8) {
            const uint64_t word = LoadWord(bytes);
            // The shift brings bit 6 of each byte under bit 7, so what remains is a 1 in each byte
            // of the form 10xxxxxx.
            sums += ((word & ~(word << 1)) & highBits) >> 7;
        }
        // Neighbouring byte sums are added into four 16-bit lanes of at most 510. The
        // multiplication then gathers all four in the top lane, at most 2040, which the shift
        // brings down.
        constexpr uint64_t evenBytes = 0x00FF00FF00FF00FF;
        continuations +=
            (((sums & evenBytes) + ((sums >> 8) & evenBytes)) * 0x0001000100010001) >> 48;
    }
    while (bytes != end)
        continuations += IsContinuation(*bytes++);
    return size - continuations;
}

// Where the text ends when its last character reaches past the end: before that character.
size_t DropCutCharacter(const uint8_t* bytes, size_t size) {
    // Five steps back are enough, as a cut sequence of six bytes has at most five left. With E2 82
    // at the end, the lead is found at 2, needs 3 bytes, and both are dropped.
    for (size_t back = 1; back <= std::min<size_t>(size, 5); ++back) {
        const uint8_t byte = bytes[size - back];
        if (!IsContinuation(byte))
            return GetSequenceLength(byte) > static_cast<int>(back) ? size - back : size;
    }
    // No lead byte was found, so the size stays and DecodeUtf8 judges the bytes.
    return size;
}

// Fills out exactly. False for a continuation byte too many or too few.
bool DecodeUtf8(const uint8_t* in, const uint8_t* end, char32_t* out, const char32_t* outEnd) {
    // The first byte in memory must be the lowest of the word, or counting zeros from the bottom
    // would not find the first byte above 127.
    static_assert(std::endian::native == std::endian::little);
    while (in != end) {
        // Widen8 writes eight characters whatever the bytes are, so the output needs that much
        // room as well as the input.
        if (end - in >= 8 && outEnd - out >= 8) {
            // As many characters of ASCII as begin here; what follows them is written again.
            const uint64_t high = LoadWord(in) & highBits;
            Widen8(in, out);
            // With the first high byte at index 2 the lowest set bit is 23, and 23 / 8 gives 2.
            // For a word of pure ASCII the result is 64 / 8 = 8.
            const int count = std::countr_zero(high) / 8;
            in += count;
            out += count;
            if (!high)
                continue;
        }
        const uint8_t lead = *in;
        if (lead < 0x80) {
            *out++ = lead;
            ++in;
            continue;
        }
        // The two lengths that most texts have, then the general case.
        if (lead < 0xE0 && end - in >= 2) {
            // Bytes from 80 to BF are below E0 too, so a stray continuation byte has to be refused
            // here.
            if (IsContinuation(lead) || !IsContinuation(in[1]))
                return false;
            *out++ = (lead & 0x1F) << 6 | (in[1] & 0x3F);
            in += 2;
            continue;
        }
        // The lead is at least E0 here, since a smaller one gets past the branch above only when a
        // single byte is left. E2 82 AC gives 0x2000 + 0x80 + 0x2C = U+20AC.
        if (lead < 0xF0 && end - in >= 3) {
            if (!IsContinuation(in[1]) || !IsContinuation(in[2]))
                return false;
            *out++ = (lead & 0x0F) << 12 | (in[1] & 0x3F) << 6 | (in[2] & 0x3F);
            in += 3;
            continue;
        }
        const int length = GetSequenceLength(lead);
        // Catches a sequence that runs past the end, including two- and three-byte ones that the
        // branches above passed over for want of bytes.
        if (IsContinuation(lead) || length > end - in)
            return false;
        // The mask keeps the lead's payload bits: 3 of them for a length of four, 1 for a length
        // of six. FE and FF have length 1 and are taken whole.
        char32_t c = length == 1 ? lead : lead & (0x7F >> length);
        for (int i = 1; i < length; ++i) {
            if (!IsContinuation(in[i]))
                return false;
            c = c << 6 | (in[i] & 0x3F);
        }
        *out++ = c;
        in += length;
    }
    return true;
}

int GetUtf8Length(char32_t c) {
    if (c < 0x80)
        return 1;
    // Two bytes carry 11 bits, and each further byte adds 5: 12 to 16 bits take three, 17 to 21
    // take four, up to 31 bits in six. A value of 32 bits has no form and gets 0.
    const int bits = std::bit_width(static_cast<uint32_t>(c));
    return bits == 32 ? 0 : bits <= 11 ? 2 : (bits + 3) / 5;
}

}  // namespace

String String::FromUtf8(const char* text, int64_t length) {
    if (!text)
        return {};
    const auto* bytes = reinterpret_cast<const uint8_t*>(text);
    size_t size = length < 0 ? std::strlen(text) : static_cast<size_t>(length);
    char32_t* out;
    // Nearly every step below can be skipped when one byte is one character. A zero inside fails
    // this test, so the size is then final.
    if (IsPlainAscii(bytes, size)) {
        String result = Allocate(size, out);
        WidenAll(bytes, size, out);
        return result;
    }
    // A given length may cut the last character, which is then dropped. Text that ends at a zero
    // is not trimmed, so a partial character before the zero makes the result null.
    if (const void* zero = std::memchr(text, 0, size))
        size = static_cast<const uint8_t*>(zero) - bytes;
    else if (length >= 0)
        size = DropCutCharacter(bytes, size);
    // DecodeUtf8 writes one character for each byte that is no continuation, so this count is
    // exactly the room it needs.
    const size_t count = CountCharacters(bytes, size);
    String result = Allocate(count, out);
    return DecodeUtf8(bytes, bytes + size, out, out + count) ? result : String();
}

String::Converted<char> String::ToUtf8(uint32_t* sizeWithZero) const {
    // Stays 0 for a null string. Other text starts from 1 for the zero, so a lone U+00E9 reports
    // 3.
    size_t size = 0;
    if (text) {
        size = 1;
        for (const char32_t* at = text; *at; ++at)
            size += GetUtf8Length(*at);
    }
    if (sizeWithZero)
        *sizeWithZero = static_cast<uint32_t>(size);
    if (!text)
        return {};
    auto result = AllocateConverted<char>(size);
    CORE_ASSERT(sourcePath, result);
    EncodeUtf8(result.get());
    return result;
}

void String::EncodeUtf8(char* buffer) const {
    for (const char32_t* at = text; at && *at; ++at) {
        const char32_t c = *at;
        if (c < 0x80) {
            *buffer++ = static_cast<char>(c);
            continue;
        }
        // This must be the same function that ToUtf8 sizes the buffer with, or the writes would
        // not match the room.
        const int length = GetUtf8Length(c);
        // Goes from the last byte to the second, six bits each. U+20AC gives AC, then 82, and its
        // top four bits join the mark E0 to make E2.
        for (int i = length - 1; i > 0; --i)
            buffer[i] = static_cast<char>(0x80 | ((c >> 6 * (length - 1 - i)) & 0x3F));
        // A character without a form has length 0 and is left out; the shift below would otherwise
        // have a negative count.
        if (length)
            buffer[0] = static_cast<char>(0xFF00 >> length | c >> 6 * (length - 1));
        buffer += length;
    }
    *buffer = 0;
}

// --- To other encodings

void String::FreeConverted::operator()(void* block) const {
    std::free(block);
}

String::Converted<char> String::ToAscii() const {
    return ConvertNarrow<char>(*this, 0x7F, "asciiString");
}

String::Converted<char> String::ToUcs1() const {
    return ConvertNarrow<char>(*this, 0xFF, "ucs1String");
}

// Goes by value alone: U+1F600 becomes a blank instead of a pair, and a surrogate code passes
// through unchanged.
String::Converted<char16_t> String::ToUcs2() const {
    return ConvertNarrow<char16_t>(*this, 0xFFFF, "ucs2String");
}

String::Converted<char32_t> String::ToUtf32() const {
    if (!text)
        return {};
    // Counts the zero as well, so the copy brings its own terminator.
    const size_t units = GetLength() + 1;
    auto result = AllocateConverted<char32_t>(units);
    CORE_ASSERT(sourcePath, result);
    std::copy_n(text, units, result.get());
    return result;
}

String::Converted<char16_t> String::ToUtf16() const {
    const std::u32string_view characters = View();
    if (!text || !std::ranges::all_of(characters, HasUtf16Form))
        return {};
    // Each character above FFFF takes two units, so it needs one more than the character count
    // provides.
    const size_t pairs = std::ranges::count_if(characters, [](char32_t c) { return c > 0xFFFF; });
    auto result = AllocateConverted<char16_t>(characters.size() + pairs + 1);
    CORE_ASSERT(sourcePath, result);
    char16_t* out = result.get();
    for (const char32_t c : characters) {
        // U+1F600 less 0x10000 is F600: its upper bits 3D give D83D and its lower ten bits 200
        // give DE00. The subtraction can be left out for the low half, as it does not touch those
        // bits.
        if (c > 0xFFFF) {
            *out++ = static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10));
            *out++ = static_cast<char16_t>(0xDC00 + (c & 0x3FF));
        } else {
            *out++ = static_cast<char16_t>(c);
        }
    }
    *out = 0;
    return result;
}

String::Converted<uint8_t> String::HexToBytes(int* count) const {
    const std::u32string_view digits = View();
    // Null, empty and odd-length texts all give null, and count is then left as it was.
    if (digits.empty() || digits.size() % 2)
        return {};
    auto bytes = AllocateConverted<uint8_t>(digits.size() / 2);
    if (!bytes)
        return {};
    // A character that is no hex digit counts as 0, so "4G" gives the byte 40.
    const auto getValue = [](char32_t c) {
        return IsDigit(c)             ? c - '0'
               : c >= 'A' && c <= 'F' ? c - 'A' + 10
               : c >= 'a' && c <= 'f' ? c - 'a' + 10
                                      : 0;
    };
    for (size_t i = 0; i < digits.size(); i += 2)
        bytes[i / 2] = static_cast<uint8_t>(getValue(digits[i]) << 4 | getValue(digits[i + 1]));
    *count = static_cast<int>(digits.size() / 2);
    return bytes;
}

// --- Comparing

int String::Compare(const String& other, bool caseSensitive) const {
    // Copies share one pointer, so they are equal without a scan; this also settles two nulls.
    if (text == other.text)
        return 0;
    if (!text || !other.text)
        return text ? 1 : -1;
    for (size_t i = 0;; ++i) {
        char32_t a = text[i], b = other.text[i];
        // Lower case is looked up only where the characters differ, which spares the mapping for
        // equal ones.
        if (a != b && !caseSensitive) {
            a = ToLowerCharacter(a);
            b = ToLowerCharacter(b);
        }
        // The terminating zero takes part, so a text that is the beginning of the other comes
        // first.
        if (a != b)
            return a < b ? -1 : 1;
        if (!a)
            return 0;
    }
}

bool String::StartsWith(const String& prefix) const {
    // An empty prefix fits any text that is not null.
    return text && prefix.text && View().starts_with(prefix.View());
}

namespace {

bool StartsNumber(const char32_t* at) {
    // A minus counts only with a digit behind it. The zero at the end makes reading at[1] valid
    // after a minus.
    return IsDigit(*at) || (*at == '-' && IsDigit(at[1]));
}

// The number or the text between numbers that begins here.
std::u32string_view GetRun(const char32_t* start, bool decimalPoint) {
    // Starts one further on, so start must not be at the zero; a leading minus is passed over this
    // way.
    const char32_t* end = start + 1;
    if (StartsNumber(start)) {
        // Only the first point belongs to the number: "1.2.3" splits into "1.2", "." and "3".
        for (; IsDigit(*end) || (decimalPoint && *end == '.'); ++end)
            decimalPoint = decimalPoint && *end != '.';
    } else {
        while (*end && !StartsNumber(end))
            ++end;
    }
    return {start, static_cast<size_t>(end - start)};
}

template <typename Value>
int CompareValues(Value a, Value b) {
    return a == b ? 0 : a < b ? -1 : 1;
}

// Of digits alone; stays at the largest value when there are too many.
uint64_t GetMagnitude(std::u32string_view digits, uint64_t largest) {
    uint64_t value = 0;
    for (const char32_t c : digits) {
        const uint64_t digit = c - '0';
        // Tests before multiplying, so the value cannot wrap. With a largest value of 255, 25
        // followed by 5 passes as 25 > 25 is false, but 25 followed by 6 exceeds 24 and stops.
        if (value > (largest - digit) / 10)
            return largest;
        value = value * 10 + digit;
    }
    return value;
}

int64_t GetSigned(std::u32string_view run) {
    constexpr int64_t largest = std::numeric_limits<int64_t>::max();
    // The negative side reaches one further, to 2^63. Negating while still unsigned lets that
    // value become the smallest int64_t without overflow.
    if (run[0] == '-')
        return static_cast<int64_t>(-GetMagnitude(run.substr(1), uint64_t{1} << 63));
    return static_cast<int64_t>(GetMagnitude(run, largest));
}

double GetFloating(std::u32string_view run) {
    // The run holds only digits, a minus and a point, so narrowing loses nothing; the copy also
    // supplies the zero that the view lacks.
    const std::string narrow(run.begin(), run.end());
    const char* end;
    return Platform::System::ParseNumber(narrow.c_str(), &end);
}

int CompareNumberRuns(std::u32string_view a, std::u32string_view b) {
    // Both runs have to be read the same way. Doubles are used only if either has a point, since
    // they cannot hold every long integer exactly; signed values only if either is negative, to
    // keep the full unsigned range otherwise.
    if (a.find(U'.') != a.npos || b.find(U'.') != b.npos)
        return CompareValues(GetFloating(a), GetFloating(b));
    if (a[0] == '-' || b[0] == '-')
        return CompareValues(GetSigned(a), GetSigned(b));
    constexpr uint64_t largest = std::numeric_limits<uint64_t>::max();
    return CompareValues(GetMagnitude(a, largest), GetMagnitude(b, largest));
}

int CompareTextRuns(std::u32string_view a, std::u32string_view b) {
    for (size_t i = 0; i < std::min(a.size(), b.size()); ++i)
        if (const int order = CompareValues(ToLowerCharacter(a[i]), ToLowerCharacter(b[i])))
            return order;
    // When one run begins the other, the shorter comes first.
    return CompareValues(a.size(), b.size());
}

}  // namespace

int String::CompareNatural(const String& other, bool decimalPoint) const {
    // Null is treated as empty here, unlike in Compare.
    const char32_t* a = text ? text : U"";
    const char32_t* b = other.text ? other.text : U"";
    while (*a && *b) {
        const bool number = StartsNumber(a);
        // Where a number meets text, the text comes first.
        if (number != StartsNumber(b))
            return number ? 1 : -1;
        const std::u32string_view runA = GetRun(a, decimalPoint), runB = GetRun(b, decimalPoint);
        // Runs that differ may still rank equal, as "007" and "7" or "A" and "a" do. The
        // comparison then goes on, so a result of 0 does not mean the same characters.
        if (runA != runB)
            if (const int order =
                    number ? CompareNumberRuns(runA, runB) : CompareTextRuns(runA, runB))
                return order;
        // Each side moves by its own run, as equal values can differ in length.
        a += runA.size();
        b += runB.size();
    }
    return *a ? 1 : *b ? -1 : 0;
}

// --- Numbers

bool String::ParseUnsigned() const {
    const auto skipSpace = [](const char32_t* at) {
        while (u_isUWhiteSpace(static_cast<UChar32>(*at)))
            ++at;
        return at;
    };
    if (!text)
        return false;
    const char32_t* at = skipSpace(text);
    const bool negative = *at == '-';
    if (*at == '-' || *at == '+')
        ++at;
    if (!IsDigit(*at))
        return false;
    uint64_t value = 0;
    for (; IsDigit(*at); ++at) {
        value = value * 10 + (*at - '0');
        // Checked after each digit, so the value is below 2^32 before the next step and cannot
        // overflow 64 bits. After a minus only zeros pass: "-0" is accepted and "-1" is not.
        if (value > (negative ? 0 : 0xFFFFFFFF))
            return false;
    }
    // After the digits only white space may follow: "12 " passes, "12a" does not.
    return !*skipSpace(at);
}

int32_t String::ToInteger() const {
    const std::u32string_view characters = View();
    // For text that is empty or all blank this is npos, hence the bounds checks that follow.
    size_t at = characters.find_first_not_of(U" \t\n\v\f\r");
    const bool negative = at < characters.size() && characters[at] == '-';
    if (at < characters.size() && (negative || characters[at] == '+'))
        ++at;
    // Held at 2^31, which suits both signs: negated it is the smallest int32_t, and the positive
    // case is lowered to INT32_MAX. "-9999999999" gives -2147483648.
    int64_t value = 0;
    for (; at < characters.size() && IsDigit(characters[at]); ++at)
        value = std::min<int64_t>(value * 10 + (characters[at] - '0'), int64_t(1) << 31);
    return int32_t(negative ? -value : std::min<int64_t>(value, INT32_MAX));
}

float String::ToFloat() const {
    const std::u32string_view characters = View();
    if (!std::ranges::all_of(characters, HasUtf16Form))
        return 0;
    // No number has a character outside ASCII; a blank in its place ends it as well.
    std::string narrow(characters.size(), ' ');
    // The zero that Narrow adds lands on the string's own terminator, where writing a zero is
    // allowed.
    Narrow(characters, 0x7F, narrow.data());
    const char* end;
    return static_cast<float>(Platform::System::ParseNumber(narrow.c_str(), &end));
}

// --- Editing

void String::Append(const String& other) {
    // A null string takes over the other's text without copying, and so becomes empty rather than
    // null when the other is empty.
    if (!text)
        *this = other;
    else if (!other.IsEmpty())
        *this = Join(View(), other.View());
}

void String::Insert(size_t index, const String& other) {
    const std::u32string_view characters = View();
    // An index past the end changes nothing, and a null string accepts only index 0.
    if (!text && index == 0)
        *this = other;
    else if (text && index <= characters.size() && !other.IsEmpty())
        *this = Join(characters.substr(0, index), other.View(), characters.substr(index));
}

void String::Remove(size_t index, size_t count) {
    const std::u32string_view characters = View();
    // The count is limited to what is left before it is added, so a huge one cannot wrap round:
    // removing 10 from index 4 of "abcdef" leaves "abcd".
    if (index < characters.size())
        *this = Join(characters.substr(0, index),
                     characters.substr(index + std::min(count, characters.size() - index)));
}

void String::Replace(const String& find, const String& replacement) {
    const std::u32string_view characters = View(), searched = find.View(),
                              inserted = replacement.View();
    // An empty search text would be found at every place without moving on.
    if (searched.empty())
        return;
    // Matches are counted from the left without overlap, so "aaa" holds "aa" once. The copying
    // loop must walk the same way, as the block is sized from this count.
    size_t occurrences = 0;
    for (size_t at = 0; (at = characters.find(searched, at)) != characters.npos;
         at += searched.size())
        ++occurrences;
    if (!occurrences)
        return;
    char32_t* out;
    String result = Allocate(
        characters.size() - occurrences * searched.size() + occurrences * inserted.size(), out);
    size_t start = 0;
    for (size_t at; (at = characters.find(searched, start)) != characters.npos;
         start = at + searched.size()) {
        out = std::copy(characters.begin() + start, characters.begin() + at, out);
        out = std::copy(inserted.begin(), inserted.end(), out);
    }
    std::copy(characters.begin() + start, characters.end(), out);
    *this = std::move(result);
}

void String::ReplaceCharacter(char32_t from, char32_t to) {
    // Searching first avoids a copy when nothing changes, and a null string returns here before
    // text is read below.
    if (View().find(from) == std::u32string_view::npos)
        return;
    MakeUnique();
    for (char32_t* at = const_cast<char32_t*>(text); *at; ++at)
        if (*at == from)
            *at = to;
}

String String::TakeFirstWord() {
    const std::u32string_view characters = View();
    const size_t start = characters.find_first_not_of(U' ');
    // A word that runs to the end, or no word at all, gives npos; the string then stays as it is.
    const size_t end = start == characters.npos ? start : characters.find(U' ', start);
    if (end == characters.npos)
        return {};
    // Copied before the assignment below, which may free the text that the view looks at. "  add 5
    // 6" gives "add" and leaves "5 6".
    String word = FromUtf32(characters.substr(start, end - start));
    *this = SubstringFrom(end + 1);
    return word;
}

// --- New strings

String String::Substring(size_t start, size_t end) const {
    const std::u32string_view characters = View();
    if (start > end || end > characters.size())
        return {};
    // The whole range shares the text instead of copying it, and keeps a null string null.
    if (start == 0 && end == characters.size())
        return *this;
    return start == end ? String(U"") : FromUtf32(characters.substr(start, end - start));
}

String String::SubstringFrom(size_t start) const {
    return start == 0 ? *this : Substring(start, GetLength());
}

String String::Transform(char32_t (*mapping)(char32_t)) const {
    const std::u32string_view characters = View();
    // Everything before the first change is copied as it stands. The mapping runs again from there
    // on, so it must give the same answer each time.
    const auto changed =
        std::ranges::find_if(characters, [mapping](char32_t c) { return mapping(c) != c; });
    if (changed == characters.end())
        return *this;
    char32_t* out;
    String result = Allocate(characters.size(), out);
    std::transform(changed, characters.end(), std::copy(characters.begin(), changed, out), mapping);
    return result;
}

// Takes a field off the text, which begins with its opening quote.
static String TakeQuotedField(std::u32string_view& text) {
    std::u32string content;
    while (true) {
        // Drops the opening quote, or on later rounds the second quote of a doubled one.
        text.remove_prefix(1);
        const size_t length = std::min(text.find(U'"'), text.size());
        content += text.substr(0, length);
        text.remove_prefix(std::min(length + 1, text.size()));
        // A quote right after the closing one means a doubled quote, so the field goes on: "a""b"
        // in quotes yields a"b. Without a closing quote the field takes the rest of the text.
        if (!text.starts_with(U'"'))
            return String::FromUtf32(content);
        content += U'"';
    }
}

Collections::ValBuffer<String> String::Split(std::u32string_view separators, bool quotedFields,
                                             bool keepEmpty) const {
    Collections::ValBuffer<String> fields;
    std::u32string_view rest = View();
    while (!rest.empty()) {
        // With commas, "a,,b" gives two fields here but three with keepEmpty.
        if (!keepEmpty)
            rest.remove_prefix(std::min(rest.find_first_not_of(separators), rest.size()));
        if (quotedFields && rest.starts_with(U'"')) {
            fields.Append(TakeQuotedField(rest));
        } else {
            const size_t length = std::min(rest.find_first_of(separators), rest.size());
            fields.Append(FromUtf32(rest.substr(0, length)));
            rest.remove_prefix(length);
        }
        // Takes off the separator that ended the field. Nothing is left after a single final one,
        // so "a,b," gives the same two fields as "a,b".
        rest.remove_prefix(std::min<size_t>(1, rest.size()));
    }
    return fields;
}

// Text already in lower case comes back shared, not copied.
String String::ToLower() const {
    return Transform(ToLowerCharacter);
}

}  // namespace Core::Types
