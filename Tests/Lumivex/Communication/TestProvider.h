/*
 * Supplies a provider that is always running and never receives, so that tests control what
 * happens. It records the change flags of each universe notice in order. AddTestProvider hands
 * ownership to the manager and returns a reference to use alongside it.
 */
#pragma once

#include <string>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/Provider.h"

// Does nothing by itself; tests write the levels.
struct TestProvider : Communication::Base::Provider {
    using Provider::Provider;

    bool Initialize() override { return true; }
    void Cleanup() override {}
    Status GetStatus() const override { return Status::Running; }
    bool IsReceiving() const override { return false; }
    void HandleUniverseChanged(const Communication::Base::Universe&, uint8_t changes) override {
        heard.push_back(changes);
    }

    std::vector<uint8_t> heard;
};

// Adds a provider to the manager, which owns it.
inline TestProvider& AddTestProvider(Communication::Base::CommunicationManager& manager,
                                     Core::Types::String name = U"Test") {
    auto provider = std::make_unique<TestProvider>(manager, name);
    // Taken before the move, which leaves the pointer empty.
    TestProvider& result = *provider;
    manager.AddProvider(std::move(provider));
    return result;
}
