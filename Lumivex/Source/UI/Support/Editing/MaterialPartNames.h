#pragma once

#include <cstdint>

#include "Core/Types/String.h"

namespace UI::Support {

// Of a part of a stage object, by the id of its property, in the user's language. One without a
// name shows the id.
Core::Types::String GetMaterialPartName(uint32_t part);

}  // namespace UI::Support
