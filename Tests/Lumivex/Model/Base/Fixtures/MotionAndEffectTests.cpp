/*
 * Moves lamps by way of motion fixtures and checks the jets of effect fixtures. Motion hangs a
 * lamp on a carrier through a group, drives the carrier by DMX, by a tracker or by feature value,
 * and compares world positions after frames have run. The effect tests read speed and direction
 * from the particle emitter. SaveAndOpen replaces the project's objects, so fixtures are fetched
 * again by index after it.
 */
#include "Lumivex/Model/Base/Fixtures/Stage.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Objects/Group.h"

namespace Model::Base::Samples {
namespace {

using Communication::Base::MotionConstruct;
using Jets = EffectFixture::EffectKinds;
using Effect = Stage;

class Motion : public Stage {
protected:
    // A group with a lamp in a yoke at (2, 3, 0), which comes before its carrier in the file.
    MotionFixture& Rig(std::unique_ptr<MotionFixture> carrier) {
        // The group becomes object 0 and the carrier object 1, the indexes used by the tests. A
        // saved file thus names the carrier before it has been read.
        auto* group = project->Objects.AddWithoutUndo(std::make_unique<Group>(project.get()));
        auto* lamp = group->Members.AddWithoutUndo(MakeProfile(project.get()));
        lamp->Yoke.Set(MakeYoke(project.get()), false);
        lamp->SetSceneTransformation(Matrix4f::FromTranslation({2, 3, 0}), false);
        MotionFixture& added = Add(std::move(carrier), 20, {1, 0, 0});
        group->MotionFixture.Set(&added, false);
        return added;
    }

    // Looks the lamp up afresh, which keeps it usable after SaveAndOpen, and checks on every call
    // that yoke and rendered look have moved along with the lamp.
    Vector3f GetLampPosition() {
        const auto& lamp = dynamic_cast<LightingFixture&>(*Get<Group>(0).Members[0]);
        EXPECT_EQ(lamp.Yoke->GetWorldTransformation(), lamp.GetWorldTransformation());
        const Vector3f position = lamp.GetWorldTransformation().GetTranslation();
        EXPECT_EQ(Look(lamp).Parameters.Transform.GetTranslation(), position);
        return position;
    }
};

TEST_F(Motion, HoistCarriesItsLampsByDmx) {
    Rig(MakeHoist(project.get()));
    Send(20, {255});
    for (int frame = 0; frame < 3; ++frame) {
        RunFrame(16);
        // Called for the checks inside it: yoke and look must agree during the travel, not just at
        // its end.
        GetLampPosition();
    }
    EXPECT_AT(GetLampPosition(), 2, 8, 0);

    SaveAndOpen();
    // Full level lifted the lamp by 5, from 3 to 8; 51 / 255 of that is 1, hence 4.
    Send(20, {51});
    Settle();
    EXPECT_AT(GetLampPosition(), 2, 4, 0);
    // Without a patch the hoist goes back to rest and the lamp to its own height of 3.
    Get<MotionFixture>(1).Controllers[0]->Patch.Set(nullptr, 0, true);
    Settle();
    EXPECT_AT(GetLampPosition(), 2, 3, 0);
}

TEST_F(Motion, TrackerIsFollowedWheneverItComes) {
    Rig(MakeHoist(project.get(), MotionFixture::Types::Tracked))
        .MotionConstruct.Set({{}, U"Winch", {}}, true);
    SaveAndOpen();
    for (const auto kind : {MotionConstruct::Kind::Axis, MotionConstruct::Kind::TrackedObject}) {
        // On the second round this also shows that unregistering the first construct let the lamp
        // return.
        Settle();
        EXPECT_AT(GetLampPosition(), 2, 3, 0);
        MotionConstruct winch(network, kind, {.Key = U"Winch"}, U"Winch 1");
        winch.Register();
        RunFrame(16);
        winch.SetTransformation(Matrix4f::FromTranslation({0, 4, 0}));
        RunFrame(16);
        // An axis adds its movement to where the carrier stands: 2 and 3 + 4. A tracked object
        // takes the place of the carrier's position, so the lamp keeps just its offset of 1 from
        // the carrier at x = 1.
        EXPECT_AT(GetLampPosition(), kind == MotionConstruct::Kind::Axis ? 2.f : 1.f, 7, 0);
        winch.Unregister();
    }
}

TEST_F(Motion, RotatorTurnsAboutWhereItStandsNow) {
    MotionFixture& rotator = Rig(MakeHoist(project.get(), MotionFixture::Types::Rotator));
    rotator.SetFeatureValue(Feature::MotionRotation, 0, 90);
    Settle();
    EXPECT_EQ(rotator.GetFeatureValue(Feature::MotionRotation, 0), 90);
    EXPECT_AT(GetLampPosition(), 1, 3, 1);
    // Moves the carrier to the origin. The lamp's resting place (2, 3, 0) is now 2 away from the
    // axis, and 90 degrees bring it to (0, 3, 2); the carrier's own scale and 45 degrees do not
    // add to that.
    rotator.SetSceneTransformation(MakeScale(2) * MakeRotation(yAxis, 45 * radiansPerDegree), true);
    Settle();
    EXPECT_AT(GetLampPosition(), 0, 3, 2);
    EXPECT_AT(rotator.GetExtent({}).maximum, 2.8284f, 0, 2.8284f);

    RealTime::ChannelFunction secondInput = GetChannelFunction(Feature::MotionRotation);
    secondInput.Emitter = 1;
    rotator.SetChannelFunctionValue(secondInput, 0.75f, nullptr);
    Settle();
    EXPECT_EQ(rotator.GetFeatureValue(Feature::MotionRotation, 0), 180);
}

TEST_F(Motion, CopyIsWholeAndAxisWithoutRangeIsRefused) {
    auto hoist = MakeHoist(project.get());
    hoist->Name.Edit() = U"Chain";
    hoist->XRange.Edit() = 0;
    project->Objects.AddWithoutUndo(hoist->Clone(project.get()));
    MotionFixture& copy = Get<MotionFixture>(0);
    EXPECT_EQ(copy.Name.Get(), U"Chain");
    EXPECT_EQ(copy.Controllers.GetCount(), 1u);
    EXPECT_FALSE(copy.SetFeatureValue(Feature::MotionX, 0, 0));
    // Accepted but held to the range, so 7 becomes 5. X is refused above because its range is 0.
    EXPECT_TRUE(copy.SetFeatureValue(Feature::MotionY, 0, 7));
    Settle();
    EXPECT_AT(copy.GetMovement().GetTranslation(), 0, 5, 0);
}

TEST_F(Effect, JetLeavesAtTheSpeedThatReachesItsHeight) {
    const struct {
        Jets kind;
        int level;
        // The full speed is the square root of 2 * 9.80665 * 5, for a height of 5. Gas and fire
        // switch between levels 127 and 128, while water scales the speed itself: 0.2 * 9.90285 =
        // 1.98057.
        float speed;
    } cases[] = {{Jets::Gas, 127, 0}, {Jets::Fire, 128, 9.90285f}, {Jets::Water, 51, 1.98057f}};
    for (const auto& [kind, level, speed] : cases) {
        Add(MakeJet(project.get(), kind), 0, {0, 1, 0}).FloorOffset.SetWithoutUndo(0.25f);
        SaveAndOpen();
        const auto& jet = Get<EffectFixture>(0);
        Send(0, {level});
        RunFrame(16);
        const auto emitter = jet.GetParticleSystem()->GetEmitter();
        EXPECT_AT(emitter.Velocity, 0, speed, 0);
        // For water the limit is the jet's height of 1 less the floor offset of 0.25.
        EXPECT_EQ(emitter.Limit, kind == Jets::Water ? 0.75f : 5);

        jet.Controllers[0]->Patch.Set(nullptr, 0, false);
        EXPECT_EQ(jet.GetParticleSystem()->GetEmitter().Velocity, Vector3f());
        // Makes the next jet object 0 again.
        project->Objects.Clear();
    }
}

TEST_F(Effect, JetPansAndTiltsWhileItIsInTheProject) {
    EffectFixture& jet = Add(MakeJet(project.get(), Jets::Water), {});
    for (const Feature feature : {Feature::Pan, Feature::Tilt, Feature::EffectLevel})
        jet.SetFeatureValue(feature, 0, 1);
    RunFrame(200);
    RunFrame(200);
    // 0.57358 and 0.81915 are the cosine and sine of 55 degrees, the angle from upright at full
    // tilt.
    EXPECT_AT(jet.GetParticleSystem()->GetEmitter().Velocity.Normalized(), 0, 0.57358f, -0.81915f);
    project->Objects.RemoveAt(0);
    // The reference outlives the removal because the undo history still holds the fixture.
    EXPECT_FALSE(jet.GetParticleSystem());
    project->GetUndo().Undo();
    EXPECT_TRUE(jet.GetParticleSystem());
}

}  // namespace
}  // namespace Model::Base::Samples
