#pragma once

#include <cstdint>

#include "Core/Types/String.h"

namespace Model::Base {
class Project;
}

namespace Model::Operations {

struct SequentialNumbering {
    Core::Types::String Prefix = U"", Postfix = U"";  // channels have none
    uint32_t Start = 1;
    uint32_t Overlap = 1;  // so many objects in a row share a number
    uint32_t Gap = 0;      // so many numbers are left out between two
};

// These number the selection in the order in which it was selected. The project remembers the
// settings, with the number that comes next as their start.

// A selected group gets a unit of its own, in place of its members.
void NumberUnitsSequentially(Base::Project& project, const SequentialNumbering& numbering);
// Of fixtures, report items and LED panels.
void NumberCircuitsSequentially(Base::Project& project, const SequentialNumbering& numbering);
// Of fixtures. After 65535 comes 0.
void NumberChannelsSequentially(Base::Project& project, const SequentialNumbering& numbering);

}  // namespace Model::Operations
