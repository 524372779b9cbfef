#pragma once

#include <string>
#include <vector>

namespace Platform::System {

// The font that the desktop shows its interface with, then those that have characters which none
// before them has, the more similar ones first. Each as "file,name"; empty on a system without
// fonts.
std::vector<std::u32string> ListInterfaceFonts(bool bold);

}  // namespace Platform::System
