#pragma once

#include <string>

namespace Platform::System {

// What the user has set for the desktop (LANG, LC_NUMERIC and so on), whatever locale the process
// has. Empty, and metric, when that locale is not installed.
std::string GetDecimalSeparator();
std::string GetLanguage();  // ISO 639, such as "de"
bool UsesImperialUnits();

}  // namespace Platform::System
