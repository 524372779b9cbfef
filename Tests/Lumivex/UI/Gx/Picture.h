#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <string>
#include <vector>

#include "Core/Imaging/Image.h"
#include "Core/Types/Color.h"

namespace UI::Gx {

// What a test has drawn, in linear components. Row 0 is the top one.
struct Picture {
    using Pixel = std::array<float, 4>;

    const Pixel& At(int x, int y) const { return pixels.at(size_t(y) * width + x); }
    const Pixel& GetCentre() const { return At(width / 2, height / 2); }
    bool IsFinite() const {
        return std::ranges::all_of(pixels, [](const Pixel& pixel) {
            return std::isfinite(pixel[0] + pixel[1] + pixel[2] + pixel[3]);
        });
    }

    // As a screen gets it, from 0 to 255
    static int Encode(float linear) {
        const float limited = std::fmin(std::fmax(linear, 0.0f), 1.0f);
        return int(std::lround(255 * Core::Types::Color::LinearToSrgb({limited}).x));
    }

    // For eyes: with LUMIVEX_PHOTOS=folder it writes folder/name.png, and else does nothing.
    void Photograph(const std::string& name, float white = 1, int zoom = 1) const {
        const char* folder = std::getenv("LUMIVEX_PHOTOS");
        if (!folder)
            return;
        const auto image = Core::Imaging::Image::Create({}, width * zoom, height * zoom);
        for (int i = 0; i < width * zoom * height * zoom; ++i) {
            const Pixel& pixel = At(i % (width * zoom) / zoom, i / (width * zoom) / zoom);
            image->GetBgraPixels()[i] = 0xFF000000 | Encode(pixel[0] / white) << 16 |
                                        Encode(pixel[1] / white) << 8 | Encode(pixel[2] / white);
        }
        image->SaveToFile(Core::Types::String::FromUtf8((folder + ("/" + name) + ".png").c_str()));
    }

    int width = 0, height = 0;
    std::vector<Pixel> pixels;
};

}  // namespace UI::Gx
