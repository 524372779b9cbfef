#pragma once

#include <cstdint>

#include "Core/Windows/Controls/EditBox.h"

namespace Core::Windows::Controls {

// Whole numbers of a range, both ends included.
class IntEditBoxFormatter : public EditBoxFormatter {
public:
    IntEditBoxFormatter(int32_t minimum, int32_t maximum) : Minimum(minimum), Maximum(maximum) {}

    Types::String GetAllowedCharacters() const override;
    bool Validate(const Types::String& text) const override;

    const int32_t Minimum;
    const int32_t Maximum;
};

}  // namespace Core::Windows::Controls
