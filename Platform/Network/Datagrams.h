#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "Platform/Network/Socket.h"

namespace Platform::Network {

constexpr uint32_t maxDatagramSize = 65'507;  // what IPv4 leaves after its own and the UDP header

struct Datagram {
    Endpoint sender;
    const uint8_t* data;
    uint32_t length;
};

// Receives several datagrams with one call to the system.
class DatagramReader {
public:
    DatagramReader();
    ~DatagramReader();

    // Those that wait on a socket, as many as fit; they are valid until the next call.
    std::span<const Datagram> Receive(int descriptor);

private:
    struct Slots;
    std::unique_ptr<Slots> slots;  // two megabytes, which sockets that hear nothing never need
};

// False when there is no room now. A datagram that cannot be sent at all is lost, as UDP allows.
bool SendDatagram(int descriptor, Endpoint destination, const void* data, size_t length);

}  // namespace Platform::Network
