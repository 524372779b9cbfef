/*
 * Plays a lighting console for the provider tests: a UDP socket on the loopback network that sends
 * packets and reads replies. The constructor binds it and leaves its port in a public field, so
 * that a test can pass it on to the provider or to a second console.
 */
#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <string>

// A console with an address of its own. As they do, it sends from the port that we listen on.
class DatagramConsole {
public:
    explicit DatagramConsole(uint32_t host, uint16_t wantedPort = 0) {
        const int on = 1;
        // Lets a provider bind the same port next to this socket; it has to be set before bind.
        setsockopt(descriptor, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        const timeval patience{.tv_sec = 20};
        setsockopt(descriptor, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        const ip_mreqn through{.imr_ifindex = int(if_nametoindex("lo"))};
        setsockopt(descriptor, IPPROTO_IP, IP_MULTICAST_IF, &through, sizeof through);

        // Host 1 is the address one above the usual loopback address. With port 0 the system
        // chooses, and getsockname tells which port it took.
        sockaddr_in address = MakeAddress(INADDR_LOOPBACK + host, wantedPort);
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(descriptor, reinterpret_cast<sockaddr*>(&address), size), 0);
        getsockname(descriptor, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
    }
    DatagramConsole(const DatagramConsole&) = delete;
    ~DatagramConsole() { close(descriptor); }

    // To its own port, unless another is given.
    void Send(const std::string& packet, uint32_t to = INADDR_LOOPBACK, uint16_t toPort = 0) const {
        const sockaddr_in address = MakeAddress(to, toPort ? toPort : port);
        sendto(descriptor, packet.data(), packet.size(), 0,
               reinterpret_cast<const sockaddr*>(&address), sizeof address);
    }
    std::string Receive() const {
        std::string packet(1000, 0);
        // After 20 seconds without a packet recv gives -1, which becomes an empty string. Bytes
        // beyond the first 1,000 of a packet are lost.
        packet.resize(size_t(std::max<ssize_t>(recv(descriptor, packet.data(), 1000, 0), 0)));
        return packet;
    }

    uint16_t port;

private:
    static sockaddr_in MakeAddress(uint32_t address, uint16_t port) {
        return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(address)}};
    }

    const int descriptor = socket(AF_INET, SOCK_DGRAM, 0);
};
