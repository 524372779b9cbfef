#include "Communication/Base/UniverseInbox.h"

#include <utility>

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Base {

using Core::Types::Uuid;

bool UniverseInbox::Bind(const Uuid& universe) {
    Unbind();
    {
        const std::scoped_lock guard(lock);
        bound = universe;
    }
    // The universe may close before this returns, and then has cleared `bound` again.
    if (manager.AddUniverseHandler(universe, *this))
        return true;
    const std::scoped_lock guard(lock);
    bound = {};
    return false;
}

void UniverseInbox::Unbind() {
    // Without a universe this still waits for one that is just closing.
    manager.RemoveUniverseHandler(GetUniverse(), *this);
    const std::scoped_lock guard(lock);
    bound = {};
    changes = 0;
}

Uuid UniverseInbox::GetUniverse() const {
    const std::scoped_lock guard(lock);
    return bound;
}

uint8_t UniverseInbox::TakeChanges(Universe::Levels& into) {
    if (changes.load(std::memory_order_relaxed) == 0)
        return 0;
    const std::scoped_lock guard(lock);
    const uint8_t taken = changes.exchange(0);
    into.Take(levels, taken);
    return taken;
}

void UniverseInbox::HandleUniverseDestroyed(Universe&) {
    const std::scoped_lock guard(lock);
    bound = {};
}

void UniverseInbox::HandleUniverseLevels(Universe&, const Universe::Levels& from,
                                         uint8_t newChanges) {
    const std::scoped_lock guard(lock);
    levels.Take(from, newChanges);
    changes |= newChanges;
}

}  // namespace Communication::Base
