/*
 * Opens IPv4 datagram and stream sockets and moves bytes over them. The functions that open one
 * set up a Socket step by step and return an empty one as soon as a needed step fails, so the
 * destructor closes what was half made. Network sockets are created non-blocking, and Connect does
 * its waiting in poll instead. The transfer and query functions take a bare descriptor, which
 * stays the caller's. Listen and Accept share one spare descriptor, so that a connection can be
 * refused when no other is left.
 */
#include "Platform/Network/Socket.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <memory>
#include <mutex>

#include "Platform/Network/SocketAddress.h"
#include "Platform/System/Clock.h"

namespace Platform::Network {

namespace {

constexpr int socketFlags = SOCK_NONBLOCK | SOCK_CLOEXEC;

bool SetOption(const Socket& socket, int level, int option, int value) {
    return setsockopt(socket.Get(), level, option, &value, sizeof value) == 0;
}

// The option only counts for a bind that follows it. It lets datagram sockets share a port, and a
// listener take its port again while old connections are still fading out.
bool Bind(const Socket& socket, Endpoint local) {
    const sockaddr_in address = ToSocketAddress(local);
    return SetOption(socket, SOL_SOCKET, SO_REUSEADDR, 1) &&
           bind(socket.Get(), reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

// Without the option a socket also hears the groups that any other socket has joined.
Socket OpenBoundDatagramSocket(Endpoint local) {
    Socket socket(::socket(AF_INET, SOCK_DGRAM | socketFlags, IPPROTO_UDP));
    // A bound socket starts to queue datagrams, so the multicast option has to be set before.
    if (!socket || !SetOption(socket, IPPROTO_IP, IP_MULTICAST_ALL, 0) || !Bind(socket, local))
        return {};
    return socket;
}

// A peer that has lost its power never closes: after 10 seconds without an answer it has gone,
// whether it was sent something or not.
bool SetConnectionOptions(const Socket& socket) {
    // A silent connection is probed after 5 seconds and then once a second. The user timeout, in
    // milliseconds, decides when to give up, both on probes and on sent data that is not
    // acknowledged.
    return SetOption(socket, IPPROTO_TCP, TCP_NODELAY, 1) &&
           SetOption(socket, SOL_SOCKET, SO_KEEPALIVE, 1) &&
           SetOption(socket, IPPROTO_TCP, TCP_KEEPIDLE, 5) &&
           SetOption(socket, IPPROTO_TCP, TCP_KEEPINTVL, 1) &&
           SetOption(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, 10'000);
}

// A descriptor to give up when there is no other one left.
struct Spare {
    Spare() { Take(); }
    void Take() { socket = Socket(open("/dev/null", O_RDONLY | O_CLOEXEC)); }

    std::mutex lock;
    Socket socket;
};

Spare& GetSpare() {
    static Spare spare;
    return spare;
}

}  // namespace

Socket::~Socket() {
    if (descriptor >= 0)
        close(descriptor);
}

Socket OpenDatagramSocket(uint16_t port) {
    Socket socket = OpenBoundDatagramSocket({0, port});
    // Consoles send all their universes in one burst, of which the default holds 166. The system
    // grants what its limit allows.
    if (socket)
        SetOption(socket, SOL_SOCKET, SO_RCVBUF, 4 << 20);
    return socket;
}

Socket OpenGroupSocket(uint32_t adapter, Endpoint group) {
    // Bound to the group's address instead of to any address, the socket gets no datagram sent to
    // another destination.
    Socket socket = OpenBoundDatagramSocket(group);
    ip_mreqn membership{};
    membership.imr_multiaddr.s_addr = htonl(group.address);
    if (adapter < 1u << 24)
        membership.imr_ifindex = static_cast<int>(adapter);
    else
        membership.imr_address.s_addr = htonl(adapter);
    if (!socket || setsockopt(socket.Get(), IPPROTO_IP, IP_ADD_MEMBERSHIP, &membership,
                              sizeof membership) != 0)
        return {};
    return socket;
}

Socket Connect(Endpoint peer, uint32_t milliseconds) {
    // The product needs 64 bits: 5000 ms are already 5'000'000'000 ns.
    const int64_t end = System::GetMonotonicNanoseconds() + milliseconds * int64_t{1'000'000};
    Socket socket(::socket(AF_INET, SOCK_STREAM | socketFlags, IPPROTO_TCP));
    const sockaddr_in address = ToSocketAddress(peer);
    if (!socket || !SetConnectionOptions(socket))
        return {};
    if (connect(socket.Get(), reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
        return socket;
    if (errno != EINPROGRESS)
        return {};

    pollfd waiting{socket.Get(), POLLOUT, 0};
    int ready;
    do {
        // Computed anew after each interruption, so that signals do not prolong the wait. It must
        // not become negative, for poll would then wait without limit.
        const int64_t left = std::max<int64_t>(end - System::GetMonotonicNanoseconds(), 0);
        ready = poll(&waiting, 1, static_cast<int>(std::min<int64_t>(left / 1'000'000, INT_MAX)));
    } while (ready < 0 && errno == EINTR);

    int error = 0;
    socklen_t size = sizeof error;
    // poll also reports a refused connection as ready; only SO_ERROR tells how the attempt ended.
    // After a timeout ready is 0.
    if (ready != 1 || getsockopt(socket.Get(), SOL_SOCKET, SO_ERROR, &error, &size) != 0 || error)
        return {};
    return socket;
}

Socket Listen(uint16_t port) {
    Socket socket(::socket(AF_INET, SOCK_STREAM | socketFlags, IPPROTO_TCP));
    if (!socket || !Bind(socket, {0, port}) || listen(socket.Get(), SOMAXCONN) != 0)
        return {};
    // Opens the spare now, before accepted connections can use up the descriptors.
    GetSpare();
    return socket;
}

Socket Accept(int listening, Endpoint& peer) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    Socket socket(accept4(listening, reinterpret_cast<sockaddr*>(&address), &size, socketFlags));
    if (!socket && (errno == EMFILE || errno == ENFILE)) {
        // Closing the spare frees one descriptor, the accepted connection takes it and is closed
        // at the end of its statement, and the spare is opened again. The lock keeps two accepting
        // threads from mixing these steps. The caller still gets an empty socket.
        const std::scoped_lock guard(GetSpare().lock);
        GetSpare().socket = {};
        Socket(accept4(listening, nullptr, nullptr, socketFlags));
        GetSpare().Take();
    }
    if (socket)
        SetConnectionOptions(socket);
    peer = ToEndpoint(address);
    return socket;
}

bool IsListening(int descriptor) {
    int listening = 0;
    socklen_t size = sizeof listening;
    return getsockopt(descriptor, SOL_SOCKET, SO_ACCEPTCONN, &listening, &size) == 0 && listening;
}

uint16_t GetLocalPort(int descriptor) {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(descriptor, reinterpret_cast<sockaddr*>(&address), &size);
    return ToEndpoint(address).port;
}

int64_t Send(int descriptor, const void* data, size_t length) {
    // Without the flag a peer that has gone would end the process by a signal.
    const ssize_t sent = send(descriptor, data, length, MSG_DONTWAIT | MSG_NOSIGNAL);
    return sent < 0 && errno == EAGAIN ? 0 : sent;
}

size_t Receive(int descriptor, void* data, size_t length) {
    return static_cast<size_t>(std::max<ssize_t>(recv(descriptor, data, length, MSG_DONTWAIT), 0));
}

// Peeking leaves the byte for Receive. A byte means there is more to read, 0 an orderly end, and
// EAGAIN a connection that is merely quiet; other errors count as the end.
bool HasEnded(int descriptor) {
    char next;
    const ssize_t waiting = recv(descriptor, &next, 1, MSG_PEEK | MSG_DONTWAIT);
    return waiting == 0 || (waiting < 0 && errno != EAGAIN);
}

uint32_t ResolveHost(const char* name) {
    addrinfo hints{};
    hints.ai_family = AF_INET;
    addrinfo* found = nullptr;
    if (getaddrinfo(name, nullptr, &hints, &found) != 0)
        return 0;
    // Frees the list after the address has been copied out of it. The hint for AF_INET makes the
    // cast below valid.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);
    return ToEndpoint(*reinterpret_cast<const sockaddr_in*>(found->ai_addr)).address;
}

}  // namespace Platform::Network
