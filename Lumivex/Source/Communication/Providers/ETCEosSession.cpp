#include "Communication/Providers/ETCEosSession.h"

#include <algorithm>
#include <set>
#include <utility>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/ETCEos.h"
#include "Core/Clock.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Base::OscMessage;
using Base::Universe;
using Core::Types::String;

namespace {

constexpr int32_t resendTimer = 101;

// Moving a fixture clears the selection of the console, which is then made again.
constexpr int64_t feedbackEcho = 500;  // milliseconds

constexpr int64_t sourceSilence = 4'500;  // as long as a console may pause over Art-Net

Universe::Entry MakeNames(uint16_t index, const Universe& original) {
    return {
        .Description = String::FormatWithUnsigned(U"ETC Eos, Universe {0} ({1} - {2})", index + 1u)
                           .AppendUnsigned(index * 512u + 1)
                           .AppendUnsigned(index * 512u + 512)
                           .ToString(),
        .ShortName = String::FormatWithUnsigned(U"ETCEos{0}", index, 5).ToString(),
        .Key = String::FormatWithUnsigned(U"ETCEos/{0}", index).ToString(),
        .Number = index,
        .CopyOf = original.Names.Key};
}

}  // namespace

struct ETCEosSession::MirrorUniverse : Universe {
    using Universe::Universe;

    String source = Names.CopyOf;  // the key of the one that it shows now
    int64_t lastCopyTime = never;
};

ETCEosSession::ETCEosSession(ETCEos& provider) : provider(provider) {}

ETCEosSession::~ETCEosSession() {
    provider.eventManager->RemoveTimer(this, resendTimer);
    socket.Close();
    for (const auto& universe : universes)
        provider.Manager.RemoveUniverse(*universe);
}

bool ETCEosSession::Connect(uint32_t address, uint16_t port) {
    provider.eventManager->AddTimer(this, resendTimer, 200);
    return socket.Connect(provider.eventManager.get(), this, address, port, 50);
}

void ETCEosSession::Mirror(const Universe& universe, uint8_t changes, uint16_t index) {
    MirrorUniverse* mirror;
    bool isNew;
    {
        const std::scoped_lock guard(stateLock);
        const auto found = std::ranges::find(universes, index,
                                             [](const auto& each) { return each->Names.Number; });
        isNew = found == universes.end();
        if (isNew)
            universes.push_back(
                std::make_unique<MirrorUniverse>(provider, MakeNames(index, universe)));
        mirror = isNew ? universes.back().get() : found->get();
        const int64_t now = Core::Clock::GetMilliseconds();
        if (mirror->source != universe.Names.Key) {
            // Two that take turns would make the stage flicker.
            if (!(changes & Universe::liveWritten) || now - mirror->lastCopyTime <= sourceSilence)
                return;
            mirror->source = universe.Names.Key;
            changes = Universe::everything;
        }
        mirror->lastCopyTime = now;
    }
    mirror->CopyLevelsFrom(universe, changes);
    if (isNew) {
        provider.Manager.AddUniverse(*mirror);
        Notify(&Base::UserSessionHandler::HandleSessionLinked);
    }
}

String ETCEosSession::GetDescription() const {
    return provider.Name;
}

int ETCEosSession::FindUniverseIndex(const Core::Types::Uuid& identifier) const {
    const std::scoped_lock guard(stateLock);
    const auto found = std::ranges::find(universes, identifier,
                                         [](const auto& each) { return each->Names.Identifier; });
    return found == universes.end() ? -1 : int(found - universes.begin());
}

std::vector<uint16_t> ETCEosSession::ParseChannels(const String& text) {
    constexpr uint32_t limit = 65'536;
    // How many more ranges hold a channel than hold the one before it: a text may repeat the
    // largest range thousands of times.
    std::vector<int32_t> changes(limit + 2);
    uint32_t first = 0, number = 0;
    const auto endItem = [&] {
        if (first == 0)
            first = number;
        if (first <= number) {
            ++changes[first];
            --changes[number + 1];
        }
        first = number = 0;
    };
    for (const char32_t each : text.View()) {
        if (each >= '0' && each <= '9') {
            number = std::min(number * 10 + (each - '0'), limit);
        } else if (each == '-') {
            first = std::exchange(number, 0);
        } else {
            endItem();
            if (each != ',')
                break;
        }
    }
    endItem();

    std::vector<uint16_t> channels;
    int32_t ranges = 0;
    for (uint32_t each = 0; each < limit; ++each) {
        ranges += changes[each];
        if (ranges > 0 && each > 0)
            channels.push_back(uint16_t(each));
    }
    return channels;
}

void ETCEosSession::HandleReceive(Core::Networking::TCPSocket*, Core::IO::Buffer& receiveBuffer) {
    OscMessage::Framing newFraming = framing;
    const auto isWanted = [](const String& address) { return address == U"/eos/out/active/chan"; };
    while (const auto message = OscMessage::ReadFromStream(newFraming, receiveBuffer, isWanted)) {
        framing = newFraming;
        if (message->Arguments.size() == 1 && message->Arguments[0].Tag == 's')
            HandleActiveChannels(ParseChannels(message->Arguments[0].Text));
    }
    framing = newFraming;
    if (newFraming == OscMessage::Framing::TooLong)
        provider.EndSession();
}

void ETCEosSession::HandleClose(Core::Networking::TCPSocket*) {
    provider.EndSession();
}

// The console tells its selection on connecting, before anybody listens.
void ETCEosSession::OnHandlerChanged(bool linked, const String&) {
    const std::scoped_lock report(reportLock);
    std::vector<uint16_t> channels;
    {
        const std::scoped_lock guard(stateLock);
        channels = consoleSelection;
    }
    if (linked && !channels.empty())
        Notify(&Base::UserSessionHandler::HandleFixtureSelection, channels, true);
}

void ETCEosSession::HandleActiveChannels(std::vector<uint16_t> channels) {
    const std::scoped_lock report(reportLock);
    {
        const std::scoped_lock guard(stateLock);
        const int64_t now = Core::Clock::GetMilliseconds();
        if (channels.empty() && now - lastFeedbackTime < feedbackEcho) {
            selectionResendTime = now + feedbackEcho;
            return;
        }
        if (channels == consoleSelection)
            return;
        consoleSelection = channels;
    }
    Notify(&Base::UserSessionHandler::HandleFixtureSelection, channels, true);
}

void ETCEosSession::OnTimer(int32_t) {
    std::vector<uint16_t> channels;
    {
        const std::scoped_lock guard(stateLock);
        if (!selectionResendTime || Core::Clock::GetMilliseconds() <= *selectionResendTime)
            return;
        selectionResendTime.reset();
        channels = consoleSelection;
    }
    // Without channels the command would end whatever the operator is typing.
    if (!channels.empty())
        SendSelection(channels);
}

void ETCEosSession::SendFixtureSelection(std::span<const uint16_t> channels) {
    {
        // Noted as the console tells it, with each channel once, and before it can answer.
        const std::set<uint16_t> ordered(channels.begin(), channels.end());
        const std::scoped_lock guard(stateLock);
        consoleSelection.assign(ordered.begin(), ordered.end());
    }
    SendSelection(channels);
}

void ETCEosSession::SendSelection(std::span<const uint16_t> channels) {
    std::u32string command;
    for (const uint16_t channel : channels) {
        command += command.empty() ? U"Chan " : U"+ Chan ";
        command += String::FormatWithUnsigned(U"{0} ", channel).ToString().View();
    }
    command += U"Enter";
    const OscMessage message{
        .Address = U"/eos/newcmd",
        .Arguments = {{.Tag = 's', .Text = String::FromUtf32(command)}},
    };
    Send({&message, 1});
}

void ETCEosSession::SendFixtureValues(std::span<const FixtureValues> values) {
    {
        const std::scoped_lock guard(stateLock);
        lastFeedbackTime = Core::Clock::GetMilliseconds();
        if (selectionResendTime)
            selectionResendTime = lastFeedbackTime + feedbackEcho;
    }
    std::vector<OscMessage> messages;
    for (const FixtureValues& each : values) {
        const int shift = each.Fine ? 0 : 8;
        messages.push_back({
            .Address = String::FormatWithUnsigned(U"/eos/chan/{0}/param/pan/tilt/dmx", each.Channel)
                           .ToString(),
            .Arguments = {{.Tag = 'i', .Integer = each.Pan >> shift},
                          {.Tag = 'i', .Integer = each.Tilt >> shift}},
        });
    }
    Send(messages);
}

void ETCEosSession::Send(std::span<const OscMessage> messages) {
    Core::IO::Buffer output;
    for (const OscMessage& message : messages)
        message.WriteToStream(framing, output);
    if (output.length > 0)
        socket.Send(output.data, output.length);
}

}  // namespace Communication::Providers
