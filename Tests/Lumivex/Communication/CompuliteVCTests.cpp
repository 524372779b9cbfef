/*
 * Decodes packets into slots in memory and checks that a good packet changes just the slots it has
 * levels for and a bad one changes nothing. The last test keeps a port busy to see that the
 * provider refuses to start.
 */
#include "Communication/Providers/CompuliteVC.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include "Communication/Base/CommunicationManager.h"
#include "Packets.h"

namespace Communication::Providers {

namespace {

using Base::Universe;

bool Decode(const std::string& packet, Universe::Slots& levels) {
    return CompuliteVC::Decode({reinterpret_cast<const uint8_t*>(packet.data()), packet.size()},
                               levels);
}

TEST(CompuliteVCTest, ChangesOnlyTheSlotsThatAPacketHas) {
    const std::string zero(1, 0);
    // Coding 0 holds plain levels. In coding 1, FE is an escape: FE 05 skips five slots, so the
    // level after slot 0 lands in slot 6; FE FF is the level FE itself; FE 01 takes one more byte,
    // and FE 01 00 skips 255 slots. An escape cut off at the end is ignored.
    const struct {
        char coding;
        std::string data;
        std::map<int, int> changed;
    } cases[] = {
        {0, "ab", {{0, 'a'}, {1, 'b'}}},
        {1, "\x10\xFE\x05\x20", {{0, 0x10}, {6, 0x20}}},
        {1,
         "\xFE\xFF"
         "a",
         {{0, 0xFE}, {1, 'a'}}},
        {1, "\xFE\x01" + zero + "a", {{255, 'a'}}},
        {1, "\xFE" + zero + "a", {{0, 'a'}}},
        {1, "\xFE\x01\xFF\xFE\x01" + zero + "a", {}},  // beyond the last slot
        {1, "a\xFE", {{0, 'a'}}},
        {1, "a\xFE\x01", {{0, 'a'}}},
    };
    for (const auto& each : cases) {
        Universe::Slots levels, expected;
        // Neither 0 nor a level of the data, so a slot that is cleared or written by mistake
        // shows.
        levels.fill(7);
        expected.fill(7);
        for (const auto& [slot, level] : each.changed)
            expected[size_t(slot)] = uint8_t(level);
        EXPECT_TRUE(Decode(MakeCompuliteVC(each.coding, each.data), levels));
        EXPECT_EQ(levels, expected) << testing::PrintToString(each.data);
    }
}

TEST(CompuliteVCTest, DropsDamagedPackets) {
    Universe::Slots levels{};
    const std::string whole = MakeCompuliteVC(0, "abc");
    for (size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(Decode(whole.substr(0, size), levels));
    EXPECT_FALSE(Decode(whole + "d", levels));
    EXPECT_FALSE(Decode(MakeCompuliteVC(2, "abc"), levels));
    // Holds for all the refused packets above, so none of them may write a part of its levels
    // before it is refused.
    EXPECT_EQ(levels, Universe::Slots{});
}

TEST(CompuliteVCTest, DoesNotStartWithoutAllItsPorts) {
    const int other = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in address{.sin_family = AF_INET};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(other, reinterpret_cast<sockaddr*>(&address), size), 0);
    getsockname(other, reinterpret_cast<sockaddr*>(&address), &size);
    Base::CommunicationManager manager;
    // The system has picked a free port for the other socket. The provider gets the one below it,
    // so that the next port it needs is taken.
    CompuliteVC provider(manager, uint16_t(ntohs(address.sin_port) - 1));
    EXPECT_FALSE(provider.Initialize());
    EXPECT_EQ(provider.GetStatus(), Base::Provider::Status::NetworkInitFailed);
    close(other);
}

}  // namespace

}  // namespace Communication::Providers
