/*
 * Runs jets of water, fire and gas on a simulated clock and checks the height, size, number and
 * fading of their sprites. A test sets an emitter, lets time go by with Pass and reads GetSprites,
 * where the oldest sprite comes first. Pass takes the milliseconds in all and then the length of
 * one step.
 */
#include <cmath>

#include "Device.h"
#include "Model/RealTime/ParticleSystem.h"

namespace Model::RealTime {
namespace {

using Kind = ParticleSystem::Kind;
using Particles = Simulation;

TEST_F(Particles, WaterFliesAsThrownThingsDo) {
    ParticleSystem jet(Kind::Water);
    jet.SetEmitter({{}, 0.02f, {0, 9.903f, 0}, 0});
    Pass(3000, 16);
    // The flight lasts 2 * 9.903 / 9.81 = 2.02 s, so 1010 drops mean one every 2 ms.
    EXPECT_NEAR(jet.GetSprites().size(), 1010, 2);
    float peak = 0;
    for (const auto& drop : jet.GetSprites()) {
        peak = std::max(peak, drop.Position.y);
        EXPECT_LE((drop.Position - jet.GetBoundingCenter()).GetLength(), jet.GetBoundingRadius());
    }
    EXPECT_NEAR(peak, 5, 0.005f);
    EXPECT_NEAR(jet.GetSprites().front().Size, 0.02f * 3.02f, 1e-4f);

    jet.SetEmitter({});
    Pass(2000, 16);
    EXPECT_FALSE(jet.GetSprites().empty());
    // 2000 ms fall just short of the 2.02 s of flight; 30 more let the last drop land.
    Pass(30);
    EXPECT_TRUE(jet.GetSprites().empty());
    EXPECT_EQ(jet.GetBoundingRadius(), 0);
}

TEST_F(Particles, FlamesGrowFadeAndDifferFromEachOther) {
    ParticleSystem left(Kind::Fire), right(Kind::Fire), gas(Kind::Gas);
    for (ParticleSystem* jet : {&left, &right, &gas})
        jet->SetEmitter({{}, 0.1f, {0, 10, 0}, 5});
    Pass(1000, 16);
    EXPECT_NEAR(left.GetSprites().size(), 100, 6);
    for (const auto& spark : left.GetSprites())
        EXPECT_LT(std::abs(spark.Position.x), 2.5f * 0.525f);
    const auto &oldest = left.GetSprites().front(), &newest = left.GetSprites().back();
    EXPECT_FLOAT_EQ(oldest.Size, 1.6f);
    EXPECT_LT(oldest.Opacity, 0.03f);
    EXPECT_NEAR(oldest.Position.y, 5, 0.35f);
    EXPECT_NEAR(gas.GetSprites().front().Position.y, 3.77f, 0.2f);
    EXPECT_NEAR(newest.Size, 0.13f, 0.001f);
    EXPECT_NE(newest.Position.x, right.GetSprites().back().Position.x);
}

TEST_F(Particles, EmissionIsBounded) {
    const struct {
        float diameter, speed;
        int pause;
        size_t count;
    } cases[] = {
        {0.05f, 10, 60000, 199},  // only the last second
        {0.009f, 10, 100, 99},    // at most one a millisecond
        {0, 10, 100, 0},
        {0.05f, NAN, 100, 0},
    };
    for (const auto& [diameter, speed, pause, count] : cases) {
        ParticleSystem jet(Kind::Water);
        Pass(16);
        // The clock moves without a tick here. If this gap were made up for once the jet is on,
        // the 100 ms case would hold more than 99 drops.
        now += 500;  // off, so nothing is made up for
        jet.SetEmitter({{}, diameter, {0, speed, 0}, 0});
        Pass(pause);
        EXPECT_EQ(jet.GetSprites().size(), count) << diameter;
    }
    ParticleSystem geyser(Kind::Water);
    // One drop a millisecond makes nearly 16000 in 16 s, and none lands in that time, since the
    // flight would take some 204 s.
    geyser.SetEmitter({{}, 0.01f, {0, 1000, 0}, 0});
    Pass(16000, 1000);
    EXPECT_EQ(geyser.GetSprites().size(), ParticleSystem::maxParticleCount);
}

}  // namespace
}  // namespace Model::RealTime
