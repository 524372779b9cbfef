/*
 * Carries selected channels between a project and one console session, and sends the user's values
 * to that session. Calls from outside just set flags or store the newest console selection; Update
 * picks these up, first settling the session, then taking from the console, then sending to it.
 * What both sides last agreed on is in baseline, which stops echoes. The functions here lock the
 * project only while they do not hold the session list, and the other way round.
 */
#include "UI/Support/Show/ConsoleLink.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <utility>

#include "Application/Settings/Product.h"
#include "Model/Base/Dmx/DmxInput.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/SelectionQueries.h"

namespace UI::Support {

using namespace Model::Base;
using Communication::Base::UserSession;
using Core::Types::Uuid;

namespace {

using ChannelSet = std::bitset<UINT16_MAX + 1>;

// 0 for a number that consoles do not have.
uint16_t GetConsoleChannel(const Fixture& fixture) {
    // The range is tested before the cast, which would turn 70000 into 4464, the channel of
    // another fixture.
    const int32_t channel = fixture.Channel;
    return channel > 0 && channel <= UINT16_MAX ? uint16_t(channel) : 0;
}

// In the order of selecting, each once.
std::vector<uint16_t> GetSelectedChannels(Project& project) {
    const DocumentReadTransactionLock lock(&project);
    std::vector<uint16_t> channels;
    ChannelSet seen;
    for (const Fixture* fixture :
         Model::Operations::GetSelectionFixturesOperation::Execute(project)) {
        // Fixtures may share a channel: 5, 3, 5 gives 5, 3.
        if (const uint16_t channel = GetConsoleChannel(*fixture); channel && !seen[channel]) {
            seen.set(channel);
            channels.push_back(channel);
        }
    }
    return channels;
}

std::vector<uint16_t> Sorted(std::vector<uint16_t> channels) {
    std::ranges::sort(channels);
    return channels;
}

void SendLevels(UserSession& session, const Uuid& universe,
                const DmxUniverseFeedbackBuffer::UniverseDmxLevels& block) {
    std::array<UserSession::DmxLevel, DmxUniverse::channelCount> levels;
    size_t count = 0;
    for (uint32_t slot = 0; slot < levels.size(); ++slot) {
        if (block.Changed[slot])
            levels[count++] = {slot, block.Levels[slot]};
    }
    session.SendDmxLevels(universe, {levels.data(), count});
}

}  // namespace

ConsoleLink::ConsoleLink(Project& project, Communication::Base::CommunicationManager& manager,
                         const DmxInput& input)
    : project(project),
      manager(manager),
      input(input),
      trigger(new DocumentPropertiesTrigger(
          *this, {{NodeType::Any, Fixture::selectedId}, {NodeType::Any, Fixture::channelId}})) {
    // A new channel number counts like a new selection: when a selected fixture goes from 5 to 7,
    // the next Update sends 7.
    trigger->Attach(project);
    manager.AddHandler(*this);
}

ConsoleLink::~ConsoleLink() {
    manager.RemoveHandler(*this);
    Unlink();
}

void ConsoleLink::Update(Conditions conditions) {
    const bool wasAllowed = std::exchange(mayLink, conditions.mayLink);
    if (sessionsChanged.exchange(false) || mayLink != wasAllowed)
        ChooseUserSession();
    if (!IsLinked())
        return;
    const auto channels = conditions.isUserBusy ? std::nullopt : TakeConsoleSelection();
    const bool isFromConsole = channels && SelectChannels(*channels);
    // The flag is cleared even when the console has just made the selection, so that the change
    // which SelectChannels caused is not sent back.
    if (selectionChanged.exchange(false) && !isFromConsole)
        SendSelection();
}

void ConsoleLink::ChooseUserSession() {
    const Uuid former = linked;
    {
        const auto list = manager.LockUserSessions();
        if (mayLink && manager.FindUserSession(linked))
            return;
        Unlink();
        for (const UserSession::Entry& entry : manager.GetUserSessionEntries()) {
            UserSession& session = *manager.FindUserSession(entry.Identifier);
            if (mayLink && session.SetHandler(this, Application::Product::Name)) {
                linked = session.Identifier;
                takesLevels = session.CanSendDmxLevels();
                break;
            }
        }
    }
    if (linked == former)
        return;
    // What is selected at the moment of linking counts as agreed, so linking alone sends nothing.
    baseline = Sorted(GetSelectedChannels(project));
    for (ConsoleLinkHandler* handler : handlers)
        handler->HandleConsoleLinkChanged();
}

void ConsoleLink::Unlink() {
    const auto list = manager.LockUserSessions();
    if (UserSession* session = manager.FindUserSession(std::exchange(linked, {})))
        session->SetHandler(nullptr);
    takesLevels = false;
    // Drops what the former console selected last, which would otherwise be applied under the next
    // link.
    TakeConsoleSelection();
}

void ConsoleLink::HandleFixtureSelection(UserSession&, std::span<const uint16_t> channels, bool) {
    const std::scoped_lock guard(mutex);
    consoleSelection.emplace(channels.begin(), channels.end());
}

std::optional<ConsoleLink::Channels> ConsoleLink::TakeConsoleSelection() {
    const std::scoped_lock guard(mutex);
    return std::exchange(consoleSelection, std::nullopt);
}

bool ConsoleLink::SelectChannels(const Channels& channels) {
    ChannelSet wanted;
    // Bit 0 stays clear even if the console names channel 0: the walk below looks up 0 for objects
    // that are no fixtures or have no usable channel, and must not find them.
    for (const uint16_t channel : channels)
        wanted[channel] = channel != 0;
    // Compares sets, so 9, 4, 4 equals a baseline of 4, 9, and no write transaction is needed. A
    // selection made in the project since then survives and goes out through SendSelection in the
    // same Update.
    if (wanted.count() == baseline.size() &&
        std::ranges::all_of(baseline, [&](uint16_t channel) { return wanted[channel]; }))
        return false;

    const DocumentWriteTransactionLock lock(&project);
    std::vector<std::pair<uint16_t, Fixture*>> found;
    ObjectVisitor([&](Object& object) {
        auto* fixture = As<Fixture>(object);
        if (const uint16_t channel = fixture ? GetConsoleChannel(*fixture) : 0; wanted[channel])
            found.emplace_back(channel, fixture);
    }).Walk(project);
    std::ranges::stable_sort(found, {}, [](const auto& entry) { return entry.first; });
    Channels foundChannels;
    for (const auto& [channel, fixture] : found) {
        if (foundChannels.empty() || foundChannels.back() != channel)
            foundChannels.push_back(channel);
    }
    // The console may name channels that no fixture has: 4, 9, 12 without a fixture at 12 comes
    // down to 4, 9, and if that is the baseline the selection is left alone.
    if (foundChannels == baseline)
        return false;

    Selection::DeselectAll(project);
    for (const auto& [channel, fixture] : found)
        fixture->SetSelected(true, true);
    project.SelectedByConsole = true;
    baseline = std::move(foundChannels);
    return true;
}

void ConsoleLink::SendSelection() {
    const Channels channels = GetSelectedChannels(project);
    Channels ascending = Sorted(channels);
    // A new order alone sends nothing: 5, 3 after 3, 5 is the same set. What is sent does keep the
    // order of selecting.
    if (ascending == baseline)
        return;
    baseline = std::move(ascending);
    TakeConsoleSelection();  // one that still waits is the older
    const auto list = manager.LockUserSessions();
    if (UserSession* session = manager.FindUserSession(linked))
        session->SendFixtureSelection(channels);
}

void ConsoleLink::SendDmxFeedback(DmxUniverseFeedbackBuffer& buffer) {
    {
        const auto list = manager.LockUserSessions();
        UserSession* session = manager.FindUserSession(linked);
        if (session && !buffer.FixtureValues.empty())
            session->SendFixtureValues(buffer.FixtureValues);
        if (session && takesLevels) {
            // Levels of a universe with an input source go out under that source's identifier and
            // are erased, so that ApplyToUniverses gets just the remaining blocks.
            std::erase_if(buffer.Universes, [&](const auto& block) {
                const auto* source = input.GetSource(*block.Universe);
                if (source)
                    SendLevels(*session, source->Identifier, block);
                return source != nullptr;
            });
        }
    }
    buffer.ApplyToUniverses();
}

}  // namespace UI::Support
