/*
 * Drives fixtures by a made-up clock and checks where pan, tilt, iris, wheels and blades stand
 * after a known time. Values go in through the Device, Pass moves the clock and runs the frames,
 * and the results are read from `out`, which is refreshed when the state calls its Device back.
 * Tick(true) puts moving parts at their targets without any time passing. Two tests use
 * OpticalState alone, and the last one feeds random descriptions and values to look for results
 * that are not finite.
 */
#include <cmath>
#include <limits>
#include <random>

#include "Device.h"

namespace Model::RealTime {
namespace {

using Motion = Simulation;

// The pan goes from the centre at 0 to its end at 1 in one second, so it is at 0.5 after 500 ms
// however the time is cut into frames. For the tilt, a value of 0 means the end at -1. It keeps
// the fade of 4 s and has done 500 / 4000 = 0.125 of the way. The iris takes 200 ms.
TEST_F(Motion, HeadsArriveOnTimeAtAnyFrameRate) {
    for (const int frame : {1, 7, 16, 33, 250, 10000}) {
        SCOPED_TRACE(frame);
        Device head;
        head.Set(Code::Pan, 1, Attribute::Position);
        // Has to come before the speed of the pan, which takes that axis out of the fade and
        // leaves the tilt in it.
        head.Set(Code::MotionFadeTime, 4, Attribute::Position);
        head.Set(Code::PanSpeed, 1, Attribute::Position);  // ends the fade of the pan
        head.Set(Code::Tilt, 0, Attribute::Position);
        head.Set(Code::Iris, 1);
        Pass(100, frame);
        EXPECT_NEAR(head.out.Iris, 0.5f, 1e-4f);
        Pass(400, frame);
        EXPECT_NEAR(head.out.MotionParts[0].Pan, 0.5f, 1e-4f);
        EXPECT_NEAR(head.out.MotionParts[0].Tilt, -0.125f, 1e-4f);
        // 1002 ms in all, a little more than the pan needs, as the comparison that follows is
        // exact.
        Pass(502, frame);
        EXPECT_EQ(head.out.MotionParts[0].Pan, 1);
        Pass(10000, frame);
        EXPECT_EQ(head.out.MotionParts[0].Tilt, -1);
    }
}

TEST_F(Motion, AHeldAxisMovesOnlyWhenReleasedOrSnapped) {
    Device head;
    // A speed of -1 holds both axes. They accept new targets but do not start towards them.
    head.Set(Code::PanTiltSpeed, -1, Attribute::Position);
    head.Set(Code::Pan, 1, Attribute::Position);
    head.Set(Code::Tilt, 1, Attribute::Position);
    Pass(5000, 100);
    EXPECT_EQ(head.out.MotionParts[0], OpticalState::MotionPart());
    // Releases the pan alone, which then needs its usual second from here on. The 5 s spent
    // waiting do not count.
    head.Set(Code::PanKind, 0, Attribute::Position);
    Pass(1000, 100);
    EXPECT_NEAR(head.out.MotionParts[0].Pan, 1, 1e-5f);
    Pass(1000, 100);
    EXPECT_EQ(head.out.MotionParts[0].Tilt, 0);
    // The clock stands still here. The snap carries the tilt to its target although the axis is
    // still held.
    manager.Tick(true);
    EXPECT_EQ(head.out.MotionParts[0].Tilt, 1);
}

// Zero travel times must not lead to a division by zero or a part that stays put. Speeds of 0 and
// 1 both arrive within one millisecond, and only -1 holds.
TEST_F(Motion, WithoutATravelTimeEverySpeedButMinusOneArrivesAtOnce) {
    FixtureDescription description = Device::GetMovingHead();
    description.MotionParts[0] = {{0, 0}, {0, 0}, 0};
    description.Wheels[0] = {.SlotCount = 8};
    for (const float speed : {-1.f, 0.f, 1.f}) {
        SCOPED_TRACE(speed);
        Device head(description);
        for (const Code code : {Code::PanTiltSpeed, Code::WheelSpeed, Code::RotationSpeed})
            head.Set(code, speed, Attribute::Position);
        // The targets are chosen so that every output is 1 on arrival and 0 before. Slots count
        // from one and positions from zero, so slot 2 is position 1.
        for (const Code code : {Code::Pan, Code::Tilt, Code::WheelSlot, Code::RotationAngle})
            head.Set(code, code == Code::WheelSlot ? 2 : 1, Attribute::Position);
        Pass(1);
        const float arrived = speed >= 0;
        EXPECT_EQ(head.out.MotionParts[0].Pan, arrived);
        EXPECT_EQ(head.out.MotionParts[0].Tilt, arrived);
        EXPECT_EQ(head.out.Wheels[0].Position, arrived);
        EXPECT_EQ(head.out.Wheels[0].Rotation, arrived);
    }
}

// With the fade of 10 s still in force, the pan would be at only about 0.1 after 1001 ms.
TEST_F(Motion, AResetEndsAFade) {
    Device head;
    head.Set(Code::MotionFadeTime, 10, Attribute::Position);
    head.state.Reset();
    head.Set(Code::Pan, 1, Attribute::Position);
    Pass(1001, 100);
    EXPECT_EQ(head.out.MotionParts[0].Pan, 1);
}

// The wheel does its 8 slots in 0.3 s, which is 0.88 of a slot in 33 ms. From slot 8, at position
// 7, to slot 1 it goes forward over the seam: 7.88, then 0. With linear travel it has to go back
// through the others: 6.12, 5.24. Slot numbers beyond the wheel wrap round, so slot 9 is slot 1.
TEST_F(Motion, WheelsTakeTheShorterWayAndNeverOvershoot) {
    const struct {
        bool linear;
        float from, to;
        std::vector<float> seen;
    } cases[] = {
        {false, 8, 1, {7.88f, 0, 0}},  {false, 0, 2, {7.88f, 0.76f, 1}},  // slot 0 is the last
        {false, 2, 6, {0.12f, 7.24f}},  // exactly half goes backward
        {false, 2, 9, {0.12f, 0}},     {true, 8, 1, {6.12f, 5.24f}},
    };
    for (const auto& [linear, from, to, seen] : cases) {
        FixtureDescription description = Device::GetMovingHead();
        description.Wheels[0].LinearTravel = linear;
        Device head(description);
        head.Set(Code::WheelSlot, from, Attribute::Position);
        // Snaps to the starting slot, so that the first frame below measures only the move to the
        // second one.
        manager.Tick(true);
        head.Set(Code::WheelSlot, to, Attribute::Position);
        for (const float position : seen) {
            Pass(33);
            EXPECT_NEAR(head.out.Wheels[0].Position, position, 1e-4f) << from << " to " << to;
        }
    }
    Device head;
    // Angles follow the same rule. From 0 to -1 is one degree backward and is reported as 359, and
    // from there to 1 is two degrees forward across zero.
    head.Set(Code::RotationAngle, -1, Attribute::Position);
    Pass(33);
    EXPECT_EQ(head.out.Wheels[0].Rotation, 359);
    head.Set(Code::RotationAngle, 1, Attribute::Position);
    Pass(33);
    EXPECT_EQ(head.out.Wheels[0].Rotation, 1);
}

TEST_F(Motion, SpinsWrapAndOutliveASnap) {
    Device head;
    // Choosing a kind for the first time changes the selection, while repeating it is merely
    // applied. With the spin selected, an angle for a fixed position has nothing to act on.
    EXPECT_EQ(head.Set(Code::RotationKind, 0, Attribute::Spin), ApplyResult::SelectionChanged);
    EXPECT_EQ(head.Set(Code::RotationKind, 0, Attribute::Spin), ApplyResult::Applied);
    EXPECT_EQ(head.Set(Code::RotationAngle, 90, Attribute::Position), ApplyResult::NotAddressed);
    // The snap has no target to jump to in a spin and must not stop it.
    manager.Tick(true);
    Pass(10000);
    // 100 degrees a second for 10 s make 1000 degrees, which is 280 after two full turns.
    EXPECT_NEAR(head.out.Wheels[0].Rotation, 280, 0.01f);
    head.Set(Code::RotationDirection, 0, Attribute::Backward);
    head.Set(Code::RotationSpeed, 0, Attribute::Spin);
    Pass(30000, 100);
    // At speed 0 the wheel turns back by 10 degrees a second. That is 300 degrees in 30 s, from
    // 280 to -20, given as 340.
    EXPECT_NEAR(head.out.Wheels[0].Rotation, 340, 0.01f);
}

TEST_F(Motion, AnOverrideShutsOutOthersUntilItIsReleased) {
    // The first five codes take the new 0.25 once the override is gone. Master and MediaSegment1
    // are expected to stay at 0.75 even then.
    const struct {
        Code code;
        Attribute attribute;
        float afterRelease;
    } cases[] = {
        {Code::Darkening, {}, 0.25f},
        {Code::Frost, {}, 0.25f},
        {Code::Intensity, {}, 0.25f},
        {Code::Pan, Attribute::Position, 0.25f},
        {Code::White, Attribute::Additive, 0.25f},
        {Code::Master, {}, 0.75f},
        {Code::MediaSegment1, {}, 0.75f},
    };
    for (const auto& [code, attribute, afterRelease] : cases) {
        SCOPED_TRACE(int(code));
        Device head;
        const ChannelFunction override{code, attribute, 0, 0, 1, 1, true};
        head.state.SetChannelFunctionValue(override, 0.75f);
        // A value that is shut out is still reported as applied, so a caller cannot tell from the
        // result that an override is in force.
        EXPECT_EQ(head.Set(code, 0.25f, attribute), ApplyResult::Applied);
        // Long enough for parts that travel or fade to settle before the value is read.
        Pass(5000);
        EXPECT_EQ(head.state.GetState().GetCurrentValue(code), 0.75f);
        head.Release(override);
        head.Set(code, 0.25f, attribute);
        Pass(5000);
        EXPECT_EQ(head.state.GetState().GetCurrentValue(code), afterRelease);
    }
    // An override cannot reach what the fixture does not have, here blades.
    EXPECT_EQ(
        Device().state.SetChannelFunctionValue({Code::BladeInsertion, {}, 0, 0, 1, 1, true}, 1),
        ApplyResult::NotAddressed);
}

// Cell ranges count from one and include both ends. A range whose end comes before its start
// addresses nothing. An end beyond the fixture is cut to the last cell, and a start of 0 counts as
// the first cell, so 5 to 65535 reaches indices 4 and 5, and 0 to 1 reaches index 0.
TEST_F(Motion, RangesEndWithTheFixture) {
    FixtureDescription description;
    description.Cells.resize(6);
    Device bar(description);
    EXPECT_EQ(bar.state.SetChannelFunctionValue({Code::Intensity, {}, 0, 0, 3, 2}, 0),
              ApplyResult::NotAddressed);
    bar.state.SetChannelFunctionValue({Code::Zoom, {}, 0, 0, 5, 65535}, 1);
    bar.state.SetChannelFunctionValue({Code::Zoom, {}, 0, 0, 0, 1}, 1);
    Pass(1);
    for (int cell = 0; cell < 6; ++cell)
        EXPECT_EQ(bar.out.Cells[cell].Zoom, cell == 0 || cell >= 4) << cell;
}

TEST_F(Motion, BladesLeanAsFarAsAllowedAndGiveWay) {
    FixtureDescription description;
    description.ShutterPlaneAngle = 40;
    description.ShutterArrangement = FixtureDescription::BladeArrangement::FirstAndFourthPush;
    Device profile(description);
    profile.Set(Code::BladeInsertion, 0.5f);
    // The plane angle of 40 is the limit for the lean: 30 is reached on either side, and 55 stops
    // at 40.
    for (const auto& [wanted, reached] : {std::pair{30.f, 30.f}, {-30, -30}, {55, 40}}) {
        profile.Set(Code::BladeAngle, wanted);
        Pass(1);
        EXPECT_NEAR(profile.out.Blades[0].Angle, reached, 1e-3f);
    }
    profile.Set(Code::BladeAngle, 0);
    for (uint16_t blade = 1; blade <= 4; ++blade)
        profile.Set(Code::BladeInsertion, 1.5f, {}, blade);
    Pass(1);
    // All four ask for 1.5, which is more than there is room for. The arrangement lets the first
    // and fourth push, so the other two give way to 0.5 and a pushing and a yielding blade add up
    // to 2. The order in which the values were set does not decide it.
    EXPECT_EQ(profile.out.Blades,
              (std::array<OpticalState::Blade, 4>{{{1.5f}, {0.5f}, {0.5f}, {1.5f}}}));
}

TEST(OpticalState, AnAccessoryAddsToItsHost) {
    OpticalState host, yoke;
    // Darkenings combine by the light that they let through: 0.5 * 0.5 leaves 0.25, which is a
    // darkening of 0.75.
    host.Darkening = yoke.Darkening = 0.5f;
    host.Media = {.XScale = 0.5f, .XKeystone = 0.2f, .YShift = 0.3f};
    const OpticalState::MediaValues media = host.Media;
    yoke.MotionParts.push_back({0.25f, -0.5f});
    host.Combine(yoke);
    EXPECT_EQ(host.Darkening, 0.75f);
    // The yoke has media values at their defaults, and these must leave those of the host as they
    // are.
    EXPECT_EQ(host.Media, media);
    EXPECT_EQ(host.MotionParts, yoke.MotionParts);
}

TEST(OpticalState, FlagsTintByTheirInsertion) {
    using Color = OpticalState::Vector3f;
    OpticalState state;
    OpticalState::FlagColors colors;
    // White flags do not tint at any insertion, so only cyan shows in the results, even when the
    // flags are complemented.
    colors.fill({1, 1, 1});
    colors[OpticalState::Cyan] = {0, 1, 1};
    state.Darkening = 0.5f;
    state.Flags[OpticalState::Cyan] = 0.25f;
    // Cyan stops red alone: a quarter inserted leaves 0.75 of it, and the darkening halves that to
    // 0.375. Complemented, the flag is three quarters in and leaves 0.25 * 0.5 = 0.125.
    EXPECT_EQ(state.ComputeFilteredColor(true, colors, false), (Color{0.375f, 0.5f, 0.5f}));
    EXPECT_EQ(state.ComputeFilteredColor(true, colors, true), (Color{0.125f, 0.5f, 0.5f}));
    state.Iris = 1;
    EXPECT_EQ(state.ComputeFilteredColor(true, colors, false), Color());
    // With the first argument false neither the flags, the darkening nor the closed iris has a
    // say.
    EXPECT_EQ(state.ComputeFilteredColor(false, colors, false), (Color{1, 1, 1}));
}

// Modes and descriptions come from files.
TEST_F(Motion, NoValueHoweverWildGivesOneThatIsNotFinite) {
    using Limits = std::numeric_limits<float>;
    const float wild[] = {0,
                          1,
                          -1,
                          0.5f,
                          -0.5f,
                          1e-42f,
                          1e-9f,
                          90,
                          3200,
                          1e20f,
                          -1e20f,
                          3e38f,
                          -3e38f,
                          Limits::infinity(),
                          Limits::quiet_NaN()};
    // Repeated entries are drawn more often.
    const uint32_t attributes[] = {0,  30, 32, 33, 34, 36, 40, 40, 40, 47,
                                   47, 60, 61, 80, 80, 81, 82, 83, 87};
    // The seed is the default one, so a failure comes back when the same build is run again.
    std::minstd_rand random;
    const auto any = [&] { return wild[random() % std::size(wild)]; };
    // The choices made by `round` with remainders of 2, 3, 4 and 6 repeat after 12 rounds, so
    // these cover each combination that they can form.
    for (int round = 0; round < 12; ++round) {
        FixtureDescription description = Device::GetMovingHead();
        EmitterColorimetry& lamp = description.Calibrations[0];
        lamp.Channels = std::array<uint16_t, 4>{0, 1, 6, 14}[round % 4];
        lamp.Incandescent = round % 3;
        lamp.Power = any();
        lamp.ChannelColors[round % 3] = {{any(), any()}, round % 2 ? 0 : any()};
        lamp.GamutPrimaries[0] = {any(), any()};
        // Gives 0, 128 or 256 slots. A wheel without slots is among the cases.
        description.Wheels[0] = {round % 3 * 128u, false, any(), any(), any(), any(), any(), any()};
        description.MotionParts[0] = {{any(), any(), any()}, {any(), any(), any()}, any()};
        description.Strobe = {any(), any(), any(), any()};
        description.IrisTravelTime = description.ShutterLimit = any();
        description.ShutterPlaneAngle = description.ShutterOverlap = any();
        description.ShutterArrangement = FixtureDescription::BladeArrangement(round % 6);
        Device head(description);
        head.complement = round % 2;
        for (int step = 0; step < 8000; ++step) {
            head.state.SetChannelFunctionValue(
                {Code(random() % 126), Attribute(attributes[random() % std::size(attributes)]), 0,
                 uint8_t(random() % 3), 0, 9},
                any());
            // Seven more values go in between two checks, so that they can also act on each other
            // within one tick.
            if (step % 8)
                continue;
            // Includes a frame in which no time passes and one of ten seconds.
            Pass(std::array{0, 1, 16, 10000}[random() % 4]);
            const OpticalState& out = head.out;
            const auto& [color, closure, strobe, zoom] = out.Cells[0];
            const auto& [pan, tilt, pitch, spinning] = out.MotionParts[0];
            // ASSERT ends the test at the first bad result, since a value that is not finite could
            // spoil the steps after it too.
            ASSERT_TRUE(color.IsFinite() && closure >= 0 && closure <= 1);
            // One infinite or NaN term makes the whole sum so, and infinities of opposite sign
            // give NaN, so a single check covers them all.
            ASSERT_TRUE(std::isfinite(strobe + zoom + pan + tilt + pitch + out.Iris +
                                      out.Blades[2].Position + out.Blades[2].Angle +
                                      out.Wheels[0].Rotation));
            ASSERT_GE(out.Wheels[0].Position, 0);
            // The position stays below the slot count. Without slots the bound is 1, as nothing
            // could be below 0 and still pass the check before. Both checks fail on NaN too.
            ASSERT_LT(out.Wheels[0].Position, std::max(description.Wheels[0].SlotCount, 1u));
        }
    }
}

}  // namespace
}  // namespace Model::RealTime
