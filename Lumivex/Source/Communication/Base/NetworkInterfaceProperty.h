#pragma once

#include "Core/Networking/Network.h"
#include "Core/Types/AlternativesProperty.h"

namespace Communication::Base {

// The network adapter that a provider uses: "Automatic" or one of those that are up. Adapters are
// told apart by their names, which outlive a restart.
class NetworkInterfaceProperty : public Core::Types::AlternativesProperty {
public:
    explicit NetworkInterfaceProperty(Core::Types::PropertyHandler* handler);

    // The value that stands for the adapter to use, also when that one is not up yet.
    int32_t GetChoice() const { return GetValue() ? GetValue() : missing; }

    bool BeginEdit(InlineEditingHost& host, const Core::Windows::Rect& cell) override;

private:
    void AddInterfaces();
    void SetStored(uint32_t stored) override;

    int32_t missing = 0;  // the stored choice when it is none of those that are up
};

// The adapter that a provider listens on: the chosen one, else the one on which something arrived
// last, else the first. For the provider's own thread, which looks again now and then, because
// cables and adapters come and go and addresses come late.
class ListeningInterface {
public:
    void Choose(int32_t choice);  // a value of the property
    // True when groups have to be joined again: on another adapter, or because nothing arrives any
    // more. A switch forgets what was joined when the cable is out for a moment.
    bool LookAgain(bool isReceiving);

    // Index and address are 0 on a computer without any.
    const Core::Networking::Network::HostInterface& Get() const { return current; }

private:
    int32_t choice = 0;
    int32_t heard = 0;  // the one on which something arrived last
    bool wasReceiving = false;
    Core::Networking::Network::HostInterface current{};
};

}  // namespace Communication::Base
