/*
 * Checks that lamps of several builds turn their beam onto a given point. The fixture makes a
 * lamp, varies its trims, inversions and limits at random, and measures by how many degrees the
 * settled beam misses its target. The broad test takes its targets from beams that the lamp has
 * just produced, so that each is known to be within reach. The other tests use fixed positions
 * whose angles can be worked out by hand, or look at what is reported to a console.
 */
#include <random>

#include "Lumivex/Model/Base/Fixtures/Stage.h"
#include "Model/Base/Fixtures/Rotations.h"

namespace Model::Base::Samples {
namespace {

// The order matters: MakeLamp builds the kinds before Scanner from a spot and those after it from
// a profile.
enum class Kind { Head, HeadWithOffsets, TiltingBar, Scanner, FrontMirror, Yoke };

class Aiming : public Stage {
protected:
    // The limit must not be negative, because the distribution needs its lower bound first. Zero
    // is fine and gives 0, which happens for the pan limits of a lamp without pan range.
    float GetRandom(float limit) { return std::uniform_real_distribution(-limit, limit)(random); }
    Vector3f GetRandomVector(float limit) {
        return {GetRandom(limit), GetRandom(limit), GetRandom(limit)};
    }

    std::unique_ptr<LightingFixture> MakeLamp(Kind kind) {
        if (kind == Kind::Scanner)
            return MakeMirror(project.get(), Types::Mirror);
        auto lamp = kind < Kind::Scanner ? MakeSpot(project.get()) : MakeProfile(project.get());
        if (kind == Kind::FrontMirror) {
            lamp->FrontMount.Set(MakeMirror(project.get(), Types::FrontMountAccessory), false);
        } else if (kind == Kind::Yoke) {
            lamp->Yoke.Set(MakeYoke(project.get()), false);
        } else if (kind == Kind::TiltingBar) {
            // Both the lamp's range and that of the part's axis go to zero, which leaves tilt as
            // the only movement.
            lamp->PanRange = lamp->Parts[1]->HostAxisRange = 0;
        } else if (kind == Kind::HeadWithOffsets) {
            // The direction has length 2 on purpose of the test: aiming must not rely on a unit
            // axis. The moved tilt axis and light source keep the beam from passing through the
            // point it turns about.
            lamp->Parts[1]->HostAxisDirection = {0, 2, 0};
            lamp->Parts[2]->HostAxisOrigin.z = 0.03f;
            lamp->LightSources[0]->Location = LightingFixtureLightSource::Locations::Custom;
            lamp->LightSources[0]->CustomLocationCenter = {0.05f, -0.6f, 0.1f};
        }
        return lamp;
    }

    void Vary(LightingFixture& driver) {
        driver.PanTrim += GetRandom(90);
        driver.TiltTrim += GetRandom(30);
        driver.PanInverse = GetRandom(1) > 0;
        driver.TiltInverse = GetRandom(1) > 0;
        driver.InvertPan.Edit() = GetRandom(1) > 0;
        driver.InvertTilt.Edit() = GetRandom(1) > 0;
        // Each limit takes at most a third of the range, so some travel is left. With a pan range
        // of 540 degrees, start and end take up to 180 each and leave at least 180.
        driver.LimitPanStart.Edit() = std::abs(GetRandom(driver.PanRange / 3));
        driver.LimitPanEnd.Edit() = std::abs(GetRandom(driver.PanRange / 3));
        driver.LimitTiltStart.Edit() = std::abs(GetRandom(driver.TiltRange / 3));
    }

    void PoseAtRandom(LightingFixture& driver) {
        driver.SetFeatureValue(Feature::Pan, 0, GetRandom(1));
        driver.SetFeatureValue(Feature::Tilt, 0, GetRandom(1));
        Settle();
    }

    // In degrees.
    float AimAndMeasure(LightingFixture& lamp, const Vector3f& target) {
        lamp.AimAt(target, nullptr, false);
        Settle();
        // The ray is fetched after the move, because turning can shift its origin as well. The
        // arctangent of cross and dot product stays exact for tiny angles, where the cosine of
        // 0.05 degrees differs from 1 by only 4e-7.
        const Ray ray = GetRay(lamp);
        const Vector3f way = (target - ray.origin).Normalized();
        return std::atan2(way.Cross(ray.direction).GetLength(), way.Dot(ray.direction)) /
               radiansPerDegree;
    }

    // The fixed seed repeats the same sequence in each run, and each test starts it afresh.
    std::mt19937 random{7};
};

TEST_F(Aiming, EveryKindHitsWhatItCanReach) {
    for (const Kind kind : {Kind::Head, Kind::HeadWithOffsets, Kind::TiltingBar, Kind::Scanner,
                            Kind::FrontMirror, Kind::Yoke}) {
        for (int variant = 0; variant < 20; ++variant) {
            auto made = MakeLamp(kind);
            // The part with the motors is posed and varied: the yoke or front mirror if there is
            // one, otherwise the lamp itself. The beam is still taken from the lamp.
            LightingFixture& driver = made->Yoke         ? *made->Yoke.Get()
                                      : made->FrontMount ? *made->FrontMount.Get()
                                                         : *made;
            Vary(driver);
            made->Complete();
            LightingFixture& lamp = Add(std::move(made), {});
            lamp.SetSceneTransformation(
                MakeRotation(GetRandomVector(1), GetRandom(3), GetRandomVector(5)), false);
            for (int trial = 0; trial < 20; ++trial) {
                PoseAtRandom(driver);
                // This beam proves that its points can be reached. The lamp is then posed
                // elsewhere and has to find its way back to a point 2 to 22 units along it.
                const Ray ray = GetRay(lamp);
                PoseAtRandom(driver);
                EXPECT_LT(AimAndMeasure(lamp, ray.origin + ray.direction * (12 + GetRandom(10))),
                          0.05f)
                    << "kind " << int(kind) << ", variant " << variant << ", trial " << trial;
            }
            project->Objects.Clear();
        }
    }
}

TEST_F(Aiming, HeadKeepsItsSideAndComesAsNearAsItCan) {
    LightingFixture& spot = Add(MakeSpot(project.get()), {}, {0, 5.4f, 0});
    for (const float side : {1.f, -1.f}) {
        spot.SetFeatureValue(Feature::Pan, 0, 0);
        spot.SetFeatureValue(Feature::Tilt, 0, side * 0.1f);
        Settle();
        // The target can be hit in two ways, with pan and tilt both positive or both negative, and
        // the sign of the present tilt decides. The angles are 45 of 135 degrees for tilt and 90
        // of 270 for pan, so both values are a third.
        const auto values = spot.ComputeAimValues({5, 0, 0});
        EXPECT_NEAR(values->Tilt, side * 45 / 135, 1e-4f);
        EXPECT_NEAR(values->Pan, side * 90 / 270, 1e-4f);
    }
    // Straight below, any pan would do, so the pan of 0 has to stay.
    EXPECT_LT(AimAndMeasure(spot, {0, 0, 0}), 0.05f);
    EXPECT_NEAR(*spot.GetFeatureValue(Feature::Pan, 0), 0, 1e-4f);
    // Straight up is 180 degrees from the rest direction and tilt ends at 135, which leaves 45.
    EXPECT_NEAR(AimAndMeasure(spot, {0, 1000, 0}), 45, 0.1f);
}

TEST_F(Aiming, ConventionalLampIsTurnedAlsoOnARotator) {
    MotionFixture& rotator = Add(MakeHoist(project.get(), MotionFixture::Types::Rotator));
    LightingFixture& profile = Add(MakeProfile(project.get()), {}, {2, 5, 0});
    profile.MotionFixture.Set(&rotator, false);
    Send(0, {40});
    Settle();
    EXPECT_LT(AimAndMeasure(profile, {-3, 0, 4}), 0.05f);
}

TEST_F(Aiming, ConsoleIsToldLevelsAndValues) {
    LightingFixture& spot = Add(MakeSpot(project.get()), 0, {0, 6, 0});
    spot.Channel.SetWithoutUndo(12);
    // Tilt 200 is above the middle, on the same side as the expected 45000; from the other side
    // the second solution would come out.
    Send(pan, {128, 0, 200, 0});
    Settle();
    DmxUniverseFeedbackBuffer buffer;
    // Aiming twice must leave a single entry for the lamp, not two.
    for (int time = 0; time < 2; ++time)
        spot.AimAt({5.838f, 0, -3.426f}, &buffer, false);
    ASSERT_EQ(buffer.FixtureValues.size(), 1u);
    EXPECT_EQ(buffer.FixtureValues[0].Channel, 12);
    EXPECT_NEAR(buffer.FixtureValues[0].Pan, 40000, 2);
    EXPECT_NEAR(buffer.FixtureValues[0].Tilt, 45000, 2);
    EXPECT_TRUE(buffer.FixtureValues[0].Fine);
    // The coarse level is 156, as 40000 is 156 * 256 + 64. A deviation of 2 in the fine value does
    // not change it.
    EXPECT_EQ(buffer.Universes[0].Levels[pan], 40000 >> 8);
}

}  // namespace
}  // namespace Model::Base::Samples
