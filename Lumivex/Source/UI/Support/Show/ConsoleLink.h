#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Core/Types/Collections/PtrList.h"
#include "Model/Base/Document/DocumentTrigger.h"

namespace Model::Base {
class DmxInput;
class DmxUniverseFeedbackBuffer;
class Project;
}  // namespace Model::Base

namespace UI::Support {

class ConsoleLinkHandler {
public:
    virtual void HandleConsoleLinkChanged() = 0;  // linked or unlinked; on the main thread

protected:
    ~ConsoleLinkHandler() = default;
};

// Keeps the selection of a project in step with that of one console, by the fixtures' channels, and
// takes the values that the user sets to where they count.
//
//   console  -- its newest selection, kept for the frame -->  Update  -->  project
//            <-- when the selected channels have changed --   Update  <--
//
// Nothing echoes: a side is told only of channels that differ from those last agreed on.
//
// Main thread only. It goes before the project and the input do.
class ConsoleLink final : private Communication::Base::CommunicationManagerHandler,
                          private Communication::Base::UserSessionHandler,
                          private Model::Base::DocumentTriggerHandler {
public:
    struct Conditions {
        bool mayLink = true;      // to the first console that is free
        bool isUserBusy = false;  // with a dialog or a drag: the console's selection waits
    };

    ConsoleLink(Model::Base::Project& project, Communication::Base::CommunicationManager& manager,
                const Model::Base::DmxInput& input);
    ~ConsoleLink();
    ConsoleLink(const ConsoleLink&) = delete;
    ConsoleLink& operator=(const ConsoleLink&) = delete;

    // Both without a hold on the project.
    void Update(Conditions conditions);  // once a frame
    // Pan and tilt go to the linked console, and so do levels where it takes them, which leave the
    // buffer. All others go into the project's universes, until the network changes those.
    void SendDmxFeedback(Model::Base::DmxUniverseFeedbackBuffer& buffer);

    bool IsLinked() const { return !linked.IsNil(); }
    bool CanSendDmxLevels() const { return takesLevels; }  // to a linked console

    void AddHandler(ConsoleLinkHandler& handler) { handlers.Append(&handler); }
    void RemoveHandler(ConsoleLinkHandler& handler) { handlers.Remove(&handler); }

private:
    using Channels = std::vector<uint16_t>;

    void HandleUserSessionsChanged() override { sessionsChanged = true; }
    void HandleFixtureSelection(Communication::Base::UserSession& session,
                                std::span<const uint16_t> channels, bool complete) override;
    void Fire(Model::Base::DocumentTrigger&, bool) override { selectionChanged = true; }

    void ChooseUserSession();
    void Unlink();
    std::optional<Channels> TakeConsoleSelection();
    bool SelectChannels(const Channels& channels);  // false when they are selected already
    void SendSelection();

    Model::Base::Project& project;
    Communication::Base::CommunicationManager& manager;
    const Model::Base::DmxInput& input;
    Core::Types::Collections::PtrList<ConsoleLinkHandler> handlers;

    bool mayLink = false;
    Core::Types::Uuid linked;  // of the session, which may end at any moment; nil for none
    bool takesLevels = false;
    Channels baseline;  // of the selected fixtures when both sides last agreed, ascending

    std::atomic<bool> sessionsChanged = false, selectionChanged = false;
    std::mutex mutex;  // guards the next; nothing is called under it
    std::optional<Channels> consoleSelection;

    const Core::Types::Ref<Model::Base::DocumentTrigger> trigger;
};

}  // namespace UI::Support
