#pragma once

#include <atomic>
#include <cstdint>

namespace Core::Networking {

enum class FirewallVerdict : int32_t {
    notEvaluated = 0,
    allowed = 1,
    programBlocked = 2,
    allBlocked = 3,
};

// Whether the host's firewall seems to drop what is sent to this program. Logs what it finds.
FirewallVerdict InspectFirewall();

// What is known about the firewall: the verdict, until traffic arrives and proves it wrong. From
// any thread.
class FirewallMonitor {
public:
    explicit FirewallMonitor(FirewallVerdict verdict) : state(verdict) {}

    void OnIncomingTraffic();  // for every datagram and connection; cheap
    bool SeemsBlocked() const { return state.load() >= FirewallVerdict::programBlocked; }

private:
    std::atomic<FirewallVerdict> state;
    std::atomic<bool> trafficSeen = false;
};

}  // namespace Core::Networking
