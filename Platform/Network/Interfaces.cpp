/*
 * Lists the IPv4 adapters that are up and running. The system reports one entry for each address,
 * so entries with the same index are gathered into one Interface with several addresses.
 */
#include "Platform/Network/Interfaces.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <algorithm>
#include <memory>

namespace Platform::Network {

namespace {

// Gives 0 for a null pointer, as an entry may come without a netmask. The caller has made sure
// that the address is IPv4.
uint32_t ToHostOrder(const sockaddr* address) {
    return address ? ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr) : 0;
}

}  // namespace

std::vector<Interface> ListInterfaces() {
    ifaddrs* entries = nullptr;
    if (getifaddrs(&entries) != 0)
        return {};
    // Frees the list on every way out; the loop copies what it keeps.
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(entries, freeifaddrs);

    // One entry for each address; a second address may bear a label such as "eth0:1".
    std::vector<Interface> interfaces;
    for (const ifaddrs* entry = entries; entry; entry = entry->ifa_next) {
        constexpr unsigned up = IFF_UP | IFF_RUNNING;
        // Both flags must be set: an adapter that is switched on but has no link is left out.
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET ||
            (entry->ifa_flags & up) != up)
            continue;
        const uint32_t index = if_nametoindex(entry->ifa_name);
        if (index == 0)
            continue;  // unplugged just now
        auto found = std::ranges::find(interfaces, index, &Interface::index);
        if (found == interfaces.end()) {
            const std::string name = entry->ifa_name;
            // Cuts a label off, so "eth0:1" becomes "eth0"; without a colon, find gives npos and
            // the whole name stays.
            found = interfaces.insert(found, {.name = name.substr(0, name.find(':')),
                                              .index = index,
                                              .multicast = (entry->ifa_flags & IFF_MULTICAST) != 0,
                                              .loopback = (entry->ifa_flags & IFF_LOOPBACK) != 0});
        }
        found->addresses.push_back({ToHostOrder(entry->ifa_addr), ToHostOrder(entry->ifa_netmask)});
    }
    // Stable, so that the system's order survives within both groups.
    std::ranges::stable_partition(interfaces, [](const Interface& each) { return !each.loopback; });
    return interfaces;
}

}  // namespace Platform::Network
