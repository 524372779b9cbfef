#pragma once

#include <array>
#include <cstdint>

#include "Core/Types/Color.h"
#include "Core/Types/String.h"

namespace Model::Base {

class RecordVisitor;

// A colour as its maker or the user has given it.
struct MaterialColor {
    // Files may hold others, which look black.
    enum class Kinds : uint32_t { Srgb, Lab, OtherLab };

    static MaterialColor FromRgb(Core::Types::Color color);  // without its alpha

    Core::Types::Composite::Vector3f ToColor3f() const;  // linear ACEScg
    Core::Types::Color ToRgba8() const;                  // the nearest that sRGB has; opaque

    void VisitFields(RecordVisitor& fields);  // of a stream

    bool operator==(const MaterialColor&) const = default;

    Kinds Kind = Kinds::Srgb;
    Core::Types::String Name;  // null for a colour that has none
    // In thousandths: red, green and blue from 0 to 255, or L*, a* and b*.
    std::array<int32_t, 3> Values{};
};

}  // namespace Model::Base
