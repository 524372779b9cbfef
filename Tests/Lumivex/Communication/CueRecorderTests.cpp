/*
 * Checks how the manager lists cue recorders and lets the user record to one of them while they
 * come and go. A recorder is looked up by its Identifier each time, because it may have left since
 * the entries were read. The second test does this from two sides at once: a user thread records
 * without pause while connections open and close.
 */
#include "Communication/Base/CueRecorder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "Communication/Base/CommunicationManager.h"
#include "Core/Networking/TCPSocket.h"
#include "StreamConsole.h"
#include "Support/PrintString.h"

namespace Communication::Base {

namespace {

using Core::Types::String;

struct Desk : CueRecorder {
    explicit Desk(const String& name) : name(name) {}

    // Reads the first value, so it must not be given an empty span. NetworkDesk overrides it and
    // takes one.
    void RecordCue(std::span<const RecordingValue> values) override { recorded = values[0].Value; }
    void ClearRecorder() override {}
    String GetName() const override { return name; }
    bool IsRecordingAvailable() const override { return true; }
    std::vector<RecordingOption> GetRecordingOptions() const override {
        return {{.Name = U"Number"}};
    }
    bool SupportsClearing() const override { return true; }
    bool CanClearNow() const override { return false; }

    const String name;
    String recorded;
};

TEST(CueRecorderTest, RecordsWhereTheUserHasChosenWhileTheConsoleIsThere) {
    CommunicationManager manager;
    Desk nine(U"Desk 9"), ten(U"Desk 10");
    manager.AddCueRecorder(nine);
    manager.AddCueRecorder(ten);
    const auto entries = manager.GetCueRecorderEntries();
    ASSERT_EQ(entries.size(), 2u);
    // Added last but listed first: the names are in the order of text, where "10" comes before
    // "9".
    EXPECT_EQ(entries[0].Name, U"Desk 10");
    EXPECT_TRUE(entries[0].SupportsClearing);
    EXPECT_FALSE(entries[0].CanClearNow);

    const auto list = manager.LockCueRecorders();
    const CueRecorder::RecordingValue value{entries[0].Options[0].Name, U"12"};
    manager.FindCueRecorder(entries[0].Identifier)->RecordCue({&value, 1});
    EXPECT_EQ(ten.recorded, U"12");
    // Has to work while this thread still holds the list from above.
    manager.RemoveCueRecorder(ten);
    EXPECT_EQ(manager.FindCueRecorder(entries[0].Identifier), nullptr);
}

// Offers to record as long as its console is connected and says so.
class NetworkDesk : public Desk, private Core::Networking::TCPSocket::Handler {
public:
    NetworkDesk(CommunicationManager& manager, Core::EventManager& eventManager)
        : Desk(U"Desk"), manager(manager), eventManager(eventManager) {}
    // Closes the socket while the members that its handlers use still exist.
    ~NetworkDesk() { socket.Close(); }

    // Waits until the last connection has ended.
    void Connect(uint16_t port) {
        // Passes at once on the first call, as connected starts as false; after that HandleClose
        // wakes it.
        connected.wait(true);
        socket.Close();
        connected = socket.Connect(&eventManager, this, INADDR_LOOPBACK, port, 1'000);
        EXPECT_TRUE(connected);
    }
    void RecordCue(std::span<const RecordingValue>) override { socket.Send("record", 6); }

private:
    void HandleReceive(Core::Networking::TCPSocket*, Core::IO::Buffer& received) override {
        received.length = 0;
        manager.AddCueRecorder(*this);
    }
    void HandleClose(Core::Networking::TCPSocket*) override {
        // Leaves the list before connected turns false, since Connect may start the next
        // connection right after that.
        manager.RemoveCueRecorder(*this);
        connected = false;
        connected.notify_one();
    }

    CommunicationManager& manager;
    Core::EventManager& eventManager;
    Core::Networking::TCPSocket socket;
    std::atomic<bool> connected = false;
};

TEST(CueRecorderTest, MayLeaveWhileTheUserRecords) {
    CommunicationManager manager;
    const auto eventManager = Core::EventManager::Create(U"Desk");
    NetworkDesk desk(manager, *eventManager);
    StreamConsole console;
    std::atomic<bool> done = false;
    // Declared last, so it ends first: its destructor joins the thread while the desk and the
    // manager still exist. The join needs done to be true.
    const std::jthread user([&] {
        while (!done) {
            // Held over both the search and the call, as HandleClose may want to take the desk out
            // at any moment between them.
            const auto list = manager.LockCueRecorders();
            if (CueRecorder* recorder = manager.FindCueRecorder(desk.Identifier))
                recorder->RecordCue({});
        }
    });
    for (int connection = 0; connection < 200; ++connection) {
        desk.Connect(console.port);
        console.Accept();
        console.Send("I can record");
        // Every other one leaves as soon as it has said so.
        if (connection % 2 == 0) {
            // The thread may have recorded more than once by now, so only the start of the text is
            // certain.
            EXPECT_THAT(console.Receive(), testing::StartsWith("record"));
        }
        console.Disconnect();
    }
    done = true;
}

}  // namespace

}  // namespace Communication::Base
