#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Core/Types/String.h"

namespace Core::Types {

// Builds text from a format with placeholders "{0}" to "{9}" and up to 11 arguments; measures the
// result first and allocates it once. Arguments lie one after another in one growing text.
//
//   String::Formatter(U"{0} / {1}").AddArgument(name).AddPrintfArgument("%.*f", 2, x).ToString()
class String::Formatter {
public:
    explicit Formatter(String format) : format(std::move(format)) {}

    Formatter& AddArgument(const String& argument);
    Formatter& AddAsciiArgument(const char* argument);  // each byte is one character
    // The format must be a literal. Numbers always have a decimal point, whatever the locale. The
    // argument is cut after 63 characters.
    [[gnu::format(printf, 2, 3)]] Formatter& AddPrintfArgument(const char* format, ...);
    Formatter& AppendInt(int32_t value);
    // With a width the number is padded with zeros to that many digits.
    Formatter& AppendUnsigned(uint32_t value, int width = -1);

    size_t GetLength() const;  // of the result, with its terminating zero
    String ToString() const;

private:
    // Calls use with every piece of the result in turn.
    template <typename Use>
    void ForEachPiece(Use use) const;
    void StartArgument();

    String format;
    std::u32string arguments;
    uint32_t count = 0;
    std::array<uint32_t, 11> starts;
};

}  // namespace Core::Types
