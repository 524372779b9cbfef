/*
 * Gives network tests a private network and an adapter whose far end the test itself plays. An
 * EmptyNetwork has to be made first and outlive the adapters, which then appear in its namespace
 * instead of the machine's. Send wraps a payload in IP and UDP headers and writes it to the
 * adapter, so that the system receives it as if from a wire.
 */
#pragma once

#include <arpa/inet.h>
#include <fcntl.h>
#include <linux/if_tun.h>
#include <net/if.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>
#include <string>

#include "Packets.h"

// While it lives, this thread and those that it starts have a network of their own, with nothing
// but the loopback adapter.
class EmptyNetwork {
    // Opened before IsMade is initialized, and so before unshare, because it must refer to the
    // network to return to.
    const int former = open("/proc/thread-self/ns/net", O_RDONLY | O_CLOEXEC);

public:
    EmptyNetwork() : IsMade(unshare(CLONE_NEWNET) == 0) {
        if (IsMade)
            SwitchOn("lo");
    }
    EmptyNetwork(const EmptyNetwork&) = delete;
    ~EmptyNetwork() {
        // Only the calling thread goes back, so the object must end on the thread that made it.
        if (IsMade)
            setns(former, CLONE_NEWNET);
        close(former);
    }

    static void SwitchOn(const char* adapter, uint32_t address = INADDR_LOOPBACK) {
        const int control = socket(AF_INET, SOCK_DGRAM, 0);
        ifreq request{};
        strcpy(request.ifr_name, adapter);
        const sockaddr_in own{.sin_family = AF_INET, .sin_addr = {htonl(address)}};
        memcpy(&request.ifr_addr, &own, sizeof own);
        ioctl(control, SIOCSIFADDR, &request);
        // Flags and address share a union in the request, so the address has to be set before this
        // overwrites it.
        request.ifr_flags = IFF_UP;
        ioctl(control, SIOCSIFFLAGS, &request);
        close(control);
    }

    const bool IsMade;  // false where the system does not allow it
};

// An adapter that is plugged in while it lives, with a console at its other end.
class NetworkAdapter {
public:
    explicit NetworkAdapter(const char* name) {
        ifreq request{};
        strcpy(request.ifr_name, name);
        request.ifr_flags = IFF_TUN | IFF_NO_PI;
        IsMade = ioctl(cable, TUNSETIFF, &request) == 0;
        EmptyNetwork::SwitchOn(name, 0x0A000001);
    }
    NetworkAdapter(const NetworkAdapter&) = delete;
    ~NetworkAdapter() { close(cable); }

    void Send(const std::string& packet, uint32_t to, uint16_t port) const {
        // The UDP header adds 8 bytes and the IP header 20: a payload of 100 gives 108 and 128.
        const auto udpSize = uint32_t(packet.size() + 8);
        std::string header = std::string("\x45\0", 2) + MakeNetwork16(udpSize + 20) +
                             std::string("\0\0\0\0\1\x11\0\0\x0A\0\0\2", 12) +
                             MakeNetwork16(to >> 16) + MakeNetwork16(to);
        // The carry is added back before the bits are inverted: 0x1234F becomes 0x2350 and then
        // 0xDCAF.
        uint32_t sum = 0;
        for (size_t i = 0; i < header.size(); i += 2)
            sum += uint32_t(uint8_t(header[i]) << 8 | uint8_t(header[i + 1]));
        header.replace(10, 2, MakeNetwork16(~(sum + (sum >> 16))));
        const std::string whole = header + MakeNetwork16(port) + MakeNetwork16(port) +
                                  MakeNetwork16(udpSize) + MakeNetwork16(0) + packet;
        EXPECT_EQ(write(cable, whole.data(), whole.size()), ssize_t(whole.size()));
    }

    bool IsMade;

private:
    const int cable = open("/dev/net/tun", O_RDWR | O_CLOEXEC);
};
