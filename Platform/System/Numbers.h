#pragma once

#include <cstdarg>
#include <cstddef>

namespace Platform::System {

// The C library's number conversions with a decimal point, whatever locale the process has.

// As strtod: skips leading white space; *end is where the number ends, text when there is none.
double ParseNumber(const char* text, const char** end);
// As vsnprintf.
int FormatNumbers(char* buffer, size_t size, const char* format, va_list values);

}  // namespace Platform::System
