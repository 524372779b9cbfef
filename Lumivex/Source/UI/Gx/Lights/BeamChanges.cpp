/*
 * Compares the tables of two beam states and looks up cell colours. Frames and wheels are compared
 * up to the larger count, cells by count and content. Counts are capped at the array size, so a
 * larger one causes no read past the end.
 */
#include "UI/Gx/Lights/BeamChanges.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::FrameState;

namespace {

// Two empty frames are equal whatever their other fields still hold.
bool Differ(const FrameState& a, const FrameState& b) {
    return (a.Kind != FrameState::Kinds::Empty || b.Kind != FrameState::Kinds::Empty) &&
           FrameStateDiffers(a, b);
}

template <typename CountedArray>
bool Differ(const CountedArray& a, const CountedArray& b) {
    return a.Count != b.Count ||
           !std::equal(a.begin(), a.begin() + std::min<size_t>(a.Count, a.size()), b.begin());
}

bool Differ(const BeamParameters::Wheel& a, const BeamParameters::Wheel& b) {
    return a.Blend != b.Blend || a.Rotation != b.Rotation || a.Insertion != b.Insertion ||
           a.Approach != b.Approach || Differ(a.Slot, b.Slot) || Differ(a.NextSlot, b.NextSlot);
}

// By the function above for each entry that either uses.
template <typename CountedArray>
bool EntriesDiffer(const CountedArray& a, const CountedArray& b) {
    // A count alone makes no difference here: with counts 1 and 2 the second entries are compared
    // too, and two empty ones pass as equal.
    const size_t used = std::min<size_t>(std::max(a.Count, b.Count), a.size());
    return !std::equal(a.begin(), a.begin() + used, b.begin(),
                       [](const auto& x, const auto& y) { return !Differ(x, y); });
}

}  // namespace

Vector3f GetCellColor(const BeamParameters& beam, int32_t cell) {
    // Cells count from 1, and 0 or less means the first: cell 3 reads index 2.
    const uint32_t index = std::max(cell, 1) - 1;
    return index < std::min(beam.CellColors.Count, BeamParameters::maxCellCount)
               ? beam.CellColors[index]
               : Vector3f();
}

bool FramesDiffer(const BeamParameters& a, const BeamParameters& b) {
    return a.SlotFramesAngle != b.SlotFramesAngle || EntriesDiffer(a.SlotFrames, b.SlotFrames) ||
           EntriesDiffer(a.Wheels, b.Wheels);
}

bool CellsDiffer(const BeamParameters& a, const BeamParameters& b) {
    return Differ(a.CellColors, b.CellColors) || Differ(a.CellPhases, b.CellPhases);
}

}  // namespace UI::Gx
