#pragma once

#include <atomic>
#include <mutex>

#include "Communication/Base/Universe.h"

namespace Communication::Base {

class CommunicationManager;

// The levels of one universe for a thread that looks at them when it is ready.
//
//   provider's thread     HandleUniverseLevels   copies what has changed, and no more
//   frame of the program  TakeChanges            decodes it and moves the fixtures
//
// So however many packets arrive, each frame decodes a universe once, and no provider ever waits
// for a document. Only HandleUniverse... run on other threads than the owner's.
class UniverseInbox : private UniverseHandler {
public:
    explicit UniverseInbox(CommunicationManager& manager) : manager(manager) {}
    ~UniverseInbox() { Unbind(); }
    UniverseInbox(const UniverseInbox&) = delete;
    UniverseInbox& operator=(const UniverseInbox&) = delete;

    // Follows this universe instead of the last one; its levels can be taken at once. False when
    // there is no such universe.
    bool Bind(const Core::Types::Uuid& universe);
    void Unbind();
    Core::Types::Uuid GetUniverse() const;  // nil without one, and when it has gone

    // What was written since the last call, a mask of Universe::Changes. Copies those levels that
    // have changed and leaves the others.
    uint8_t TakeChanges(Universe::Levels& into);

private:
    void HandleUniverseDestroyed(Universe& universe) override;
    void HandleUniverseLevels(Universe& universe, const Universe::Levels& from,
                              uint8_t newChanges) override;

    CommunicationManager& manager;

    mutable std::mutex lock;  // guards what follows; nothing is called under it
    Core::Types::Uuid bound;
    Universe::Levels levels;
    std::atomic<uint8_t> changes = 0;  // read without the lock, as most frames find none
};

}  // namespace Communication::Base
