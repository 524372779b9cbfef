#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/String.h"

// What this computer is reached by: its IPv4 addresses, in host order, and the adapters that are
// up. The loopback adapter comes last, so that the first entry reaches other computers if any does.
namespace Core::Networking::Network {

struct HostIPAddress {
    Types::String name;  // for the user: adapter and address
    uint32_t address;
    uint32_t mask;
};

struct HostInterface {
    Types::String name;         // stays the same from run to run
    Types::String description;  // for the user: adapter and address
    uint32_t index;             // what UDPSocket::JoinMulticastGroup takes
    uint32_t address;           // its first
    bool noMulticast;
};

std::vector<HostIPAddress> EnumerateHostIPAddresses();  // without 127.0.0.1
std::vector<HostInterface> EnumerateHostInterfaces();
uint32_t GetFirstHostAddress();  // 0 when there is none

}  // namespace Core::Networking::Network
