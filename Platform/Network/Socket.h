#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

namespace Platform::Network {

// IPv4, both in host order: 127.0.0.1 is 0x7F000001.
struct Endpoint {
    uint32_t address = 0;
    uint16_t port = 0;
};

// Owns a descriptor. None of the sockets below ever blocks.
class Socket {
public:
    Socket() = default;
    explicit Socket(int descriptor) : descriptor(descriptor) {}
    Socket(Socket&& other) noexcept : descriptor(std::exchange(other.descriptor, -1)) {}
    Socket& operator=(Socket&& other) noexcept {
        Socket(std::move(other)).Swap(*this);
        return *this;
    }
    ~Socket();

    explicit operator bool() const { return descriptor >= 0; }
    int Get() const { return descriptor; }

private:
    void Swap(Socket& other) { std::swap(descriptor, other.descriptor); }

    int descriptor = -1;
};

// These give a null socket on failure. Datagram sockets share their port with others that do so.

// Receives what is sent to this computer or broadcast, but no multicast. Port 0: any free one.
Socket OpenDatagramSocket(uint16_t port);
// Receives one multicast group from one adapter and nothing else. The adapter is given by one of
// its addresses or, below 1.0.0.0, by its index; 0 leaves it to the system. The system allows only
// 20 groups on a socket, and would hand unicast to whichever socket came last: hence one for each
// group.
Socket OpenGroupSocket(uint32_t adapter, Endpoint group);
// Waits for the connection, at most the given time.
Socket Connect(Endpoint peer, uint32_t milliseconds);
Socket Listen(uint16_t port);
// The next waiting connection. Refuses it when there is no descriptor left, or it would wait, and
// be reported, for ever.
Socket Accept(int listening, Endpoint& peer);

bool IsListening(int descriptor);
uint16_t GetLocalPort(int descriptor);  // 0 on failure

// Bytes taken, which may be fewer than given; 0 when there is no room now, -1 when there will never
// be.
int64_t Send(int descriptor, const void* data, size_t length);
// Bytes received; 0 when there are none, for now or for ever.
size_t Receive(int descriptor, void* data, size_t length);
// For a descriptor that has hung up: whether all that the other end sent has been received.
bool HasEnded(int descriptor);

// The first IPv4 address of a host name, 0 when there is none. Blocks for as long as that takes.
uint32_t ResolveHost(const char* name);

}  // namespace Platform::Network
