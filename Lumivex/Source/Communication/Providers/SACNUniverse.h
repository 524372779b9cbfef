#pragma once

#include <cstdint>
#include <vector>

#include "Communication/Base/Universe.h"
#include "Core/Types/Uuid.h"

namespace Communication::Providers {

class SACN;

// What one source sends for one universe.
struct SACNNodeUniverse {
    static constexpr int64_t silence = 2'500;  // milliseconds until a source counts as gone

    // Slots keep their values when later packets hold fewer.
    struct Received {
        Base::Universe::Slots slots{};
        int64_t time = Base::Universe::never;

        bool IsFresh(int64_t now) const { return now - time <= silence; }
    };

    explicit SACNNodeUniverse(const Core::Types::Uuid& source) : source(source) {
        slotPriorities.slots.fill(100);
    }

    Core::Types::Uuid source;
    int64_t lastReceiveTime = Base::Universe::never;
    Received live;
    Received preview;
    uint8_t priority = 0;
    Received slotPriorities;  // instead of the priority while they are fresh
};

// A universe with all who send it. In each slot the highest priority counts, and of several sources
// with that priority the highest level.
class SACNUniverse : public Base::Universe {
public:
    SACNUniverse(SACN& provider, uint16_t number);

    // False, and nothing changes, when no source has sent such levels lately: one that only
    // prepares a look, or has only told its priorities, has no say in what is live.
    bool MergeLiveLevels(int64_t now) { return Merge(&SACNNodeUniverse::live, now); }
    bool MergePreviewLevels(int64_t now) { return Merge(&SACNNodeUniverse::preview, now); }

    std::vector<SACNNodeUniverse> sources;

private:
    bool Merge(SACNNodeUniverse::Received SACNNodeUniverse::*kind, int64_t now);
};

}  // namespace Communication::Providers
