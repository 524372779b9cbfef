/*
 * Checks the loopback adapter's entry in the list of host interfaces, and that its address is left
 * out of the list of host addresses.
 */
#include "Core/Networking/Network.h"

#include <gtest/gtest.h>
#include <net/if.h>

#include "Support/PrintString.h"

namespace Core::Networking {

namespace {

// The only adapter that every computer has.
TEST(NetworkTests, ListsTheLoopbackAdapterLastAndNotAmongTheAddresses) {
    const auto interfaces = Network::EnumerateHostInterfaces();
    ASSERT_FALSE(interfaces.empty());
    const Network::HostInterface& loopback = interfaces.back();
    EXPECT_EQ(loopback.name, U"lo");
    EXPECT_EQ(loopback.description, U"lo (127.0.0.1)");
    EXPECT_EQ(loopback.index, if_nametoindex("lo"));
    EXPECT_EQ(loopback.address, 0x7F000001);
    EXPECT_TRUE(loopback.noMulticast);

    for (const auto& address : Network::EnumerateHostIPAddresses())
        EXPECT_NE(address.address, 0x7F000001);
}

}  // namespace

}  // namespace Core::Networking
