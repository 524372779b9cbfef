#pragma once

#include <array>
#include <compare>
#include <cstdint>

#include "Core/Types/String.h"

namespace Core::Types {

// The 16 bytes of an identifier in the order of RFC 4122, which is also its order on streams.
struct Uuid {
    std::array<uint8_t, 16> bytes{};

    static Uuid CreateRandom();
    // The version 5 identifier whose name is the four bytes of the value, lowest first.
    static Uuid CreateNameBased(const Uuid& nameSpace, uint32_t value);

    // The form 00112233-4455-6677-8899-aabbccddeeff, without braces. Anything else reads as nil.
    static Uuid FromString(const String& text);
    String ToString() const;  // in lower case

    bool IsNil() const { return *this == Uuid(); }
    auto operator<=>(const Uuid&) const = default;
};

}  // namespace Core::Types
