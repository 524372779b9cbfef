#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "Support/TemporaryFolder.h"

// Short films, made and read by another program than ours.
class Clip {
public:
    using Picture = std::vector<uint8_t>;  // blue, green, red, alpha

    // A moving test pattern with a running clock. The options are those of ffmpeg.
    Clip(const TemporaryFolder& folder, const std::string& name, const std::string& pattern,
         const std::string& options)
        : path(folder / name) {
        const std::string command = "ffmpeg -nostdin -v error -f lavfi -i testsrc2=" + pattern +
                                    " -threads 2 " + options + " " + path;
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
    }

    std::vector<Picture> Read(size_t width, size_t height) const {
        const std::string command = "ffmpeg -nostdin -v error -i " + path +
                                    " -fps_mode passthrough -f rawvideo -pix_fmt bgra -";
        std::vector<Picture> pictures;
        FILE* const output = popen(command.c_str(), "r");
        Picture picture(width * height * 4);
        while (std::fread(picture.data(), picture.size(), 1, output) == 1)
            pictures.push_back(picture);
        EXPECT_EQ(pclose(output), 0) << command;
        return pictures;
    }

    const std::string path;
};

// The largest difference of any colour, alpha aside.
inline int Compare(const uint8_t* pixels, size_t stride, const Clip::Picture& expected,
                   size_t width) {
    int worst = 0;
    for (size_t i = 0; i < expected.size(); ++i) {
        const int value = pixels[i / (width * 4) * stride + i % (width * 4)];
        if (i % 4 != 3)
            worst = std::max(worst, std::abs(value - expected[i]));
    }
    return worst;
}
