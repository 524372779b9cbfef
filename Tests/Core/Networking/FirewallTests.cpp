/*
 * Feeds made-up policies to InspectFirewall and compares its verdict and its last log line with a
 * table, then checks how a FirewallMonitor changes its mind when traffic arrives. The fixture is
 * itself the sink of the log, so messages end up in lines, where the tests read them.
 */
#include "Core/Networking/Firewall.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "Core/Log.h"
#include "Core/Networking/FirewallProfileAnalyzer.h"

namespace Core::Networking {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Profile = FirewallPolicy::Profile;
using Rule = FirewallPolicy::Rule;

class FirewallTests : public testing::Test, Log::Sink {
protected:
    FirewallTests() {
        // Initialize logs a line at once, which is removed so that tests see only their own. The
        // members exist before this body runs, so OnLine may already use lines.
        Log::Initialize(nullptr, this);
        lines.clear();
    }
    // Has to happen before lines is destroyed, since OnLine adds to it.
    ~FirewallTests() override { Log::Shutdown(); }
    void OnLine(int, const Types::String&, const Types::String& message) override {
        lines.push_back(message.ToUtf8().get());
    }

    std::vector<std::string> lines;
};

TEST_F(FirewallTests, JudgesTheCurrentProfiles) {
    const Profile open{.bit = 2, .blocksByDefault = false};
    // blocksAll is set to show that it has no effect in a disabled profile.
    const Profile off{.bit = 2, .enabled = false, .blocksAll = true};
    const Profile domain{.bit = 1}, home{.bit = 2}, shut{.bit = 4, .blocksAll = true};
    const Rule allow{.applicationName = U"C:\\Lumivex.EXE", .name = U"Lights"};
    // Changes a copy of the allowing rule, so that a case states only what is different about it.
    const auto with = [&](auto change) {
        Rule rule = allow;
        change(rule);
        return rule;
    };
    const Rule block = with([](Rule& rule) { rule.action = Rule::Action::block; });

    // The most permissive current profile decides: domain blocks and open does not, which gives
    // allowed, and domain beside shut gives programBlocked rather than allBlocked. A single
    // matching rule overrides the default action in both directions, but not blocksAll. Two
    // matching rules, or one limited to local ports, give notEvaluated. Among the rules that must
    // be passed over, protocol 6 is TCP, and profiles 5 is 4 + 1, which lacks the 2 of home.
    const struct {
        std::vector<Profile> profiles;
        std::vector<Rule> rules;
        FirewallVerdict verdict;
        const char* lastLine;
    } cases[] = {
        {{off},
         {},
         FirewallVerdict::allowed,
         "Private profile seems to allow incoming traffic: Firewall is currently disabled."},
        {{domain, open},
         {},
         FirewallVerdict::allowed,
         "Private profile seems to allow incoming traffic: Allowed by default action."},
        {{domain, home},
         {},
         FirewallVerdict::programBlocked,
         "Private profile seems to block incoming traffic for our application: Blocked by default "
         "action."},
        {{domain, shut},
         {},
         FirewallVerdict::programBlocked,
         "Public profile seems to block incoming traffic for all applications: ALL inbound"},
        {{shut}, {allow}, FirewallVerdict::allBlocked, "ALL inbound traffic is currently blocked."},
        {{home}, {allow}, FirewallVerdict::allowed, "Allowed by rule \"Lights\"."},
        {{open}, {block}, FirewallVerdict::programBlocked, "Blocked by rule \"Lights\"."},
        {{home},
         {allow, block},
         FirewallVerdict::notEvaluated,
         "Private profile was not evaluated (Found more than one applicable rule)."},
        {{home},
         {with([](Rule& rule) { rule.localPorts = U"6454"; })},
         FirewallVerdict::notEvaluated,
         "Found rule with local port(s)"},
        {{home},
         {with([](Rule& rule) {
             // Both values mean "no restriction", so the rule applies as if they were not set.
             rule.interfaceTypes = U"All";
             rule.remoteAddresses = U"*";
         })},
         FirewallVerdict::allowed,
         "Allowed by rule"},
        // None of these concerns UDP to this program in this network.
        {{home},
         {with([](Rule& rule) { rule.protocol = 6; }),
          with([](Rule& rule) { rule.inbound = false; }),
          with([](Rule& rule) { rule.enabled = false; }),
          with([](Rule& rule) { rule.profiles = 5; }),
          with([](Rule& rule) { rule.applicationName = {}; })},
         FirewallVerdict::programBlocked,
         "Blocked by default action"},
        {{}, {}, FirewallVerdict::notEvaluated, "No firewall profile is current (0)."},
    };
    for (const auto& each : cases) {
        FirewallPolicy policy{.profiles = each.profiles, .rules = each.rules};
        for (const Profile& profile : each.profiles)
            policy.currentProfiles |= profile.bit;
        // The path differs from that in the rules by case alone, which must not matter.
        EXPECT_EQ(InspectFirewall(policy, U"c:\\lumivex.exe"), each.verdict) << each.lastLine;
        // lines keeps growing over the cases, so only its end belongs to this one.
        EXPECT_THAT(lines.back(), HasSubstr(each.lastLine));
    }
}

TEST_F(FirewallTests, TrustsTrafficMoreThanTheVerdict) {
    FirewallMonitor blocked(FirewallVerdict::programBlocked);
    EXPECT_TRUE(blocked.SeemsBlocked());
    blocked.OnIncomingTraffic();
    // The second call must not log the message again.
    blocked.OnIncomingTraffic();
    EXPECT_FALSE(blocked.SeemsBlocked());
    // A monitor that starts out as allowed has nothing to correct and logs nothing.
    FirewallMonitor(FirewallVerdict::allowed).OnIncomingTraffic();
    EXPECT_THAT(lines,
                ElementsAre("Incoming traffic received; assuming firewall is no longer blocking."));
}

}  // namespace

}  // namespace Core::Networking
