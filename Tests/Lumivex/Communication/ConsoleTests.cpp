/*
 * Runs whole providers on real sockets and plays packets to them from consoles on the same
 * machine. PlayUntil repeats a frame and takes the changes from the inbox until the first slot
 * shows the wanted level, since packets take time to arrive and a provider needs a while to notice
 * that a console has stopped. Providers get their settings before they are handed to the manager,
 * and Start comes last.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <optional>
#include <thread>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/UniverseInbox.h"
#include "Communication/Providers/ArtNet.h"
#include "Communication/Providers/CompuliteVC.h"
#include "Communication/Providers/SACN.h"
#include "Core/PreferencesFile.h"
#include "DatagramConsole.h"
#include "NetworkAdapter.h"
#include "Packets.h"
#include "TestProvider.h"

// Providers as they run, with consoles on the loopback adapter.
namespace Communication::Providers {

namespace {

using Base::Universe;
using testing::Each;
using testing::ElementsAre;

class ConsoleTest : public testing::Test {
protected:
    // Plays frames, each sent by all consoles that still play, until the project shows a level. It
    // binds its universe whenever there is one, and never goes dark.
    void PlayUntil(const std::function<void()>& sendFrame, uint8_t level) {
        // Ends the wait for a level that never comes. The assertions leave only this function, not
        // the test that called it.
        const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        do {
            ASSERT_LT(std::chrono::steady_clock::now(), limit) << "still shows " << +levels.live[0];
            sendFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            // The universe is not there before its first packet has been heard, so binding is
            // tried again in each round.
            if (inbox.GetUniverse().IsNil())
                inbox.Bind(manager.FindUniverseByNumber(0));
            inbox.TakeChanges(levels);
            ASSERT_THAT(levels.live, Each(testing::Ge(10)));
        } while (levels.live[0] != level);
    }

    Base::CommunicationManager manager;
    Base::UniverseInbox inbox{manager};
    // Starts at 99, as if the project had saved levels, so the check against darkness in PlayUntil
    // holds before the first packet too.
    Universe::Levels levels{.live = [] {
        Universe::Slots saved;
        saved.fill(99);
        return saved;
    }()};
};

TEST_F(ConsoleTest, ArtNetTellsWhichUniversesItWants) {
    const DatagramConsole console(1);
    TestProvider& other = AddTestProvider(manager);
    manager.AddProvider(std::make_unique<ArtNet>(manager, console.port));
    manager.Start();

    // Net, sub-net, number of ports, their universes, place in the order of replies.
    const auto receive = [&] {
        const std::string reply = console.Receive();
        if (reply.size() != 239)
            return std::vector<int>{};
        return std::vector<int>{reply[18],  reply[19],  reply[173], reply[190],
                                reply[191], reply[192], reply[193], reply[211]};
    };
    console.Send(MakeArtPoll());
    EXPECT_THAT(receive(), ElementsAre(0, 0, 4, 0, 1, 2, 3, 0));

    // Universe 6 gets levels from elsewhere, so Art-Net is not asked for it. Universe 3 has none
    // yet and is still asked for.
    Universe elsewhere(other, {.Number = 6}), idle(other, {.Number = 3});
    elsewhere.WriteLevels(0, Universe::Slots{});
    manager.AddUniverse(elsewhere);
    manager.AddUniverse(idle);
    // Levels that come from here, also when the console has paused.
    Universe copy(other, {.Number = 5, .CopyOf = U"ArtNet/10"});
    manager.AddUniverse(copy);
    // Out come 2, 3, 4, 5, 9, 10, 0x12 and 0x7FFF, sorted and with 5 just once; 10 is there for
    // the copy. -1 and 0x8000 lie outside the 15 bits of a port address, and the last three keys
    // name no Art-Net universe.
    manager.SetWantedUniverses({0x7FFF, 6, 5, 2, 3, 4, 5, 0x12, -1, 0x8000},
                               {U"ArtNet/9", U"ArtNet/4294967295", U"ArtNet/", U"BSRE131/7"});
    console.Send(MakeArtPoll(22));
    console.Send(MakeArtPoll(22));
    // A reply has room for four universes of one net and sub-net, so 9 and 10 need a second one.
    // The port bytes carry the sub-net in their upper half: 0x12, and 0xFF for 0x7FFF.
    EXPECT_THAT(receive(), ElementsAre(0, 0, 4, 2, 3, 4, 5, 1));
    EXPECT_THAT(receive(), ElementsAre(0, 0, 2, 9, 10, 0, 0, 2));
    EXPECT_THAT(receive(), ElementsAre(0, 1, 1, 0x12, 0, 0, 0, 3));
    EXPECT_THAT(receive(), ElementsAre(0x7F, 15, 1, char(0xFF), 0, 0, 0, 4));
    // The universes end before the manager of the fixture does, so it has to let go of them first.
    for (Universe* each : {&elsewhere, &idle, &copy})
        manager.RemoveUniverse(*each);
}

TEST_F(ConsoleTest, ArtNetPassesAUniverseOnWhenItsConsoleStops) {
    const DatagramConsole first(1), second(2, first.port);
    manager.AddProvider(std::make_unique<ArtNet>(manager, first.port));
    manager.Start();
    const auto play = [](const DatagramConsole& console, char level) {
        console.Send(MakeArtDmx(0, std::string(512, level)));
    };
    // The first console keeps the universe while it plays. Once it is silent the second takes
    // over, and keeps the universe when the first comes back with 12.
    PlayUntil([&] { play(first, 10); }, 10);
    PlayUntil([&] { play(first, 11), play(second, 20); }, 11);
    PlayUntil([&] { play(second, 20); }, 20);
    PlayUntil([&] { play(second, 20), play(first, 12); }, 20);
}

TEST_F(ConsoleTest, SACNFallsBackToTheNextConsoleWhenOneStops) {
    const DatagramConsole console(1);
    auto provider = std::make_unique<SACN>(manager, console.port);
    provider->LoadSettings(
        new Core::PreferencesFile::FilePreferences(new Core::PreferencesFile, U"Group"));
    // The loopback adapter is the last one.
    auto& interface =
        dynamic_cast<Core::Types::AlternativesProperty&>(*provider->GetProperties()[0]);
    // The console sends its multicast through loopback, so the provider has to listen there.
    interface.SetValue(interface.Alternatives.back().Value);
    manager.AddProvider(std::move(provider));
    manager.Start();

    const auto play = [&](char source, uint8_t priority, char level) {
        console.Send(ACNPacket{1, std::string(512, level), source, priority}.Make(), 0xEFFF0001);
    };
    PlayUntil([&] { play('A', 100, 20); }, 20);
    // B wins by its priority of 150 although its level is lower, so the higher level does not
    // decide.
    PlayUntil([&] { play('A', 100, 20), play('B', 150, 10); }, 10);
    PlayUntil([&] { play('A', 100, 20); }, 20);

    // A universe beyond the range is heard once somebody announces it.
    PlayUntil(
        [&] {
            console.Send(ACNPacket::MakeAnnouncement(MakeNetwork16(0) + MakeNetwork16(700)),
                         0xEFFFFAD6);
            console.Send(ACNPacket{700}.Make(), 0xEFFF02BC);
            // Universe 700 has number 699 in the manager. Level 30 is played only once it exists
            // there, so reaching 30 shows that it was heard.
            play('A', 100, manager.FindUniverseByNumber(699).IsNil() ? 20 : 30);
        },
        30);
}

TEST_F(ConsoleTest, SACNFollowsItsAdapter) {
    const EmptyNetwork network;
    if (!network.IsMade || !NetworkAdapter("first").IsMade)
        GTEST_SKIP() << "no network adapter can be made here";
    manager.AddProvider(std::make_unique<SACN>(manager));
    manager.Start();
    std::optional<NetworkAdapter> other;
    for (const char level : {10, 20}) {
        // Made anew in each pass, so the second pass brings it back behind "other", and the
        // provider has to find it again.
        const NetworkAdapter adapter("plugged");
        if (!other)
            other.emplace("other");  // comes first from now on
        PlayUntil(
            [&] {
                adapter.Send(ACNPacket{1, std::string(512, level)}.Make(), 0xEFFF0001, 5568);
            },
            uint8_t(level));
    }
}

TEST_F(ConsoleTest, CompuliteVCHearsAUniverseOnItsPort) {
    const DatagramConsole console(1);
    auto provider = std::make_unique<CompuliteVC>(manager, console.port);
    provider->LoadSettings(
        new Core::PreferencesFile::FilePreferences(new Core::PreferencesFile, U"Group"));
    dynamic_cast<Core::Types::IntProperty&>(*provider->GetProperties()[0]).SetValue(1);
    manager.AddProvider(std::move(provider));
    manager.Start();
    PlayUntil([&] { console.Send(MakeCompuliteVC(0, std::string(512, 10))); }, 10);
    // One level in coding 1 changes slot 0 alone, so slot 1 keeps the 10 of the full packet.
    PlayUntil([&] { console.Send(MakeCompuliteVC(1, "\x20")); }, 0x20);
    EXPECT_EQ(levels.live[1], 10);
}

}  // namespace

}  // namespace Communication::Providers
