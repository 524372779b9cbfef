/*
 * Works out where the braces of one truss face begin and end. The constructor settles count, spans
 * and gap through the method for the pattern, and GetNext then walks along the length, moving
 * position on by a span and a gap. GetNext does not check for the end, so callers have to stop
 * after GetCount braces. A count of zero or less in the face leaves the number to the length,
 * while a larger one is cut to maxCount.
 */
#include "Model/Base/Scenery/TrussBraceLayout.h"

#include <algorithm>
#include <numbers>

namespace Model::Base {

namespace {

// The limit applies before the conversion, as a quotient too large for int32_t would have no
// defined result.
int32_t CountFitting(float length, float span, int32_t limit = TrussBraceLayout::maxCount) {
    return int32_t(std::min(length / span, float(limit)));
}

}  // namespace

// A diagonal stands at 45 degrees between the chords of the section's width, on every face.
TrussBraceLayout::TrussBraceLayout(const TrussShape& shape, TrussShape::Face face, float length)
    : pattern(face.Pattern),
      rungSpan(shape.BraceDiameter),
      diagonalSpan(shape.SectionWidth - 2 * shape.TubeDiameter +
                   shape.BraceDiameter * std::numbers::sqrt2_v<float>),
      count(std::clamp(face.Count, 0, maxCount)) {
    const bool isKnown = pattern >= TrussBracing::Diagonals && pattern < TrussBracing::None;
    // The comparisons are negated so that NaN, for which they are false, ends with no braces too.
    if (!isKnown || !(length > 0 && diagonalSpan > 0) ||
        (pattern != TrussBracing::Diagonals && !(rungSpan > 0))) {
        count = 0;
    } else if (pattern == TrussBracing::Diagonals) {
        LayOutDiagonals(length);
    } else if (pattern == TrussBracing::Rungs) {
        LayOutRungs(length, shape.Type == TrussType::DoubleTop);
    } else if (pattern == TrussBracing::Grouped) {
        CountGroups(length);
    } else {
        CountAlternating(length);
    }
}

void TrussBraceLayout::LayOutDiagonals(float length) {
    // With the default sizes a span is about 0.268, so 2 metres take 7 diagonals with gaps of
    // 0.015. Ten do not fit: each shrinks to 2 / 10 - 0.02 = 0.18, which leaves gaps of 0.018.
    if (count == 0)
        count = CountFitting(length, diagonalSpan);
    else if (length < count * diagonalSpan)
        diagonalSpan = length / count - rungSpan;
    position = gap = (length - count * diagonalSpan) / (count + 1);
}

void TrussBraceLayout::LayOutRungs(float length, bool halfGapsAtEnds) {
    // Without a given count there are as many rungs as diagonals would fit, hence diagonalSpan and
    // not rungSpan.
    if (count == 0)
        count = CountFitting(length, diagonalSpan);
    if (count == 0)
        return;
    gap = (length - count * rungSpan) / (halfGapsAtEnds ? count : count + 1);
    position = halfGapsAtEnds ? gap / 2 : gap;
}

// Neither this pattern nor the next ends with a rung.
void TrussBraceLayout::CountGroups(float length) {
    if (count > 0) {
        // Five braces would be diagonal, rung, diagonal, diagonal, rung; dropping the last makes
        // it four.
        count -= count % 3 == 2;
        return FitMixed(length, count / 3);
    }
    if (length < diagonalSpan)
        return;
    const float pair = diagonalSpan + rungSpan;
    float left = length - diagonalSpan;
    for (count = 1; left >= pair && count + 3 <= maxCount; count += 3) {
        left -= pair;
        if (left < diagonalSpan) {
            count += 2;
            break;
        }
        left -= pair;
    }
    gap = left / count;
    position = gap / 2;
}

void TrussBraceLayout::CountAlternating(float length) {
    if (count > 0) {
        count -= count % 2 == 0;
        return FitMixed(length, count / 2);
    }
    if (length < diagonalSpan)
        return;
    const float pair = diagonalSpan + rungSpan;
    const int32_t pairs = CountFitting(length - diagonalSpan, pair, (maxCount - 1) / 2);
    // One diagonal stands alone and each pair adds a rung and a diagonal, so the count is odd.
    // With the default sizes 3 metres take 9 pairs, which makes 19 braces.
    count = 2 * pairs + 1;
    gap = (length - diagonalSpan - pairs * pair) / count;
    position = gap / 2;
}

// Diagonals become steeper where the count asks for more than there is room for.
void TrussBraceLayout::FitMixed(float length, int32_t rungCount) {
    const int32_t diagonalCount = count - rungCount;
    const float room = length - rungCount * rungSpan;
    if (room < diagonalCount * diagonalSpan)
        diagonalSpan = room / diagonalCount - rungSpan;
    gap = std::max((room - diagonalCount * diagonalSpan) / count, 0.0f);
    position = gap / 2;
}

TrussBraceLayout::Brace TrussBraceLayout::GetNext() {
    // Where in its span a brace begins; it ends as far from the other end.
    constexpr float rung = 0.5f;
    constexpr float grouped[] = {0, rung, 1, 1, rung, 0}, alternating[] = {0, rung, 1, rung};
    float begin = pattern == TrussBracing::Rungs ? rung : 0;
    if (pattern == TrussBracing::Grouped)
        begin = grouped[index % std::size(grouped)];
    else if (pattern == TrussBracing::Alternating)
        begin = alternating[index % std::size(alternating)];
    // A rung begins at 0.5, which puts from and to on the same point in the middle of its span. A
    // diagonal with begin 1 runs backwards, from the far end of its span to the near one.
    const float span = begin == rung ? rungSpan : diagonalSpan;
    const Brace brace{position + begin * span, position + (1 - begin) * span};
    position += span + gap;
    ++index;
    return brace;
}

}  // namespace Model::Base
