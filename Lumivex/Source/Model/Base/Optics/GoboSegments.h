#pragma once

#include <cstdint>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Ref.h"

namespace Model::Base {

// The image that one facet of a prism throws, as files hold it.
struct GoboSegment {
    float Offset = 0;  // from the axis, in diameters of the field
    float Angle = 0;   // the direction of the offset, radians
    float Scale = 1;
};
static_assert(sizeof(GoboSegment) == 12);

// The facets of a prism. Never changes, so that gobos and renderers share it.
class GoboSegments final : public Core::ReferenceCounted {
public:
    using Table = Core::Types::Collections::ValBuffer<GoboSegment>;

    explicit GoboSegments(Table entries) : Entries(std::move(entries)) {}

    // How many times wider the beam becomes. `fieldShare` is its field angle over the angle that
    // is drawn.
    float GetExtentFactor(float fieldShare) const;

    const Table Entries;
};

}  // namespace Model::Base
