/*
 * Connects the providers of outside data with the parts of the program that use it. Universes,
 * user sessions, cue recorders, media streams and motion constructs stand in lists, each with its
 * own lock, and users find them there by identifier, key or number. Listings are handed out as
 * copied entries, so that they stay valid when the lists change. Providers are added first and
 * then initialized by Start; the destructor stops the serial devices before it cleans up the
 * providers. Handlers of the manager itself are kept under a separate lock.
 */
#include "Communication/Base/CommunicationManager.h"

#include <set>

#include "Communication/Base/MediaStream.h"
#include "Communication/Base/MotionConstruct.h"
#include "Communication/Base/Provider.h"
#include "Communication/Base/VCPDriver.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Base {

using Core::Concurrency::CriticalSectionLock;
using Core::Types::String;
using Core::Types::Uuid;

CommunicationManager::CommunicationManager() = default;

CommunicationManager::~CommunicationManager() {
    if (serialDevices)
        serialDevices->Stop();
    // Reaches providers whose Initialize failed as well, so Cleanup has to cope with that state.
    for (Provider* provider : providers)
        provider->Cleanup();
}

void CommunicationManager::AddProvider(std::unique_ptr<Provider> provider) {
    providers.Add(std::move(provider));
}

void CommunicationManager::Start() {
    for (Provider* provider : providers) {
        // A failure is only logged: the provider stays in the list and the next ones still get
        // their turn.
        const bool started = provider->Initialize();
        const String message = started ? String(U"Successfully initialized '{0}' support")
                                       : String(U"Failed to initialize '{0}' support");
        Core::Log::Write(started ? Core::Log::information : Core::Log::error,
                         U"Communication::Base::Manager::Create",
                         String::FormatWithString(message, provider->Name).ToString());
    }
}

void CommunicationManager::StartSerialDevices(const char* folder) {
    serialDevices = std::make_unique<VCPDriver>(*this, folder);
}

Provider* CommunicationManager::FindProvider(const String& name) const {
    for (Provider* provider : providers) {
        if (provider->Name == name)
            return provider;
    }
    return nullptr;
}

void CommunicationManager::AddHandler(CommunicationManagerHandler& handler) {
    const CriticalSectionLock guard(handlerLock);
    handlers.Append(&handler);
}

void CommunicationManager::RemoveHandler(CommunicationManagerHandler& handler) {
    // Since TellHandlers holds the same lock during its calls, this waits for a round that runs on
    // another thread. Once it returns, that round can no longer reach the handler.
    const CriticalSectionLock guard(handlerLock);
    handlers.Remove(&handler);
}

// Takes the method to call as a pointer to member, so one loop serves every kind of notice. The
// handlers run with the lock held, and a slow one holds up the others as well as adding and
// removing.
void CommunicationManager::TellHandlers(void (CommunicationManagerHandler::*changed)()) {
    const CriticalSectionLock guard(handlerLock);
    for (CommunicationManagerHandler* handler : handlers)
        (handler->*changed)();
}

void CommunicationManager::AddUniverse(Universe& universe) {
    // The flag keeps a universe that is announced again from entering the list twice.
    if (!universe.listed)
        universes.Add(universe);
    universe.listed = true;
}

void CommunicationManager::RemoveUniverse(Universe& universe) {
    universes.Remove(universe, &UniverseHandler::HandleUniverseDestroyed);
}

std::vector<Universe::Entry> CommunicationManager::GetUniverseEntries() const {
    std::vector<Universe::Entry> entries;
    {
        // The lock covers just the copying; the sort below works on the copies alone. Entries
        // whose names compare equal keep the order of the list.
        const ListLock list(universes.lock);
        for (const Universe* universe : universes.things)
            entries.push_back(universe->Names);
    }
    std::ranges::stable_sort(entries, [](const Universe::Entry& a, const Universe::Entry& b) {
        return a.ShortName.CompareNatural(b.ShortName) < 0;
    });
    return entries;
}

Uuid CommunicationManager::FindUniverseByKey(const String& key) const {
    const ListLock list(universes.lock);
    const Universe* universe = universes.Find(key);
    return universe ? universe->Names.Identifier : Uuid();
}

Uuid CommunicationManager::FindUniverseByNumber(int32_t number) const {
    // Decides between universes with the same number: one with live levels wins, and if both or
    // neither have them, the one whose provider stands first in the list. So a live universe of
    // the second provider beats a silent one of the first, but loses to a live one. Within one
    // provider neither comes before the other, and the one found first stays. The sources must be
    // among the providers, since the search result is used directly.
    const auto comesBefore = [&](const Universe& a, const Universe& b) {
        if (a.hasLiveLevels != b.hasLiveLevels)
            return a.hasLiveLevels.load();
        const auto first = std::ranges::find_if(providers, [&](const Provider* each) {
            return each == &a.Source || each == &b.Source;
        });
        return &a.Source != &b.Source && *first == &a.Source;
    };
    const ListLock list(universes.lock);
    const Universe* found = nullptr;
    for (const Universe* universe : universes.things) {
        if (universe->Names.Number == number && (!found || comesBefore(*universe, *found)))
            found = universe;
    }
    return found ? found->Names.Identifier : Uuid();
}

bool CommunicationManager::AddUniverseHandler(const Uuid& identifier, UniverseHandler& handler) {
    // The list stays locked from the search until the handler is added, so that the universe found
    // is still the one in the list.
    const ListLock list(universes.lock);
    Universe* universe = universes.Find(identifier);
    if (universe)
        universe->AddHandler(handler);
    return universe;
}

void CommunicationManager::RemoveUniverseHandler(const Uuid& identifier, UniverseHandler& handler) {
    universes.RemoveHandler(identifier, handler);
}

void CommunicationManager::SetWantedUniverses(std::vector<int32_t> numbers,
                                              std::vector<String> keys) {
    // The wishes share the lock of the universes because GetWantedUniverses reads both together.
    // After the swap the old contents are in the parameters, which are freed when the lock has
    // been released.
    const ListLock list(universes.lock);
    wantedNumbers.swap(numbers);
    wantedKeys.swap(keys);
}

std::vector<int32_t> CommunicationManager::GetWantedUniverses(const Provider& provider,
                                                              const String& keyPrefix) const {
    const ListLock list(universes.lock);
    // Sorts the numbers of original universes by who has them: this provider, or another one with
    // live levels. With 1, 2 and 3 wanted, 1 here, and 1 and 2 elsewhere, the provider is asked
    // for 1, which it has itself, and for 3, which nobody has yet; 2 is left to the other.
    std::set<int32_t> here, elsewhere;
    // A copy, as the originals of wanted copies are added below for this call only.
    std::vector<String> keys = wantedKeys;
    for (const Universe* universe : universes.things) {
        const Universe::Entry& names = universe->Names;
        // A universe that copies another one is not counted under its number. If it is wanted by
        // number or key, the key of its original is wanted instead, so that the original's
        // provider gets the request.
        if (names.CopyOf.IsNull()) {
            if (&universe->Source == &provider)
                here.insert(names.Number);
            else if (universe->hasLiveLevels)
                elsewhere.insert(names.Number);
        } else if (std::ranges::count(wantedNumbers, names.Number) > 0 ||
                   std::ranges::count(wantedKeys, names.Key) > 0) {
            keys.push_back(names.CopyOf);
        }
    }
    std::vector<int32_t> wanted;
    for (const int32_t number : wantedNumbers) {
        if (here.contains(number) || !elsewhere.contains(number))
            wanted.push_back(number);
    }
    for (const String& key : keys) {
        // With the prefix "X:" the key "X:12" gives 12, while a key with another beginning belongs
        // to some other provider and gives nothing.
        const String number =
            key.StartsWith(keyPrefix) ? key.SubstringFrom(keyPrefix.GetLength()) : String();
        // At most nine digits pass, as 999999999 still fits into 32 bits with a sign and ten
        // digits might not.
        if (number.ParseUnsigned() && number.GetLength() < 10)
            wanted.push_back(static_cast<int32_t>(number.ToFloat()));
    }
    // A number that was wanted both by itself and through a key appears twice.
    return wanted;
}

void CommunicationManager::RemoveUserSession(UserSession& session) {
    {
        const ListLock list(userSessions.lock);
        // The session leaves the list before its handler hears of the end, so a search from then
        // on no longer finds it. Then the handler is detached, and the session has nobody left to
        // call.
        std::erase(userSessions.things, &session);
        session.Notify(&UserSessionHandler::HandleSessionDestroyed);
        session.SetHandler(nullptr);
    }
    // Comes after the list is unlocked, so that handlers which ask for the new entries do not run
    // inside that lock.
    TellHandlers(&Handler::HandleUserSessionsChanged);
}

std::vector<UserSession::Entry> CommunicationManager::GetUserSessionEntries() const {
    const ListLock list(userSessions.lock);
    std::vector<UserSession::Entry> entries;
    for (const UserSession* session : userSessions.things)
        entries.push_back({session->Identifier, session->GetDescription()});
    return entries;
}

// Takes no lock itself: the caller must keep the session from being removed for as long as the
// pointer is in use.
UserSession* CommunicationManager::FindUserSession(const Uuid& identifier) const {
    const auto found = std::ranges::find(userSessions.things, identifier, &UserSession::Identifier);
    return found == userSessions.things.end() ? nullptr : *found;
}

std::vector<CueRecorder::Entry> CommunicationManager::GetCueRecorderEntries() const {
    std::vector<CueRecorder::Entry> entries;
    {
        const ListLock list(cueRecorders.lock);
        for (const CueRecorder* recorder : cueRecorders.things)
            entries.push_back({recorder->Identifier, recorder->GetName(),
                               recorder->IsRecordingAvailable(), recorder->GetRecordingOptions(),
                               recorder->SupportsClearing(), recorder->CanClearNow()});
    }
    // This sort is not stable, so recorders with the same name may come in any order.
    std::ranges::sort(entries, [](const CueRecorder::Entry& a, const CueRecorder::Entry& b) {
        return a.Name.Compare(b.Name) < 0;
    });
    return entries;
}

// Takes no lock either, and the same holds for its pointer as in FindUserSession.
CueRecorder* CommunicationManager::FindCueRecorder(const Uuid& identifier) const {
    const auto found = std::ranges::find(cueRecorders.things, identifier, &CueRecorder::Identifier);
    return found == cueRecorders.things.end() ? nullptr : *found;
}

CommunicationManager::OpenedMediaStream CommunicationManager::OpenMediaStream(
    const Uuid& identifier, const String& key, MediaStreamConsumer& consumer) {
    // The list is locked first and the stream second, the order that OpenMotionConstruct follows
    // too. Taking them the other way round elsewhere could make two threads wait for each other
    // forever.
    const ListLock list(mediaStreams.lock);
    MediaStream* stream = mediaStreams.Find(identifier, key);
    if (!stream)
        return {};
    const CriticalSectionLock guard(stream->lock);
    stream->handlers.Append(&consumer);
    // Hands back the stream's own identifier, because CloseMediaStream searches by identifier
    // alone, without the key. The title joins both names: "Alpha" and "Main" become "Alpha -
    // Main".
    return {stream->Conduit, stream->Names.Identifier,
            String::FormatWithString(U"{0} - {1}", stream->Server.Name)
                .AddArgument(stream->Names.Name)
                .ToString()};
}

void CommunicationManager::CloseMediaStream(const Uuid& identifier, MediaStreamConsumer& consumer) {
    mediaStreams.RemoveHandler(identifier, consumer);
}

CommunicationManager::OpenedMotionConstruct CommunicationManager::OpenMotionConstruct(
    const Uuid& identifier, const String& key, MotionConstructHandler& handler) {
    const ListLock list(motionConstructs.lock);
    MotionConstruct* construct = motionConstructs.Find(identifier, key);
    if (!construct)
        return {};
    const CriticalSectionLock guard(construct->lock);
    construct->handlers.Append(&handler);
    // A handler that joins after the last movement would otherwise know nothing until the next
    // one. The call comes before this method returns and with both locks held, so the handler must
    // be ready for it beforehand.
    if (construct->hasMoved)
        handler.HandleMotionConstructChanged(*construct);
    return {construct->Names.Identifier, construct->description};
}

void CommunicationManager::CloseMotionConstruct(const Uuid& identifier,
                                                MotionConstructHandler& handler) {
    motionConstructs.RemoveHandler(identifier, handler);
}

}  // namespace Communication::Base
