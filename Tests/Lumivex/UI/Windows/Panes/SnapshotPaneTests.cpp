/*
 * Checks that the tiles of the snapshot pane, clicked or chosen by key, start the right snapshot.
 * Pane and test share one playback object, whose current sequence tells what plays.
 */
#include "UI/Windows/Panes/SnapshotPane.h"

#include "Lumivex/UI/Gx/GraphicsTest.h"  // opens the resource pack
#include "Model/Base/Dmx/Snapshot.h"
#include "Model/Base/Project/Project.h"
#include "Support/Desktop.h"

namespace UI::Windows {
namespace {

using Model::Base::Snapshot;

class SnapshotPaneTest : public DesktopTest {
protected:
    Snapshot* Add(Core::Types::String name) {
        Snapshot* snapshot = project.Snapshots.Add(std::make_unique<Snapshot>(&project, 25));
        snapshot->Name.Set(std::move(name), false);
        return snapshot;
    }
    bool Plays(const Snapshot* snapshot) {
        // Input takes effect only while messages are pumped, hence the wait. Null stands for no
        // snapshot playing.
        return PumpUntil([&] { return playback.GetSequence() == snapshot; });
    }

    Model::Base::Project project;
    Support::ProjectCoordinator coordinator;
    Support::SnapshotPlayback playback{project, coordinator};
};

TEST_F(SnapshotPaneTest, TilesPlayInTheOrderOfTheirNamesAndARemovedOneLosesTheHighlight) {
    // Added out of order on purpose of the check: by number the tiles are Look 2, Look 3, Look 10,
    // while plain text order would put Look 10 first.
    const Snapshot *last = Add(U"Look 10"), *first = Add(U"Look 2"), *second = Add(U"Look 3");
    auto* pane = new SnapshotPane(project, playback);
    ASSERT_TRUE(pane->Create({}, U"Snapshots", 0, 100, 100, 600, 200));
    pane->SetVisible(true);
    ASSERT_TRUE(PumpUntil([&] { return pane->HasFocus(); }));
    const auto click = [&](int32_t tile) {
        // Tiles are 120 wide and are hit in the middle, so tile 3 is clicked at x 420. It follows
        // the three snapshots and plays none.
        const auto [x, y] = pane->ToScreen({tile * 120 + 60, 40});
        Do("mousemove " + std::to_string(x) + " " + std::to_string(y) + " click 1");
    };
    pane->PlayFirst();
    EXPECT_EQ(playback.GetSequence(), first);
    click(3);
    EXPECT_TRUE(Plays(nullptr));
    click(1);
    EXPECT_TRUE(Plays(second));

    // The index counts in order of adding, so 2 is Look 3, which is playing. The selection then
    // falls to the last tile, and Left leads to Look 10.
    project.Snapshots.RemoveAt(2);
    Settle();
    Do("key Left Return");  // from the tile of the consoles
    EXPECT_TRUE(Plays(last));
    pane->DestroyHandle();
}

}  // namespace
}  // namespace UI::Windows
