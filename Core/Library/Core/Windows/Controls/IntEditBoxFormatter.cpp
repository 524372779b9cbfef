#include "Core/Windows/Controls/IntEditBoxFormatter.h"

#include <charconv>
#include <string>

namespace Core::Windows::Controls {

Types::String IntEditBoxFormatter::GetAllowedCharacters() const {
    return Minimum < 0 ? Types::String(U"-0123456789") : U"0123456789";
}

bool IntEditBoxFormatter::Validate(const Types::String& text) const {
    std::string characters;
    for (char32_t c : text.View())
        characters += c < 0x80 ? char(c) : '?';
    // Blanks around the number do no harm.
    constexpr const char* blanks = " \t\n\v\f\r";
    characters.erase(0, characters.find_first_not_of(blanks));
    characters.erase(characters.find_last_not_of(blanks) + 1);
    int32_t value = 0;
    const char* end = characters.data() + characters.size();
    auto [after, problem] = std::from_chars(characters.data(), end, value);
    return problem == std::errc() && after == end && value >= Minimum && value <= Maximum;
}

}  // namespace Core::Windows::Controls
