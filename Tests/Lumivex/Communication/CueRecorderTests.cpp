#include "Communication/Base/CueRecorder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Communication/Base/CommunicationManager.h"
#include "Support/PrintString.h"

namespace Communication::Base {

namespace {

using Core::Types::String;

struct Desk : CueRecorder {
    explicit Desk(const String& name) : name(name) {}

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
    EXPECT_EQ(entries[0].Name, U"Desk 10");
    EXPECT_TRUE(entries[0].SupportsClearing);
    EXPECT_FALSE(entries[0].CanClearNow);

    const auto list = manager.LockCueRecorders();
    const CueRecorder::RecordingValue value{entries[0].Options[0].Name, U"12"};
    manager.FindCueRecorder(entries[0].Identifier)->RecordCue({&value, 1});
    EXPECT_EQ(ten.recorded, U"12");
    manager.RemoveCueRecorder(ten);
    EXPECT_EQ(manager.FindCueRecorder(entries[0].Identifier), nullptr);
}

}  // namespace

}  // namespace Communication::Base
