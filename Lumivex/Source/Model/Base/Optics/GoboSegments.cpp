/*
 * The facet that reaches farthest decides: with fieldShare 1, offset 0.35 and scale 1 the factor
 * is 1.7. An empty table gives 1.
 */
#include "Model/Base/Optics/GoboSegments.h"

#include <algorithm>

namespace Model::Base {

float GoboSegments::GetExtentFactor(float fieldShare) const {
    float largest = 0;
    for (const GoboSegment& segment : Entries)
        largest = std::max(largest, 2 * fieldShare * segment.Offset + segment.Scale);
    return largest > 0 ? largest : 1;
}

}  // namespace Model::Base
