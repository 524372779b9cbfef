/*
 * Drives media players and video captures on simulated time and looks at what reaches their video
 * conduit. Open writes a project beside the test media, loads it again and starts its first
 * player, so it has to run before Send or GetLaserFrameAfter. Send sets one DMX level and lets a
 * millisecond pass, and GetLaserFrameAfter lets more time pass and reports the laser frame then on
 * show. The remaining tests cover undo and the records of older files.
 */
#include "Model/Base/Media/MediaPlayer.h"

#include <chrono>
#include <thread>

#include "Lumivex/Model/Base/Optics/Records.h"
#include "Lumivex/Model/RealTime/Device.h"
#include "Model/Base/Media/VideoCapture.h"
#include "Model/Base/Project/Project.h"
#include "Model/RealTime/Video.h"
#include "Support/Clip.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using namespace Records;
using Core::Types::String;

// The player pointer belongs to the loaded project and changes with it. Members are destroyed in
// reverse order, so the project goes before the folder that holds its media.
class MediaPlayerTest : public RealTime::Simulation {
protected:
    MediaPlayerTest() {
        // Ten frames of one point, whose blue is the number of the frame.
        std::string show;
        for (char frame = 0; frame < 10; ++frame) {
            // A section has 40 bytes: the 32 of an ILDA header and one point of 8. Byte 7 is the
            // format, byte 25 the low byte of the number of points, and bytes 37 and 38 are the
            // blue and green of the point.
            std::string section = "ILDA" + std::string(36, 0);
            section[7] = 5;
            section[25] = 1;
            section[37] = frame;
            section[38] = '\xFF';
            show += section;
        }
        folder.Put("show.ild", show);
        folder.Put("damaged.mp4", "no film");
    }
    // Saves a project that was made on another machine beside the media, and opens it.
    void Open(std::initializer_list<String> paths, bool patched = true, uint16_t channel = 0) {
        {
            Project made;
            // The universe is added even for an unpatched player, since Send expects one at index
            // 0.
            auto* input = made.DmxUniverses.Add(std::make_unique<DmxUniverse>(&made));
            auto* added = made.MediaPlayers.Add(std::make_unique<MediaPlayer>(&made));
            for (const String& path : paths)
                added->Playlist.Add(std::make_unique<MediaPlayer::PlaylistEntry>(&made, path));
            added->Patch.Set(patched ? input : nullptr, channel, true);
            added->OutputResolution.Set(4, true);
            added->ILDAFrameRate.Set(10, true);
            ProjectSerializationContext context;
            ASSERT_TRUE(made.Save(context, folder.Get("show.v9p")));
        }
        project.reset();
        ProjectDeserializationContext context;
        Project::LoadResult result;
        project = Project::Load(context, folder.Get("show.v9p"), result);
        player = project->MediaPlayers[0];
        player->Start();
        Pass(1);
    }
    void Send(uint16_t channel, uint8_t level) {
        project->DmxUniverses[0]->SetLevel(channel, level);
        Pass(1);
    }
    // Returns the blue of the first point, which is the frame number from 0 to 9, or -1 if there
    // is no laser image.
    int GetLaserFrameAfter(int milliseconds) {
        Pass(milliseconds, 10);
        const auto image = player->GetVideo()->Conduit->GetLaserImage();
        return image ? image->Points.at(0).blue : -1;
    }

    TemporaryFolder folder;
    std::unique_ptr<Project> project;
    MediaPlayer* player = nullptr;
};

// The path has a foreign folder and other letter case, yet leads to show.ild beside the project.
TEST_F(MediaPlayerTest, AConsolePlaysALaserFileBesideTheProject) {
    Open({U"D:\\Shows\\SHOW.ILD"});
    EXPECT_EQ(GetLaserFrameAfter(350), 0);
    // At 10 frames a second, 330 ms are about three frames. Level 10 plays from 0 to 3, levels 5
    // and 200 hold that frame, and 10 goes on to 6. Level 20 ends near 3, where playing on would
    // have reached 9, and 30 shows frame 0. One frame of tolerance is allowed, except for frame 0.
    const std::pair<uint8_t, int> steps[] = {{10, 3}, {5, 3}, {200, 3}, {10, 6}, {20, 3}, {30, 0}};
    for (const auto& [control, frame] : steps) {
        Send(0, control);
        EXPECT_NEAR(GetLaserFrameAfter(330), frame, frame == 0 ? 0 : 1) << int(control);
    }
}

TEST_F(MediaPlayerTest, TheIndexChoosesAmongWhatIsThere) {
    const Clip clip(folder, "film.mov", "size=16x8:rate=20", "-frames:v 3 -c:v mjpeg");
    Open({U"show.ild", U"/gone/film.mov", U"missing.mov", U"damaged.mp4"});
    const auto conduit = player->GetVideo()->Conduit;
    Send(0, 10);
    Send(1, 1);
    const auto image = conduit->GetImage();
    ASSERT_TRUE(image);
    EXPECT_EQ(image->width, 320u);
    // Each round lets a real millisecond pass beside the simulated one, as decoding a film takes
    // real time. The limit on rounds ends the wait if no frames come.
    for (int round = 0; round < 20000 && image->revision < 5; ++round) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Pass(1);
    }
    EXPECT_GE(image->revision, 5u);
    // The playlist has the entries 0 to 3. Index 4 chooses none of them and leaves the current
    // image in place, while 2 and 3 name a missing and a damaged file and clear it.
    Send(1, 4);
    EXPECT_EQ(conduit->GetImage(), image);
    for (const uint8_t index : {2, 3}) {
        Send(1, index);
        EXPECT_FALSE(conduit->GetImage());
    }
    // Index 3 is still chosen, so the new path takes effect without another level being sent.
    player->Playlist[3]->Path.Set(U"show.ild", true);
    EXPECT_EQ(GetLaserFrameAfter(1), 0);
    player->Mode.Set(MediaPlayer::Modes::EightEntries, true);
    // Eight entries share the 256 levels, 32 to each, so 63 is the last level that means entry 1.
    Send(1, 63);
    EXPECT_EQ(player->GetVideo()->GetSettings().File, folder.Get("film.mov"));
}

TEST_F(MediaPlayerTest, PlaysAgainAfterDeleteAndUndo) {
    // Channel 511 is the last of the universe, which leaves no room for an index channel, and the
    // first entry plays.
    Open({U"show.ild"}, true, 511);
    Send(511, 10);
    // The removed player stays alive for undo, so the pointer can still be used. The level remains
    // in the universe, and after undo the player starts from the beginning without a new one.
    project->MediaPlayers.RemoveAt(0);
    EXPECT_FALSE(player->GetVideo());
    project->GetUndo().Undo();
    EXPECT_EQ(GetLaserFrameAfter(350), 3);
}

TEST_F(MediaPlayerTest, AnUnpatchedPlayerStartsWithItsFirstEntry) {
    Open({U"show.ild", U"other.ild"}, false);
    EXPECT_EQ(GetLaserFrameAfter(350), 3);
}

// Both older forms keep the playlist as one text split at the bars. Empty parts are dropped, so
// "|a||b "c"|" gives two entries.
TEST(MediaPlayerRecordTest, OlderFormsHaveEightEntriesAtMost) {
    const auto tagged = ReadTagged<MediaPlayer>(
        Element("VideoPlayer", {TextTag("Name", "Left"), TextTag("Playlist", "|a||b \"c\"|")}));
    const auto streamed = Read<MediaPlayer>(
        std::string(18, 0) + Text("Left") + Bytes(43) + Text("a|b \"c\""), 2022000010, nullptr);
    for (const MediaPlayer* player : {tagged.get(), streamed.get()}) {
        ASSERT_TRUE(player);
        EXPECT_EQ(player->Name.Get(), U"Left");
        EXPECT_EQ(player->Mode, MediaPlayer::Modes::EightEntries);
        EXPECT_EQ(player->ILDAFrameRate, 25);
        ASSERT_EQ(player->Playlist.GetCount(), 2u);
        EXPECT_EQ(player->Playlist[1]->Path.Get(), U"b \"c\"");
    }
}

// A device that cannot be found leaves an image at revision 0, and its names are written back
// unchanged, so saving on another machine loses nothing.
TEST_F(MediaPlayerTest, ACaptureKeepsADeviceThatIsNotThere) {
    Project other;
    const std::string record = Text("Wings") + Text("/etc/passwd") + Bytes(0);
    VideoCapture* capture = other.VideoCaptures.Add(Read<VideoCapture>(record, newest, &other));
    Pass(1);
    EXPECT_EQ(capture->GetVideo()->GetSettings().Width, 640u);
    EXPECT_EQ(capture->GetVideo()->Conduit->GetImage()->revision, 0u);
    EXPECT_EQ(Write(*capture), record);
    capture->InputDevice.Set(U"Other", true);
    EXPECT_EQ(capture->GetVideo()->GetSettings().Device, U"Other");
}

}  // namespace
}  // namespace Model::Base
