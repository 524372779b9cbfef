#pragma once

#include <cstdint>

#include "Model/Base/Scenery/TrussShape.h"

namespace Model::Base {

// Spreads the braces of one face over a length, in metres along the section.
class TrussBraceLayout {
public:
    static constexpr int32_t maxCount = 1000;  // whatever a file asks for

    // Where a brace meets the two chords. They take turns in being the first.
    struct Brace {
        float from, to;
    };

    TrussBraceLayout(const TrussShape& shape, TrussShape::Face face, float length);

    int32_t GetCount() const { return count; }
    Brace GetNext();  // from the start of the length on

private:
    void LayOutDiagonals(float length);
    void LayOutRungs(float length, bool halfGapsAtEnds);
    void CountGroups(float length);
    void CountAlternating(float length);
    void FitMixed(float length, int32_t rungCount);

    const TrussBracing pattern;
    // The room that a brace takes along the face.
    const float rungSpan;
    float diagonalSpan;
    int32_t count;
    float gap = 0;
    float position = 0;  // of the next
    int32_t index = 0;
};

}  // namespace Model::Base
