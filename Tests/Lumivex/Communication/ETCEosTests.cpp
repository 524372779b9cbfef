/*
 * Runs the provider against a console played by the test on the loopback address. The fixture
 * connects the two, and Follower counts the notices that come from the manager and the session, so
 * that a test can wait for a state instead of sleeping. The tests cover the selection in both
 * directions, the universes that exist while the console is connected, the choice between two
 * sources of one universe, and the parsing of channel lists. Sessions and universes exist only
 * after console.Accept(), so each fixture test begins with it or sets up its sources first.
 */
#include "Communication/Providers/ETCEos.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "Communication/Base/UniverseInbox.h"
#include "Communication/Providers/ETCEosSession.h"
#include "Core/PreferencesFile.h"
#include "EosConsole.h"
#include "Support/PrintString.h"
#include "TestProvider.h"

namespace Communication::Providers {

namespace {

using Base::Universe;
using Base::UserSession;
using Core::Types::String;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// A project that follows what there is.
class Follower : public Base::CommunicationManagerHandler, public Base::UserSessionHandler {
public:
    struct State {
        // An odd number means that there is a session now, an even one that there is none. This
        // holds only if no notice is missed.
        int sessionChanges = 0;  // a session has come, gone, come...
        int universeChanges = 0;
        int linked = 0, destroyed = 0;
        std::vector<uint16_t> selection;
    };

    // The state once the condition holds, or when it has not for too long.
    template <typename Condition>
    State WaitFor(Condition condition) {
        // The condition runs with the lock held, here and after each notice, so it must not call
        // back into the follower. After 20 seconds the test is marked as failed but goes on with
        // the state as it is.
        std::unique_lock guard(lock);
        EXPECT_TRUE(
            changed.wait_for(guard, std::chrono::seconds(20), [&] { return condition(state); }));
        return state;
    }

private:
    template <typename Change>
    void Note(Change change) {
        const std::scoped_lock guard(lock);
        change(state);
        changed.notify_all();
    }
    void HandleUserSessionsChanged() override {
        Note([](State& now) { ++now.sessionChanges; });
    }
    void HandleUniversesChanged() override {
        Note([](State& now) { ++now.universeChanges; });
    }
    void HandleSessionDestroyed(UserSession&) override {
        Note([](State& now) { ++now.destroyed; });
    }
    void HandleSessionLinked(UserSession&) override {
        Note([](State& now) { ++now.linked; });
    }
    void HandleFixtureSelection(UserSession&, std::span<const uint16_t> channels, bool) override {
        // Replaces the previous selection, whereas the counters add up over the whole test.
        Note([&](State& now) { now.selection.assign(channels.begin(), channels.end()); });
    }

    std::mutex lock;
    std::condition_variable changed;
    State state;
};

class ETCEosTest : public testing::Test {
protected:
    ETCEosTest() {
        // The follower is added before the manager starts, since WithSession relies on having
        // counted every change of the sessions.
        manager.AddHandler(follower);
        auto provider = std::make_unique<ETCEos>(manager);
        provider->LoadSettings(
            new Core::PreferencesFile::FilePreferences(new Core::PreferencesFile, U"Group"));
        const auto settings = provider->GetProperties();
        dynamic_cast<Core::Types::IPAddressProperty&>(*settings[0]).SetText(U"127.0.0.1");
        // The port is known already because the console is declared first. Being declared last,
        // the manager is also the first to be destroyed, while the follower and the console are
        // still there.
        dynamic_cast<Core::Types::IntProperty&>(*settings[1]).SetValue(console.port);
        manager.AddProvider(std::move(provider));
        for (const auto& name : {String(U"ArtNet"), String(U"sACN")})
            AddTestProvider(manager, name);
        manager.Start();
    }
    ~ETCEosTest() override { manager.RemoveHandler(follower); }

    // Calls with the session, once there is one.
    template <typename Use>
    void WithSession(Use use) {
        follower.WaitFor([](const Follower::State& now) { return now.sessionChanges % 2 == 1; });
        // The list stays locked until the call has returned, and the session must not be used
        // after that.
        const auto list = manager.LockUserSessions();
        use(*manager.FindUserSession(manager.GetUserSessionEntries()[0].Identifier));
    }

    EosConsole console;
    Follower follower;
    Base::CommunicationManager manager;
};

TEST_F(ETCEosTest, KeepsTheSelectionInStep) {
    console.Accept();
    WithSession([&](UserSession& session) {
        EXPECT_TRUE(session.SetHandler(&follower));
        // A session takes one handler; a second attempt is refused, even with the same one.
        EXPECT_FALSE(session.SetHandler(&follower));
    });
    console.Select(U"7,2-4");
    const auto hasSelection = [](const Follower::State& now) { return !now.selection.empty(); };
    EXPECT_THAT(follower.WaitFor(hasSelection).selection, ElementsAre(2, 3, 4, 7));

    WithSession([&](UserSession& session) {
        const uint16_t channels[] = {5, 1, 5};  // two fixtures share one
        session.SendFixtureSelection(channels);
        // The last field chooses the resolution: with false only the high bytes are sent, 0x1234
        // as 0x12 = 18 and 0xFFFF as 255, with true the whole numbers 4660 and 65535.
        const UserSession::FixtureValues values[] = {{1, 0x1234, 0xFFFF, false},
                                                     {5, 0x1234, 0xFFFF, true}};
        session.SendFixtureValues(values);
    });
    EXPECT_EQ(console.Receive(), "/eos/newcmd Chan 5 + Chan 1 + Chan 5 Enter");
    EXPECT_EQ(console.Receive(), "/eos/chan/1/param/pan/tilt/dmx 18 255");
    EXPECT_EQ(console.Receive(), "/eos/chan/5/param/pan/tilt/dmx 4660 65535");
    // Moving fixtures has cleared the selection of the console.
    console.Select(U"");
    // The program answers an empty selection by sending its own again, this time in ascending
    // order and without the duplicate 5.
    EXPECT_EQ(console.Receive(), "/eos/newcmd Chan 1 + Chan 5 Enter");
    // Still 2, 3, 4 and 7: the empty selection has not been passed on to the handler.
    EXPECT_THAT(follower.WaitFor(hasSelection).selection, SizeIs(4));
}

TEST_F(ETCEosTest, ShowsTheUniversesOfTheConsoleWhileItIsConnected) {
    // Of 0x0101 the lower byte 1 remains. It gives the key ETCEos/1 and, counted from one,
    // Universe 2 with the addresses 1 * 512 + 1 = 513 to 1024.
    Universe first(*manager.FindProvider(U"ArtNet"), {.Number = 0x0101}),
        second(*manager.FindProvider(U"sACN"), {.Number = 0});
    const Universe::Slots look = [] {
        Universe::Slots slots;
        slots.fill(80);
        return slots;
    }();
    for (int connection = 1; connection <= 2; ++connection) {
        console.Accept();
        WithSession([&](UserSession& session) { session.SetHandler(&follower); });
        first.WriteLevels(0, look);
        second.WriteLevels(0, look);
        // The counters are not reset between the connections, so three links for each make 3 and
        // then 6.
        follower.WaitFor([&](const Follower::State& now) { return now.linked == 3 * connection; });
        const auto entries = manager.GetUniverseEntries();
        ASSERT_THAT(entries, SizeIs(2));
        EXPECT_EQ(entries[1].Description, U"ETC Eos, Universe 2 (513 - 1024)");
        Base::UniverseInbox inbox(manager);
        Universe::Levels levels;
        ASSERT_TRUE(inbox.Bind(manager.FindUniverseByKey(U"ETCEos/1")));
        inbox.TakeChanges(levels);
        EXPECT_THAT(levels.live, Each(80));

        console.Disconnect();
        follower.WaitFor([&](const Follower::State& now) {
            return now.destroyed == connection && now.universeChanges == 4 * connection;
        });
        EXPECT_THAT(manager.GetUniverseEntries(), IsEmpty());
        // The inbox was bound to a universe that has gone with the connection, and it has let go
        // of it by itself.
        EXPECT_TRUE(inbox.GetUniverse().IsNil());
    }
}

// Only the lower half of an Art-Net address counts, and sACN is numbered beside it.
TEST_F(ETCEosTest, ShowsOneOfTheUniversesThatHaveTheSameNumber) {
    Universe first(*manager.FindProvider(U"ArtNet"), {.Key = U"ArtNet/0"}),
        second(*manager.FindProvider(U"sACN"), {.Key = U"BSRE131/1"});
    console.Accept();
    // Nothing to do with the session; this only waits until it is there.
    WithSession([&](UserSession&) {});
    Base::UniverseInbox inbox(manager);
    Universe::Levels levels;
    // Writes one level to a source and returns what the console's universe shows right afterwards,
    // which may still be the level of the other source.
    const auto play = [&](Universe& universe, uint8_t level) {
        universe.WriteLevels(0, {&level, 1});
        if (inbox.GetUniverse().IsNil())
            inbox.Bind(manager.FindUniverseByKey(U"ETCEos/0"));
        inbox.TakeChanges(levels);
        return levels.live[0];
    };
    EXPECT_EQ(play(first, 80), 80);
    // The first source holds the universe while it is active, so the 20 is ignored.
    EXPECT_EQ(play(second, 20), 80);
    EXPECT_EQ(play(first, 81), 81);
    // The other one has stopped, or has another number since the user has edited the settings.
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    // The second source keeps sending while the first is silent, until it takes over. From then on
    // the roles are exchanged, and the 82 of the first is ignored below.
    while (play(second, 20) != 20 && std::chrono::steady_clock::now() < limit)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(levels.live[0], 20);
    EXPECT_EQ(play(first, 82), 20);
}

TEST(ETCEosSessionTest, ReadsChannelsOfAnySize) {
    const auto parse = [](const String& text) { return ETCEosSession::ParseChannels(text); };
    EXPECT_THAT(parse(U"1-5,7 Fixture 9"), ElementsAre(1, 2, 3, 4, 5, 7));
    EXPECT_THAT(parse(U"3,1-2,2"), ElementsAre(1, 2, 3));
    // A range that runs backwards gives nothing. Numbers beyond 65535 must be dropped, not cut:
    // 70000 would turn into 4464 in 16 bits, and 4294967297 into 1 in 32 bits.
    EXPECT_THAT(parse(U"0-4,9-8,0,70000,4294967297"), ElementsAre(4));
    // A range that begins within the limits is cut at 65535, the largest channel that fits.
    EXPECT_THAT(parse(U"65534-4000000000"), ElementsAre(65534, 65535));
    EXPECT_THAT(parse(U""), IsEmpty());
}

}  // namespace

}  // namespace Communication::Providers
