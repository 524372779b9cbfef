#include "Model/Base/Optics/LightBeamState.h"

#include <algorithm>

namespace Model::Base {

bool LightBeamState::HasSegmentedGobos() const {
    const auto isSegmented = [](const FrameState& frame) {
        return frame.Kind == FrameState::Kinds::Gobo && frame.Segments &&
               frame.Segments->Entries.GetCount() > 1;
    };
    return std::ranges::any_of(Parameters.SlotFrames, isSegmented) ||
           std::ranges::any_of(Parameters.Wheels, [&](const auto& wheel) {
               return isSegmented(wheel.Blend < 0.5f ? wheel.Slot : wheel.NextSlot);
           });
}

}  // namespace Model::Base
