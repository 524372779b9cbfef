/*
 * Feeds hand-made packets to the streaming ACN provider and checks the levels that come out at the
 * other end. Send calls the datagram handler directly, without a socket; the provider merges its
 * sources into a universe, and Take fetches the result through an inbox. Further tests cover
 * damaged packets, the limits on sources, and the range of universes in the settings.
 */
#include "Communication/Providers/SACN.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/UniverseInbox.h"
#include "Core/PreferencesFile.h"
#include "Packets.h"
#include "Support/PrintString.h"

namespace Communication::Providers {

namespace {

using Base::Universe;
using testing::Each;
using testing::ElementsAre;
using testing::SizeIs;

class SACNTest : public testing::Test {
protected:
    void Send(const std::string& packet) {
        // The address and port are the same for all packets, so sources differ only by the
        // identifier inside the packet.
        provider.HandleDatagram(nullptr, 0x0A000001, 5568,
                                reinterpret_cast<const uint8_t*>(packet.data()),
                                uint32_t(packet.size()));
    }
    // What a project shows of the universe that it once found.
    const Universe::Levels& Take() {
        // The universe does not exist before its first levels arrive, so the search is repeated
        // until it is found.
        if (inbox.GetUniverse().IsNil())
            inbox.Bind(manager.FindUniverseByKey(U"BSRE131/1"));
        inbox.TakeChanges(levels);
        return levels;
    }

    Base::CommunicationManager manager;
    SACN provider{manager};
    Base::UniverseInbox inbox{manager};
    Universe::Levels levels;
};

TEST_F(SACNTest, MergesSourcesByPriorityAndLevel) {
    // A mark that no packet sends: while it is still there, no live levels have arrived.
    levels.live.fill(99);
    const std::string low(512, 10), high(512, 20), first("\xC8", 1);
    // The steps build on each other, so their order matters. Source A at 150 beats B at 100
    // although its level is lower; at 99 it loses again. With priority 0 it equals B, and the
    // higher level, 30, wins. Then B claims priority 200 for the first slot alone, so that slot
    // falls to 20 while the second stays at 30.
    const struct {
        const char* what;
        ACNPacket packet;
        int live, second, blind;
    } steps[] = {
        {"priorities alone are no levels",
         {.levels = first, .source = 'P', .startCode = 0xDD},
         99,
         99,
         0},
        {"a look that is only prepared",
         {.levels = high, .source = 'P', .options = 0x80},
         99,
         99,
         20},
        {"the first live source", {.levels = low, .source = 'A'}, 10, 10, 20},
        {"the highest level of equals", {.levels = high, .source = 'B'}, 20, 20, 20},
        {"a higher priority", {.levels = low, .source = 'A', .priority = 150}, 10, 10, 20},
        {"a lower one", {.levels = low, .source = 'A', .priority = 99}, 20, 20, 20},
        {"0 stands for 100",
         {.levels = std::string(512, 30), .source = 'A', .priority = 0},
         30,
         30,
         20},
        {"a priority for one slot",
         {.levels = first, .source = 'B', .startCode = 0xDD},
         20,
         30,
         20},
        {"other start codes", {.levels = high, .source = 'A', .startCode = 0xCC}, 20, 30, 20},
        {"fewer slots", {.levels = std::string(1, 40), .source = 'B'}, 40, 30, 20},
    };
    for (const auto& step : steps) {
        Send(step.packet.Make());
        EXPECT_EQ(Take().live[0], step.live) << step.what;
        EXPECT_EQ(Take().live[1], step.second) << step.what;
        EXPECT_EQ(Take().blind[0], step.blind) << step.what;
    }
    Send(ACNPacket{.levels = std::string(600, 50), .source = 'B', .priority = 200}.MakeDraft());
    EXPECT_EQ(Take().live[511], 50);
}

TEST_F(SACNTest, DropsDamagedPackets) {
    const std::string whole = ACNPacket{.levels = std::string(512, 70)}.Make(),
                      draft = ACNPacket{.levels = std::string(512, 70)}.MakeDraft();
    // 126 bytes reach just past the start code and 90 just past the draft's header, so not one of
    // these packets contains a level.
    for (size_t size = 0; size <= 126; ++size)
        Send(whole.substr(0, size));
    for (size_t size = 0; size <= 90; ++size)
        Send(draft.substr(0, size));
    // Each byte that must have a certain value.
    for (const size_t offset :
         {0, 1, 2, 3, 4, 12, 13, 18, 21, 40, 43, 117, 118, 119, 121, 122, 125}) {
        std::string damaged = whole;
        ++damaged[offset];
        Send(damaged);
    }
    // A slot count of zero leaves no room even for the start code.
    std::string withoutStartCode = whole;
    withoutStartCode[123] = withoutStartCode[124] = 0;
    Send(withoutStartCode);
    EXPECT_THAT(manager.GetUniverseEntries(), SizeIs(0));
    // The intact packet gets through, which shows that the damage alone kept the others out.
    Send(whole);
    EXPECT_THAT(manager.GetUniverseEntries(), SizeIs(1));
}

TEST_F(SACNTest, HoldsOnlySoManySources) {
    const auto send = [&](int source, int universe, char level) {
        std::string packet = ACNPacket{uint16_t(universe), std::string(1, level)}.Make();
        // The source's identifier begins at byte 22. Two of its bytes are needed to tell 300
        // sources apart.
        packet[22] = char(source);
        packet[23] = char(source >> 8);
        Send(packet);
    };
    // The sources from 256 on send a higher level, which would win if they were admitted. It stays
    // at 1, so a universe takes 256 sources.
    for (int source = 0; source < 300; ++source)
        send(source, 1, source < 256 ? 1 : 2);
    EXPECT_EQ(Take().live[0], 1);
    for (int universe = 0; universe < 17'000; ++universe)
        send(0, universe, 1);
    // Of 16384 places for sources, universe 1 holds 256. The other 16128 go to one universe each,
    // which makes 16129 together with universe 1.
    EXPECT_THAT(manager.GetUniverseEntries(), SizeIs(16'384 - 255));
}

TEST_F(SACNTest, KeepsTheRangeOfUniversesSound) {
    const Core::Types::Ref<Core::Preferences> stored =
        new Core::PreferencesFile::FilePreferences(new Core::PreferencesFile, U"Group");
    const int32_t edited = 60'000;
    stored->SetBinary(U"LastUniverse", &edited, sizeof edited);
    provider.LoadSettings(stored);
    const auto properties = provider.GetProperties();
    // The positions in the list matter here: the first universe is the third property, the last
    // one the fourth.
    auto& first = dynamic_cast<Core::Types::IntProperty&>(*properties.at(2));
    auto& last = dynamic_cast<Core::Types::IntProperty&>(*properties.at(3));
    const auto getRange = [&] { return std::pair(first.GetValue(), last.GetValue()); };
    EXPECT_EQ(getRange(), std::pair(1, 512));
    // The range must be in order and span at most 512 universes. The end that was edited keeps its
    // value and the other follows: a last of 1000 pulls the first up to 1000 - 511 = 489, and a
    // last of 5 pulls it down to 5.
    last.SetValue(16);
    first.SetValue(100);
    EXPECT_EQ(getRange(), std::pair(100, 100));
    last.SetValue(1000);
    EXPECT_EQ(getRange(), std::pair(489, 1000));
    last.SetValue(5);
    EXPECT_EQ(getRange(), std::pair(5, 5));
}

}  // namespace

}  // namespace Communication::Providers
