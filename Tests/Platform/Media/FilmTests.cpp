/*
 * Compares films as the source delivers them with what Clip reads from the same generated files,
 * and then tries files that are joined, damaged, oversized or no films at all. Each test makes its
 * clips in a temporary folder of its own. Read moves on by one picture; GetTime, GetEnd and
 * GetPicture then speak of that picture, with times in nanoseconds from the start of the film.
 */
#include "Platform/Media/Film.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include "Support/Clip.h"
#include "Support/TemporaryFolder.h"

using namespace Platform::Media;
using Result = VideoSource::Result;

namespace {

std::unique_ptr<VideoSource> Open(const TemporaryFolder& folder, const std::string& name) {
    return OpenFilm(folder.Get(name).View());
}

}  // namespace

TEST(Film, HasThePicturesThatOthersSee) {
    constexpr struct {
        const char* name;
        const char* options;
    } clips[] = {
        {"film.mp4", "-c:v libx264 -g 10 -pix_fmt yuv420p"},
        {"hd.mkv",
         "-vf scale=out_color_matrix=bt709 -colorspace bt709 -color_range tv -c:v libx264"},
        {"full-range.mov", "-c:v mjpeg -pix_fmt yuvj422p -q:v 2"},
        {"ten-bits.mov", "-c:v prores_ks"},
        {"stage.webm", "-c:v libvpx-vp9 -g 10 -deadline realtime -cpu-used 8"},
        {"old.wmv", "-c:v wmv2"},
        {"disc.mpg", "-c:v mpeg2video -bf 2"},
        {"camera.ts", "-c:v libx264 -g 10 -pix_fmt yuv420p"},
    };
    const TemporaryFolder folder;
    // Neither is a multiple of 16, the block size of several of these codecs, so decoded pictures
    // can have a border that must not show.
    constexpr size_t width = 162, height = 90;
    for (const auto& [name, options] : clips) {
        SCOPED_TRACE(name);
        const Clip clip(folder, name, "s=162x90:r=25:d=1", options);
        const auto expected = clip.Read(width, height);
        ASSERT_EQ(expected.size(), 25u);
        const auto film = Open(folder, name);
        ASSERT_TRUE(film);
        Picture picture;
        for (int round = 0; round < 2; ++round) {
            for (size_t i = 0; i < expected.size(); ++i) {
                ASSERT_EQ(film->Read(false), Result::Picture);
                // At 25 pictures a second each lasts 40 ms, so picture 3 runs from 120e6 to 160e6.
                // The tolerance of 1 ms covers containers that store whole milliseconds.
                EXPECT_NEAR(film->GetTime(), i * 40e6, 1e6);
                EXPECT_NEAR(film->GetEnd(), (i + 1) * 40e6, 1e6);
                ASSERT_TRUE(film->GetPicture(picture));
                ASSERT_EQ(picture.width, width);
                ASSERT_EQ(picture.height, height);
                EXPECT_LE(Compare(reinterpret_cast<const uint8_t*>(picture.pixels.get()),
                                  picture.stride, expected[i], width),
                          2)
                    << i;
            }
            EXPECT_EQ(film->Read(false), Result::End);
            film->Seek(0);
        }
    }
}

TEST(Film, HasTheColorsOfHighDefinitionWithoutSayingSo) {
    const TemporaryFolder folder;
    constexpr size_t width = 1280, height = 720;
    const std::string pattern = "s=1280x720:r=1:d=1";
    const std::string options = "-vf scale=out_color_matrix=bt709 -c:v libx264 -pix_fmt yuv420p";
    // Has the colors of BT.709 but no mark of it, so the film has to go by something else, such as
    // the size. The marked twin tells the reference reader which matrix to use.
    const Clip unmarked(folder, "film.mp4", pattern, options);
    const Clip marked(folder, "marked.mp4", pattern, options + " -colorspace bt709");
    const auto film = Open(folder, "film.mp4");
    Picture picture;
    ASSERT_EQ(film->Read(false), Result::Picture);
    ASSERT_TRUE(film->GetPicture(picture));
    EXPECT_LE(Compare(reinterpret_cast<const uint8_t*>(picture.pixels.get()), picture.stride,
                      marked.Read(width, height).at(0), width),
              2);
}

TEST(Film, GoesForwardToAKeyFrameAndBackToTheStart) {
    const TemporaryFolder folder;
    for (const char* name : {"film.mp4", "film.mkv", "film.ts"}) {
        SCOPED_TRACE(name);
        const Clip clip(folder, name, "s=64x36:r=25:d=20", "-c:v libx264 -g 50 -pix_fmt yuv420p");
        const auto film = Open(folder, name);
        ASSERT_EQ(film->Read(false), Result::Picture);
        film->Seek(11'000'000'000);
        ASSERT_EQ(film->Read(false), Result::Picture);
        // With -g 50 a key frame comes at least every 2 s, so the last one before 11 s is later
        // than 8 s even with some room to spare.
        EXPECT_GE(film->GetTime(), 8'000'000'000);
        EXPECT_LE(film->GetTime(), 11'000'000'000);
        const int64_t time = film->GetTime();
        film->Seek(time);  // within what the decoder has
        ASSERT_EQ(film->Read(false), Result::Picture);
        // A seek to the present picture does not return to a key frame: the next picture follows.
        EXPECT_EQ(film->GetTime(), time + 40'000'000);
        film->Seek(0);
        ASSERT_EQ(film->Read(false), Result::Picture);
        // Exact for the transport stream too, whose own clock need not start at 0.
        EXPECT_EQ(film->GetTime(), 0);
    }
}

TEST(Film, GoesOnWhereRecordingsOfSeveralSizesWereJoined) {
    const TemporaryFolder folder;
    const Clip first(folder, "first.ts", "s=64x36:r=25:d=1", "-c:v mpeg2video");
    const Clip second(folder, "second.ts", "s=128x72:r=25:d=1", "-c:v mpeg2video");
    folder.Put("joined.ts", folder.Take("first.ts") + folder.Take("second.ts"));
    const auto film = Open(folder, "joined.ts");
    Picture picture;
    int64_t time = 0;
    while (film->Read(false) == Result::Picture) {
        // The clock in the file starts over at the seam, yet the times given out may not go back.
        EXPECT_GE(film->GetTime(), time);
        time = film->GetTime();
        EXPECT_TRUE(film->GetPicture(picture));
    }
    EXPECT_EQ(picture.width, 128u);
    // The last of 50 pictures would start at 49 * 40 ms = 1.96 s; the range leaves room for a few
    // lost at the seam.
    EXPECT_NEAR(time, 1.92e9, 0.1e9);
}

// Each of 12 tracks states 5 million pictures in a few bytes, which take 24 bytes each in memory.
TEST(Film, RefusesAnIndexOutOfAllProportion) {
    const TemporaryFolder folder;
    std::string options = "-c:v mpeg4";
    for (int i = 0; i < 12; ++i)
        options += " -map 0";
    const Clip clip(folder, "film.mp4", "s=32x32:r=25:d=1", options);
    std::string bytes = folder.Take("film.mp4");
    // 5,000,000, with the highest byte first.
    const std::string number = {0, 0x4C, 0x4B, 0x40};
    // After the name come 4 bytes of version and flags, then the size shared by all samples and
    // their count. A shared size of 1 needs no list of sizes, so the file stays small. Bytes are
    // replaced one for one, which keeps all offsets in the file valid.
    for (size_t at = 0; (at = bytes.find("stsz", at + 1)) != std::string::npos;)
        bytes.replace(at + 8, 8, std::string{0, 0, 0, 1} + number);
    // Puts all the samples into one chunk, by the first entry of this table.
    for (size_t at = 0; (at = bytes.find("stsc", at + 1)) != std::string::npos;)
        bytes.replace(at + 16, 4, number);
    folder.Put("film.mp4", bytes);

    const auto getPeak = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        // Linux gives ru_maxrss in KiB, so this is MiB. The peak never falls, and 12 * 5,000,000 *
        // 24 bytes would raise it by over 1300.
        return usage.ru_maxrss >> 10;
    };
    const long before = getPeak();
    EXPECT_FALSE(Open(folder, "film.mp4"));
    EXPECT_LT(getPeak() - before, 1000);
}

TEST(Film, RefusesLargerPicturesThanAnyStandardAllows) {
    const TemporaryFolder folder;
    // Makes 512 * 275 = 140800 macroblocks, where the highest level of H.264 ends at 139264, as in
    // 8192x4352.
    const Clip clip(folder, "film.mp4", "s=8192x4400:r=1:d=1", "-c:v libx264 -preset ultrafast");
    EXPECT_FALSE(Open(folder, "film.mp4"));
}

TEST(Film, ShowsWhatIsLeftOfADamagedOne) {
    const TemporaryFolder folder;
    const Clip clip(folder, "film.mkv", "s=64x36:r=25:d=4", "-c:v libx264 -g 10 -pix_fmt yuv420p");
    std::string bytes = folder.Take("film.mkv");
    // Ten bytes for ten, in the half that is kept. Of 100 pictures about 50 remain, less those
    // that depend on damaged ones, which a new group of at most ten ends.
    bytes.replace(bytes.size() / 4, 10, 10, '\xFF');
    folder.Put("film.mkv", bytes.substr(0, bytes.size() / 2));
    const auto film = Open(folder, "film.mkv");
    for (int round = 0; round < 2; ++round) {
        int count = 0;
        while (film->Read(false) == Result::Picture)
            ++count;
        EXPECT_GT(count, 20);
        EXPECT_LT(count, 60);
        film->Seek(0);
    }
}

// Names that the libraries would take for addresses and patterns are names of files here.
TEST(Film, IsOneLocalFileAndNothingElse) {
    const TemporaryFolder folder;
    const Clip clip(folder, "film.mp4", "s=64x36:r=25:d=1", "-c:v mpeg4");
    const std::string film = folder.Take("film.mp4");
    for (const char* name : {"concat:film.mp4|film.mp4", "film%03d.mp4", "http:film.mp4"}) {
        // A film lies beside it, but counts for nothing until there is a file of this very name.
        EXPECT_FALSE(Open(folder, name)) << name;
        folder.Put(name, film);
        EXPECT_TRUE(Open(folder, name)) << name;
    }
    const std::string path = folder / "film.mp4";
    // Both lists name a film that exists, so following them would open a second file.
    folder.Put("list.m3u8", "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\n" + path + "\n");
    folder.Put("list.ffconcat", "ffconcat version 1.0\nfile " + path + "\n");
    folder.Put("text.mp4", "no film");
    folder.Put("empty.mp4", "");
    for (const char* name :
         {"list.m3u8", "list.ffconcat", "text.mp4", "empty.mp4", "", "missing.mp4"})
        EXPECT_FALSE(Open(folder, name)) << name;
    // Has no end and is no ordinary file.
    EXPECT_FALSE(OpenFilm(U"/dev/zero"));
}
