#include "Core/Windows/Controls/IntEditBoxFormatter.h"

#include <cstdlib>
#include <cstring>
#include <string>

namespace Core::Windows::Controls {

Types::String IntEditBoxFormatter::GetAllowedCharacters() const {
    return Minimum < 0 ? Types::String(U"-0123456789") : U"0123456789";
}

bool IntEditBoxFormatter::Validate(const Types::String& text) const {
    std::string characters;
    for (char32_t c : text.View())
        characters += c < 0x80 ? char(c) : '?';
    char* end = nullptr;
    int64_t value = std::strtoll(characters.c_str(), &end, 10);  // too large stays too large
    return end != characters.c_str() && !end[std::strspn(end, " \t\n\v\f\r")] && value >= Minimum &&
           value <= Maximum;
}

}  // namespace Core::Windows::Controls
