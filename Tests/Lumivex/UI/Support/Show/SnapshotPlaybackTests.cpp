/*
 * Plays recorded snapshots over the live levels of a small project and checks what a device, a
 * camera and a screen then show. Most tests call Step themselves through StepTo, with times of
 * their choice, so nothing depends on the real clock; the last two start the playback's thread.
 * SetSequence chooses what to play, and GetLevel reads the outcome after applying the overrides. A
 * level of 7 means that the playback has let go of a channel.
 */
#include <gmock/gmock.h>

#include <thread>

#include "Model/Base/Media/TextureGenerator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Support/Show/SnapshotPlayback.h"

namespace UI::Support {
namespace {

using namespace Model::Base;
using namespace std::chrono_literals;
using Core::Imaging::Image;
using testing::ElementsAre;

constexpr uint8_t live = 7;

// One device of three channels from channel 10 on, in a universe that a console holds at 7.
class SnapshotPlaybackTest : public testing::Test, protected ProjectCoordinatorHandler {
protected:
    SnapshotPlaybackTest() {
        device->PatchMode.Set(TextureGenerator::PatchModes::Dimmer, false);
        device->Patch.Set(universe, 10, false);
        for (uint16_t channel = 0; channel < 30; ++channel)
            universe->SetLevel(channel, live);
        coordinator.AddHandler(*this);
    }

    // Records five levels although the device has three channels, so a playback that takes them
    // all would be seen on channel 13.
    Snapshot::Frame MakeFrame(uint32_t time, uint8_t level) const {
        Snapshot::Frame frame;
        frame.TimeOffset = time;
        auto& record = frame.DmxLevelsRecords.emplace_back();
        record.Fixture = device->Identifier;
        record.Mode = device->GetModeIdentifier();
        for (int channel = 0; channel < 5; ++channel)
            record.Levels.Append(level);
        return frame;
    }
    Snapshot* Add(std::vector<Snapshot::Frame> frames, uint32_t duration = 0,
                  bool cameras = false) {
        const DocumentWriteTransactionLock lock(&project);
        return project.Snapshots.Add(
            std::make_unique<Snapshot>(&project, 1000, std::move(frames), duration, cameras));
    }
    // The material listens to the name Stream, which is also the name that the recorded stills
    // carry. The broker belongs to the material and lives as long as it does.
    MediaStreamBroker& AddScreen() {
        Static* screen = project.Objects.Add(std::make_unique<Static>(&project));
        screen->MaterialSlot.Material.Set(std::make_unique<Material>(&project), false);
        Material& material = *screen->MaterialSlot.Material.Get();
        material.VideoStream.Set({{}, U"Stream", {}}, false);
        return material.Broker;
    }
    Snapshot::Frame MakeFrameWithStill(uint32_t time, uint8_t level, uint32_t width) const {
        Snapshot::Frame frame = MakeFrame(time, level);
        frame.MediaStreamRecords.push_back(
            {U"Stream", Image::Create({}, width, 2)->GetImageData()->bytes, {}});
        return frame;
    }
    // Overrides count just after ApplyOverrides, so they are applied here before reading; the lock
    // keeps the playback's thread out meanwhile.
    uint8_t GetLevel(uint16_t channel = 10) {
        const DocumentWriteTransactionLock lock(&project);
        universe->ApplyOverrides();
        return universe->GetEffectiveLevels()[channel];
    }
    // The hour is an arbitrary origin. Playback counts from its first step, so tests begin with 0
    // where the times of frames matter.
    uint8_t StepTo(std::chrono::milliseconds time) {
        playback.Step(SnapshotPlayback::Clock::time_point(1h + time));
        return GetLevel();
    }
    void HandleSnapshotStep(bool restarted) override { starts.push_back(restarted); }

    Project project;
    DmxUniverse* universe = project.DmxUniverses.Add(std::make_unique<DmxUniverse>(&project));
    TextureGenerator* device = project.TextureGenerators.Add(
        std::make_unique<TextureGenerator>(&project, TextureGenerator::Types::Matrix));
    std::vector<bool> starts;
    ProjectCoordinator coordinator;
    // Declared last and so destroyed first, while the project and the coordinator that it uses
    // still exist.
    SnapshotPlayback playback{project, coordinator};
};

// At 1000 the last frame still stands, and 1050 shows the first one again. The new pass counts
// from 1000 and not from that late step: at 1100 the frame for 100 is due, whereas a count from
// 1050 would have reached only 50. 2250 is 250 into the third pass.
TEST_F(SnapshotPlaybackTest, FramesComeAtTheirTimesAndLoopWithoutDrift) {
    playback.SetSequence(Add({MakeFrame(0, 1), MakeFrame(100, 2), MakeFrame(200, 3)}, 1000));
    const std::pair<int, int> levelsAtTimes[] = {{0, 1},    {99, 1},   {100, 2}, {1000, 3},
                                                 {1050, 1}, {1100, 2}, {2250, 3}};
    for (const auto& [time, level] : levelsAtTimes)
        EXPECT_EQ(StepTo(time * 1ms), level) << time;
    EXPECT_THAT(starts, ElementsAre(false, true, true));
}

// 60250 is 250 into a later pass, so the frame for 100 shows. The sixty passes between are
// reported as a single restart, and 61050 brings the second.
TEST_F(SnapshotPlaybackTest, ALoopThatWasHeldUpLeavesOutWhatItHasMissed) {
    playback.SetSequence(Add({MakeFrame(0, 1), MakeFrame(100, 2), MakeFrame(900, 3)}, 1000));
    StepTo(0ms);
    const std::pair<int, int> levelsAtTimes[] = {{60250, 2}, {60290, 2}, {60950, 3}, {61050, 1}};
    for (const auto& [time, level] : levelsAtTimes)
        EXPECT_EQ(StepTo(time * 1ms), level) << time;
    EXPECT_THAT(starts, ElementsAre(false, true, true));
}

TEST_F(SnapshotPlaybackTest, ALookStaysUntilTheNextOneTakesItsPlace) {
    const MediaStreamBroker& screen = AddScreen();
    playback.SetSequence(Add({MakeFrameWithStill(0, 1, 2)}));
    StepTo(0ms);
    playback.SetSequence(Add({MakeFrameWithStill(0, 2, 4)}));
    // The new sequence has been set but not stepped. Until then the old level and the old picture
    // stay, so that there is no gap between two looks.
    EXPECT_EQ(GetLevel(), 1);
    ASSERT_TRUE(screen.GetImage());
    EXPECT_EQ(StepTo(1s), 2);
    EXPECT_EQ(screen.GetImage()->width, 4u);

    // A frame without records takes nothing over. Once it is stepped, the level returns to live
    // and the screen loses its picture.
    playback.SetSequence(Add({Snapshot::Frame()}));
    EXPECT_EQ(GetLevel(), 2);
    EXPECT_EQ(StepTo(2s), live);
    EXPECT_FALSE(screen.GetImage());
}

// A record made in another mode is passed over, so the level of the frame before it remains, even
// at 5 seconds. Channels 9 and 13 lie on either side of the device and stay live.
TEST_F(SnapshotPlaybackTest, OnlyTheChannelsOfADeviceInTheRecordedModeAreTaken) {
    Snapshot::Frame otherMode = MakeFrame(100, 2);
    otherMode.DmxLevelsRecords[0].Mode = Core::Types::Uuid::CreateRandom();
    playback.SetSequence(Add({MakeFrame(0, 1), otherMode}));
    StepTo(0ms);
    EXPECT_THAT((std::vector{GetLevel(9), GetLevel(12), GetLevel(13)}), ElementsAre(live, 1, live));
    EXPECT_EQ(StepTo(5s), 1);

    // A snapshot without any frame gives 0, neither the level shown before nor the live one.
    playback.SetSequence(Add({}));
    EXPECT_EQ(StepTo(6s), 0);
}

TEST_F(SnapshotPlaybackTest, RemovalGivesBackEvenChannelsThatTheDeviceHasLeft) {
    playback.SetSequence(Add({MakeFrame(0, 1)}));
    EXPECT_EQ(StepTo(0ms), 1);
    EXPECT_TRUE(coordinator.SnapshotPlaybackActive);
    // The override lies on channel 10, which the device leaves here. The playback has to release
    // the channels it took, not those the device has now; GetLevel goes on reading channel 10.
    device->Patch.Set(universe, 20, true);
    project.Snapshots.RemoveAt(0);
    EXPECT_FALSE(coordinator.SnapshotPlaybackActive);
    EXPECT_EQ(StepTo(40ms), live);
}

// The camera keeps its own 45 degrees until it is patched. Each recorded value is judged by
// itself: the ambient light of -1 is refused and stays 0.5, while the exposure of 2 from the same
// records is taken.
TEST_F(SnapshotPlaybackTest, APatchedCameraTakesWhatWasSoundlyRecorded) {
    SimulatorView* view =
        project.SimulatorViews.Add(SimulatorView::CreateDefault(&project, 0, {0, 0, 10}, {}));
    Camera& camera = *view->Camera.Get();
    std::vector<Snapshot::Frame> frames(3);
    for (uint32_t index = 0; const float fieldOfView : {20.0f, 30.0f, 200.0f}) {
        frames[index].TimeOffset = index * 100;
        frames[index++].CameraRecords.push_back({camera.Identifier, {}, fieldOfView, -1.0f, 2.0f});
    }
    camera.AmbientLighting.Set(0.5f, false);
    playback.SetSequence(Add(frames, 0, true));
    StepTo(0ms);
    EXPECT_EQ(camera.VerticalFieldOfView, 45.0f);
    camera.Patch.Set(universe, 100, false);
    // This step passes the frame for 100 on its way to the one for 200. The last field of view,
    // 200 degrees, is refused, so the 30 from the frame between must have been applied.
    StepTo(200ms);
    EXPECT_EQ(camera.VerticalFieldOfView, 30.0f);
    EXPECT_EQ(camera.AmbientLighting, 0.5f);
    EXPECT_EQ(camera.ExposureAdjustment, 2.0f);
}

// The second still is as large as the first and becomes a new revision under the same identifier;
// the third is wider and needs a picture of its own.
TEST_F(SnapshotPlaybackTest, StillsOfOneSizeAreRevisionsOfOnePicture) {
    const MediaStreamBroker& screen = AddScreen();
    playback.SetSequence(Add({MakeFrameWithStill(0, 1, 2), MakeFrameWithStill(100, 1, 2),
                              MakeFrameWithStill(200, 1, 4)}));
    // Holding the references keeps earlier pictures alive, so that their identifiers can be
    // compared at the end.
    std::vector<Core::Types::Ref<Image>> shown;
    for (const auto time : {0ms, 100ms, 200ms}) {
        StepTo(time);
        shown.push_back(screen.GetImage());
        ASSERT_TRUE(shown.back());
    }
    EXPECT_EQ(shown[1]->identifier, shown[0]->identifier);
    EXPECT_EQ(shown[1]->revision, 2u);
    EXPECT_NE(shown[2]->identifier, shown[1]->identifier);
    // Without a sequence the picture goes at once, with no further step.
    playback.SetSequence(nullptr);
    EXPECT_FALSE(screen.GetImage());
}

// Waiting for 2, then 1, then 2 needs a wake at 50, one for the restart at 100 and one for the
// frame after it. The limit of 20 seconds makes a thread that sleeps on fail the test rather than
// hang it.
TEST_F(SnapshotPlaybackTest, TheThreadWakesForEachFrameAndForTheRestart) {
    playback.Start();
    playback.SetSequence(Add({MakeFrame(0, 1), MakeFrame(50, 2)}, 100));
    for (const uint8_t level : {2, 1, 2}) {
        const auto limit = SnapshotPlayback::Clock::now() + 20s;
        while (GetLevel() != level) {
            ASSERT_LT(SnapshotPlayback::Clock::now(), limit);
            std::this_thread::sleep_for(1ms);
        }
    }
}

// Each round switches from one snapshot to another and removes the second while it may be in the
// midst of a step. The level must be live right after the removal, so neither 1, 2 nor the 3 of
// the first snapshot may linger or be written late.
TEST_F(SnapshotPlaybackTest, SwitchingAndRemovingWhileItStepsLeavesNoOverride) {
    playback.Start();
    Snapshot* other = Add({MakeFrame(0, 3)});
    playback.SetSequence(other);
    while (GetLevel() != 3)
        std::this_thread::sleep_for(1ms);
    for (int round = 0; round < 1000; ++round) {
        playback.SetSequence(other);
        playback.SetSequence(Add({MakeFrame(0, 1), MakeFrame(0, 2)}, 1));
        // Waits of 0 to 180 microseconds shift the removal against the thread's steps, so that the
        // rounds meet it at different points.
        std::this_thread::sleep_for(round % 10 * 20us);
        // The snapshot at index 0 stays for all rounds; index 1 is the one just added.
        project.Snapshots.RemoveAt(1);
        ASSERT_EQ(GetLevel(), live);
    }
}

}  // namespace
}  // namespace UI::Support
