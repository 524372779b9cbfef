/*
 * Encodes single grey half-float pixels in place and compares the results with known points of the
 * PQ and HLG curves, where a value of 1 stands for 203 cd/m².
 */
#include <Imath/half.h>
#include <gtest/gtest.h>

#include <array>
#include <limits>

#include "Core/Imaging/HdrTransfer.h"

namespace Core::Imaging::HdrTransfer {
namespace {

using Imath::half;
using Limits = std::numeric_limits<float>;

// The alpha of 0 makes the encoders prove that they write an opaque alpha themselves.
std::array<uint16_t, 4> MakeGrey(float value) {
    const uint16_t bits = half(value).bits();
    return {bits, bits, bits, 0};
}

TEST(HdrTransferTests, PqGivesTheCodesOfItsStandard) {
    const struct {
        float value;
        int code;
    } cases[] = {{100 / 203.0f, 33298},
                 {1, 38055},
                 {1000 / 203.0f, 49271},
                 {49.25f, 65533},
                 {50, 0xFFFF},
                 {Limits::infinity(), 0xFFFF},
                 {0, 0},
                 {-1, 0},
                 {Limits::quiet_NaN(), 0}};
    for (const auto& [value, code] : cases) {
        auto pixel = MakeGrey(value);
        EncodePq(pixel);
        // 0 and 0xFFFF leave no remainder, so clamped results must be exact, while codes in
        // between may be one off.
        for (int channel = 0; channel < 3; ++channel)
            EXPECT_NEAR(pixel[channel], code, code % 0xFFFF ? 1 : 0) << value;
        EXPECT_EQ(pixel[3], 0xFFFF);
    }
}

TEST(HdrTransferTests, HlgGivesTheSignalOfItsStandard) {
    // Times 0.203, the second value is 1 / 48, which gives sqrt(3 / 48) = 0.25, and the third is 1
    // / 12, which gives 0.5.
    const struct {
        float value, signal;
    } cases[] = {{0, 0},
                 {1 / (48 * 0.203f), 0.25f},
                 {1 / (12 * 0.203f), 0.5f},
                 {1, 0.6969f},
                 {1 / 0.203f, 1},
                 {-1, 0}};
    for (const auto& [value, signal] : cases) {
        auto pixel = MakeGrey(value);
        EncodeHlg(pixel);
        EXPECT_NEAR(half(half::FromBits, pixel[1]), signal, 0.0005f) << value;
        EXPECT_EQ(pixel[3], 0x3C00);
    }
}

}  // namespace
}  // namespace Core::Imaging::HdrTransfer
