#include "Core/Networking/Firewall.h"

#include "Core/Log.h"

namespace Core::Networking {

FirewallVerdict InspectFirewall() {
    // FirewallProfileAnalyzer judges the rules where a program may read them.
    Log::Write(Log::information, U"Core::Networking::InspectFirewall",
               U"The firewall status could not be evaluated (only the system's administrator may "
               U"read the rules).");
    return FirewallVerdict::notEvaluated;
}

void FirewallMonitor::OnIncomingTraffic() {
    if (trafficSeen.load(std::memory_order_relaxed) || trafficSeen.exchange(true))
        return;
    constexpr char32_t category[] = U"Core::Networking::FirewallMonitor::OnIncomingTraffic";
    const FirewallVerdict before = state.exchange(FirewallVerdict::allowed);
    if (before == FirewallVerdict::notEvaluated)
        Log::Write(Log::information, category,
                   U"Incoming traffic received, we do not seem to be blocked by a firewall.");
    else if (before != FirewallVerdict::allowed)
        Log::Write(Log::information, category,
                   U"Incoming traffic received; assuming firewall is no longer blocking.");
}

}  // namespace Core::Networking
