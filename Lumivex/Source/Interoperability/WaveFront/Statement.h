#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "Core/Types/String.h"

namespace Interoperability::WaveFront {

// One line of a model or a material library: a keyword, a blank, and arguments between blanks.
// It refers to the text that it was given.
class Statement {
public:
    void Parse(std::string_view line);

    std::string_view Keyword;  // empty unless a blank follows it
    std::string_view Rest;     // behind that blank
    std::vector<std::string_view> Arguments;

    // Splits anew, for names: what stands in double quotes is one argument.
    void JoinQuotedArguments() { Split(true); }
    // The number that the argument begins with; 0 when there is none or it is not finite.
    float GetNumber(size_t argument) const;
    Core::Types::String GetText(size_t argument) const;

private:
    void Split(bool withQuotes);
};

}  // namespace Interoperability::WaveFront
