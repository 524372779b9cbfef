/*
 * Holds Color and AcesColor to reference values for sRGB, XYZ, Lab, HSL, colour temperature and
 * chromaticity, and sends colours there and back where a conversion has an inverse. Black, NaN,
 * infinite and out-of-range input must give a defined result: a finite colour, the nearest end of
 * the range or an empty optional. ExpectNear takes an absolute tolerance for each component.
 */
#include "Core/Types/Color.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Core::Types;
using Composite::Matrix3f;
using Composite::Vector3f;

namespace {

// Whites are scaled to a Y of 1, so a factor on one of them changes its brightness but not its
// hue.
const Vector3f d65{0.95047f, 1, 1.08883f};
const Vector3f d50{0.96422f, 1, 0.82521f};

void ExpectNear(const Vector3f& expected, const Vector3f& actual, float tolerance) {
    EXPECT_NEAR(expected.x, actual.x, tolerance);
    EXPECT_NEAR(expected.y, actual.y, tolerance);
    EXPECT_NEAR(expected.z, actual.z, tolerance);
}

TEST(Color, DecodesAndEncodesEverySrgbByte) {
    const auto& table = Color::SrgbToLinearTable();
    for (int byte = 0; byte < 256; ++byte) {
        // IEC 61966-2-1
        const double v = byte / 255.;
        // Bytes 0 to 10 take the straight part, as 10 / 255 is 0.0392 and 11 / 255 is 0.0431, so
        // both branches are covered.
        const double linear = v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4);
        EXPECT_NEAR(linear, table[byte], 1e-6) << byte;
        const float encoded = Color::LinearToSrgb({table[byte], 0, 0}).x;
        // The cast cuts off decimals, so 0.5 is added to round: 127.9998 would become 127 without
        // it and becomes 128 with it.
        EXPECT_EQ(byte, int(encoded * 255 + 0.5f));
    }
    // The loop lets 1e-6 pass, but full white has to be exactly 1.
    EXPECT_EQ(1, table[255]);
}

TEST(Color, ConvertsBetweenSrgbAndXyz) {
    ExpectNear({1, 1, 1}, Color::XyzToSrgb(d65), 1e-3f);
    ExpectNear({0.4124f, 0.2126f, 0.0193f}, Color::SrgbToXyz({1, 0, 0}), 1e-6f);
    ExpectNear({0.2f, 0.5f, 0.7f}, Color::XyzToSrgb(Color::SrgbToXyz({0.2f, 0.5f, 0.7f})), 1e-3f);
    // White at five times the brightness is cut off at 1, whereas the normalized conversion scales
    // to full brightness, so that even a hundredth of white comes out as white.
    ExpectNear({1, 1, 1}, Color::XyzToSrgb(d65 * 5), 1e-6f);
    ExpectNear({1, 1, 1}, Color::XyzToSrgbNormalized(d65 * 0.01f), 1e-3f);
    // Black has no brightness to scale by and must stay black instead of becoming 0 / 0.
    EXPECT_EQ(Vector3f(), Color::XyzToSrgbNormalized({}));
    const float infinity = std::numeric_limits<float>::infinity();
    EXPECT_TRUE(Color::XyzToSrgbNormalized({infinity, 1, -infinity}).IsFinite());
    // cmsXYZ2Lab of Little CMS
    ExpectNear({0.4124f, 0.2126f, 0.0193f}, Color::LabToXyz({53.2329f, 80.1093f, 67.2201f}), 1e-5f);
    // An L of 4.5165 lies on the straight part of the Lab curve, below 8, where Y is L / 903.3,
    // here 0.005. The case before it lies on the cubic part.
    ExpectNear({0.002f, 0.005f, 0.001f}, Color::LabToXyz({4.5165f, -11.2748f, 6.3567f}), 1e-5f);
}

TEST(Color, ConvertsBetweenRgbAndHsl) {
    // Hue is in degrees and never negative. For {0.9, 0.7, 0.8} red is largest and the spread is
    // 0.2, so the hue is 60 * (0.7 - 0.8) / 0.2 = -30, written as 330. Greys have no hue and get
    // 0.
    const struct {
        Vector3f rgb, hsl;
    } cases[] = {{{1, 0, 0}, {0, 1, 0.5f}},
                 {{0, 1, 0}, {120, 1, 0.5f}},
                 {{0, 0, 1}, {240, 1, 0.5f}},
                 {{0.5f, 0.5f, 0.5f}, {0, 0, 0.5f}},
                 {{1, 0, 0.5f}, {330, 1, 0.5f}},
                 {{0.9f, 0.7f, 0.8f}, {330, 0.5f, 0.8f}},
                 {{0.1f, 0.3f, 0.3f}, {180, 0.5f, 0.2f}},
                 {{1, 1, 1}, {0, 0, 1}}};
    for (const auto& [rgb, hsl] : cases) {
        ExpectNear(hsl, Color::RgbToHsl(rgb), 1e-4f);
        ExpectNear(rgb, Color::HslToRgb(hsl), 1e-6f);
    }
}

TEST(Color, InvertsByTheAmountOfLight) {
    // 0x80 is about 0.216 of full light. The rest, 0.784, encodes to 229, which is 0xE5, whereas
    // inverting the byte itself would give 0x7F. Alpha stays as it is, also in the cases below.
    EXPECT_EQ(0xFFE5E5E5, Color::FromArgb(0xFF808080).InvertInLinearLight().ToArgb());
    EXPECT_EQ(0x12EDE9ED, Color::FromArgb(0x126E776E).InvertInLinearLight().ToArgb());
    EXPECT_EQ(0x00FFFFFF, Color::FromArgb(0).InvertInLinearLight().ToArgb());
}

// x and y from Planck's law (c2 = 0.014388) and the CIE 1931 observer at 5 nm, as ArgyllCMS's
// spec2cie computes them for a white sample under that illuminant.
TEST(Color, TemperaturesFollowThePlanckianLocus) {
    const struct {
        float kelvin, x, y;
    } cases[] = {{1667, 0.56501f, 0.40275f},  {2000, 0.52665f, 0.41329f},
                 {2500, 0.47698f, 0.41367f},  {2856, 0.44753f, 0.40742f},
                 {3200, 0.42335f, 0.39895f},  {4000, 0.38044f, 0.37674f},
                 {5600, 0.33020f, 0.33908f},  {6504, 0.31347f, 0.32357f},
                 {10000, 0.28064f, 0.28829f}, {25000, 0.25252f, 0.25222f}};
    for (const auto& [kelvin, x, y] : cases) {
        SCOPED_TRACE(kelvin);
        // The third component that comes back is 1, not z.
        ExpectNear({x, y, 1}, Color::ChromaticityFromTemperature(kelvin), 6e-4f);
        const auto temperature = Color::TemperatureFromXyz({x / y, 1, (1 - x - y) / y});
        ASSERT_TRUE(temperature);
        // The tolerance is a thousandth of the temperature: 1.7 K at 1667 K but 25 K at 25000 K.
        EXPECT_NEAR(kelvin, *temperature, kelvin * 1e-3);
    }
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // Temperatures beyond 1667 K and 25000 K give the colour of the nearer end. NaN compares false
    // with both ends and still has to give finite numbers.
    EXPECT_EQ(Color::ChromaticityFromTemperature(1667), Color::ChromaticityFromTemperature(1000));
    EXPECT_EQ(Color::ChromaticityFromTemperature(25000), Color::ChromaticityFromTemperature(4e4f));
    EXPECT_TRUE(Color::ChromaticityFromTemperature(nan).IsFinite());
}

// Colours off the locus, from cmsTempFromWhitePoint of Little CMS.
TEST(Color, CorrelatedTemperaturesMatchLittleCms) {
    const struct {
        float x, y, kelvin;
    } cases[] = {{0.3127f, 0.3290f, 6503.707f}, {0.34567f, 0.35850f, 5001.801f},
                 {0.40f, 0.40f, 3690.247f},     {0.36f, 0.34f, 4372.662f},
                 {0.31f, 0.35f, 6492.860f},     {0.28f, 0.29f, 9971.655f},
                 {0.30f, 0.60f, 6064.403f}};
    for (const auto& [x, y, kelvin] : cases) {
        // Turns x and y into XYZ with a Y of 1: 0.3127 and 0.3290 become 0.9505, 1 and 1.0891.
        const auto temperature = Color::TemperatureFromXyz({x / y, 1, (1 - x - y) / y});
        ASSERT_TRUE(temperature);
        EXPECT_NEAR(kelvin, *temperature, 0.5);
    }
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // No temperature belongs to black, whose components add up to 0, to a red as far out as x 0.7
    // and y 0.25, or to NaN. Distance from the locus alone is no reason to refuse: the green at
    // 0.30, 0.60 above has one.
    for (const Vector3f& xyz : {Vector3f(), Vector3f{0.7f, 0.25f, 0.05f}, Vector3f{nan, 1, 1}})
        EXPECT_FALSE(Color::TemperatureFromXyz(xyz));
}

TEST(Color, ChromaticitiesShowAsBrightAsTheyCan) {
    // The result is scaled until its largest component is 1. The chromaticities of the red
    // primaries of sRGB and of ACES therefore give pure red in their own space.
    ExpectNear({1, 1, 1}, Color::RgbFromChromaticity(0.3127f, 0.3290f), 1e-3f);
    ExpectNear({1, 0, 0}, Color::RgbFromChromaticity(0.64f, 0.33f), 1e-3f);
    ExpectNear({1, 0, 0}, AcesColor::FromChromaticity(0.7347f, 0.2653f), 1e-3f);
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // XYZ is found by dividing by y, so a y that is zero, negative or NaN must give black.
    for (const float bad : {0.f, -1.f, nan}) {
        EXPECT_EQ(Vector3f(), Color::RgbFromChromaticity(0.3f, bad));
        EXPECT_EQ(Vector3f(), AcesColor::FromChromaticity(0.3f, bad));
    }
    EXPECT_EQ(Vector3f(), AcesColor::FromChromaticity(nan, 0.3f));
    EXPECT_TRUE(Color::RgbFromChromaticity(nan, 0.3f).IsFinite());
}

TEST(Color, AdaptsWhitesAndBuildsSpacesFromPrimaries) {
    const Vector3f xyz{0.3f, 0.2f, 0.1f};
    ExpectNear(xyz, xyz * Color::ChromaticAdaptation(d65, d65), 1e-6f);
    // cmsAdaptToIlluminant of Little CMS
    ExpectNear({0.313908f, 0.205255f, 0.075452f}, xyz * Color::ChromaticAdaptation(d65, d50),
               1e-5f);
    const auto [toXyz, fromXyz] =
        Color::MatrixFromPrimaries({0.64f, 0.33f, 0}, {0.30f, 0.60f, 0}, {0.15f, 0.06f, 0}, d65);
    // A unit colour times the matrix picks out one row, so the three colours check each primary by
    // itself, and then the inverse.
    for (const Vector3f& rgb : {Vector3f{1, 0, 0}, Vector3f{0, 1, 0}, Vector3f{0, 0, 1}}) {
        ExpectNear(Color::SrgbToXyz(rgb), rgb * toXyz, 2e-4f);
        ExpectNear(rgb, rgb * toXyz * fromXyz, 1e-6f);
    }
}

}  // namespace
