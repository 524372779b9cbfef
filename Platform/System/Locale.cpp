/*
 * Reads single settings of the user's locale through short-lived locale objects, so that the
 * locale of the process is never changed.
 */
#include "Platform/System/Locale.h"

#include <langinfo.h>
#include <locale.h>

namespace Platform::System {

// Loads one category only, so that another one that is not installed does no harm.
static std::string GetSetting(int categoryMask, nl_item item) {
    const locale_t locale = newlocale(categoryMask, "", nullptr);
    if (!locale)
        return {};
    // Copied before freelocale, as the text belongs to the locale.
    const std::string setting = nl_langinfo_l(item, locale);
    freelocale(locale);
    return setting;
}

std::string GetDecimalSeparator() {
    return GetSetting(LC_NUMERIC_MASK, RADIXCHAR);
}

std::string GetLanguage() {
    const std::string name = GetSetting(LC_MESSAGES_MASK, _NL_LOCALE_NAME(LC_MESSAGES));
    // "de_DE.UTF-8" gives "de"; "C.UTF-8" gives "C" and so an empty result.
    const std::string language = name.substr(0, name.find_first_of("_.@"));
    return language == "C" || language == "POSIX" ? "" : language;
}

bool UsesImperialUnits() {
    // This item is a single byte, not text. An empty setting fails the test and counts as metric.
    return GetSetting(LC_MEASUREMENT_MASK, _NL_MEASUREMENT_MEASUREMENT).starts_with('\2');
}

}  // namespace Platform::System
