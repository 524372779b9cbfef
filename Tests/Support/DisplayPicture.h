#pragma once

#include <cstdint>
#include <vector>

// What the test's display shows, taken once. Programs that use it add DisplayPicture.cpp to their
// sources and link X11::X11.
class DisplayPicture {
public:
    DisplayPicture();

    uint32_t GetPixel(int x, int y) const { return pixels[y * width + x]; }  // 0xRRGGBB
    static bool AreNear(uint32_t a, uint32_t b, int tolerance = 8);

private:
    int width = 0;
    std::vector<uint32_t> pixels;
};
