// From the network to the picture, without a window.

#include <chrono>
#include <set>
#include <thread>

#include "Communication/Providers/ArtNet.h"
#include "DemoShow/Show.h"
#include "Lumivex/Communication/Packets.h"
#include "Lumivex/Communication/TestProvider.h"
#include "Lumivex/Model/Base/Fixtures/SampleFixtures.h"
#include "Lumivex/UI/Gx/SceneTest.h"
#include "Model/Base/Dmx/DmxInput.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Media/MediaPlayer.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/SelectionQueries.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/RealTime/Video.h"
#include "Support/Clip.h"
#include "UI/Support/Show/ConsoleLink.h"
#include "UI/Support/Show/SnapshotPlayback.h"

namespace UI::Support {
namespace {

using namespace Model::Base;
using Communication::Base::CommunicationManager;
using Communication::Base::Universe;
using Communication::Base::UserSessionHandler;

// Sends levels and selections from a thread of its own.
class Console final : public Communication::Base::UserSession {
public:
    // The universe and the session are registered before the thread starts, since it writes to the
    // one and notifies through the other at once.
    explicit Console(CommunicationManager& network)
        : network(network), universe(AddTestProvider(network), {.Key = U"First", .Number = 0}) {
        network.AddUniverse(universe);
        network.AddUserSession(*this);
        thread = std::jthread([this](std::stop_token stop) {
            // The level is a single byte, so after 255 it starts again at 0 and never stops
            // changing.
            for (uint8_t level = 0; !stop.stop_requested(); ++level)
                Send(level);
        });
    }
    // Assigning an empty thread stops the old one and waits for it. This must come first, or the
    // thread could still send through a universe and a session that are being removed.
    ~Console() {
        thread = {};
        network.RemoveUserSession(*this);
        network.RemoveUniverse(universe);
    }

    Core::Types::String GetDescription() const override { return U"Desk"; }
    int FindUniverseIndex(const Core::Types::Uuid&) const override { return -1; }

private:
    // All slots get the same level, so a test may look at any of them. The channel runs through
    // the eight from 101 to 108: level 10 selects 103.
    void Send(uint8_t level) {
        Universe::Slots levels;
        levels.fill(level);
        universe.WriteLevels(0, levels);
        const std::vector<uint16_t> channels{uint16_t(101 + level % 8)};
        Notify(&UserSessionHandler::HandleFixtureSelection, channels, true);
        std::this_thread::sleep_for(std::chrono::milliseconds(3));
    }

    CommunicationManager& network;
    Universe universe;
    std::jthread thread;
};

// A base of its own, as these must outlive the project.
struct Services {
    const std::unique_ptr<ModelResources> models = ModelResources::Load();
    CommunicationManager network;
    // Takes the network, so it has to be declared after it.
    Model::RealTime::RealTimeManager realTime{network};
};

class ShowDayTest : protected Services, public Gx::SceneTest {
protected:
    // Adds a player with one film and a box whose material shows it. The material belongs to the
    // box in the project, so the reference is good only as long as that box is.
    const Material& AddScreenThatPlays(const Core::Types::String& film) {
        // Held to the end, so other threads see the player and the screen complete or not at all.
        const DocumentWriteTransactionLock lock(project.get());
        auto* player =
            project->MediaPlayers.AddWithoutUndo(std::make_unique<MediaPlayer>(project.get()));
        player->Name.SetWithoutUndo(U"Film");
        player->Playlist.AddWithoutUndo(
            std::make_unique<MediaPlayer::PlaylistEntry>(project.get(), film));
        player->Start();
        Material& screen = *AddBox({4, 3, 0.1f}, {0, 3, 5}).MaterialSlot.Material.Get();
        screen.Luminance.SetWithoutUndo(500);
        // The material finds its stream by the key of the video, so the player must be set up
        // before this line.
        screen.VideoStream.SetWithoutUndo({.Name = player->GetVideo()->Names.Key});
        return screen;
    }
};

TEST_F(ShowDayTest, APacketShowsInTheNextFrame) {
    auto universe = std::make_unique<DmxUniverse>(project.get());
    universe->PatchBase.Edit() = 1;
    project->DmxUniverses.AddWithoutUndo(std::move(universe));
    Add(Samples::MakeProfile(project.get()), {0, 4, 0})
        .Controllers[0]
        ->Patch.Set(project->DmxUniverses[0], 0, false);
    // The box is 0.1 high with its centre at -0.05, so its top is the floor at height 0, 4 below
    // the fixture.
    AddBox({10, 0.1f, 10}, {0, -0.05f, 0});
    LookAt({0, 2, 5}, {0, 0, 0});

    Communication::Providers::ArtNet artNet(network);
    DmxInput input(*project, network);
    // Hands the packet to the receiver directly, without a socket or any waiting. The order is the
    // path of the data: the input takes the levels over, the frame works them out, and the picture
    // shows them. Each runs once, so light that came a frame late would fail the test. The value
    // returned is the green of the middle pixel.
    const auto getFloorAfter = [&](uint8_t level) {
        const std::string packet = MakeArtDmx(0, std::string(512, char(level)));
        artNet.HandleDatagram(nullptr, 1, 6454, reinterpret_cast<const uint8_t*>(packet.data()),
                              uint32_t(packet.size()));
        input.Update();
        realTime.RunFrame();
        return RenderLight(32, 32).GetCentre()[1];
    };
    EXPECT_EQ(getFloorAfter(0), 0);
    EXPECT_GT(getFloorAfter(255), 1);
    // Dark again, so the light follows the packet and does not just stay on.
    EXPECT_EQ(getFloorAfter(0), 0);
}

// All threads of a show at once. What this is for, only the thread sanitizer sees.
TEST_F(ShowDayTest, FramesRunWhileLevelsPlaybackVideoAndSelectionsArrive) {
    const TemporaryFolder folder;
    // One second of film: 25 pictures at 25 a second.
    const Clip clip(folder, "film.mov", "size=32x16:rate=25", "-frames:v 25 -c:v mjpeg");
    project->Network = &network;
    DemoShow::BuildShow(*project);
    const Material& screen = AddScreenThatPlays(folder.Get("film.mov"));
    camera.SetFromCamera(*project->SimulatorViews[0]->Camera.Get());
    options.qualityPreset = 0;

    // Comes before the input, the link and the playback, and so outlives them: levels and
    // selections keep arriving while these are taken down.
    const Console console(network);
    DmxInput input(*project, network);
    ConsoleLink link(*project, network, input);
    ProjectCoordinator coordinator;
    SnapshotPlayback playback(*project, coordinator);
    playback.Start();

    // Sets keep different values only, so a value that repeats in frame after frame does not count
    // as news.
    std::set<uint32_t> levels, selections, pictures;
    constexpr size_t enough = 4;
    const auto getLeast = [&] {
        return std::min({levels.size(), selections.size(), pictures.size()});
    };
    // At least 12 frames, so the playback changes a few times, then on until each set has 4
    // values, but never beyond 500.
    for (int frame = 0; frame < 12 || (frame < 500 && getLeast() < enough); ++frame) {
        // Frames 0 and 6 start the snapshot, 3 and 9 stop it, as odd frames pass null.
        if (frame % 3 == 0)
            playback.SetSequence(frame % 2 ? nullptr : project->Snapshots[0]);
        input.Update();
        link.Update({});
        realTime.RunFrame();
        ASSERT_TRUE(RenderPicture(32, 16).IsFinite());

        // Other threads may be changing the project, so it is read under a lock until the end of
        // the pass.
        const DocumentReadTransactionLock lock(project.get());
        // Levels count only while no snapshot plays, so that those of the playback are not taken
        // for those of the console.
        if (!playback.GetSequence())
            levels.insert(project->DmxUniverses[0]->GetEffectiveLevels()[511]);
        for (Fixture* fixture : Model::Operations::GetSelectionFixturesOperation::Execute(*project))
            selections.insert(fixture->Channel);
        // There may be no picture yet. The revision tells a new one from the one seen before.
        if (const auto picture = screen.Broker.GetImage())
            pictures.insert(picture->revision);
    }
    // The loop also ends after 500 frames, so each set is checked on its own, which shows what
    // failed to arrive.
    EXPECT_GE(levels.size(), enough);
    EXPECT_GE(selections.size(), enough);
    EXPECT_GE(pictures.size(), enough);
}

}  // namespace
}  // namespace UI::Support
