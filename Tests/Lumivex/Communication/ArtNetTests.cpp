/*
 * Hands Art-Net packets straight to HandleDatagram, without a network, and checks what reaches the
 * manager: which universes it lists, their names and their levels. An inbox bound to a universe
 * collects the changes, and TakeChanges writes them into levels that the test keeps.
 */
#include "Communication/Providers/ArtNet.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/UniverseInbox.h"
#include "Packets.h"
#include "Support/PrintString.h"

namespace Communication::Providers {

namespace {

using Base::Universe;
using testing::Each;
using testing::SizeIs;

class ArtNetTest : public testing::Test {
protected:
    void Send(const std::string& packet, uint32_t sender = 1) {
        provider.HandleDatagram(nullptr, sender, 6454,
                                reinterpret_cast<const uint8_t*>(packet.data()),
                                uint32_t(packet.size()));
    }

    Base::CommunicationManager manager;
    ArtNet provider{manager};
};

TEST_F(ArtNetTest, ShowsTheLevelsOfTheFirstSender) {
    Base::UniverseInbox inbox(manager);
    Universe::Levels levels;
    // 0x0512 is net 5, sub-net 1, universe 2, thus 5 * 256 + 1 * 16 + 2 = 1298 in the key.
    Send(MakeArtDmx(0x0512, ""), 1);
    EXPECT_THAT(manager.GetUniverseEntries(), SizeIs(0));  // nothing to show yet
    Send(MakeArtDmx(0x0512, std::string(512, 40)), 1);
    ASSERT_TRUE(inbox.Bind(manager.FindUniverseByKey(U"ArtNet/1298")));
    inbox.TakeChanges(levels);
    EXPECT_THAT(levels.live, Each(40));

    // Sender 2 is ignored while sender 1 has the universe. The packet with 513 levels is dropped
    // whole, so slot 3 stays at 40, and the one with 3 levels changes slots 0 to 2 only.
    Send(MakeArtDmx(0x0512, std::string(512, 50)), 2);
    Send(MakeArtDmx(0x0512, std::string(513, 60)), 1);
    Send(MakeArtDmx(0x0512, std::string(3, 70)), 1);
    inbox.TakeChanges(levels);
    EXPECT_EQ(levels.live[2], 70);
    EXPECT_EQ(levels.live[3], 40);

    const Universe::Entry names = manager.GetUniverseEntries().at(0);
    EXPECT_EQ(names.Description, U"ArtNet Universe 2, Sub-Net 1, Net 5 (Input 1)");
    EXPECT_EQ(names.ShortName, U"ArtNet000050102");
    EXPECT_EQ(names.Number, 1298);
}

TEST_F(ArtNetTest, DropsDamagedPackets) {
    const std::string whole = MakeArtDmx(1, std::string(512, 70));
    for (size_t size = 0; size < whole.size(); ++size)
        Send(whole.substr(0, size));
    // Bytes 0 and 7 are the two ends of the "Art-Net" mark with its closing zero; 8 and 9 are the
    // operation code.
    for (const size_t offset : {0, 7, 8, 9}) {
        std::string damaged = whole;
        ++damaged[offset];
        Send(damaged);
    }
    EXPECT_THAT(manager.GetUniverseEntries(), SizeIs(0));
    EXPECT_TRUE(provider.IsReceiving());
    // Sends more port addresses than are accepted: the list stops growing at 4,096 universes.
    for (int portAddress = 0; portAddress < 5'000; ++portAddress)
        Send(MakeArtDmx(uint32_t(portAddress), "1"));
    EXPECT_THAT(manager.GetUniverseEntries(), SizeIs(4'096));
}

}  // namespace

}  // namespace Communication::Providers
