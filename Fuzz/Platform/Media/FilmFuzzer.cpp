/*
 * Plays damaged films through the platform's video source. Before the first input, ffmpeg makes
 * one short film for each of several formats and codecs; a run copies one, changes single bytes
 * and opens the copy through a file in memory.
 */
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "Platform/Media/Film.h"
#include "Platform/System/Files.h"

// The input is: which film, then changes to it of four bytes each: where (24 bits), and the new
// byte. Number 255 stands for no film; the rest of the input is one then.

using namespace Platform::Media;

namespace {

std::vector<std::string> films;

std::string MakeFilm(const std::string& format, const std::string& options) {
    const std::string command = "ffmpeg -v error -f lavfi -i testsrc2=s=64x48:r=10:d=2 " + options +
                                " -f " + format + " -y /dev/fd/";
    // Without MFD_CLOEXEC, since ffmpeg has to inherit the descriptor to open it under /dev/fd.
    // Unlike a pipe it can seek, which some formats need.
    const int file = memfd_create("film", 0);
    if (std::system((command + std::to_string(file)).c_str()) != 0)
        std::abort();
    std::string bytes(lseek(file, 0, SEEK_END), 0);
    // Reads from place 0, whatever the file position, which lseek has just moved to the end.
    if (pread(file, bytes.data(), bytes.size(), 0) != ssize_t(bytes.size()))
        std::abort();
    close(file);
    return bytes;
}

void Play(VideoSource& film) {
    Picture picture;
    // The limit ends the run even if a damaged film never does. Reads 3, 7, 11 and so on pass
    // true.
    for (int i = 0; i < 30 && film.Read(i % 4 == 3) == VideoSource::Result::Picture; ++i) {
        if (film.GetTime() < 0)
            std::abort();
        film.GetPicture(picture);
    }
}

}  // namespace

// libFuzzer calls this once, before any input. It aborts if ffmpeg is missing or lacks an encoder.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
    films = {
        MakeFilm("mp4", "-c:v libx264 -g 5 -pix_fmt yuv420p"),
        MakeFilm("mp4", "-c:v mpeg4 -movflags frag_keyframe+empty_moov"),
        MakeFilm("mov", "-c:v prores_ks"),
        MakeFilm("matroska", "-c:v libvpx-vp9 -deadline realtime -cpu-used 8"),
        MakeFilm("avi", "-c:v mjpeg"),
        MakeFilm("asf", "-c:v wmv2"),
        MakeFilm("mpegts", "-c:v libx264 -g 5 -pix_fmt yuv420p"),
        MakeFilm("vob", "-c:v mpeg2video"),
        MakeFilm("ogg", "-c:v libtheora"),
    };
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0)
        return 0;
    std::string film(data + 1, data + size);
    if (data[0] != 255) {
        film = films[data[0] % films.size()];
        for (const uint8_t* change = data + 1; change + 4 <= data + size; change += 4) {
            // Little-endian, and wrapped to the film's size so that each change lands. A rest of
            // under four bytes is ignored.
            const size_t place = change[0] | change[1] << 8 | change[2] << 16;
            film[place % film.size()] = static_cast<char>(change[3]);
        }
    }
    const int file = memfd_create("film", MFD_CLOEXEC);
    if (write(file, film.data(), film.size()) != ssize_t(film.size()))
        std::abort();
    const std::string path = "/proc/self/fd/" + std::to_string(file);
    if (const auto source = OpenFilm(Platform::System::DecodePath(path))) {
        Play(*source);
        // Seeking and playing go on with the same source, even if the round before ended in an
        // error.
        source->Seek(1'500'000'000);
        Play(*source);
        source->Seek(0);
        Play(*source);
    }
    // Only now, as the source was opened by a path that is valid while this descriptor is open.
    close(file);
    return 0;
}
