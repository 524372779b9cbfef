/*
 * Converts numbers from and to text under one shared "C" locale, which is made at the first use
 * and kept.
 */
#include "Platform/System/Numbers.h"

#include <clocale>
#include <cstdio>
#include <cstdlib>

namespace Platform::System {

static locale_t GetPlainLocale() {
    static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
}

double ParseNumber(const char* text, const char** end) {
    return strtod_l(text, const_cast<char**>(end), GetPlainLocale());
}

int FormatNumbers(char* buffer, size_t size, const char* format, va_list values) {
    // Changes the locale of the calling thread alone; the previous one must be put back before
    // returning.
    const locale_t previous = uselocale(GetPlainLocale());
    const int length = std::vsnprintf(buffer, size, format, values);
    uselocale(previous);
    return length;
}

}  // namespace Platform::System
