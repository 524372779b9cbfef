/*
 * Tests UDPSocket with real datagrams over the loopback interface: order and size, multicast
 * groups on a shared port, and deletion from within a callback. Datagrams are handled through the
 * event manager, and the Listener sorts their texts by receiving socket. A test sends "end" behind
 * its data and waits for it, after which everything sent earlier to the same descriptor has been
 * handled.
 */
#include "Core/Networking/UDPSocket.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>
#include <functional>
#include <map>
#include <semaphore>
#include <string>

#include "Core/Networking/Network.h"

namespace Core::Networking {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr uint32_t localhost = 0x7F000001;
// From 239.0.0.0, apart from those of other runs at the same time.
const uint32_t firstGroup = 0xEF000000 + (getpid() % 0x4000) * 512;

// Keeps what each socket heard, up to a datagram "end".
struct Listener : UDPSocket::Handler {
    void HandleDatagram(UDPSocket* socket, uint32_t, uint16_t, const uint8_t* data,
                        uint32_t length) override {
        const std::string text(data, data + length);
        if (text == "end")
            ended.release();
        else
            heard[socket].push_back(text);
    }

    std::map<UDPSocket*, std::vector<std::string>> heard;
    std::counting_semaphore<> ended{0};
};

class UDPSocketTests : public testing::Test {
protected:
    std::unique_ptr<EventManager> manager = EventManager::Create(U"Test");
    Listener listener;
};

TEST_F(UDPSocketTests, SendsInOrderAndWhole) {
    UDPSocket sender, receiver;
    ASSERT_TRUE(sender.Open(manager.get(), &listener, 0));
    ASSERT_TRUE(receiver.Open(manager.get(), &listener, 0));
    // A socket that is already open refuses and keeps its port.
    EXPECT_FALSE(receiver.Open(manager.get(), &listener, 0));

    // The most that fits: 65,535 bytes less 20 for the IP header and 8 for the UDP header.
    const std::string longest(65'507, 'x');
    const auto send = [&](const std::string& text) {
        return sender.SendTo(localhost, receiver.GetPort(), text.data(),
                             static_cast<uint32_t>(text.size()));
    };
    for (const std::string& text : {std::string("1"), std::string(), longest, std::string("2")})
        EXPECT_TRUE(send(text));
    EXPECT_FALSE(send(longest + "x"));
    EXPECT_TRUE(send("end"));
    listener.ended.acquire();
    // The empty datagram is sent but not handed to the handler, and it must not stop those behind
    // it.
    EXPECT_THAT(listener.heard[&receiver], ElementsAre("1", longest, "2"));

    sender.Close();
    EXPECT_FALSE(send("closed"));
}

// As sACN and two laser protocols do: one port, many groups, more than one socket may join.
TEST_F(UDPSocketTests, SharesAPortWithoutHearingWhatIsForOthers) {
    const uint32_t loopback = if_nametoindex("lo"),
                   first = Network::EnumerateHostInterfaces().front().index;
    UDPSocket universes, lasers;
    ASSERT_TRUE(universes.Open(manager.get(), &listener, 0));
    const uint16_t port = universes.GetPort();
    ASSERT_TRUE(lasers.Open(manager.get(), &listener, port, UDPSocket::Reception::groupsOnly));
    // Linux lets one descriptor join only 20 groups by default, so this many need several. The
    // interface is given by its index here and by its address for lasers.
    for (uint32_t i = 0; i < 300; ++i)
        ASSERT_TRUE(universes.JoinMulticastGroup(first, firstGroup + i));
    // Must take all 300 groups along, as the datagrams below go out through loopback only.
    universes.MoveGroups(loopback);
    EXPECT_TRUE(lasers.JoinMulticastGroup(localhost, firstGroup + 299));
    EXPECT_TRUE(lasers.JoinMulticastGroup(localhost, firstGroup + 300));
    EXPECT_FALSE(lasers.JoinMulticastGroup(localhost, firstGroup + 300));
    EXPECT_TRUE(lasers.JoinMulticastGroup(localhost, firstGroup + 301));
    lasers.LeaveMulticastGroup(localhost, firstGroup + 301);

    std::ifstream table("/proc/net/igmp");
    const std::string joined(std::istreambuf_iterator<char>(table), {});
    const auto isJoined = [&](uint32_t group) {
        char text[9];
        snprintf(text, sizeof text, "%08X", htonl(group));
        return joined.find(text) != std::string::npos;
    };
    // Groups 0 to 299 belong to universes and 299 and 300 to lasers, while 301 was joined and left
    // again.
    for (uint32_t i = 0; i < 302; ++i)
        EXPECT_EQ(isJoined(firstGroup + i), i < 301) << i;

    const int sender = socket(AF_INET, SOCK_DGRAM, 0);
    const ip_mreqn through{.imr_ifindex = static_cast<int>(loopback)};
    // Without this, the system would choose the interface for multicast by its routes.
    setsockopt(sender, IPPROTO_IP, IP_MULTICAST_IF, &through, sizeof through);
    const auto send = [&](uint32_t address, const std::string& text) {
        const sockaddr_in to{
            .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {.s_addr = htonl(address)}};
        sendto(sender, text.data(), text.size(), 0, reinterpret_cast<const sockaddr*>(&to),
               sizeof to);
    };
    send(localhost, "unicast");
    for (uint32_t i : {0, 298, 299, 300, 301})
        send(firstGroup + i, std::to_string(i));
    // One "end" through each descriptor that heard something.
    for (uint32_t i : {0, 298, 299, 300})
        send(firstGroup + i, "end");
    send(localhost, "end");
    // Five were sent, but both sockets joined group 299 and each hears its "end", which makes six.
    for (int i = 0; i < 6; ++i)
        listener.ended.acquire();
    close(sender);
    // The order between descriptors is not fixed, so only the content is compared. lasers must
    // miss "unicast" because it was opened for groups only.
    EXPECT_THAT(listener.heard[&universes],
                testing::UnorderedElementsAre("unicast", "0", "298", "299"));
    EXPECT_THAT(listener.heard[&lasers], testing::UnorderedElementsAre("299", "300"));
}

// The datagram is read after the call that deletes the socket, and others wait behind it.
TEST_F(UDPSocketTests, MayBeDeletedByItsHandler) {
    struct Deleter : UDPSocket::Handler {
        void HandleDatagram(UDPSocket* socket, uint32_t, uint16_t, const uint8_t* data,
                            uint32_t length) override {
            // Comes first on purpose, so that data is read when its socket no longer exists.
            delete socket;
            heard.emplace_back(data, data + length);
            called.release();
        }
        std::vector<std::string> heard;
        std::binary_semaphore called{0};
    } deleter;
    auto* receiver = new UDPSocket;
    ASSERT_TRUE(receiver->Open(manager.get(), &deleter, 0));
    UDPSocket sender;
    ASSERT_TRUE(sender.Open(manager.get(), &listener, 0));
    {
        // Holds the callbacks back until all three datagrams are sent. Otherwise the first could
        // delete receiver while the loop still asks it for its port.
        const auto callbacks = manager->Lock();
        for (const char* text : {"1", "2", "3"})
            sender.SendTo(localhost, receiver->GetPort(), text, 1);
    }
    deleter.called.acquire();
    // sender needs the manager and outlives it as a local variable, so it is closed first. With
    // the manager gone, heard can be read without a callback for "2" or "3" still to come.
    sender.Close();
    manager.reset();
    EXPECT_THAT(deleter.heard, ElementsAre("1"));
}

}  // namespace

}  // namespace Core::Networking
