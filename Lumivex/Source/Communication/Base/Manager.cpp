/*
 * Builds the communication manager with its providers and sets it going. The order is fixed: all
 * providers are added, each loads the preferences stored under its name, and only then does the
 * manager start, so settings are in place by that time. Serial adapters come last, because they
 * are offered to providers of a started manager, and only if the configuration asks for them.
 */
#include "Communication/Base/Manager.h"

#include "Application/Settings/Configuration.h"
#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/ArtNet.h"
#include "Communication/Providers/BlackTrax.h"
#include "Communication/Providers/CompuliteVC.h"
#include "Communication/Providers/ETCEos.h"
#include "Communication/Providers/EntTecDMXUSBPro.h"
#include "Communication/Providers/Kinesys.h"
#include "Communication/Providers/LasergraphDSP.h"
#include "Communication/Providers/PangolinLD.h"
#include "Communication/Providers/PosiStageNet.h"
#include "Communication/Providers/SACN.h"

namespace Communication::Base::Manager {

std::unique_ptr<CommunicationManager> Create(const Application::Configuration& configuration) {
    auto manager = std::make_unique<CommunicationManager>();
    // Where several have a universe of the same number, projects take that of the first.
    manager->AddProvider(std::make_unique<Providers::ETCEos>(*manager));
    manager->AddProvider(std::make_unique<Providers::EntTecDMXUSBPro>(*manager));
    // If this provider and SACN both have a live universe 1, a project asking for number 1 gets
    // this one, being added earlier. Moving a line can therefore change what existing projects
    // receive.
    manager->AddProvider(std::make_unique<Providers::ArtNet>(*manager));
    manager->AddProvider(std::make_unique<Providers::BlackTrax>(*manager));
    manager->AddProvider(std::make_unique<Providers::SACN>(*manager));
    manager->AddProvider(std::make_unique<Providers::CompuliteVC>(*manager));
    manager->AddProvider(std::make_unique<Providers::Kinesys>(*manager));
    manager->AddProvider(std::make_unique<Providers::PosiStageNet>(*manager));
    manager->AddProvider(std::make_unique<Providers::LasergraphDSP>(*manager));
    manager->AddProvider(std::make_unique<Providers::PangolinLD>(*manager));

    for (Provider* provider : manager->GetProviders())
        provider->LoadSettings(configuration.CreateProviderPreferences(provider->Name));
    manager->Start();
    if (configuration.SupportFTDIDevices.GetValue())
        manager->StartSerialDevices();
    return manager;
}

}  // namespace Communication::Base::Manager
