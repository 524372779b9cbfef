#include "Core/Networking/Network.h"

#include "Core/Types/IPv4Address.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Network/Interfaces.h"

namespace Core::Networking::Network {

namespace {

Types::String Describe(const Platform::Network::Interface& interface, uint32_t address) {
    return Types::String::Formatter(U"{0} ({1})")
        .AddAsciiArgument(interface.name.c_str())
        .AddArgument(Types::FormatIPv4Address(address))
        .ToString();
}

}  // namespace

std::vector<HostIPAddress> EnumerateHostIPAddresses() {
    std::vector<HostIPAddress> result;
    for (const auto& interface : Platform::Network::ListInterfaces()) {
        for (const auto& [address, mask] : interface.addresses) {
            if (address != 0 && address != 0x7F000001)
                result.push_back({Describe(interface, address), address, mask});
        }
    }
    return result;
}

std::vector<HostInterface> EnumerateHostInterfaces() {
    std::vector<HostInterface> result;
    for (const auto& interface : Platform::Network::ListInterfaces()) {
        const uint32_t address = interface.addresses.front().address;
        if (address != 0)
            result.push_back({Types::String::FromUcs1(interface.name.c_str()),
                              Describe(interface, address), interface.index, address,
                              !interface.multicast});
    }
    return result;
}

uint32_t GetFirstHostAddress() {
    const auto addresses = EnumerateHostIPAddresses();
    return addresses.empty() ? 0 : addresses.front().address;
}

}  // namespace Core::Networking::Network
