#include "Model/Base/Optics/LightBeamState.h"

#include <algorithm>

namespace Model::Base {

bool LightBeamState::HasSegmentedGobos() const {
    const auto isSegmented = [](const FrameState& frame) {
        return frame.Kind == FrameState::Kinds::Gobo && Gobo::IsPrism(frame.GoboType) &&
               frame.Segments && !frame.Segments->Entries.IsEmpty();
    };
    return std::ranges::any_of(Parameters.SlotFrames, isSegmented) ||
           std::ranges::any_of(Parameters.Wheels, [&](const auto& wheel) {
               return isSegmented(wheel.Slot) || (wheel.Blend > 0 && isSegmented(wheel.NextSlot));
           });
}

}  // namespace Model::Base
