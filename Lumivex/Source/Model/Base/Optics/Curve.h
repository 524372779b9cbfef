#pragma once

#include <vector>

#include "Core/Types/Composite/Vector2f.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

// Straight lines through at least two finite points, which rise in x and y. Beyond its ends it
// stays at their values.
struct Curve {
    float GetY(float x) const;
    float GetX(float y) const;

    void Serialize(Core::IO::StreamWriter& writer) const;

    std::vector<Core::Types::Composite::Vector2f> Points{{0, 0}, {1, 1}};
};

// Fewer than two points fail the context. That, and a point that is not finite, give the identity.
Curve DeserializeCurve(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader);

}  // namespace Model::Base
