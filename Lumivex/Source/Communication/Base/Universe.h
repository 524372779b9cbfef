#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <limits>
#include <span>

#include "Core/Concurrency/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

class Provider;
class UniverseHandler;

// The levels of one DMX universe as a provider receives them.
//
// The provider's thread writes. Readers follow the universe through a handler, or through a
// UniverseInbox when they have a thread of their own. To be seen by them the universe enters the
// communication manager's list once it has levels: who finds it shows them at once, and a look of
// zeros would be a moment of darkness.
//
//   universe->WriteLevels(0, levels);
//   manager.AddUniverse(*universe);      // ... and RemoveUniverse before it is deleted
class Universe : public Core::Destructable {
public:
    static constexpr size_t slotCount = 512;
    using Slots = std::array<uint8_t, slotCount>;

    // Times are of Core::Clock. This one is so long ago that every difference to it is large.
    static constexpr int64_t never = std::numeric_limits<int64_t>::min() / 2;

    // Blind levels are what an operator prepares while the stage shows the live ones.
    struct Levels {
        void Take(const Levels& from, uint8_t changes);  // what has changed there

        Slots live{};
        Slots blind{};
        int64_t blindTime = never;  // when blind levels last arrived
    };

    // Levels that arrive without a change count as written.
    enum Changes : uint8_t {
        liveChanged = 1,
        liveWritten = 2,
        blindChanged = 4,
        blindWritten = 8,
        everything = 15,
    };

    // What it is called; none of this changes.
    struct Entry {
        Core::Types::String Description;  // "sACN Universe 5"
        Core::Types::String ShortName;    // sorts lists: "sACN00005"
        Core::Types::String Key;          // finds it again in the next run: "BSRE131/5"
        int32_t Number = 0;               // counts from 0 in every provider: 4
        Core::Types::String CopyOf;       // the key of another one, whose levels it shows once more
        Core::Types::Uuid Identifier = Core::Types::Uuid::CreateRandom();
    };

    Universe(Provider& provider, Entry entry) : Source(provider), Names(std::move(entry)) {}
    Universe(const Universe&) = delete;
    Universe& operator=(const Universe&) = delete;

    // From a slot counted from 0. Nothing happens when the levels do not fit.
    void WriteLevels(uint16_t start, std::span<const uint8_t> levels, bool blind = false);
    // Makes this one show what another universe shows, and passes its changes on.
    void CopyLevelsFrom(const Universe& other, uint8_t changes);

    Provider& Source;
    const Entry Names;

private:
    friend class CommunicationManager;

    void AddHandler(UniverseHandler& handler);
    void TellHandlers(uint8_t changes);

    mutable Core::Concurrency::CriticalSection lock;  // guards what follows and calls to handlers
    Core::Types::Collections::PtrList<UniverseHandler> handlers;
    Levels levels;
    std::atomic<bool> hasLiveLevels = false;  // read without the lock
    bool listed = false;                      // for the provider's thread alone
};

// Called on any thread with the universe locked. A handler stores what it needs, under no lock but
// a small one of its own, and leaves all else to another thread.
class UniverseHandler {
public:
    // The universe is about to be deleted and has forgotten the handler.
    virtual void HandleUniverseDestroyed(Universe& universe) = 0;
    // For every write, with a mask of Universe::Changes, and once for a new handler.
    virtual void HandleUniverseLevels(Universe& universe, const Universe::Levels& levels,
                                      uint8_t changes) = 0;

protected:
    ~UniverseHandler() = default;
};

}  // namespace Communication::Base
