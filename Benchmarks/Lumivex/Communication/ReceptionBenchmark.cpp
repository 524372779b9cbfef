// 1,000 universes at 44 Hz, half of them over Art-Net and half over sACN, with a project that takes
// their levels 60 times a second. The processor time of all that, in units of what a bare loop
// needs that receives the same datagrams and copies the slots.

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <memory>
#include <thread>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/UniverseInbox.h"
#include "Communication/Providers/ArtNet.h"
#include "Communication/Providers/SACN.h"
#include "Core/PreferencesFile.h"
#include "Tests/Lumivex/Communication/Packets.h"

using namespace Communication;
using Base::Universe;

namespace {

constexpr uint32_t localhost = 0x7F000001;
constexpr int loopbackIndex = 1;
constexpr uint32_t half = 500;
constexpr int rate = 44, seconds = 3;
// 2 x 500 x 44 x 3, that is 132,000 datagrams.
constexpr int total = 2 * half * rate * seconds;

// Takes address and port in host byte order and stores them in network byte order.
sockaddr_in MakeAddress(uint32_t address, uint16_t port) {
    return {.sin_family = AF_INET,
            .sin_port = htons(port),
            .sin_addr = {.s_addr = htonl(address)},
            .sin_zero = {}};
}

// A socket that receives on a free port.
struct Receiver {
    Receiver() {
        const int size = 4 << 20;
        // Bursts of 1,000 datagrams arrive at once, and this gives them room to wait. The system
        // may grant less.
        setsockopt(descriptor, SOL_SOCKET, SO_RCVBUF, &size, sizeof size);
        sockaddr_in address = MakeAddress(0, 0);
        socklen_t length = sizeof address;
        // With port 0 the system chooses a free port, and getsockname reads back which one it was.
        bind(descriptor, reinterpret_cast<sockaddr*>(&address), length);
        getsockname(descriptor, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
    }
    ~Receiver() { close(descriptor); }

    const int descriptor = socket(AF_INET, SOCK_DGRAM, 0);
    uint16_t port;
};

// Plays from a process of its own, whose time does not count. With `toGroups` sACN goes to its
// multicast groups, else everything goes to the one port.
void Play(uint16_t artNetPort, uint16_t acnPort, bool toGroups) {
    // The parent gets the child's number and waits here while its other threads go on receiving.
    // The child gets 0 and becomes the console; it has none of those threads.
    if (const pid_t console = fork()) {
        waitpid(console, nullptr, 0);
        return;
    }
    const int descriptor = socket(AF_INET, SOCK_DGRAM, 0);
    const ip_mreqn through{.imr_multiaddr = {}, .imr_address = {}, .imr_ifindex = loopbackIndex};
    setsockopt(descriptor, IPPROTO_IP, IP_MULTICAST_IF, &through, sizeof through);
    auto next = std::chrono::steady_clock::now();
    for (int frame = 0; frame < rate * seconds; ++frame) {
        // All slots carry the frame's number, so the levels of each universe change with every
        // frame.
        const std::string levels(Universe::slotCount, char(frame));
        for (uint32_t i = 0; i < 2 * half; ++i) {
            // Consecutive datagrams share a number, first over Art-Net and then over sACN: i = 0
            // and 1 give universe 1, and i = 998 and 999 give universe 500.
            const uint32_t number = i / 2 + 1;
            const bool isArtNet = i % 2 == 0;
            const std::string packet =
                isArtNet ? MakeArtDmx(number, levels) : ACNPacket{uint16_t(number), levels}.Make();
            // Art-Net goes to the local address in either case. With groups, sACN universe 500
            // goes to 0xEFFF01F4.
            const sockaddr_in to =
                isArtNet ? MakeAddress(localhost, artNetPort)
                         : MakeAddress(toGroups ? 0xEFFF0000 + number : localhost, acnPort);
            sendto(descriptor, packet.data(), packet.size(), 0,
                   reinterpret_cast<const sockaddr*>(&to), sizeof to);
        }
        // Counting from the previous deadline keeps the rate independent of how long sending
        // takes. 132 frames last 2.999964 seconds.
        next += std::chrono::microseconds(1'000'000 / rate);
        std::this_thread::sleep_until(next);
    }
    // Leaves without running destructors or flushing buffers that were copied from the parent.
    _exit(0);
}

// User and system time of all threads in this process. The console's time is not in it, as
// RUSAGE_SELF leaves out children.
double GetProcessorTime() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    const auto toSeconds = [](const timeval& time) {
        return double(time.tv_sec) + double(time.tv_usec) * 1e-6;
    };
    return toSeconds(usage.ru_utime) + toSeconds(usage.ru_stime);
}

struct Result {
    double processorTime;
    int received;
};

Result MeasureBareLoop() {
    const Receiver receiver;
    int received = 0;
    // As many targets as there are universes, so that the copies spread over as much memory as
    // real levels would. They are filled in turn, by arrival and not by number.
    std::vector<Universe::Slots> universes(2 * half);
    std::thread loop([&] {
        char packet[1'500];
        // The one-byte datagram sent below ends the loop, and so does an error.
        for (ssize_t size; (size = recv(receiver.descriptor, packet, sizeof packet, 0)) > 1;) {
            Universe::Slots& slots = universes[received++ % universes.size()];
            // The slots are the last part of a packet in both protocols, so counting back from its
            // end finds them without looking at the header.
            std::memcpy(slots.data(), packet + size - slots.size(), slots.size());
        }
    });
    const double start = GetProcessorTime();
    Play(receiver.port, receiver.port, false);
    // Read before the loop is stopped, so that stopping does not count.
    const double time = GetProcessorTime() - start;
    const sockaddr_in to = MakeAddress(localhost, receiver.port);
    sendto(receiver.descriptor, "", 1, 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
    // `received` is a plain integer that the thread writes, so it may only be read after joining.
    loop.join();
    return {time, received};
}

// Hears of every write.
struct Counter : Base::Provider {
    using Provider::Provider;
    bool Initialize() override { return true; }
    void Cleanup() override {}
    Status GetStatus() const override { return Status::Running; }
    bool IsReceiving() const override { return false; }
    // Counts calls, which may come from other threads than the one that reads the result, hence
    // the atomic.
    void HandleUniverseChanged(const Universe&, uint8_t) override { ++received; }

    std::atomic<int> received = 0;
};

Result MeasureProviders() {
    Base::CommunicationManager manager;
    uint16_t artNetPort, acnPort;
    {
        // Both sockets are open at the same time, so their ports differ. They close at the end of
        // this block, which leaves the ports free for the providers to bind.
        const Receiver one, other;
        artNetPort = one.port;
        acnPort = other.port;
    }
    auto acn = std::make_unique<Providers::SACN>(manager, acnPort);
    acn->LoadSettings(
        new Core::PreferencesFile::FilePreferences(new Core::PreferencesFile, U"sACN"));
    // The settings are addressed by position. If their order or types change, the casts to
    // references throw std::bad_cast.
    const auto properties = acn->GetProperties();
    auto& interface = dynamic_cast<Core::Types::AlternativesProperty&>(*properties[0]);
    interface.SetValue(interface.Alternatives.back().Value);  // the loopback adapter
    dynamic_cast<Core::Types::IntProperty&>(*properties[3]).SetValue(half);
    auto counter = std::make_unique<Counter>(manager, U"Counter");
    // Moving the pointer into the manager does not move the object, so this reference stays valid
    // for as long as the manager keeps the provider.
    const std::atomic<int>& received = counter->received;
    manager.AddProvider(std::move(acn));
    manager.AddProvider(std::make_unique<Providers::ArtNet>(manager, artNetPort));
    manager.AddProvider(std::move(counter));
    manager.Start();

    // Until it is joined, only the thread below touches this list. Being declared after the
    // manager, the inboxes are destroyed before it.
    std::vector<std::unique_ptr<Base::UniverseInbox>> project;
    std::atomic<bool> playing = true;
    std::thread frames([&] {
        Universe::Levels levels;
        while (playing) {
            // Asks for the universes on every frame until the inboxes exist. They are created in
            // one go once all 1,000 entries are there; with 999 nothing is bound yet. Afterwards
            // the empty list skips this step, so that the manager is not asked again.
            const auto entries = project.size() < 2 * half ? manager.GetUniverseEntries()
                                                           : std::vector<Universe::Entry>{};
            if (entries.size() == 2 * half) {
                for (const Universe::Entry& entry : entries) {
                    project.push_back(std::make_unique<Base::UniverseInbox>(manager));
                    project.back()->Bind(entry.Identifier);
                }
            }
            for (const auto& universe : project)
                universe->TakeChanges(levels);
            // 60 times a second, less the time that the frame itself took.
            std::this_thread::sleep_for(std::chrono::microseconds(16'667));
        }
    });
    // Creating and starting the providers is over by now and does not count.
    const double start = GetProcessorTime();
    Play(artNetPort, acnPort, true);
    const double time = GetProcessorTime() - start;
    // The thread uses the manager and the inboxes, so it must end before they are destroyed.
    playing = false;
    frames.join();
    return {time, received};
}

}  // namespace

int main() {
    Result bare = MeasureBareLoop(), ours = MeasureProviders();
    // Two more rounds. The least time and the highest count are picked independently, so they may
    // stem from different rounds.
    for (int round = 1; round < 3; ++round) {
        const Result nextBare = MeasureBareLoop(), nextOurs = MeasureProviders();
        bare.processorTime = std::min(bare.processorTime, nextBare.processorTime);
        ours.processorTime = std::min(ours.processorTime, nextOurs.processorTime);
        bare.received = std::max(bare.received, nextBare.received);
        ours.received = std::max(ours.received, nextOurs.received);
    }
    // The share relates the processor time to the three seconds of play: 1.5 seconds of it would
    // be half a core.
    const double ratio = ours.processorTime / bare.processorTime,
                 share = ours.processorTime / seconds;
    // A busy machine with small receive buffers makes any loop lose datagrams.
    const bool bad = ratio > 4 || share > 0.75 || (ours.received < total && bare.received == total);
    std::printf("%-50s %5.2f\n%-50s %5.2f\n%-50s %5d of %d (bare loop: %d)\n%s",
                "1,000 universes received, merged and stored", ratio, "their share of one core",
                share, "datagrams", ours.received, total, bare.received, bad ? "TOO BAD\n" : "");
    // Converts to 1 if the result is bad and to 0 otherwise, which makes it the exit code.
    return bad;
}
