#pragma once

#include <bitset>
#include <cstdint>
#include <span>
#include <vector>

#include "Communication/Base/UserSession.h"
#include "Model/Base/Dmx/DmxUniverse.h"

namespace Model::Base {

// Collects the levels that one action of the user asks for. They go on together: to a linked
// console, which sends them back as its own, or else into the universes.
class DmxUniverseFeedbackBuffer {
public:
    struct UniverseDmxLevels {
        // Leaves out what lies beyond the last channel. Gives the channel behind those written.
        uint16_t SetLevels(uint16_t start, std::span<const uint8_t> source);

        DmxUniverse* Universe;
        DmxUniverse::Levels Levels{};
        std::bitset<DmxUniverse::channelCount> Changed{};
    };

    void SetLevel(DmxUniverse& universe, uint16_t channel, uint8_t level);
    void ApplyToUniverses() const;

    std::vector<UniverseDmxLevels> Universes;  // in the order of their first level
    // Where heads have been aimed, for consoles that take that instead of levels.
    std::vector<Communication::Base::UserSession::FixtureValues> FixtureValues;
};

}  // namespace Model::Base
