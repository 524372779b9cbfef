#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Platform::Network {

// A network adapter that is up. IPv4 only; addresses are in host order (127.0.0.1 is 0x7F000001).
struct Interface {
    struct Address {
        uint32_t address;
        uint32_t mask;
    };

    std::string name;  // such as "eth0"; stays the same from run to run
    uint32_t index = 0;
    bool multicast = false;
    bool loopback = false;
    std::vector<Address> addresses;
};

// In the system's order, but the loopback adapter comes last: whoever takes the first one wants to
// reach other computers.
std::vector<Interface> ListInterfaces();

}  // namespace Platform::Network
