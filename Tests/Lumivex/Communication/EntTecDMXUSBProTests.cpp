/*
 * Tests the widget provider at two levels. The first tests run the whole manager with widgets on
 * pseudo-terminals, going through the conversation from detection to received levels, and
 * destroying the manager while devices are still being opened. The others hand bytes directly to a
 * box or to the provider, with devices on /dev/null, to check how messages are decoded and which
 * devices are claimed.
 */
#include "Communication/Providers/EntTecDMXUSBPro.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <semaphore>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/UniverseInbox.h"
#include "Communication/Providers/EntTecDMXUSBProBox.h"
#include "Core/PreferencesFile.h"
#include "DmxWidget.h"
#include "Support/PrintString.h"
#include "TestProvider.h"

namespace Communication::Providers {

namespace {

using Base::Universe;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// What the program says on its own: the first message as soon as it has opened a device, the other
// two once the device has answered it.
const std::string getParameters = MakeWidgetMessage(3, std::string(2, 0)),
                  receiveOnChange = MakeWidgetMessage(8, "\1"),
                  getVersion = MakeWidgetMessage(14, "");

TEST(EntTecDMXUSBProTest, ShowsWhatAWidgetReceivesWheneverItIsPluggedIn) {
    const TemporaryFolder system;
    std::filesystem::create_directory(system / "tty");
    Base::CommunicationManager manager;
    auto provider = std::make_unique<EntTecDMXUSBPro>(manager);
    provider->LoadSettings(
        new Core::PreferencesFile::FilePreferences(new Core::PreferencesFile, U"Group"));
    dynamic_cast<Core::Types::StringProperty&>(*provider->GetProperties()[0])
        .SetValue(U"41424344EA91EBC6");
    manager.AddProvider(std::move(provider));
    manager.Start();
    manager.StartSerialDevices((system / "tty").c_str());

    Base::UniverseInbox inbox(manager);
    Universe::Levels levels;
    // The widget lives for one pass, so it is pulled out at the end of the first and plugged in
    // again under the same name for the second.
    for (const char level : {50, 60}) {
        const DmxWidget widget(system);
        // The conversation goes in strict turns, and each answer of the widget brings the next
        // messages of the program. The assertions end the test at the first deviation, as later
        // steps could only run into their timeouts.
        ASSERT_EQ(widget.Receive(getParameters.size()), getParameters);
        widget.Send(MakeWidgetMessage(3, "12345"));
        const std::string setUp = receiveOnChange + getVersion;
        ASSERT_EQ(widget.Receive(setUp.size()), setUp);
        widget.Send(MakeWidgetMessage(14, "\2"));
        const std::string second = MakeWidgetMessage(13, "ABCD") + MakeWidgetMessage(234, "\1\1") +
                                   receiveOnChange + MakeWidgetMessage(145, "\1");
        ASSERT_EQ(widget.Receive(second.size()), second);

        widget.Send(MakeWidgetMessage(235, std::string(2, 0) + level));
        // The program sends this after it has been given levels, so waiting for it makes it
        // possible to look at the universes without a delay. It is 6 bytes long: 5 of framing and
        // 1 of data.
        ASSERT_EQ(widget.Receive(6), MakeWidgetMessage(145, "\1"));
        const auto entries = manager.GetUniverseEntries();
        ASSERT_THAT(entries, SizeIs(2));
        EXPECT_EQ(entries[1].Description, U"EntTec DMX USB Pro 1, Universe 2");
        // Key and description count differently: device 0 and universe 1 in the key are 1 and 2 in
        // the text. The device gets number 0 again in the second pass.
        ASSERT_TRUE(inbox.Bind(manager.FindUniverseByKey(U"EntTecDMXUSBPro/0/1")));
        inbox.TakeChanges(levels);
        EXPECT_EQ(levels.live[0], level);
    }
}

TEST(EntTecDMXUSBProTest, EndsWhileWidgetsAreBeingOpened) {
    struct Witness : TestProvider {
        using TestProvider::TestProvider;
        // Called while the test waits in acquire, hence a semaphore and not a plain flag.
        void HandleVCPDeviceDetected(Base::VCPDevice&) override { found.release(); }
        std::counting_semaphore<> found{0};
    };
    const TemporaryFolder system;
    const DmxWidget first(system, "ttyUSB0"), second(system, "ttyUSB1");
    Base::CommunicationManager manager;
    auto owned = std::make_unique<Witness>(manager, U"Witness");
    // The reference stays usable after the move, since the manager then owns the same object.
    Witness& witness = *owned;
    manager.AddProvider(std::move(owned));
    manager.AddProvider(std::make_unique<EntTecDMXUSBPro>(manager));
    manager.StartSerialDevices((system / "tty").c_str());
    // Returning here destroys the manager before the widgets, which were declared earlier, so both
    // terminals still exist while it shuts down.
    witness.found.acquire();  // the other one follows in a moment
}

class EntTecDMXUSBProBoxTest : public testing::Test {
protected:
    // What the box of a widget without a connection makes of these bytes.
    Universe::Slots Receive(const std::string& bytes) {
        Core::IO::Buffer received;
        // Feeding single bytes makes the box meet each message in every incomplete state. At the
        // end nothing may be left in the buffer, not even noise.
        for (const char byte : bytes) {
            received.Append(&byte, 1);
            box.HandleDataRead(device, received);
        }
        EXPECT_EQ(received.length, 0u);
        Universe::Levels levels;
        Base::UniverseInbox inbox(manager);
        // The box belongs to the fixture and remembers its slots from call to call; only the inbox
        // is new.
        inbox.Bind(manager.FindUniverseByKey(U"EntTecDMXUSBPro/0/0"));
        inbox.TakeChanges(levels);
        return levels.live;
    }

    Base::CommunicationManager manager;
    Base::VCPDriver driver{manager, "/nowhere"};
    Base::VCPDevice device{driver, 0, U"", "/dev/null"};
    EntTecDMXUSBPro provider{manager};
    EntTecDMXUSBProBox box{provider, device};
};

TEST_F(EntTecDMXUSBProBoxTest, ChangesTheSlotsThatTheWidgetNames) {
    const std::string zero(1, 0);
    Universe::Slots expected{};
    expected[0] = 'a';
    expected[1] = 'b';
    // Only the first message counts: a status byte of 0, start code 0, then the slots. Ignored are
    // the noise, a message with status 1, an empty one, a header that promises 65535 bytes and a
    // message of changes that is too short. The header must not make the box wait, or it would
    // swallow what follows.
    EXPECT_EQ(Receive(MakeWidgetMessage(5, zero + zero + "ab") + "noise" +
                      MakeWidgetMessage(5, "\1" + zero + "overrun") + MakeWidgetMessage(5, "") +
                      "\x7E\5\xFF\xFF" + MakeWidgetMessage(9, "\2\1\2")),
              expected);
    // Start block 2, bits 0, 9 and 39, of which the last has no value.
    expected[15] = 'c';
    expected[24] = 'd';
    EXPECT_EQ(Receive(MakeWidgetMessage(9, "\2\1\2" + zero + zero +
                                               "\x80"
                                               "cd")),
              expected);
    // Another start code: no levels, until it is 0 again.
    EXPECT_EQ(Receive(MakeWidgetMessage(5, zero + "\xCC"
                                                  "xyz")),
              expected);
    expected[0] = 'x';
    expected[1] = 'y';
    expected[2] = 'z';
    // This sets slot 0 of block 0, the start code, back to 0. The values x, y and z from the
    // message before have been kept and now appear, beside the older c and d.
    EXPECT_EQ(Receive(MakeWidgetMessage(9, zero + "\1" + std::string(5, 0))), expected);
}

TEST_F(EntTecDMXUSBProBoxTest, LeavesOtherDevicesAlone) {
    // Tells whether the provider claims a device that has sent these bytes. Cleanup comes while
    // the device, which is local, still exists.
    const auto offer = [&](const std::string& bytes) {
        Base::VCPDevice other(driver, 1, U"", "/dev/null");
        Core::IO::Buffer received;
        received.Append(bytes.data(), uint32_t(bytes.size()));
        other.AddHandler(provider);
        provider.HandleDataRead(other, received);
        provider.Cleanup();
        return other.IsClaimed();
    };
    EXPECT_FALSE(offer(std::string(2'000, '\x7E')));
    // Length and label are right, but "!" stands where the end byte belongs.
    EXPECT_FALSE(offer("\x7E\3\1" + std::string(1, 0) + "a!"));
    // The first header promises 255 bytes and only 10 follow. These are a complete message, which
    // must be found in spite of the false start.
    EXPECT_TRUE(offer("\x7E\3\xFF" + std::string(1, 0) + MakeWidgetMessage(3, "12345")));
}

}  // namespace

}  // namespace Communication::Providers
