#pragma once

#include <ostream>

#include "Core/Types/String.h"

namespace Core::Types {

// Readable texts in the messages of failed tests.
inline void PrintTo(const String& value, std::ostream* out) {
    if (value.IsNull())
        *out << "null";
    else
        *out << '"' << value.ToUtf8().get() << '"';
}

}  // namespace Core::Types
