/*
 * Plays pictures, laser shows and films through a Video and looks at what its Conduit offers to
 * consumers. Changes made by SetFile, SetSize, Play or Pause are followed by Pass, the tick that
 * puts them into effect. Pictures and laser frames are there right after that tick, whereas films
 * arrive from another thread and have to be awaited with TickUntil.
 */
#include <chrono>
#include <thread>

#include "Device.h"
#include "Model/RealTime/Video.h"
#include "Support/Clip.h"
#include "Support/PngBytes.h"

namespace Model::RealTime {
namespace {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::Uuid;

class Videos : public Simulation {
protected:
    // The picture is saved under a fixed name and renamed afterwards, so SaveToFile does not meet
    // the name under test, such as red.PNG.
    void SavePicture(const std::string& name, uint32_t color) {
        const Ref<Image> picture = Image::Create({}, 2, 2);
        std::fill_n(picture->GetBgraPixels(), 4, color);
        ASSERT_TRUE(picture->SaveToFile(folder.Get("saved.png")));
        std::filesystem::rename(folder / "saved.png", folder / name);
    }
    // Ten frames of one white point, whose blue is the number of the frame.
    void PlayLaserShow() {
        std::string bytes;
        for (char frame = 0; frame < 10; ++frame) {
            // A section is a header of 32 bytes and a single point of 8, 40 in all. Byte 7 is the
            // format, byte 25 the low byte of the number of points, and the last three are blue,
            // green and red.
            std::string section = "ILDA" + std::string(36, 0);
            section[7] = 5;
            section[25] = 1;
            section[37] = frame;
            section[38] = section[39] = '\xFF';
            bytes += section;
        }
        folder.Put("show.ild", bytes);
        video->SetFile(folder.Get("show.ild"));
        Pass(1);
    }
    int GetLaserFrameAfter(int milliseconds) {
        Pass(milliseconds);
        return video->Conduit->GetLaserImage()->Points.at(0).blue;
    }
    // Films are decoded on a thread of their own.
    bool TickUntil(const std::function<bool()>& done) {
        // The real sleep gives the decoder time to work, and Pass moves the simulated clock along
        // with it. The limit of 20000 rounds, at least 20 s, turns a film that does not arrive
        // into a failure instead of a hang.
        for (int round = 0; round < 20000 && !done(); ++round) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Pass(1);
        }
        return done();
    }

    // Members are destroyed in reverse order, so the video goes before the folder that holds its
    // files.
    TemporaryFolder folder;
    Ref<Video> video = Video::Create(Uuid::CreateRandom(), U"Left", 16, 8);
};

TEST_F(Videos, APictureIsShownAtTheSizeAskedFor) {
    SavePicture("red.PNG", 0xFFFF0000);
    video->SetFile(folder.Get("red.PNG"));
    Pass(16);
    const Ref<Image> first = video->Conduit->GetImage();
    ASSERT_TRUE(first);
    EXPECT_EQ(first->GetBgraPixels()[16 * 8 - 1], 0xFFFF0000);
    video->SetSize(0, 0);
    Pass(16);
    EXPECT_FALSE(video->Conduit->GetImage());
    video->SetSize(4, 4);
    Pass(16);
    EXPECT_EQ(video->Conduit->GetImage()->width, 4u);
    // Holding on to the first image keeps its identifier available for comparison after the video
    // has dropped it.
    EXPECT_NE(video->Conduit->GetImage()->identifier, first->identifier);
}

TEST_F(Videos, AStillIsDarkWhereItIsClear) {
    const struct {
        int colorType;
        std::string pixel;
        uint32_t shown;
    } cases[] = {{6, {"\xFF\xFF\xFF\0", 4}, 0xFF000000},
                 {6, "\xFF\x40\x80\x80", 0xFF802040},
                 {6, "\xFF\x40\x80\xFF", 0xFFFF4080},
                 {4, {"\xFF\0", 2}, 0xFF000000},  // as many programs store a white logo
                 {4, "\xFF\xFF", 0xFFFFFFFF}};
    for (const auto& [colorType, pixel, shown] : cases) {
        const std::string name = std::to_string(shown) + ".png";
        // The zero in front of the pixel is the filter byte with which each row of a PNG begins.
        folder.Put(name, MakePng(1, 1, 8, colorType, '\0' + pixel));
        video->SetFile(folder.Get(name));
        Pass(16);
        ASSERT_TRUE(video->Conduit->GetImage());
        EXPECT_EQ(*video->Conduit->GetImage()->GetBgraPixels(), shown);
    }
}

TEST_F(Videos, WhatCannotBeOpenedShowsNothingAndIsNotTriedAgain) {
    SavePicture("good.png", 0xFFFF0000);
    const Clip halfFloats(folder, "exr.png", "size=4x4", "-frames:v 1 -c:v exr -f rawvideo");
    // Each round first shows a good picture, so an empty conduit proves that the failed file
    // replaced it. late.png has to stay last, because the code after the loop sets the same name
    // again once the file exists.
    for (const char* name : {"missing.mp4", "missing.ild", "exr.png", "late.png"}) {
        video->SetFile(folder.Get("good.png"));
        Pass(16);
        video->SetFile(folder.Get(name));
        Pass(16);
        EXPECT_FALSE(video->Conduit->GetImage()) << name;
    }
    SavePicture("late.png", 0xFFFF0000);
    video->SetFile(folder.Get("late.png"));
    Pass(16);
    EXPECT_FALSE(video->Conduit->GetImage());

    PlayLaserShow();
    video->SetFile(nullptr);
    Pass(16);
    EXPECT_FALSE(video->Conduit->GetLaserImage());
}

TEST_F(Videos, ALaserShowLoopsPausesAndRewinds) {
    PlayLaserShow();
    // A frame lasts 40 ms, so 360 ms lead to frame 9, which stays until 399. At 400 the show
    // starts over.
    EXPECT_EQ(GetLaserFrameAfter(360), 9);
    EXPECT_EQ(GetLaserFrameAfter(39), 9);  // as long as the others
    EXPECT_EQ(GetLaserFrameAfter(1), 0);
    video->Pause();
    // A pause takes effect at the next tick, after that tick's time has been played: 170 / 40
    // gives frame 4. In the same way, the 5000 ms before the tick that resumes are not played, and
    // 45 more make 215, which is frame 5.
    EXPECT_EQ(GetLaserFrameAfter(170), 4);
    EXPECT_EQ(GetLaserFrameAfter(5000), 4);
    video->Play();
    EXPECT_EQ(GetLaserFrameAfter(5000), 4);
    EXPECT_EQ(GetLaserFrameAfter(45), 5);
    video->Pause();
    video->Rewind();
    Pass(1);
    EXPECT_EQ(GetLaserFrameAfter(200), 0);
    video->Play();
    video->SetLaserFrameRate(100);
    Pass(1);
    // At 100 frames a second each lasts 10 ms, so 35 ms reach frame 3.
    EXPECT_EQ(GetLaserFrameAfter(35), 3);
}

TEST_F(Videos, AFilmLoopsByItself) {
    const Clip clip(folder, "film.mov", "size=16x8:rate=20", "-frames:v 3 -c:v mjpeg");
    video->SetFile(folder.Get("film.mov"));
    Pass(1);
    const Ref<Image> image = video->Conduit->GetImage();
    ASSERT_TRUE(image);
    // Pictures are drawn into the image fetched above, so its revision can be watched without
    // asking the conduit again. The clip has three frames, and a revision past 6 stands for more
    // than two rounds.
    EXPECT_TRUE(TickUntil([&] { return image->revision > 6; }));
}

TEST_F(Videos, AFilmShowsItsFirstPictureThoughItIsPausedFromTheStart) {
    const Clip clip(folder, "film.mov", "size=16x8:rate=20", "-frames:v 3 -c:v mjpeg");
    video->SetFile(folder.Get("film.mov"));
    // The pause comes before the first tick, so the film is opened while already paused.
    video->Pause();
    Pass(1);
    const Ref<Image> image = video->Conduit->GetImage();
    ASSERT_TRUE(image);
    EXPECT_TRUE(TickUntil([&] { return image->revision > 0; }));
}

TEST_F(Videos, ARenamedPlayerKeepsItsConsumers) {
    struct : Communication::Base::MediaStreamConsumer {
        void HandleMediaStreamClosed(Communication::Base::MediaStream&) override { ++closed; }
        int closed = 0;
    } early, late;
    EXPECT_EQ(communication.OpenMediaStream({}, U"VideoPlayers/Left", early).Conduit,
              video->Conduit);
    video->SetName(U"Right");
    EXPECT_FALSE(communication.OpenMediaStream({}, U"VideoPlayers/Left", late).Conduit);
    EXPECT_TRUE(communication.OpenMediaStream({}, U"VideoPlayers/Right", late).Description ==
                U"Video Players - Right");
    EXPECT_EQ(early.closed, 0);
    // This releases the player while both consumers are still in scope, as closing the stream
    // calls back into them.
    video = nullptr;
    EXPECT_EQ(early.closed, 1);
}

}  // namespace
}  // namespace Model::RealTime
