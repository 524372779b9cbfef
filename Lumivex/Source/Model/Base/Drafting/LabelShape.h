#pragma once

#include <vector>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"

namespace Model::Base {

// A frame with lines of text in its middle, in the plane of a label. Its y runs down the sheet.
struct LabelShape {
    enum class Forms {
        Box,
        Plate,  // pointed at both sides
        Circle,
        Bare,  // only the text is drawn
    };

    Forms Form;
    Core::Types::Composite::Vector2f Minimum, Maximum;
    std::vector<Core::Types::String> Lines;
    float TextSize = 0;  // the height of a line
};

}  // namespace Model::Base
