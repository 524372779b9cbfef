/*
 * Searches the slot frames and wheels for facets; a wheel's next slot counts as soon as Blend is
 * above 0.
 */
#include "Model/Base/Optics/LightBeamState.h"

#include <algorithm>

namespace Model::Base {

bool LightBeamState::HasSegmentedGobos() const {
    return std::ranges::any_of(Parameters.SlotFrames, &FrameState::HasFacets) ||
           std::ranges::any_of(Parameters.Wheels, [&](const auto& wheel) {
               return wheel.Slot.HasFacets() || (wheel.Blend > 0 && wheel.NextSlot.HasFacets());
           });
}

}  // namespace Model::Base
