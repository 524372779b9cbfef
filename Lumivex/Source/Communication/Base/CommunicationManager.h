#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "Communication/Base/CueRecorder.h"
#include "Communication/Base/Universe.h"
#include "Communication/Base/UserSession.h"
#include "Core/Concurrency/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Networking/Firewall.h"
#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Ref.h"

namespace Communication::Base {

class MediaConduit;
class MediaServer;
class MediaStream;
class MediaStreamConsumer;
class MotionConstruct;
class MotionConstructHandler;
class Provider;
class VCPDriver;

// Told when something has come or gone, on any thread. A handler passes that on to its own thread,
// which looks again at what there is; it waits for nobody and adds and removes no handlers.
class CommunicationManagerHandler {
public:
    virtual void HandleUserSessionsChanged() {}
    virtual void HandleUniversesChanged() {}
    virtual void HandleCueRecordersChanged() {}
    virtual void HandleMediaServersChanged() {}
    virtual void HandleMediaStreamsChanged() {}
    virtual void HandleMotionConstructsChanged() {}

protected:
    ~CommunicationManagerHandler() = default;
};

// All that is connected with the program: the providers, and lists of what they have to offer.
//
// Things enter and leave their list by their owner's hand. Leaving has a fixed order, so that
// nobody follows what is about to be deleted and nobody misses its end:
//
//   1. with the list and the thing locked: out of the list; its handlers hear that it closes
//   2. the handlers of the manager hear that the list has changed
//   3. the owner deletes it
//
// Locks are taken in this order: list, thing, the handler's own. Whoever holds the lock of a
// document calls nothing here, except for media streams: players are made, renamed and deleted by
// edits, and the brokers of materials and fixtures subscribe during them. So nobody waits for a
// document under the list of media streams, and a broker takes only its own lock there.
class CommunicationManager : public Core::Destructable {
public:
    using ListLock = std::unique_lock<Core::Concurrency::CriticalSection>;

    CommunicationManager();
    ~CommunicationManager() override;
    CommunicationManager(const CommunicationManager&) = delete;
    CommunicationManager& operator=(const CommunicationManager&) = delete;

    // All providers are added before Start and stay to the end, so any thread may walk them.
    void AddProvider(std::unique_ptr<Provider> provider);
    void Start();
    // Offers USB serial adapters to the providers, after Start. The folder is where the system
    // describes its terminals.
    void StartSerialDevices(const char* folder = "/sys/class/tty");
    const Core::Types::Collections::PtrArrayList<Provider>& GetProviders() const {
        return providers;
    }
    Provider* FindProvider(const Core::Types::String& name) const;

    void AddHandler(CommunicationManagerHandler& handler);
    void RemoveHandler(CommunicationManagerHandler& handler);

    // A universe that is in the list already stays where it is.
    void AddUniverse(Universe& universe);
    void RemoveUniverse(Universe& universe);
    std::vector<Universe::Entry> GetUniverseEntries() const;  // sorted for the user
    // Nil when there is none. The number finds the universe of the first provider that has one, but
    // an input without live levels only when no other has any. A new one is news to the handlers.
    Core::Types::Uuid FindUniverseByKey(const Core::Types::String& key) const;
    Core::Types::Uuid FindUniverseByNumber(int32_t number) const;
    // The handler is told the levels at once. False when there is no such universe.
    bool AddUniverseHandler(const Core::Types::Uuid& universe, UniverseHandler& handler);
    void RemoveUniverseHandler(const Core::Types::Uuid& universe, UniverseHandler& handler);

    // What the project takes from the network, heard or not: by number from whoever has it, and by
    // key. Some consoles send only what they are asked for.
    void SetWantedUniverses(std::vector<int32_t> numbers, std::vector<Core::Types::String> keys);
    // The numbers of those for which the project depends on this provider, whose keys are the
    // prefix and the number. One that only another provider has is left to that.
    std::vector<int32_t> GetWantedUniverses(const Provider& provider,
                                            const Core::Types::String& keyPrefix) const;

    void AddUserSession(UserSession& session) { userSessions.Add(session); }
    void RemoveUserSession(UserSession& session);
    std::vector<UserSession::Entry> GetUserSessionEntries() const;
    [[nodiscard]] ListLock LockUserSessions() const { return ListLock(userSessions.lock); }
    UserSession* FindUserSession(const Core::Types::Uuid& identifier) const;  // with that lock

    void AddCueRecorder(CueRecorder& recorder) { cueRecorders.Add(recorder); }
    void RemoveCueRecorder(CueRecorder& recorder) { cueRecorders.Remove(recorder); }
    std::vector<CueRecorder::Entry> GetCueRecorderEntries() const;  // by name
    [[nodiscard]] ListLock LockCueRecorders() const { return ListLock(cueRecorders.lock); }
    CueRecorder* FindCueRecorder(const Core::Types::Uuid& identifier) const;  // with that lock

    // Both look for the identifier, which may be nil, and then for the key, which may be null. A
    // handler that notes what it follows until it is told of the end holds the list over both:
    //
    //   const auto list = manager.LockMediaStreams();
    //   followed = manager.OpenMediaStream(binding.Identifier, binding.Key, *this).Identifier;
    struct OpenedMediaStream {
        Core::Types::Ref<MediaConduit> Conduit;  // null when there is no such stream
        Core::Types::Uuid Identifier;
        Core::Types::String Description;
    };
    OpenedMediaStream OpenMediaStream(const Core::Types::Uuid& identifier,
                                      const Core::Types::String& key,
                                      MediaStreamConsumer& consumer);
    void CloseMediaStream(const Core::Types::Uuid& identifier, MediaStreamConsumer& consumer);
    [[nodiscard]] ListLock LockMediaStreams() const { return ListLock(mediaStreams.lock); }

    struct OpenedMotionConstruct {
        Core::Types::Uuid Identifier;  // nil when there is no such construct
        Core::Types::String Description;
    };
    OpenedMotionConstruct OpenMotionConstruct(const Core::Types::Uuid& identifier,
                                              const Core::Types::String& key,
                                              MotionConstructHandler& handler);
    void CloseMotionConstruct(const Core::Types::Uuid& identifier, MotionConstructHandler& handler);
    [[nodiscard]] ListLock LockMotionConstructs() const { return ListLock(motionConstructs.lock); }

    // Every provider tells it of whatever arrives.
    Core::Networking::FirewallMonitor Firewall{Core::Networking::InspectFirewall()};

private:
    friend MediaServer;
    friend MediaStream;
    friend MotionConstruct;
    friend Universe;

    // What there is of one kind, in the order in which it came. The things have `Names` with an
    // identifier and a key, and `handlers` with a `lock` that guards them.
    template <typename Thing>
    class Registry {
    public:
        using Changed = void (CommunicationManagerHandler::*)();

        Registry(CommunicationManager& manager, Changed changed)
            : manager(manager), changed(changed) {}

        void Add(Thing& thing) {
            {
                const ListLock list(lock);
                things.push_back(&thing);
            }
            manager.TellHandlers(changed);
        }
        void Remove(Thing& thing) {
            {
                const ListLock list(lock);
                std::erase(things, &thing);
            }
            manager.TellHandlers(changed);
        }
        template <typename Handler>
        void Remove(Thing& thing, void (Handler::*closed)(Thing&)) {
            {
                const ListLock list(lock);
                std::erase(things, &thing);
                const Core::Concurrency::CriticalSectionLock guard(thing.lock);
                for (Handler* handler : thing.handlers)
                    (handler->*closed)(thing);
                thing.handlers.Clear();
            }
            manager.TellHandlers(changed);
        }
        template <typename Handler>
        void RemoveHandler(const Core::Types::Uuid& identifier, Handler& handler) {
            const ListLock list(lock);
            if (Thing* thing = Find(identifier)) {
                const Core::Concurrency::CriticalSectionLock guard(thing->lock);
                thing->handlers.Remove(&handler);
            }
        }

        // These are called with the list locked.
        Thing* Find(const Core::Types::Uuid& identifier) const {
            return FindIf([&](const Thing& thing) { return thing.Names.Identifier == identifier; });
        }
        Thing* Find(const Core::Types::String& key) const {
            return FindIf([&](const Thing& thing) { return thing.Names.Key == key; });
        }
        Thing* Find(const Core::Types::Uuid& identifier, const Core::Types::String& key) const {
            Thing* found = Find(identifier);
            return found || key.IsNull() ? found : Find(key);
        }

        mutable Core::Concurrency::CriticalSection lock;
        std::vector<Thing*> things;

    private:
        template <typename Predicate>
        Thing* FindIf(Predicate matches) const {
            const auto found =
                std::ranges::find_if(things, [&](const Thing* thing) { return matches(*thing); });
            return found == things.end() ? nullptr : *found;
        }

        CommunicationManager& manager;
        const Changed changed;
    };

    void TellHandlers(void (CommunicationManagerHandler::*changed)());

    Core::Types::Collections::PtrArrayList<Provider> providers;
    std::unique_ptr<VCPDriver> serialDevices;

    Core::Concurrency::CriticalSection handlerLock;
    Core::Types::Collections::PtrList<CommunicationManagerHandler> handlers;

    using Handler = CommunicationManagerHandler;
    Registry<Universe> universes{*this, &Handler::HandleUniversesChanged};
    std::vector<int32_t> wantedNumbers;  // guarded by the list of universes, as is the next
    std::vector<Core::Types::String> wantedKeys;
    Registry<UserSession> userSessions{*this, &Handler::HandleUserSessionsChanged};
    Registry<CueRecorder> cueRecorders{*this, &Handler::HandleCueRecordersChanged};
    Registry<MediaServer> mediaServers{*this, &Handler::HandleMediaServersChanged};
    Registry<MediaStream> mediaStreams{*this, &Handler::HandleMediaStreamsChanged};
    Registry<MotionConstruct> motionConstructs{*this, &Handler::HandleMotionConstructsChanged};
};

}  // namespace Communication::Base
