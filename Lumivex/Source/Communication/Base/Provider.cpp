#include "Communication/Base/Provider.h"

#include "Communication/Base/CommunicationManager.h"

namespace Communication::Base {

using Core::Types::Property;

void Provider::LoadSettings(Core::Types::Ref<Core::Preferences> from) {
    preferences = std::move(from);
    for (const StoredSetting& setting : settings)
        setting.property->LoadFrom(*preferences, setting.key);
}

std::vector<Property*> Provider::GetProperties() const {
    std::vector<Property*> properties;
    for (const StoredSetting& setting : settings)
        properties.push_back(setting.property);
    return properties;
}

Provider::Status Provider::GetNetworkStatus(bool started) const {
    if (!started)
        return Status::NetworkInitFailed;
    return Manager.Firewall.SeemsBlocked() ? Status::PotentiallyBlocked : Status::Running;
}

// Only what was edited is stored: a setting that could not be applied today, such as an adapter
// that is unplugged, stays for another day.
void Provider::OnPropertyEdited(Property& property) {
    for (const StoredSetting& setting : settings) {
        if (setting.property == &property)
            property.SaveTo(*preferences, setting.key);
    }
}

std::vector<Provider*> GetProvidersByName(const CommunicationManager& manager) {
    std::vector<Provider*> providers(manager.GetProviders().begin(), manager.GetProviders().end());
    std::ranges::sort(providers, [](const Provider* a, const Provider* b) {
        return Provider::AlphabeticComparer().Compare(a, b) < 0;
    });
    return providers;
}

}  // namespace Communication::Base
