/*
 * Checks the way from colour channels to the light that a lamp gives, first in the parts that do
 * the mathematics and then through whole fixtures. The parts are the saturation, the gamut hull,
 * the mix table and the shared colorimetry, each called directly. The fixture tests build a Device
 * from GetLamp, set channels, let the clock pass so that a tick refreshes `out`, and turn its
 * colour back into a chromaticity with GetXyy. Setting a channel alone does not change `out`.
 */
#include "Core/Types/Color.h"
#include "Device.h"
#include "Model/RealTime/Components.h"
#include "Model/RealTime/MechanicalColorimetry.h"

namespace Model::RealTime {
namespace {

using Core::Types::AcesColor;
using Core::Types::XyColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;
using Colors = Simulation;

// Only the channels are chosen. The primaries stay at their defaults, on which the expected
// chromaticities below depend.
EmitterColorimetry GetRgb() {
    EmitterColorimetry calibration;
    calibration.Channels = EmitterColorimetry::rgbChannels;
    return calibration;
}

// One cell whose first emitter starts in the given mode, with a single calibration.
FixtureDescription GetLamp(const EmitterColorimetry& calibration,
                           Attribute mode = Attribute::Additive) {
    FixtureDescription description;
    description.Cells.emplace_back().ColorModes[0] = mode;
    description.Calibrations.push_back(calibration);
    return description;
}

// As it was before the saturation.
XyyColor GetXyy(const Device& lamp) {
    const Vector3f color = lamp.out.Cells[0].Color;
    // The saturation gives 0.96 * c + 0.04 * L(c) in each component, which leaves the luminance L
    // as it was. L can therefore be taken from the saturated colour, and subtracting the grey
    // share and dividing by 0.96 gives c back.
    const float grey = 0.04f * AcesColor::GetLuminance(color);
    return XyyColor::FromXyz(AcesColor::Ap1ToXyz((color - Vector3f{grey, grey, grey}) / 0.96f));
}

void ExpectAt(const XyColor& color, const XyColor& expected) {
    EXPECT_NEAR(color.x, expected.x, 0.001f);
    EXPECT_NEAR(color.y, expected.y, 0.001f);
}

// The numbers are those of OpenColorIO's ACES output transform.
TEST(AcesColor, TheSaturationIsThePublishedOne) {
    // Each value follows from the luminance weight of its primary. Red gives 0.96 + 0.04 * 0.27223
    // = 0.97089, while green and blue leave just their 0.04 share in x.
    EXPECT_NEAR(AcesColor::Saturate({1, 0, 0}).x, 0.9708891f, 1e-6f);
    EXPECT_NEAR(AcesColor::Saturate({0, 1, 0}).x, 0.0269633f, 1e-6f);
    EXPECT_NEAR(AcesColor::Saturate({0, 0, 1}).x, 0.0021476f, 1e-6f);
    // This is the white point of ACES, so it has to come out as equal components, which the
    // saturation does not alter.
    const Vector3f white = AcesColor::XyzToSaturatedAp1(XyyColor{{0.32168f, 0.33767f}}.ToXyz());
    EXPECT_LT((white - Vector3f{1, 1, 1}).GetLength(), 1e-5f);
}

// A colour outside moves in a straight line towards the white of the given temperature and stops
// where it meets the hull, here on the edge between red and blue. A colour inside is returned as
// it is.
TEST(GamutHull, MovesColoursOntoTheEdgeBeforeThem) {
    EmitterColorimetry calibration = GetRgb();
    calibration.Channels = 511;  // the white and the missing extras are all D65
    const GamutHull hull(calibration);
    EXPECT_EQ(hull.GetCorners().size(), 3u);
    ExpectAt(hull.GamutMap({{0.70f, 0.30f}}, 6500), {0.597f, 0.306f});
    ExpectAt(hull.GamutMap({{0.4f, 0.4f}}, 6500), {0.4f, 0.4f});
    // Without red, green and blue only the channels at D65 remain, and points that coincide make a
    // single corner.
    calibration.Channels = 0x1F1;
    EXPECT_EQ(GamutHull(calibration).GetCorners().size(), 1u);
}

// The tolerance is there because the table is an approximation. It covers the exact 0.596 as well.
TEST(ColorMixTable, FindsTheBrightestMix) {
    const ColorMixTable table(GetRgb(), 511, 1 / 256.f);
    // Linear programming gives 0.596.
    EXPECT_NEAR(table.MaxLuminance(XyyColor::FromTemperature(3200)), 0.600f, 0.005f);
    ColorMixTable::Levels levels;
    EXPECT_TRUE(table.Lookup({{0.4f, 0.4f}}, levels));
    EXPECT_FALSE(table.Lookup({{0.1f, 0.8f}}, levels));
    EXPECT_FALSE(table.Lookup({{0.4f, 0.4f}, 0}, levels));
    // The first lookup succeeded with the same `levels`, so this shows that a failed one, for a
    // colour out of reach or without luminance, resets them.
    EXPECT_EQ(levels, ColorMixTable::Levels());
}

// Power and the colour of an absent channel do not count towards the identity of a model, but the
// luminance of a channel in use does. The comparisons are between the acquired handles, and
// acquiring a different model in between does not displace the first.
TEST(MechanicalColorimetry, IsSharedByCalibrationsOfTheSameColours) {
    EmitterColorimetry other = GetRgb();
    other.Power = 500;
    other.ChannelColors[EmitterColorimetry::White].x = 0.4f;  // it has no such channel
    const auto model = MechanicalColorimetry::Acquire(GetRgb());
    EXPECT_EQ(MechanicalColorimetry::Acquire(other), model);
    other.ChannelColors[EmitterColorimetry::Red].Y = 0.3f;
    EXPECT_NE(MechanicalColorimetry::Acquire(other), model);
    EXPECT_EQ(MechanicalColorimetry::Acquire(GetRgb()), model);
}

TEST_F(Colors, EveryModeGivesTheChromaticityThatItAsksFor) {
    const XyColor warm = XyyColor::FromTemperature(3200), day = XyyColor::FromTemperature(6500);
    // The values of CieX and CieY are scaled by 0.85, so 0.4 asks for 0.34. The last case divides
    // by 0.85 to ask for (0.70, 0.30), which is out of reach and ends at the same point as in the
    // hull test. Cases without a white point or temperature rest on the default of 6500 K.
    const struct {
        Attribute mode;
        std::vector<std::pair<Code, float>> values;
        XyColor expected;
    } cases[] = {
        {Attribute::Additive, {{Code::Red, 1}, {Code::Green, 1}, {Code::Blue, 1}}, day},
        {Attribute::Additive,
         {{Code::Red, 1}, {Code::Green, 1}, {Code::Blue, 1}, {Code::WhitePoint, 3200}},
         warm},
        {Attribute::Temperature, {{Code::ColorTemperature, 3200}}, warm},
        {Attribute::SecondTemperature, {}, day},
        {Attribute::Mix, {{Code::Mix2, 0.5f}}, {0.30f, 0.60f}},
        {Attribute::Hsi, {{Code::Hue, 2 / 3.f}, {Code::Saturation, 1}}, {0.15f, 0.06f}},
        {Attribute::SecondHsi, {{Code::WhitePoint, 3200}}, warm},
        {Attribute::CieXy, {{Code::CieX, 0.4f}, {Code::CieY, 0.4f}}, {0.34f, 0.34f}},
        {Attribute::CieXy,
         {{Code::CieX, 0.70f / 0.85f}, {Code::CieY, 0.30f / 0.85f}},
         {0.597f, 0.306f}},
    };
    for (const auto& [mode, values, expected] : cases) {
        // ExpectAt reports its own line on a failure, so the trace is what tells the modes apart.
        SCOPED_TRACE(int(mode));
        Device lamp(GetLamp(GetRgb(), mode));
        for (const auto& [code, value] : values)
            lamp.Set(code, value, mode);
        Pass(16);
        ExpectAt(GetXyy(lamp), expected);
        // A chromaticity says nothing about brightness, so these bounds rule out a result that is
        // nearly black or far too bright.
        EXPECT_GT(GetXyy(lamp).Y, 0.05f);
        EXPECT_LT(GetLargestComponent(lamp.out.Cells[0].Color), 1.1f);
    }
}

// Full blue asks for the third gamut primary, which lies outside the triangle of the emitters. The
// lamp has to answer with a strong blue that it can make.
TEST_F(Colors, AWideGamutIsBroughtWithinReachOfTheChannels) {
    EmitterColorimetry calibration = GetRgb();
    calibration.ColorTemperature = 3200;
    calibration.GamutPrimaries = {{{0.7374f, 0.2653f}, {0.1596f, 0.8404f}, {0.0366f, 0.0001f}}};
    Device lamp(GetLamp(calibration));
    lamp.Set(Code::Blue, 1, Attribute::Additive);
    Pass(16);
    EXPECT_NEAR(lamp.out.Cells[0].Color.z, 0.86f, 0.03f);
}

TEST_F(Colors, ComplementedChannelsTakeLightAway) {
    Device lamp(GetLamp(GetRgb()));
    lamp.complement = true;
    // Complemented, a channel at 0 gives its full light, so this is white at full level.
    lamp.Set(Code::Red, 0, Attribute::Additive);
    Pass(16);
    EXPECT_NEAR(GetLargestComponent(lamp.out.Cells[0].Color), 1, 0.05f);
    const float full = GetXyy(lamp).Y;
    lamp.Set(Code::Red, 1, Attribute::Additive);
    lamp.Set(Code::Blue, 1, Attribute::Additive);
    Pass(16);
    // Red and blue are now taken away and green is left, which carries about 0.715 of the
    // luminance of white.
    EXPECT_NEAR(GetXyy(lamp).Y / full, 0.715f, 0.01f);
}

TEST_F(Colors, AFilamentIsSlowAndReddensWhenDimmed) {
    EmitterColorimetry calibration;
    calibration.Channels = EmitterColorimetry::whiteChannel;
    calibration.Incandescent = true;
    calibration.Power = 2000;  // 140 ms
    Device lamp(GetLamp(calibration));
    lamp.Set(Code::White, 1, Attribute::Additive);
    // Refers into `out`, so it shows the colour of the latest tick. `half` below is a copy for
    // that reason.
    const Vector3f& color = lamp.out.Cells[0].Color;
    Pass(17);
    EXPECT_EQ(color, Vector3f());
    // 70 ms in all, half of the rise. The light is at 0.37 of its final luminance and still
    // reddish, and at 141 ms the rise is over.
    Pass(53);
    EXPECT_GT(color.x, 1.1f * color.z);
    const float half = color.y;
    Pass(71);
    EXPECT_NEAR(color.z, 1, 1e-4f);
    EXPECT_NEAR(half / color.y, 0.37f, 0.01f);
    EXPECT_LT(color.x, color.z);
}

TEST_F(Colors, AnOverrideForcesItsModeUntilItIsReleased) {
    Device lamp(GetLamp(GetRgb(), Attribute::Hsi));
    const EmitterState& emitter = lamp.state.GetState().Cells[0].Emitters[0];
    // A plain value for another mode than the selected one is turned away, whereas the override
    // below switches the mode to reach its channel.
    EXPECT_EQ(lamp.Set(Code::Red, 1, Attribute::Additive), ApplyResult::NotAddressed);
    const ChannelFunction macro{Code::Red, {}, 0, 0, 1, 1, true};
    EXPECT_EQ(lamp.state.SetChannelFunctionValue(macro, 1), ApplyResult::SelectionChanged);
    // Accepted, but without effect on the forced mode. The release goes back to Hsi and not to
    // this Mix, which has to be asked for again.
    EXPECT_EQ(lamp.Set(Code::ColorMode, 0, Attribute::Mix), ApplyResult::Applied);
    EXPECT_EQ(emitter.GetColorMode(), Attribute::Additive);
    lamp.Release(macro);
    EXPECT_EQ(emitter.GetColorMode(), Attribute::Hsi);
    EXPECT_EQ(lamp.Set(Code::ColorMode, 0, Attribute::Mix), ApplyResult::SelectionChanged);
}

}  // namespace
}  // namespace Model::RealTime
