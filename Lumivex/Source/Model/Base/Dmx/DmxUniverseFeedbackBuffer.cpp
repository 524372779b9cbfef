/*
 * Gathers levels into one entry for each universe, then hands each entry's levels and change mask
 * to its universe.
 */
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"

#include <algorithm>

namespace Model::Base {

uint16_t DmxUniverseFeedbackBuffer::UniverseDmxLevels::SetLevels(uint16_t start,
                                                                 std::span<const uint8_t> source) {
    if (start >= DmxUniverse::channelCount)
        return DmxUniverse::channelCount - 1;
    // With start 510 and four bytes, end is 512: two are written, two dropped, and 512 is
    // returned.
    const size_t end = std::min<size_t>(start + source.size(), DmxUniverse::channelCount);
    for (size_t channel = start; channel < end; ++channel) {
        Levels[channel] = source[channel - start];
        Changed.set(channel);
    }
    return uint16_t(end);
}

void DmxUniverseFeedbackBuffer::SetLevel(DmxUniverse& universe, uint16_t channel, uint8_t level) {
    auto entry = std::ranges::find(Universes, &universe, &UniverseDmxLevels::Universe);
    if (entry == Universes.end())
        entry = Universes.insert(entry, {&universe});
    entry->SetLevels(channel, {&level, 1});
}

void DmxUniverseFeedbackBuffer::ApplyToUniverses() const {
    // The mask tells a requested 0 from an untouched channel.
    for (const UniverseDmxLevels& entry : Universes)
        entry.Universe->ApplyFeedbackLevels(entry.Levels, entry.Changed);
}

}  // namespace Model::Base
