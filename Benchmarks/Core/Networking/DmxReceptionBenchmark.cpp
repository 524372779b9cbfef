// The processor time of a thread that receives 1,000 universes at 44 Hz, in units of what a bare
// loop around recvfrom needs for the same datagrams.

#include <arpa/inet.h>
#include <netinet/in.h>
#include <pthread.h>
#include <sys/socket.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <thread>

#include "Core/Networking/UDPSocket.h"

using Core::Networking::UDPSocket;

namespace {

// Addresses are kept in host byte order, so that a universe's number can simply be added; Send
// converts them.
constexpr uint32_t localhost = 0x7F000001;
constexpr uint32_t firstGroup = 0xEFFF0001;
constexpr int loopbackIndex = 1;
// One call of Play thus sends 44,000 datagrams, and a measurement counts four such calls.
constexpr int universes = 1000, rate = 44, rounds = 4;
constexpr size_t packetSize = 530;

// Counts the datagrams that a thread receives and tells the processor time it has used.
struct Meter : UDPSocket::Handler {
    void HandleDatagram(UDPSocket*, uint32_t, uint16_t, const uint8_t*, uint32_t) override {
        Count();
    }
    void Count() {
        // Only the receiving thread can name its own processor clock, so it does so at its first
        // datagram. Being the only writer of `received`, it can read the count relaxed.
        if (received.load(std::memory_order_relaxed) == 0)
            pthread_getcpuclockid(pthread_self(), &clock);
        // A load and a store are enough with a single writer and cheaper than an atomic increment.
        // The release publishes `clock` to whoever sees a count above zero.
        received.store(received.load(std::memory_order_relaxed) + 1, std::memory_order_release);
    }
    // Called from another thread. It needs a datagram to have been counted before, and the
    // measured thread to be still alive, as the clock ends with it.
    double GetSeconds() const {
        timespec time{};
        clock_gettime(clock, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    }

    std::atomic<int> received = 0;
    clockid_t clock{};
};

class Console {
public:
    Console() {
        // Sends multicast through the loopback interface. `descriptor` is already open here, as
        // members are initialized before the constructor's body.
        const ip_mreqn through{
            .imr_multiaddr = {}, .imr_address = {}, .imr_ifindex = loopbackIndex};
        setsockopt(descriptor, IPPROTO_IP, IP_MULTICAST_IF, &through, sizeof through);
    }

    // Sends one second of all universes, to one address or each to a group of its own.
    void Play(uint32_t address, int step, uint16_t port) const {
        const char packet[packetSize] = {};
        // Deadlines follow from the start and not from the end of the previous burst, so the time
        // spent sending does not add up. 44 steps of 22,727 microseconds make 0.999988 seconds.
        auto next = std::chrono::steady_clock::now();
        for (int frame = 0; frame < rate; ++frame) {
            // With a step of 0 everything goes to `address`; with 1 the last universe goes to
            // `address` + 999.
            for (int universe = 0; universe < universes; ++universe)
                Send(address + static_cast<uint32_t>(universe * step), port, packet, packetSize);
            next += std::chrono::microseconds(1'000'000 / rate);
            std::this_thread::sleep_until(next);
        }
    }
    void Send(uint32_t address, uint16_t port, const void* data, size_t length) const {
        const sockaddr_in to{.sin_family = AF_INET,
                             .sin_port = htons(port),
                             .sin_addr = {.s_addr = htonl(address)},
                             .sin_zero = {}};
        sendto(descriptor, data, length, 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
    }

private:
    int descriptor = socket(AF_INET, SOCK_DGRAM, 0);
};

// Plays to the meter's thread several times; the least processor time of a second, and what was
// lost.
struct Result {
    double seconds = 1e9;
    int lost = 0;
};
Result Measure(const Console& console, Meter& meter, uint32_t address, int step, uint16_t port) {
    Result result;
    // This round is not measured. It warms up the receiver and makes it set its clock, without
    // which the first GetSeconds would have nothing to read.
    console.Play(address, step, port);
    for (int round = 0; round < rounds; ++round) {
        // The count is read before the clock: this load pairs with the release in Count.
        const int before = meter.received;
        const double start = meter.GetSeconds();
        console.Play(address, step, port);
        result.seconds = std::min(result.seconds, meter.GetSeconds() - start);
        // The counts of successive rounds join up, so a datagram that is read late moves from one
        // round to the next and leaves the sum as it is.
        result.lost += universes * rate - (meter.received - before);
    }
    return result;
}

}  // namespace

int main() {
    const Console console;

    const int bare = socket(AF_INET, SOCK_DGRAM, 0);
    // A burst of 1,000 datagrams carries 530,000 bytes, which should fit while the thread is not
    // scheduled. The system may grant less than is asked for.
    const int bufferSize = 4 << 20;
    setsockopt(bare, SOL_SOCKET, SO_RCVBUF, &bufferSize, sizeof bufferSize);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {}, .sin_zero = {}};
    socklen_t size = sizeof address;
    // Port 0 lets the system pick a free one, which getsockname then tells.
    bind(bare, reinterpret_cast<const sockaddr*>(&address), size);
    getsockname(bare, reinterpret_cast<sockaddr*>(&address), &size);
    Meter bareMeter;
    std::thread loop([&] {
        char data[65'507];
        sockaddr_in from;
        socklen_t fromSize = sizeof from;
        // A datagram of one byte or an error ends the loop; the universes have 530 bytes.
        while (recvfrom(bare, data, sizeof data, 0, reinterpret_cast<sockaddr*>(&from), &fromSize) >
               1)
            bareMeter.Count();
    });
    const Result reference = Measure(console, bareMeter, localhost, 0, ntohs(address.sin_port));
    // Wakes the thread out of recvfrom so that it can be joined. It comes after Measure, which
    // still needs the thread's clock.
    console.Send(localhost, ntohs(address.sin_port), "", 1);
    loop.join();

    const auto manager = Core::EventManager::Create(U"Benchmark");
    bool good = true;
    const auto report = [&](const char* name, const Result& result) {
        const double ratio = result.seconds / reference.seconds;
        // A busy machine with small receive buffers makes any loop lose datagrams.
        const bool bad = ratio > 3 || (result.lost > 0 && reference.lost == 0);
        std::printf("%-50s %5.2f  %d lost (bare loop: %d)%s\n", name, ratio, result.lost,
                    reference.lost, bad ? "  TOO BAD" : "");
        good &= !bad;
    };
    {
        // Declared before the socket and so destroyed after it, because the socket holds on to it
        // as its handler.
        Meter meter;
        UDPSocket socket;
        socket.Open(manager.get(), &meter, 0);
        report("1,000 universes to one socket",
               Measure(console, meter, localhost, 0, socket.GetPort()));
    }
    {
        Meter meter;
        UDPSocket socket;
        socket.Open(manager.get(), &meter, 0);
        // The groups are joined before anything is sent to them. A failed join fails the benchmark
        // but does not stop it.
        for (uint32_t i = 0; i < universes; ++i)
            good &= socket.JoinMulticastGroup(loopbackIndex, firstGroup + i);
        report("1,000 universes, each in its multicast group",
               Measure(console, meter, firstGroup, 1, socket.GetPort()));
    }
    return good ? 0 : 1;
}
