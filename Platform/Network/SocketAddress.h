/*
 * Converts between Endpoint in host order and the system's sockaddr_in in network order: port 80
 * is stored as the bytes 00 50 on any processor.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>

#include "Platform/Network/Socket.h"

namespace Platform::Network {

inline sockaddr_in ToSocketAddress(Endpoint endpoint) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(endpoint.port);
    address.sin_addr.s_addr = htonl(endpoint.address);
    return address;
}

inline Endpoint ToEndpoint(const sockaddr_in& address) {
    return {ntohl(address.sin_addr.s_addr), ntohs(address.sin_port)};
}

}  // namespace Platform::Network
