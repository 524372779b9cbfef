#pragma once

#include <cstdint>
#include <vector>

#include "Core/Networking/Firewall.h"
#include "Core/Types/String.h"

namespace Core::Networking {

// What a firewall does with incoming traffic, as plain data. Profiles are bits: 1 domain, 2
// private, 4 public networks; those of the networks that are connected now are current.
struct FirewallPolicy {
    struct Profile {
        uint32_t bit = 0;
        bool enabled = true;
        bool blocksAll = false;
        bool blocksByDefault = true;
    };
    struct Rule {
        enum class Action { block, allow, other };

        bool enabled = true;
        uint32_t profiles = 7;
        bool inbound = true;
        uint32_t protocol = 256;  // 17 is UDP, 256 any
        Types::String applicationName;
        Types::String name;
        // Empty or "*" when the rule is not restricted.
        Types::String interfaceTypes, localPorts, localAddresses, remotePorts, remoteAddresses;
        Action action = Action::allow;
    };

    uint32_t currentProfiles = 0;
    std::vector<Profile> profiles;
    std::vector<Rule> rules;
};

// Judges one profile: whether UDP datagrams for the program get through.
class FirewallProfileAnalyzer {
public:
    FirewallProfileAnalyzer(const FirewallPolicy& policy, const FirewallPolicy::Profile& profile,
                            Types::String programPath)
        : policy(policy), profile(profile), programPath(std::move(programPath)) {}

    FirewallVerdict Analyze() const;

private:
    bool IsApplicable(const FirewallPolicy::Rule& rule) const;
    FirewallVerdict LogAndReturnStatus(FirewallVerdict verdict, const Types::String& reason) const;

    const FirewallPolicy& policy;
    const FirewallPolicy::Profile& profile;
    Types::String programPath;
};

// The verdict over all current profiles: one that lets traffic through, or cannot be judged,
// decides.
FirewallVerdict InspectFirewall(const FirewallPolicy& policy, const Types::String& programPath);

}  // namespace Core::Networking
