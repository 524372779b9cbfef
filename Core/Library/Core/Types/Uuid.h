#pragma once

#include <array>
#include <compare>
#include <cstdint>

namespace Core::Types {

// The 16 bytes of an identifier in the order of RFC 4122, which is also its order on streams.
struct Uuid {
    std::array<uint8_t, 16> bytes{};

    bool IsNil() const { return *this == Uuid(); }
    auto operator<=>(const Uuid&) const = default;
};

}  // namespace Core::Types
