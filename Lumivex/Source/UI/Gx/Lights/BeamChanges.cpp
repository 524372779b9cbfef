#include "UI/Gx/Lights/BeamChanges.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::FrameState;

namespace {

bool Differ(const FrameState& a, const FrameState& b) {
    return (a.Kind != FrameState::Kinds::Empty || b.Kind != FrameState::Kinds::Empty) &&
           FrameStateDiffers(a, b);
}

template <typename CountedArray>
bool Differ(const CountedArray& a, const CountedArray& b) {
    return a.Count != b.Count ||
           !std::equal(a.begin(), a.begin() + std::min<size_t>(a.Count, a.size()), b.begin());
}

}  // namespace

Vector3f GetCellColor(const BeamParameters& beam, int32_t cell) {
    const uint32_t index = std::max(cell, 1) - 1;
    return index < std::min(beam.CellColors.Count, BeamParameters::maxCellCount)
               ? beam.CellColors[index]
               : Vector3f();
}

bool FramesDiffer(const BeamParameters& a, const BeamParameters& b) {
    for (size_t slot = 0; slot < a.SlotFrames.size(); ++slot) {
        if (Differ(a.SlotFrames[slot], b.SlotFrames[slot]))
            return true;
    }
    return a.SlotFramesAngle != b.SlotFramesAngle ||
           !std::ranges::equal(a.Wheels, b.Wheels, [](const auto& x, const auto& y) {
               return x.Blend == y.Blend && x.Rotation == y.Rotation && x.ValueA == y.ValueA &&
                      x.ValueB == y.ValueB && !Differ(x.Slot, y.Slot) &&
                      !Differ(x.NextSlot, y.NextSlot);
           });
}

bool CellsDiffer(const BeamParameters& a, const BeamParameters& b) {
    return Differ(a.CellColors, b.CellColors) || Differ(a.CellPhases, b.CellPhases);
}

}  // namespace UI::Gx
