#pragma once

#include <cstdint>

#include "Core/Types/String.h"

namespace Core::Types {

// Builds text from a format with placeholders "{0}" to "{9}" and up to 11 arguments; measures the
// result first and allocates it once. Arguments lie one after another in one growing block.
//
//   String::Formatter(U"{0} / {1}").AddArgument(name).AddPrintfArgument("%.*f", 2,
//   value).ToString()
class String::Formatter {
public:
    explicit Formatter(String format);
    Formatter(Formatter&& other) noexcept;
    Formatter& operator=(Formatter&&) = delete;
    ~Formatter();

    Formatter& AddArgument(const String& argument);
    Formatter& AddAsciiArgument(const char* argument);  // each byte is one character
    // The format must be a literal. Numbers always have a decimal point, whatever the locale.
    [[gnu::format(printf, 2, 3)]] Formatter& AddPrintfArgument(const char* format, ...);
    Formatter& AppendInt(int32_t value);
    // With a width the number is padded with zeros to that many digits.
    Formatter& AppendUnsigned(uint32_t value, int width = -1);

    size_t GetLength() const;  // of the result, with its terminating zero
    String ToString() const;

private:
    static constexpr uint32_t maxArguments = 11;

    void Reserve(uint32_t additional);
    char32_t* WriteTo(char32_t* destination) const;

    String format;
    char32_t* arguments = nullptr;
    uint32_t used = 0;
    uint32_t capacity = 0;
    uint32_t count = 0;
    uint32_t starts[maxArguments] = {};
};

}  // namespace Core::Types
