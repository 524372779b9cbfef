#include "Core/Networking/FirewallProfileAnalyzer.h"

#include <utility>

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Networking {

namespace {

using Types::String;

String GetProfileName(uint32_t bit) {
    switch (bit) {
        case 1:
            return U"Domain";
        case 2:
            return U"Private";
        case 4:
            return U"Public";
    }
    return String::FormatWithUnsigned(U"{0}", bit).ToString();
}

// What narrows a rule to a part of the traffic; null when nothing does.
String FindRestriction(const FirewallPolicy::Rule& rule) {
    const auto restricts = [](const String& scope) { return !scope.IsEmpty() && scope != U"*"; };
    if (restricts(rule.interfaceTypes) && rule.interfaceTypes != U"All")
        return U"Found rule with interface type(s)";
    if (restricts(rule.localPorts))
        return U"Found rule with local port(s)";
    if (restricts(rule.localAddresses))
        return U"Found rule with local address(es)";
    if (restricts(rule.remotePorts))
        return U"Found rule with remote port(s)";
    if (restricts(rule.remoteAddresses))
        return U"Found rule with remote address(es)";
    return {};
}

}  // namespace

FirewallVerdict FirewallProfileAnalyzer::Analyze() const {
    using enum FirewallVerdict;
    if (!profile.enabled)
        return LogAndReturnStatus(allowed, U"Firewall is currently disabled");
    if (profile.blocksAll)
        return LogAndReturnStatus(allBlocked, U"ALL inbound traffic is currently blocked");

    const FirewallPolicy::Rule* applicable = nullptr;
    for (const FirewallPolicy::Rule& rule : policy.rules) {
        if (!IsApplicable(rule))
            continue;
        if (std::exchange(applicable, &rule))
            return LogAndReturnStatus(notEvaluated, U"Found more than one applicable rule");
        if (const String restriction = FindRestriction(rule); !restriction.IsNull())
            return LogAndReturnStatus(notEvaluated, restriction);
    }
    using enum FirewallPolicy::Rule::Action;
    if (!applicable || applicable->action == other)
        return profile.blocksByDefault
                   ? LogAndReturnStatus(programBlocked, U"Blocked by default action")
                   : LogAndReturnStatus(allowed, U"Allowed by default action");
    const bool blocks = applicable->action == block;
    const String reason = blocks ? U"Blocked by rule \"{0}\"" : U"Allowed by rule \"{0}\"";
    return LogAndReturnStatus(blocks ? programBlocked : allowed,
                              String::FormatWithString(reason, applicable->name).ToString());
}

bool FirewallProfileAnalyzer::IsApplicable(const FirewallPolicy::Rule& rule) const {
    return rule.enabled && (rule.profiles & profile.bit) && rule.inbound &&
           (rule.protocol == 17 || rule.protocol == 256) && !rule.applicationName.IsEmpty() &&
           rule.applicationName.Compare(programPath, false) == 0;
}

FirewallVerdict FirewallProfileAnalyzer::LogAndReturnStatus(FirewallVerdict verdict,
                                                            const String& reason) const {
    static const String texts[] = {
        U"The firewall's {0} profile was not evaluated ({1}).",
        U"The firewall's {0} profile seems to allow incoming traffic: {1}.",
        U"The firewall's {0} profile seems to block incoming traffic for our application: {1}.",
        U"The firewall's {0} profile seems to block incoming traffic for all applications: {1}.",
    };
    const auto level = verdict == FirewallVerdict::programBlocked ? Log::warning : Log::information;
    Log::Write(
        level, U"Core::Networking::FirewallProfileAnalyzer::LogAndReturnStatus",
        String::FormatWithString(texts[static_cast<int>(verdict)], GetProfileName(profile.bit))
            .AddArgument(reason)
            .ToString());
    return verdict;
}

FirewallVerdict InspectFirewall(const FirewallPolicy& policy, const String& programPath) {
    using enum FirewallVerdict;
    FirewallVerdict result = notEvaluated;
    bool any = false;
    for (const FirewallPolicy::Profile& profile : policy.profiles) {
        if (!(policy.currentProfiles & profile.bit))
            continue;
        any = true;
        const auto verdict = FirewallProfileAnalyzer(policy, profile, programPath).Analyze();
        if (verdict == notEvaluated || verdict == allowed)
            return verdict;
        if (result != programBlocked)
            result = verdict;
    }
    if (!any)
        Log::Write(Log::information, U"Core::Networking::InspectFirewall",
                   String::FormatWithUnsigned(U"No firewall profile is current ({0}).",
                                              policy.currentProfiles)
                       .ToString());
    return result;
}

}  // namespace Core::Networking
