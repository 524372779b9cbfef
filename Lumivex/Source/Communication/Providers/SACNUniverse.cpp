/*
 * Merges what several sources send for one universe into one set of slots. MergeLiveLevels and
 * MergePreviewLevels both end in Merge, which gets the kind as a pointer to member, passes over
 * sources whose levels of that kind are stale, and writes only if one was left.
 */
#include "Communication/Providers/SACNUniverse.h"

#include <algorithm>

#include "Communication/Providers/SACN.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::String;

SACNUniverse::SACNUniverse(SACN& provider, uint16_t number)
    : Universe(provider,
               {.Description = String::FormatWithUnsigned(U"sACN Universe {0}", number).ToString(),
                .ShortName = String::FormatWithUnsigned(U"sACN{0}", number, 5).ToString(),
                .Key = String::FormatWithUnsigned(U"BSRE131/{0}", number).ToString(),
                .Number = number - 1}) {}

bool SACNUniverse::Merge(SACNNodeUniverse::Received SACNNodeUniverse::*kind, int64_t now) {
    Slots merged{}, highest{}, same;
    bool hasLevels = false;
    for (const SACNNodeUniverse& source : sources) {
        const SACNNodeUniverse::Received& levels = source.*kind;
        if (!levels.IsFresh(now))
            continue;
        hasLevels = true;
        // Fresh priorities for single slots replace the source's one priority, which is otherwise
        // spread over all slots.
        const bool eachSlot = source.slotPriorities.IsFresh(now);
        if (!eachSlot)
            same.fill(source.priority);
        const Slots& priorities = eachSlot ? source.slotPriorities.slots : same;
        for (size_t i = 0; i < slotCount; ++i) {
            const uint8_t priority = priorities[i], level = levels.slots[i];
            // Level 200 at priority 100, then 50 at 120: the rival drops to 0 and 50 stands. A
            // later 255 at 90 changes nothing.
            const uint8_t rival = priority > highest[i] ? 0 : merged[i];
            merged[i] = priority < highest[i] ? rival : std::max(level, rival);
            highest[i] = std::max(priority, highest[i]);
        }
    }
    if (hasLevels)
        WriteLevels(0, merged, kind == &SACNNodeUniverse::preview);
    return hasLevels;
}

}  // namespace Communication::Providers
