/*
 * Checks when a strobing lamp is lit, from the bare flash pattern up to the output of a whole
 * device. GetStrobe describes a lamp, Start turns it on and gives the shutter command, and Pass
 * then produces the frame whose cells are examined. Closure is the dark share of the time that
 * frame covers, from 0 for fully lit to 1 for dark, so 1 - Closure is its light.
 */
#include "Device.h"
#include "Model/RealTime/FlashPattern.h"

namespace Model::RealTime {
namespace {

using Strobes = Simulation;

// The frequency range runs from hertz to its double, so StrobeFrequency 0 gives hertz and 1 gives
// 2 * hertz. Both ends of the flash range are equal, which fixes the flash length whatever
// FlashDuration says.
FixtureDescription GetStrobe(float hertz, float flash) {
    FixtureDescription description = Device::GetMovingHead();
    description.Strobe = {hertz, 2 * hertz, flash, flash};
    return description;
}

void Start(Device& lamp, Attribute command) {
    lamp.Set(Code::White, 1, Attribute::Additive);
    lamp.Set(Code::FlashDuration, 0);
    lamp.Set(Code::StrobeFrequency, 0);
    lamp.Set(Code::Shutter, 0, command);
}

TEST_F(Strobes, TheMeanLightIsTheDutyCycle) {
    // The regular cases last whole periods, so their mean is exact: at 10 Hz, 20 ms of light in
    // 100 ms give 0.2. The random ones are expected to flash 42 times for 20 ms within 8681 ms, a
    // mean of about 0.097.
    const struct {
        Attribute command;
        float hertz, flash;
        int length;
        float light;
    } cases[] = {
        {Attribute::Strobe, 10, 0.02f, 100, 0.2f},
        {Attribute::Strobe, 100, 0.003f, 10, 0.3f},
        {Attribute::Strobe, 50, 0.06f, 20, 1},  // longer than its period
        {Attribute::Strobe, 5000, 0.001f, 20, 1},
        {Attribute::Strobe, 10, 0, 100, 0},
        {Attribute::RandomPerEmitter, 10, 0.02f, 8681, 42 * 20 / 8681.f},
        {Attribute::ThirdRandomInStep, 10, 0.02f, 8681, 42 * 20 / 8681.f},
    };
    for (const auto& [command, hertz, flash, length, light] : cases) {
        Device lamp(GetStrobe(hertz, flash));
        Start(lamp, command);
        double sum = 0;
        for (int time = 0; time < length; ++time) {
            Pass(1);
            sum += 1 - lamp.out.Cells[0].Closure;
        }
        EXPECT_NEAR(sum / length, light, 1e-5) << hertz;
        EXPECT_EQ(lamp.out.Cells[0].Strobe, hertz);
    }
}

TEST_F(Strobes, SlowFramesLoseNoFlash) {
    for (const int frame : {66, 190, 900}) {
        Device lamp(GetStrobe(5, 0.025f));
        Start(lamp, Attribute::Strobe);
        float light = 0;  // in milliseconds at full
        for (int time = frame; time < 30'000; time += frame) {
            Pass(frame);
            light += (1 - lamp.out.Cells[0].Closure) * frame;
            // A flash takes 25 ms of each 200, hence the share of 0.125. Looking at the shutter
            // only once a frame would miss flashes in between. With the closure averaged over the
            // frame, the sum stays within about one flash of the ideal, however many frames have
            // passed.
            ASSERT_NEAR(light, 0.125f * time, 26) << frame;
        }
    }
}

TEST(FlashPattern, BeginsEachPeriodWithItsFlash) {
    const FlashPattern pattern(5, 0.05f, false);
    for (const int position : {0, 49, 200})
        EXPECT_TRUE(pattern.IsOpen(position));
    for (const int position : {50, 199})
        EXPECT_FALSE(pattern.IsOpen(position));
    // The arguments are the end of a frame and its length. With a period of 200 ms and a flash of
    // 50, the frame from 205 to 245 is all light. The one from -30 to 10 has 10 lit milliseconds
    // of 40, so 0.75 is dark.
    EXPECT_EQ(pattern.GetClosure(245, 40), 0);
    EXPECT_EQ(pattern.GetClosure(150, 40), 1);
    EXPECT_EQ(pattern.GetClosure(10, 40), 0.75f);  // reaches back before 0
}

TEST_F(Strobes, ANewFrequencyGoesOnFromTheSameShareOfThePeriod) {
    Device lamp(GetStrobe(1, 0.1f));
    Start(lamp, Attribute::Strobe);
    Pass(500);
    // The period shrinks from 1000 to 500 ms at its halfway point, so the position becomes 250.
    // Another 250 dark milliseconds complete the period, and the next 40 fall into the new flash.
    lamp.Set(Code::StrobeFrequency, 1);
    lamp.Set(Code::Shutter, 0, Attribute::Strobe);  // again, which changes nothing
    Pass(250);
    EXPECT_EQ(lamp.out.Cells[0].Closure, 1);
    Pass(40);
    EXPECT_EQ(lamp.out.Cells[0].Closure, 0);

    // Half of 500 ms is 250. The position is 40, so 210 ms more end exactly with the light, and
    // the frame after that is dark throughout.
    lamp.Set(Code::StrobeDuty, 0.5f);
    Pass(210);
    EXPECT_EQ(lamp.out.Cells[0].Closure, 0);
    Pass(40);
    EXPECT_EQ(lamp.out.Cells[0].Closure, 1);
}

TEST_F(Strobes, APulseEndsByItselfAndTheDimmerFiresItAgain) {
    Device lamp(GetStrobe(1, 0.1f));
    Start(lamp, Attribute::Pulse);
    // The second round shows that setting White fires the pulse even though its value stays 1. A
    // light merely repeating at 1 Hz would be dark when that round looks at it.
    for (int shot = 0; shot < 2; ++shot) {
        Pass(100, 10);
        EXPECT_NEAR(lamp.out.Cells[0].Color.z, 1, 1e-5f);
        Pass(1);
        EXPECT_EQ(lamp.out.Cells[0].Color.z, 0);
        Pass(1000, 100);
        lamp.Set(Code::White, 1, Attribute::Additive);
    }
}

TEST_F(Strobes, AHeldShutterReportsWhetherItIsOpen) {
    Device lamp;
    Start(lamp, Attribute::Strobe);
    // A held shutter reports a marker in Strobe in place of a frequency. The calls below alternate
    // between closed and open, so each has to change the state left by the one before.
    const auto expect = [&](Code code, Attribute command, bool closed) {
        lamp.Set(code, 0, command);
        Pass(16);
        EXPECT_EQ(lamp.out.Cells[0].Closure, closed);
        EXPECT_EQ(lamp.out.Cells[0].Strobe,
                  closed ? OpticalState::strobeClosed : OpticalState::strobeOpen);
    };
    expect(Code::StrobeHoldClosed, {}, true);
    expect(Code::StrobeHoldOpen, {}, false);
    expect(Code::Shutter, Attribute::Close, true);
    expect(Code::Shutter, Attribute::Open, false);
    EXPECT_EQ(lamp.Set(Code::Shutter, 0, Attribute(39)), ApplyResult::NotAddressed);
}

TEST_F(Strobes, IndependentShuttersLeaveTheOtherEmitterAlight) {
    for (const bool independent : {false, true}) {
        FixtureDescription description = Device::GetMovingHead();
        description.Cells[0].IndependentShutters = independent;
        Device lamp(description);
        Start(lamp, Attribute::Close);
        // White is raised again behind the closed shutter. It reaches Color only if the shutters
        // are independent, while Closure stays 1 in both cases.
        lamp.state.SetChannelFunctionValue({Code::White, Attribute::Additive, 0, 1, 1, 1}, 0.5f);
        Pass(16);
        EXPECT_NEAR(lamp.out.Cells[0].Color.z, independent ? 0.5f : 0, 1e-5f);
        EXPECT_EQ(lamp.out.Cells[0].Closure, 1);
    }
}

}  // namespace
}  // namespace Model::RealTime
