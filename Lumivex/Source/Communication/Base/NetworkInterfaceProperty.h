#pragma once

#include "Core/Networking/Network.h"
#include "Core/Types/AlternativesProperty.h"

namespace Communication::Base {

// The network adapter that a provider uses: "Automatic" or one of those that are up. Adapters are
// told apart by their names, which outlive a restart.
class NetworkInterfaceProperty : public Core::Types::AlternativesProperty {
public:
    explicit NetworkInterfaceProperty(Core::Types::PropertyHandler* handler);

    // The chosen adapter, else the first one; index and address are 0 on a computer without any.
    Core::Networking::Network::HostInterface FindInterface() const;
};

}  // namespace Communication::Base
