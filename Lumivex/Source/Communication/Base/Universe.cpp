#include "Communication/Base/Universe.h"

#include <algorithm>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/Provider.h"
#include "Core/Clock.h"

namespace Communication::Base {

using Core::Concurrency::CriticalSectionLock;

void Universe::Levels::Take(const Levels& from, uint8_t changes) {
    if (changes & liveChanged)
        live = from.live;
    if (changes & blindChanged)
        blind = from.blind;
    if (changes & blindWritten)
        blindTime = from.blindTime;
}

void Universe::WriteLevels(uint16_t start, std::span<const uint8_t> newLevels, bool blind) {
    if (start + newLevels.size() > slotCount)
        return;
    uint8_t changes = blind ? blindWritten : liveWritten;
    const bool isAlive = hasLiveLevels;
    {
        const CriticalSectionLock guard(lock);
        // Who follows a universe that is new may still have the levels of the one before.
        const bool first = blind ? levels.blindTime == never : !isAlive;
        const auto slots = (blind ? levels.blind : levels.live).begin() + start;
        if (first || !std::equal(newLevels.begin(), newLevels.end(), slots)) {
            std::copy(newLevels.begin(), newLevels.end(), slots);
            changes |= blind ? blindChanged : liveChanged;
        }
        if (blind)
            levels.blindTime = Core::Clock::GetMilliseconds();
        else
            hasLiveLevels = true;
        TellHandlers(changes);
    }
    if (listed && hasLiveLevels != isAlive)
        Source.Manager.TellHandlers(&CommunicationManagerHandler::HandleUniversesChanged);
    for (Provider* provider : Source.Manager.GetProviders())
        provider->HandleUniverseChanged(*this, changes);
}

void Universe::CopyLevelsFrom(const Universe& other, uint8_t changes) {
    const std::scoped_lock guard(lock, other.lock);
    levels = other.levels;
    hasLiveLevels = other.hasLiveLevels.load();
    TellHandlers(changes);
}

void Universe::AddHandler(UniverseHandler& handler) {
    const CriticalSectionLock guard(lock);
    handlers.Append(&handler);
    // Zeros that nobody has sent do not darken the stage.
    handler.HandleUniverseLevels(*this, levels,
                                 hasLiveLevels ? everything : blindChanged | blindWritten);
}

void Universe::TellHandlers(uint8_t changes) {
    for (UniverseHandler* handler : handlers)
        handler->HandleUniverseLevels(*this, levels, changes);
}

}  // namespace Communication::Base
