#include "Communication/Base/NetworkInterfaceProperty.h"

#include <algorithm>
#include <utility>

#include "Application/Settings/Translator.h"
#include "Core/Types/Hash.h"

namespace Communication::Base {

using Application::Translator;
using Core::Networking::Network::HostInterface;

namespace {

constexpr int32_t automatic = 0;

int32_t GetValueOf(const HostInterface& interface) {
    uint32_t hash = Core::Types::Hash::contentSeed;
    Core::Types::Hash::AddString(hash, interface.name);
    return hash == automatic ? 1 : static_cast<int32_t>(hash);
}

}  // namespace

NetworkInterfaceProperty::NetworkInterfaceProperty(Core::Types::PropertyHandler* handler)
    : AlternativesProperty(Translator::Translate(U"Communication", U"Interface"), automatic,
                           handler) {
    AddAlternative(Translator::Translate(U"Common", U"Automatic"), automatic);
    AddInterfaces();
}

void NetworkInterfaceProperty::AddInterfaces() {
    for (const HostInterface& interface : Core::Networking::Network::EnumerateHostInterfaces()) {
        const int32_t value = GetValueOf(interface);
        const auto known = std::ranges::find(Alternatives, value, &Alternative::Value);
        if (known == Alternatives.end())
            AddAlternative(interface.description, value);
        else
            known->Text = interface.description;
    }
}

bool NetworkInterfaceProperty::BeginEdit(InlineEditingHost& host, const Core::Windows::Rect& cell) {
    AddInterfaces();  // that have come up since the start, maybe the one that was chosen
    SetStored(uint32_t(GetChoice()));
    return AlternativesProperty::BeginEdit(host, cell);
}

void NetworkInterfaceProperty::SetStored(uint32_t stored) {
    SetValue(int32_t(stored), true);
    missing = GetValue() == int32_t(stored) ? automatic : int32_t(stored);
}

void ListeningInterface::Choose(int32_t newChoice) {
    choice = newChoice;
    LookAgain(false);
}

bool ListeningInterface::LookAgain(bool isReceiving) {
    const bool fellSilent = std::exchange(wasReceiving, isReceiving) && !isReceiving;
    if (isReceiving) {
        heard = GetValueOf(current);
        // The system may take its time to list them.
        if (choice == automatic || choice == heard)
            return false;
    }
    const auto interfaces = Core::Networking::Network::EnumerateHostInterfaces();
    auto found = std::ranges::find(interfaces, choice, GetValueOf);
    if (found == interfaces.end())
        found = std::ranges::find(interfaces, heard, GetValueOf);
    if (found == interfaces.end())
        found = interfaces.begin();
    const uint32_t former = current.index;
    current = interfaces.empty() ? HostInterface{} : *found;
    return current.index != former || fellSilent;
}

}  // namespace Communication::Base
