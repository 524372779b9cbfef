#include "Communication/Base/NetworkInterfaceProperty.h"

#include "Application/Translator.h"
#include "Core/Types/Hash.h"

namespace Communication::Base {

using Application::Translator;
using Core::Networking::Network::HostInterface;

namespace {

constexpr int32_t automatic = 0;

int32_t GetChoice(const HostInterface& interface) {
    uint32_t hash = Core::Types::Hash::contentSeed;
    Core::Types::Hash::AddString(hash, interface.name);
    return hash == automatic ? 1 : static_cast<int32_t>(hash);
}

}  // namespace

NetworkInterfaceProperty::NetworkInterfaceProperty(Core::Types::PropertyHandler* handler)
    : AlternativesProperty(Translator::Translate(U"Communication", U"Interface"), automatic,
                           handler) {
    AddAlternative(Translator::Translate(U"Common", U"Automatic"), automatic);
    for (const HostInterface& interface : Core::Networking::Network::EnumerateHostInterfaces())
        AddAlternative(interface.description, GetChoice(interface));
}

HostInterface NetworkInterfaceProperty::FindInterface() const {
    const auto interfaces = Core::Networking::Network::EnumerateHostInterfaces();
    for (const HostInterface& interface : interfaces) {
        if (GetChoice(interface) == GetValue())
            return interface;
    }
    return interfaces.empty() ? HostInterface{} : interfaces.front();
}

}  // namespace Communication::Base
