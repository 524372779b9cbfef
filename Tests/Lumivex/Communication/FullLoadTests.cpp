/*
 * Runs ten providers at once and checks that no frame arrives torn. One thread sends datagrams
 * without a pause, another lets a console connect and break off, a third plugs a widget in and
 * out, while the main thread takes frames through Project. Each sender fills a whole frame with
 * one value, so two frames mixed together show up as unequal values. The test ends when the
 * console and the widget are done and everything has been seen often enough; then the manager is
 * destroyed under continuing traffic.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <thread>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/MediaStream.h"
#include "Communication/Base/MotionConstruct.h"
#include "Communication/Base/UniverseInbox.h"
#include "Communication/Providers/ArtNet.h"
#include "Communication/Providers/BlackTrax.h"
#include "Communication/Providers/CompuliteVC.h"
#include "Communication/Providers/ETCEos.h"
#include "Communication/Providers/EntTecDMXUSBPro.h"
#include "Communication/Providers/Kinesys.h"
#include "Communication/Providers/LasergraphDSP.h"
#include "Communication/Providers/PangolinLD.h"
#include "Communication/Providers/PosiStageNet.h"
#include "Communication/Providers/SACN.h"
#include "Core/PreferencesFile.h"
#include "DatagramConsole.h"
#include "DmxWidget.h"
#include "EosConsole.h"
#include "LaserPackets.h"
#include "Packets.h"
#include "Support/PrintString.h"
#include "TrackerPackets.h"

namespace Communication::Providers {

namespace {

using Base::Universe;
using Core::Types::String;

// The pause between frames, both of those sent and of those taken; the widget waits five times as
// long.
constexpr auto moment = std::chrono::milliseconds(2);

// Follows all that there is, as a project does in each frame of the program. Each frame of levels
// or points that it sees is a whole one.
class Project : private Base::MotionConstructHandler,
                private Base::MediaStreamConsumer,
                private Base::UserSessionHandler {
public:
    explicit Project(Base::CommunicationManager& manager) : manager(manager) {
        // ETCEos/0 and ETCEos/1 have no sender of their own: they show the levels of ArtNet/0 and
        // BSRE131/2 while the console is connected.
        for (const String& key :
             {String(U"ArtNet/0"), String(U"BSRE131/2"), String(U"CompuliteVC/0"),
              String(U"ETCEos/0"), String(U"ETCEos/1"), String(U"EntTecDMXUSBPro/0/0")})
            universes.emplace_back(key, manager);
    }

    // The sessions outlive the project and would otherwise go on calling a handler that is gone.
    ~Project() {
        const auto list = manager.LockUserSessions();
        for (const auto& entry : manager.GetUserSessionEntries())
            manager.FindUserSession(entry.Identifier)->SetHandler(nullptr);
    }

    void TakeFrame() {
        manager.SetWantedUniverses({0, 1}, {U"ETCEos/0", U"EntTecDMXUSBPro/0/0"});
        for (FollowedUniverse& each : universes) {
            // The universes of the console and of the widget vanish with their connection, so they
            // are looked up again in each frame until they are back.
            if (each.inbox.GetUniverse().IsNil())
                each.inbox.Bind(manager.FindUniverseByKey(each.key));
            if (each.inbox.TakeChanges(each.levels) == 0)
                continue;
            // A frame is sent with the same level in all 512 slots, so one that differs from the
            // first comes from another frame.
            EXPECT_THAT(each.levels.live, testing::Each(each.levels.live[0]));
            Note(each.key);
        }
        // Each construct is opened and closed again at once, so that opening and closing also
        // happen under load. What it reports in between is counted by
        // HandleMotionConstructChanged.
        for (const String& key :
             {String(U"PosiStageNet/7"), String(U"BlackTrax/Anna"), String(U"Kinesys/12")})
            manager.CloseMotionConstruct(manager.OpenMotionConstruct({}, key, *this).Identifier,
                                         *this);
        for (const String& key : {String(U"PangolinLD/0"), String(U"LasergraphDSP/0")})
            Look(key);
        AnswerConsole();
    }
    // Whether everything has been seen again and again.
    bool HasSeenAll() {
        const std::scoped_lock guard(lock);
        // Six universes, three motion constructs and two laser streams make 11 keys.
        return seen.size() == 11 &&
               std::ranges::all_of(seen, [](const auto& each) { return each.second >= 10; });
    }
    std::string GetSeen() {
        const std::scoped_lock guard(lock);
        return testing::PrintToString(seen);
    }

private:
    struct FollowedUniverse {
        FollowedUniverse(const String& key, Base::CommunicationManager& manager)
            : key(key), inbox(manager) {}
        const String key;
        Base::UniverseInbox inbox;
        Universe::Levels levels;
    };

    void Look(const String& key) {
        const auto opened = manager.OpenMediaStream({}, key, *this);
        // There may be no conduit or no image yet; then nothing is counted, but the stream is
        // closed all the same.
        const auto image = opened.Conduit ? opened.Conduit->GetLaserImage() : nullptr;
        if (image) {
            // The image may be replaced by the next frame while the points are compared, hence the
            // lock, which ends before the stream is closed.
            const auto guard = image->Lock();
            // A frame consists of two packets with 100 points each. A different number means that
            // a packet was missing or counted twice.
            EXPECT_EQ(image->Points.size(), 200u);
            for (const auto& point : image->Points)
                EXPECT_EQ(point.green, image->Points[0].green);
            Note(key);
        }
        manager.CloseMediaStream(opened.Identifier, *this);
    }
    void AnswerConsole() {
        const auto list = manager.LockUserSessions();
        for (const auto& entry : manager.GetUserSessionEntries()) {
            Base::UserSession* const session = manager.FindUserSession(entry.Identifier);
            // Sessions come and go, so this is repeated in each frame. A session that already has
            // the handler refuses it, which does no harm here.
            session->SetHandler(this);
            const uint16_t channels[] = {1, 2};
            session->SendFixtureSelection(channels);
            const Base::UserSession::FixtureValues values{1, 0x1234, 0xFFFF, true};
            session->SendFixtureValues({&values, 1});
        }
    }

    void HandleMotionConstructClosed(Base::MotionConstruct&) override {}
    void HandleMotionConstructChanged(Base::MotionConstruct& construct) override {
        Note(construct.Names.Key);
    }
    void HandleMediaStreamClosed(Base::MediaStream&) override {}

    void Note(const String& key) {
        // Guards the counts, because handlers may add to them from other threads than the one that
        // takes the frames.
        const std::scoped_lock guard(lock);
        ++seen[key.ToUtf8().get()];
    }

    Base::CommunicationManager& manager;
    // A deque leaves its elements in place as it grows, so the inboxes need not be movable.
    std::deque<FollowedUniverse> universes;
    std::mutex lock;
    std::map<std::string, int> seen;
};

// What all those send who use datagrams.
class Datagrams {
public:
    void SendFrame() {
        // Wraps after 255, so frame 257 has level 1 again. Successive frames always differ, which
        // is what exposes a mixture.
        const auto level = uint8_t(++frame);
        const std::string levels(512, char(level));
        sender.Send(MakeArtPoll());
        sender.Send(MakeArtDmx(0, levels));
        compulite.Send(MakeCompuliteVC(0, levels));
        sender.Send(ACNPacket::MakeAnnouncement(MakeNetwork16(0) + MakeNetwork16(700)), 0xEFFFFAD6,
                    5568);
        // The last two bytes of the multicast group are the number of the universe, here 2.
        sender.Send(ACNPacket{2, levels}.Make(), 0xEFFF0002, 5568);

        const std::string place = MakeChunk(0, MakeVector({float(level), 0, 0}));
        sender.Send(MakeChunk(0x6755, MakeChunk(1, MakeChunk(7, place))), 0xEC0A0A0A, 56565);
        sender.Send(MakeKinesys(frame, false, MakeKinesysRecord(1200, level * 1'000, 0)),
                    0xEFC30001, 6061);
        const std::string position = '\2' + MakeNumber(29, 2) + std::string(2, 0) +
                                     MakeNumber(std::bit_cast<uint64_t>(double(level)), 8) +
                                     std::string(16, 0);
        sender.Send(MakeBlackTrax(true, "\1" + MakeNumber(0, 2) + "\4" + "Anna" + "\1" + position),
                    0xEED20A01, 24002);

        std::string points;
        // Six bytes for each point: the place differs from point to point, while the three colour
        // bytes are the level, which Project compares.
        for (int i = 0; i < 100; ++i)
            points += std::string(3, char(i)) + std::string(3, char(level));
        for (const char index : {1, 2}) {
            // Both packets carry the same frame number and differ in their index, so the receiver
            // has to put them together.
            const LaserPacket packet{.frame = char(frame), .index = index, .count = 2};
            // The length is given because the literal contains zeros; 0x64 is the number of
            // points, 100.
            sender.Send(packet.MakePangolin(1, std::string("\0\0\x64\0", 4) + points), 0xEFFF0001,
                        5568);
            sender.Send(packet.MakeLasergraph("Laser", 0x01234567, 100, points), 0xEFFF0001, 5568);
        }
    }

    // Another run of this test on the same computer is another controller.
    const DatagramConsole sender{uint32_t(getpid())}, compulite{1};

private:
    uint16_t frame = 0;
};

// Breaks off after each step of a conversation, then comes back and stays.
void Talk(EosConsole& console) {
    const std::string selection = EosConsole::MakeSelection(U"1-3");
    // The first cut, after 2 bytes, falls within the four bytes of the message's length, the
    // second, after 22, within its address. The program must cope with a connection that ends at
    // either place.
    const std::function<void()> steps[] = {
        [&] { console.Send(selection.substr(0, 2)); },
        [&] { console.Send(selection.substr(2, 20)); },
        [&] { console.Send(selection.substr(22)); },
        [&] { EXPECT_THAT(console.Receive(), testing::StartsWith("/eos/")); },
        [&] { console.Select(U""); },
    };
    // Six connections, which break off after 0, 1, 2, 3, 4 and 5 steps.
    for (size_t count = 0; count <= std::size(steps); ++count) {
        console.Accept();
        for (const auto& step : std::span(steps).first(count))
            step();
        console.Disconnect();
    }
    console.Accept();
}

// Is plugged in, sends for a while, and is pulled out.
void Plug(const TemporaryFolder& system) {
    const DmxWidget widget(system);
    // Seven bytes are the whole message: five of framing and two of data.
    EXPECT_EQ(widget.Receive(7), MakeWidgetMessage(3, std::string(2, 0)));
    widget.Send(MakeWidgetMessage(3, "12345"));
    // At 10 milliseconds each this takes about a second. The project must see ten changes during
    // the two times that the widget is plugged in, since no more come afterwards.
    for (char level = 1; level <= 100; ++level) {
        widget.Send(MakeWidgetMessage(5, std::string(2, 0).append(512, level)));
        std::this_thread::sleep_for(5 * moment);
    }
}

TEST(FullLoadTest, EverythingArrivesWholeWhileConsolesAndWidgetsComeAndGo) {
    Datagrams datagrams;
    EosConsole console;
    const TemporaryFolder system;
    std::filesystem::create_directory(system / "tty");

    auto manager = std::make_unique<Base::CommunicationManager>();
    // Adds a provider that uses the loopback adapter.
    const auto add = [&]<typename Kind>(std::unique_ptr<Kind> provider) {
        provider->LoadSettings(
            new Core::PreferencesFile::FilePreferences(new Core::PreferencesFile, U"Group"));
        // The properties belong to the provider, which the manager keeps after the move, so the
        // callers may still use the returned pointers.
        const auto settings = provider->GetProperties();
        for (Core::Types::Property* setting : settings) {
            if (auto* interface = dynamic_cast<Base::NetworkInterfaceProperty*>(setting))
                interface->SetValue(interface->Alternatives.back().Value);
        }
        manager->AddProvider(std::move(provider));
        return settings;
    };
    const auto eos = add(std::make_unique<ETCEos>(*manager));
    // Settings are changed after the provider has been added but before Start, so the connection
    // is made with the final values.
    dynamic_cast<Core::Types::IPAddressProperty&>(*eos[0]).SetText(U"127.0.0.1");
    dynamic_cast<Core::Types::IntProperty&>(*eos[1]).SetValue(console.port);
    add(std::make_unique<EntTecDMXUSBPro>(*manager));
    add(std::make_unique<ArtNet>(*manager, datagrams.sender.port));
    add(std::make_unique<BlackTrax>(*manager));
    add(std::make_unique<SACN>(*manager));
    const auto compulite = add(std::make_unique<CompuliteVC>(*manager, datagrams.compulite.port));
    dynamic_cast<Core::Types::IntProperty&>(*compulite[0]).SetValue(1);
    add(std::make_unique<Kinesys>(*manager));
    add(std::make_unique<PosiStageNet>(*manager));
    const auto lasergraph = add(std::make_unique<LasergraphDSP>(*manager));
    dynamic_cast<Core::Types::StringProperty&>(*lasergraph[1]).SetValue(U"Laser");
    dynamic_cast<Core::Types::StringProperty&>(*lasergraph[2]).SetValue(U"01234567");
    add(std::make_unique<PangolinLD>(*manager));
    manager->Start();
    manager->StartSerialDevices((system / "tty").c_str());

    // Counts the two threads that come to an end by themselves. The sender is not among them, as
    // it runs until it is told to stop.
    std::atomic<int> busy = 2;
    // The threads are declared after all that they use, so they are joined before any of it is
    // destroyed, also when the assertion below ends the test early.
    const std::jthread sending([&](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            datagrams.SendFrame();
            std::this_thread::sleep_for(moment);
        }
    });
    const std::jthread talking([&] {
        Talk(console);
        --busy;
    });
    const std::jthread plugging([&] {
        Plug(system);
        Plug(system);
        --busy;
    });

    auto project = std::make_unique<Project>(*manager);
    const auto limit = std::chrono::steady_clock::now() + std::chrono::minutes(2);
    while (busy > 0 || !project->HasSeenAll()) {
        // After two minutes the message lists how often each key was seen, and a missing key
        // points to the provider that is stuck.
        ASSERT_LT(std::chrono::steady_clock::now(), limit) << project->GetSeen();
        project->TakeFrame();
        std::this_thread::sleep_for(moment);
    }
    // The project goes first, because its destructor still needs the manager to take its handler
    // from the sessions.
    project.reset();
    manager.reset();  // while they go on
}

}  // namespace

}  // namespace Communication::Providers
