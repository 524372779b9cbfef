#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>
#include <utility>

#include "Core/Comparer.h"
#include "Core/Destructable.h"

namespace Core::Types {

namespace Collections {
template <typename T>
class ValBuffer;
}

// The one text type of the program: UTF-32, shared between copies, never changed while shared.
//
//   literal   text -> U"Open"                 constant text of the program, never freed;
//                                             constexpr String title = U"Open" costs nothing
//   owned     text -> [count] [O p e n 0]     heap block; the count sits before the characters
//   null      text = nullptr                  differs from the empty string
//
// Copying costs one atomic increment. Text of several parts is built with String::Formatter,
// which allocates once; Append in a loop copies each time.
class String {
public:
    class Comparer;
    class Formatter;  // Core/Types/StringFormatter.h

    constexpr String() = default;
    constexpr String(std::nullptr_t) {}
    // From a literal: the text must live for the whole run. Buffers go through FromUtf32.
    template <size_t n>
    constexpr String(const char32_t (&literal)[n]) : text(literal) {}
    template <size_t n>
    String(char32_t (&buffer)[n]) = delete;
    String(const String& other) : text(other.text), owned(other.owned) {
        if (owned)
            GetCount().fetch_add(1, std::memory_order_relaxed);
    }
    constexpr String(String&& other) noexcept
        : text(std::exchange(other.text, nullptr)), owned(std::exchange(other.owned, false)) {}
    String& operator=(const String& other) {
        String(other).Swap(*this);
        return *this;
    }
    String& operator=(String&& other) noexcept {
        String(std::move(other)).Swap(*this);
        return *this;
    }
    constexpr ~String() {
        if (owned)
            Release();
    }
    void Swap(String& other) noexcept {
        std::swap(text, other.text);
        std::swap(owned, other.owned);
    }

    // A length of -1 means up to the terminating zero; otherwise that many units must be readable,
    // though a zero among them ends the text. A null pointer gives a null string.
    static String FromUcs1(const char* text, int64_t length = -1);
    static String FromUtf8(const char* text, int64_t length = -1);  // null for invalid input
    static String FromUtf16(const char16_t* text, int64_t length = -1);
    static String FromUcs2(const char16_t* text, int64_t length = -1);
    static String FromUtf32(std::u32string_view text);

    bool IsNull() const { return !text; }
    bool IsEmpty() const { return !text || !*text; }  // true for null too
    size_t GetLength() const;                         // counted, not stored
    const char32_t* GetText() const { return text; }  // null for a null string
    // For as long as a string holds the text: not of a temporary in a range-based for.
    std::u32string_view View() const {
        return text ? std::u32string_view(text, GetLength()) : std::u32string_view();
    }
    char32_t operator[](size_t index) const { return text[index]; }

    // Same characters; null equals only null.
    friend bool operator==(const String& a, const String& b) { return a.Compare(b) == 0; }

    // Below, equal to or above zero. Null comes before empty.
    int Compare(const String& other, bool caseSensitive = true) const;
    // Runs of digits compare by value: a2 before a10.
    int CompareNatural(const String& other, bool decimalPoint = false) const;

    bool StartsWith(const String& prefix) const;  // false when either is null
    bool ParseUnsigned() const;                   // the whole text is a decimal below 2^32
    float ToFloat() const;                        // 0 for text that is no number
    int32_t ToInteger() const;  // the number it starts with, as near as fits; 0 without one

    // Zero-terminated copies in other encodings; null for a null string. Characters that do not
    // fit become blanks, but one without a UTF-16 form makes the whole UTF-16 result null.
    struct FreeConverted {
        void operator()(void* block) const;
    };
    template <typename Unit>
    using Converted = std::unique_ptr<Unit[], FreeConverted>;
    Converted<char> ToAscii() const;
    Converted<char> ToUcs1() const;
    Converted<char16_t> ToUcs2() const;
    Converted<char16_t> ToUtf16() const;
    Converted<char32_t> ToUtf32() const;
    Converted<char> ToUtf8(uint32_t* sizeWithZero = nullptr) const;
    void EncodeUtf8(char* buffer) const;  // the caller sized the buffer as ToUtf8 reports it
    Converted<uint8_t> HexToBytes(int* count) const;

    void Append(const String& other);
    void Insert(size_t index, const String& other);
    void Remove(size_t index, size_t count);
    void Replace(const String& find, const String& replacement);
    void ReplaceCharacter(char32_t from, char32_t to);
    void MakeUnique();
    // Takes the word up to the next blank out of this string; null when no blank follows it.
    String TakeFirstWord();

    String Substring(size_t start, size_t end) const;  // null for a range outside the text
    String SubstringFrom(size_t start) const;
    String Transform(char32_t (*mapping)(char32_t)) const;
    // The fields between any of the separators. A quoted one stands in double quotes, may hold
    // separators and shows a double quote as two. Without keepEmpty a run of separators counts as
    // one; a run at the very end still has an empty field after it.
    Collections::ValBuffer<String> Split(std::u32string_view separators, bool quotedFields,
                                         bool keepEmpty) const;
    String ToLower() const;

    // Start a chain: String::FormatWithInt(U"{0} of {1}", 3).AppendInt(7).ToString()
    static Formatter FormatWithString(const String& format, const String& argument);
    static Formatter FormatWithInt(const String& format, int32_t argument);
    static Formatter FormatWithUnsigned(const String& format, uint32_t argument, int width = -1);

private:
    // An owned text with its terminating zero, for the caller to fill through characters.
    static String Allocate(size_t length, char32_t*& characters);
    static String Join(std::u32string_view a, std::u32string_view b, std::u32string_view c = {});

    std::atomic<int32_t>& GetCount() const {
        return reinterpret_cast<std::atomic<int32_t>*>(const_cast<char32_t*>(text))[-1];
    }
    void Release();

    const char32_t* text = nullptr;
    bool owned = false;
};

class String::Comparer : public Core::Comparer<String> {
public:
    explicit Comparer(bool caseSensitive = true) : caseSensitive(caseSensitive) {}
    int Compare(const String* a, const String* b) const override {
        return a->Compare(*b, caseSensitive);
    }

private:
    bool caseSensitive;
};

// A string that is owned through a Core::Destructable pointer, as an entry of an owning list is.
class DestructableString : public String, public Destructable {
public:
    DestructableString() = default;
    DestructableString(String value) : String(std::move(value)) {}
};

}  // namespace Core::Types
