/*
 * Sends and receives UDP datagrams over IPv4 without waiting. Receive lets the system fill a fixed
 * set of buffers in one call and returns views into them, so each call overwrites what the last
 * one returned.
 */
#include "Platform/Network/Datagrams.h"

#include <sys/socket.h>

#include <array>
#include <cerrno>

#include "Platform/Network/SocketAddress.h"

namespace Platform::Network {

// The headers point into the other arrays of the same object, so it must stay where it was built;
// the reader holds it by pointer.
struct DatagramReader::Slots {
    static constexpr size_t count = 32;

    std::array<mmsghdr, count> headers{};
    std::array<iovec, count> parts;
    std::array<sockaddr_in, count> senders;
    std::array<Datagram, count> datagrams;
    std::unique_ptr<uint8_t[]> bytes =
        std::make_unique_for_overwrite<uint8_t[]>(count * maxDatagramSize);

    Slots() {
        for (size_t i = 0; i < count; ++i) {
            // Each slot has room for the largest datagram, so none is cut short.
            parts[i] = {&bytes[i * maxDatagramSize], maxDatagramSize};
            headers[i].msg_hdr.msg_iov = &parts[i];
            headers[i].msg_hdr.msg_iovlen = 1;
            headers[i].msg_hdr.msg_name = &senders[i];
            headers[i].msg_hdr.msg_namelen = sizeof(sockaddr_in);
        }
    }
};

DatagramReader::DatagramReader() = default;

DatagramReader::~DatagramReader() = default;

std::span<const Datagram> DatagramReader::Receive(int descriptor) {
    if (!slots)
        slots = std::make_unique<Slots>();
    const int received =
        recvmmsg(descriptor, slots->headers.data(), Slots::count, MSG_DONTWAIT, nullptr);
    // On failure, also when nothing waits, received is -1: the loop does not run and the span is
    // empty.
    for (int i = 0; i < received; ++i)
        slots->datagrams[i] = {ToEndpoint(slots->senders[i]), &slots->bytes[i * maxDatagramSize],
                               slots->headers[i].msg_len};
    return {slots->datagrams.data(), received > 0 ? static_cast<size_t>(received) : 0};
}

bool SendDatagram(int descriptor, Endpoint destination, const void* data, size_t length) {
    const sockaddr_in address = ToSocketAddress(destination);
    // Only EAGAIN gives false. Other errors count as done, or a caller that tries again on false
    // could be stuck on a datagram that cannot go out.
    return sendto(descriptor, data, length, MSG_DONTWAIT | MSG_NOSIGNAL,
                  reinterpret_cast<const sockaddr*>(&address), sizeof address) >= 0 ||
           errno != EAGAIN;
}

}  // namespace Platform::Network
