/*
 * Drives readers with a clock that stands still until a test or a fake film moves it, and checks
 * which picture is on the image at that moment. LongFilm plays a real encoded clip whose pictures
 * were read beforehand; FakeFilm and HeldFilm replace the decoder, so that the cost of decoding
 * and the moment a read returns are under control. The clock is shared and not set back between
 * tests, so they move it by differences. Pictures are awaited through repeated GetFrame calls, as
 * decoding may lag behind.
 */
#include "Core/Imaging/Video/WMFVideoReader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <semaphore>
#include <vector>

#include "Player.h"
#include "Support/Clip.h"
#include "Support/TemporaryFolder.h"

using namespace Core::Imaging;
using namespace Core::Imaging::Video;

namespace {

// A picture each second for a quarter of an hour and more.
class LongFilm : public testing::Test {
protected:
    static constexpr size_t width = 64, height = 36, length = 1000;

    static void SetUpTestSuite() {
        folder = std::make_unique<TemporaryFolder>();
        const Clip clip(*folder, "long.mp4", "s=64x36:r=1:d=1000",
                        "-c:v libx264 -preset fast -g 30 -pix_fmt yuv420p");
        pictures = clip.Read(width, height);
        ASSERT_EQ(pictures.size(), length);
    }
    static void TearDownTestSuite() { folder.reset(); }

    void SetUp() override {
        reader = WMFVideoReader::Open(folder->Get("long.mp4"), GetNow);
        ASSERT_TRUE(reader);
        reader->SetTarget(image);
    }
    // Moves the clock on and waits for a picture.
    bool PlayTo(size_t picture, int64_t time) {
        now += time;
        // The clock does not move while this polls, so the picture has to be the one shown at
        // exactly that time.
        return PlayUntil(
            [&] { reader->GetFrame(); },
            [&] { return Compare(image->GetPixels(), width * 4, pictures[picture], width) <= 2; });
    }

    static inline std::unique_ptr<TemporaryFolder> folder;
    static inline std::vector<Clip::Picture> pictures;
    const Core::Types::Ref<Image> image = Image::Create({}, width, height);
    std::unique_ptr<WMFVideoReader> reader;
};

// 25 pictures a second with a key frame each 12 seconds. Each picture takes some time to decode.
class FakeFilm : public FakeSource {
public:
    explicit FakeFilm(int64_t cost = 0) : cost(cost) {}
    Result Read(bool) override {
        now += cost;
        ++number;
        ++reads;
        return cancelled ? Result::Failed : Result::Picture;
    }
    int64_t GetTime() const override { return (number - 1) * second / 25; }
    int64_t GetEnd() const override { return number * second / 25; }
    void Seek(int64_t time) override {
        // Integer division goes back to the key frame before: 599 s becomes 49 x 12 = 588 s, or
        // 14700, and the next Read makes it 14701. The maximum keeps a jump from leading
        // backwards.
        number = std::max(number, static_cast<uint32_t>(time / second / 12 * 12 * 25));
    }

    std::atomic<int> reads = 0;

private:
    const int64_t cost;
};

// Ends at once, but not before it is let go.
class HeldFilm : public FakeSource {
public:
    Result Read(bool) override {
        started.release();
        released.acquire();
        ++number;
        return number == 1 ? Result::End : cancelled ? Result::Failed : Result::Picture;
    }
    void Cancel() override {
        FakeSource::Cancel();
        // Wakes a Read that is still waiting, which would otherwise never return. The flag is set
        // before, so the woken Read sees it.
        released.release();
    }

    std::counting_semaphore<> started{0}, released{0};
};

}  // namespace

TEST_F(LongFilm, PlaysForAQuarterOfAnHourAndLoops) {
    reader->Start();
    ASSERT_TRUE(PlayTo(0, 0));
    for (size_t i = 1; i < length; ++i)
        ASSERT_TRUE(PlayTo(i, second)) << i;
    // The last picture also has its second, and the film ends only after it.
    now += second;
    ASSERT_TRUE(PlayUntil([&] { reader->GetFrame(); }, [&] { return reader->IsEndOfStream(); }));
    reader->Restart();
    EXPECT_TRUE(PlayTo(0, 0));
    EXPECT_FALSE(reader->IsEndOfStream());
    EXPECT_TRUE(PlayTo(1, second));
}

TEST_F(LongFilm, GoesOnWhereItWasPaused) {
    reader->Start();
    ASSERT_TRUE(PlayTo(0, 0));
    // 4.5 s is the middle of picture 4. The 50 s of pause do not count, so one second more gives
    // 5.5 s and picture 5.
    ASSERT_TRUE(PlayTo(4, second * 9 / 2));
    reader->Pause();
    now += 50 * second;
    reader->GetFrame();
    reader->Start();
    ASSERT_TRUE(PlayTo(5, second));
    reader->Pause();
    reader->Restart();
    // Restart brings back the first picture even while paused, and the second added here does not
    // bring up the next one.
    EXPECT_TRUE(PlayTo(0, second));
    const uint32_t revision = image->revision;
    reader->GetFrame();
    EXPECT_EQ(image->revision, revision);
}

TEST_F(LongFilm, JumpsToItsTimeWhenFarBehind) {
    reader->Start();
    ASSERT_TRUE(PlayTo(0, 0));
    // A key frame each 30 seconds: the nearest one before lies more than a jump's distance back.
    EXPECT_TRUE(PlayTo(629, 629 * second));
    EXPECT_TRUE(PlayTo(630, second));
}

TEST(WMFVideoReader, ShowsEachPictureForItsTime) {
    struct ShortFilm : FakeFilm {
        Result Read(bool hurry) override { return reads < 3 ? FakeFilm::Read(hurry) : Result::End; }
        bool GetPicture(Platform::Media::Picture& picture) override {
            ++converted;
            return FakeFilm::GetPicture(picture);
        }
        std::atomic<int> converted = 0;
    };
    const auto image = Image::Create({}, 1, 1);
    auto source = std::make_unique<ShortFilm>();
    const ShortFilm& film = *source;
    WMFSourceReader reader(std::move(source), WMFSourceReader::Kind::File, GetNow);
    reader.SetTarget(image);
    // Pictures last 40 ms, and the clock goes to 20, 45 and about 128 ms: within the first
    // picture, within the second, and past the end at 120 ms.
    const auto playTo = [&](int64_t time, const std::function<bool()>& condition) {
        now += time;
        return PlayUntil([&] { reader.GetFrame(); }, condition);
    };
    reader.Start();
    ASSERT_TRUE(playTo(0, [&] { return image->revision == 1; }));
    // The second picture is now ready before its time, and neither a pause nor many calls may show
    // it early. Waiting for exactly 2 also needs the reader to convert just one picture ahead.
    ASSERT_TRUE(playTo(second / 50, [&] { return film.converted == 2; }));
    reader.Pause();
    reader.Start();
    for (int i = 0; i < 1000; ++i)
        reader.GetFrame();
    EXPECT_EQ(image->revision, 1u);
    ASSERT_TRUE(playTo(second / 40, [&] { return image->revision == 2; }));
    for (int i = 0; i < 1000; ++i)
        reader.GetFrame();
    EXPECT_FALSE(reader.IsEndOfStream());
    EXPECT_TRUE(playTo(second / 12, [&] { return reader.IsEndOfStream(); }));
}

TEST(WMFVideoReader, ShowsPicturesOfFilmsThatDecodeTooSlowly) {
    // Just above the 40 ms of a picture, far above it, and above the 12 s between key frames. A
    // reader that dropped each late picture would show hardly anything here.
    for (const int64_t cost : {second / 20, second / 2, 15 * second}) {
        const auto image = Image::Create({}, 1, 1);
        WMFSourceReader reader(std::make_unique<FakeFilm>(cost), WMFSourceReader::Kind::File,
                               GetNow);
        reader.SetTarget(image);
        reader.Start();
        const auto play = [&] {
            now += second / 1000;  // also while nothing is read
            reader.GetFrame();
        };
        EXPECT_TRUE(PlayUntil(play, [&] { return image->revision >= 20; })) << cost;
    }
}

TEST(WMFVideoReader, LeavesOutWhatIsFarBehind) {
    const auto image = Image::Create({}, 1, 1);
    auto source = std::make_unique<FakeFilm>();
    const FakeFilm& film = *source;
    WMFSourceReader reader(std::move(source), WMFSourceReader::Kind::File, GetNow);
    reader.SetTarget(image);
    reader.Start();
    ASSERT_TRUE(PlayUntil([&] { reader.GetFrame(); }, [&] { return image->revision == 1; }));
    now += 599 * second;  // 11 seconds after a key frame
    const auto getPicture = [&] { return *image->GetBgraPixels() & 0xFFFFFF; };
    // The second picture may have been read before the jump.
    ASSERT_TRUE(PlayUntil([&] { reader.GetFrame(); }, [&] { return getPicture() > 2; }));
    EXPECT_EQ(getPicture(), 599u * 25 + 1);
    // From the key frame at 588 s it takes 11 x 25 + 1 = 276 reads to reach the picture of 599 s,
    // plus the few before the jump. Reading straight through would take 14976.
    EXPECT_LT(film.reads, 300);
}

TEST(WMFVideoReader, ForgetsWhatWasUnderWayWhenItRestarts) {
    const auto image = Image::Create({}, 1, 1);
    auto source = std::make_unique<HeldFilm>();
    HeldFilm& film = *source;
    WMFSourceReader reader(std::move(source), WMFSourceReader::Kind::File, GetNow);
    reader.SetTarget(image);
    reader.Start();
    film.started.acquire();
    reader.Restart();
    // One for the read under way, whose End belongs to the time before Restart, and one for the
    // next, which gives the picture. Taking over the old End would end the film at once.
    film.released.release(2);
    EXPECT_TRUE(PlayUntil([&] { reader.GetFrame(); }, [&] { return image->revision == 1; }));
    EXPECT_FALSE(reader.IsEndOfStream());
}
