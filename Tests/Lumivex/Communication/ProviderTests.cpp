/*
 * Checks that a provider's settings survive in the preferences and that a chosen network interface
 * is found again. A Tracker declares one setting for the interface and one for the port; both load
 * from a stored group and write their changes back to it. The interface property keeps the user's
 * choice apart from the value it can show at present.
 */
#include "Communication/Base/Provider.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Communication/Base/NetworkInterfaceProperty.h"
#include "Core/PreferencesFile.h"
#include "Core/Types/IntProperty.h"
#include "NetworkAdapter.h"
#include "Support/EditingHost.h"
#include "Support/PrintString.h"
#include "TestProvider.h"

namespace Communication::Base {

namespace {

using Core::Types::Ref;
using Core::Types::String;
using testing::ElementsAre;

struct Tracker : TestProvider {
    explicit Tracker(CommunicationManager& manager) : TestProvider(manager, U"Tracker") {}

    // Both settings register with the provider as they are constructed, so this order is the order
    // of GetProperties.
    Setting<NetworkInterfaceProperty> interface { *this, U"Interface" };
    Setting<Core::Types::IntProperty> port{*this, U"Port", U"Port number", 6000, 1, 65535};
};

TEST(ProviderTests, KeepSettingsThatTheUserDidNotTouch) {
    const Ref<Core::PreferencesFile> file = new Core::PreferencesFile;
    const Ref<Core::Preferences> stored =
        new Core::PreferencesFile::FilePreferences(file, U"Group");
    const int32_t unplugged = 12345;
    stored->SetBinary(U"Interface", &unplugged, sizeof unplugged);

    CommunicationManager manager;
    Tracker tracker(manager);
    tracker.LoadSettings(stored);
    EXPECT_THAT(tracker.GetProperties(), ElementsAre(&tracker.interface, &tracker.port));
    // An absent interface is shown as 0, yet the choice is remembered. Changing the port must not
    // replace it in the store.
    EXPECT_EQ(tracker.interface.GetValue(), 0);
    EXPECT_EQ(tracker.interface.GetChoice(), unplugged);
    tracker.port.SetValue(7000);

    Tracker later(manager);
    later.LoadSettings(stored);
    EXPECT_EQ(later.port.GetValue(), 7000);
    int32_t kept = 0;
    EXPECT_TRUE(stored->GetBinaryInto(U"Interface", &kept, sizeof kept));
    EXPECT_EQ(kept, unplugged);
}

TEST(ProviderTests, FindTheChosenInterfaceAgain) {
    NetworkInterfaceProperty interface(nullptr);
    const auto present = Core::Networking::Network::EnumerateHostInterfaces();
    ASSERT_EQ(interface.Alternatives.size(), 1 + present.size());
    ListeningInterface used;
    for (size_t i = 0; i < interface.Alternatives.size(); ++i) {
        interface.SetValue(interface.Alternatives[i].Value);
        used.Choose(interface.GetChoice());
        // The first alternative stands for the first interface present, the others follow shifted
        // by one: alternative 2 is interface 1.
        EXPECT_EQ(used.Get().index, present.at(i ? i - 1 : 0).index);
    }
}

TEST(ProviderTests, OfferInterfacesThatWerePluggedInLate) {
    const EmptyNetwork network;
    // The trial adapter is a temporary and is unplugged again before the property is made.
    if (!network.IsMade || !NetworkAdapter("first").IsMade)
        GTEST_SKIP() << "no network adapter can be made here";
    // Made before the adapter is plugged in, so the editor has to look for interfaces anew.
    NetworkInterfaceProperty interface(nullptr);
    const NetworkAdapter adapter("plugged");
    EXPECT_THAT(EditingHost(interface).choice.texts,
                ElementsAre(testing::_, testing::_, String(U"plugged (10.0.0.1)")));
}

}  // namespace

}  // namespace Communication::Base
