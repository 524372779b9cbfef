#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "Core/Concurrency/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Communication::Base {

class UserSessionHandler;

// A live link with one console, through which a project and the show of the console keep in step.
//
//   project  -- Send... -->  session  -- network -->  console
//            <-- Handle... --         <-- network --
//
// A session enters the list of the communication manager when it is ready. It follows the network
// on a thread of its own. Who calls it from another thread finds it in the list and holds that:
//
//   const auto list = manager.LockUserSessions();
//   if (UserSession* session = manager.FindUserSession(identifier))
//       session->SendFixtureSelection(channels);
class UserSession : public Core::Destructable {
public:
    struct Entry {
        Core::Types::Uuid Identifier;
        Core::Types::String Name;
    };

    // Consoles differ in how they turn a rotation into angles. Projects fill in both; consoles give
    // the one that they know.
    struct Placement {
        Core::Types::Composite::Vector3f Position;
        std::optional<Core::Types::Composite::Vector3f> FirstOrientation;
        std::optional<Core::Types::Composite::Vector3f> SecondOrientation;
    };

    struct Patch {
        Core::Types::Uuid Universe;  // nil when not patched; then the rest means nothing
        uint8_t UniverseIndex = 0;   // as FindUniverseIndex tells it
        int16_t UniverseChannel = 0;
        int16_t ChannelCount = 0;  // of the mode; 0 when the console does not tell
    };

    struct FixtureData {
        static constexpr uint32_t unknown = 0xFFFFFFFF;

        uint32_t Identifier = unknown;  // between project and console
        Patch Patched;
        bool Dimmer = false;  // nothing but a dimmer
        Core::Types::Uuid LibraryFixture;
        Core::Types::Uuid LibraryMode;
        Core::Types::Uuid Instance;  // ours
        Core::Types::String ManufacturerName, FixtureName, ModeName, Unit;
        int16_t Channel = 0;  // the number by which the operator calls it
        Core::Types::String Circuit, Note;
        Placement Placed;
    };

    struct FixtureModificationData {
        enum Fields : uint8_t {
            PatchField = 1,
            UnitField = 2,
            ChannelField = 4,
            CircuitField = 8,
            NoteField = 16,
            PlacementField = 32,
        };

        uint32_t Identifier = FixtureData::unknown;
        uint8_t ChangedFields = 0;  // the others mean nothing
        Patch Patched;
        Core::Types::String ManufacturerName, FixtureName;  // empty when the console does not tell
        Core::Types::String Unit;
        int16_t Channel = 0;
        Core::Types::String Circuit, Note;
        Placement Placed;
    };

    struct FixtureStatus {
        uint32_t Identifier;
        bool Locked;
        bool Clearable;
    };

    struct FixtureValues {
        uint16_t Channel;
        uint16_t Pan, Tilt;
        bool Fine;  // the channel takes all 16 bits
    };

    struct DmxLevel {
        uint32_t Slot;
        uint32_t Level;
    };

    UserSession() = default;
    UserSession(const UserSession&) = delete;
    UserSession& operator=(const UserSession&) = delete;

    virtual Core::Types::String GetDescription() const = 0;
    virtual Core::Types::String GetShowName() const { return U""; }  // empty when there is none
    virtual int FindUniverseIndex(const Core::Types::Uuid& universe) const = 0;  // -1 for none

    // What a console cannot take is dropped.
    virtual void SendFixtureValues(std::span<const FixtureValues> /*values*/) {}
    virtual bool CanSendDmxLevels() const { return false; }
    virtual void SendDmxLevels(const Core::Types::Uuid& /*universe*/,
                               std::span<const DmxLevel> /*levels*/) {}
    virtual void RequestFixtureList() {}
    virtual void SendFixtureList(std::span<const FixtureData> /*fixtures*/) {}
    virtual void SendFixtureModify(std::span<const FixtureModificationData> /*fixtures*/) {}
    virtual void SendFixtureRemove(std::span<const uint32_t> /*identifiers*/) {}
    virtual void SendFixtureSelection(std::span<const uint16_t> /*channels*/) {}

    // Null detaches, after which the old handler is not called any more. False when there is
    // another handler already. The name is that of the program, for the console to show.
    bool SetHandler(UserSessionHandler* newHandler, const Core::Types::String& clientName = {});

    const Core::Types::Uuid Identifier = Core::Types::Uuid::CreateRandom();

protected:
    // A handler has come or gone.
    virtual void OnHandlerChanged(bool /*linked*/, const Core::Types::String& /*clientName*/) {}

    // Calls the handler, if there is one: Notify(&UserSessionHandler::HandleFixtureStatus, status)
    template <typename... Parameters, typename... Arguments>
    void Notify(void (UserSessionHandler::*handle)(UserSession&, Parameters...),
                const Arguments&... arguments) {
        const Core::Concurrency::CriticalSectionLock guard(lock);
        if (handler)
            (handler->*handle)(*this, arguments...);
    }

private:
    friend class CommunicationManager;

    Core::Concurrency::CriticalSection lock;  // guards the handler and all calls to it
    UserSessionHandler* handler = nullptr;
};

// Follows a session. Called with the session locked, mostly on its thread: a handler takes no lock
// but a small one of its own, and leaves all else to another thread.
class UserSessionHandler {
public:
    virtual void HandleSessionDestroyed(UserSession&) {}  // and has forgotten the handler
    // The handler is attached, or the session has got another universe.
    virtual void HandleSessionLinked(UserSession&) {}
    virtual void HandleShowEntered(UserSession&, const Core::Types::String& /*name*/) {}
    virtual void HandleShowLeft(UserSession&) {}
    virtual void HandleFixtureListRequest(UserSession&, std::span<const uint16_t> /*channels*/) {}
    virtual void HandleFixtureList(UserSession&, std::span<const UserSession::FixtureData>) {}
    virtual void HandleFixtureModify(UserSession&,
                                     std::span<const UserSession::FixtureModificationData>) {}
    virtual void HandleFixtureRemove(UserSession&, std::span<const uint32_t> /*identifiers*/) {}
    // A complete selection replaces the one before; others add to it.
    virtual void HandleFixtureSelection(UserSession&, std::span<const uint16_t> /*channels*/,
                                        bool /*complete*/) {}
    virtual void HandleFixtureSelectionByIdentifiers(UserSession&,
                                                     std::span<const uint32_t> /*identifiers*/) {}
    virtual void HandleFixtureDeselection(UserSession&, std::span<const uint16_t> /*channels*/) {}
    virtual void HandleFixtureStatus(UserSession&, std::span<const UserSession::FixtureStatus>) {}

protected:
    ~UserSessionHandler() = default;
};

}  // namespace Communication::Base
