/*
 * Drives a camera through DMX levels and checks where it stands as simulated time passes. Send
 * changes levels of the universe the camera is patched to, and GetEyeAfter lets time pass and
 * returns the camera's position. In the default patch mode the first two levels request a catalog
 * and a position, the next two give the duration, followed by dampening and curvature. Levels stay
 * in the universe between calls, so a request counts as new only if it differs from the one
 * before. Other tests cover the legacy and extended modes, a locked document and the shared camera
 * body.
 */
#include <future>
#include <thread>

#include "Lumivex/Model/Base/Objects/TestObject.h"
#include "Lumivex/Model/RealTime/Device.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Views/CameraPositionCatalog.h"
#include "Model/Base/Views/SimulatorView.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::Vector3f;
using Modes = Camera::PatchModes;

// Allows a distance of less than 0.01 and prints the actual point on failure.
void ExpectNear(const Vector3f& actual, const Vector3f& expected) {
    EXPECT_LT((actual - expected).GetLength(), 0.01f)
        << actual.x << ", " << actual.y << ", " << actual.z;
}

// The camera looks at the origin from (0, 0, 20). Catalog 1 has positions that look at it too, and
// one, number 2, that stands 8 m to the right.
class CameraMotionTest : public RealTime::Simulation {
protected:
    CameraMotionTest() {
        auto* catalog =
            project.CameraPositionCatalogs.Add(std::make_unique<CameraPositionCatalog>(&project));
        catalog->DMXControlSlot.Set(1, true);
        const std::pair<Vector3f, Vector3f> looks[] = {
            {{8, 0, 20}, {8, 0, 0}}, {{20, 0, 0}, {}}, {{0, 0, -20}, {}}};
        // The positions get slots 2, 3 and 4, while their indices run from 0 to 2. Positions[1]
        // below is therefore the one recalled with level 3.
        for (int32_t slot = 2; const auto& [eye, target] : looks) {
            auto* position = catalog->Positions.Add(std::make_unique<CameraPosition>(&project));
            CameraPose pose;
            pose.SetLookAt(eye, target);
            position->Transformation.Set(pose.Transformation, true);
            position->DMXControlSlot.Set(slot++, true);
        }
        catalog->Positions[1]->VerticalFieldOfView.Set(25, true);
        camera->Patch.Set(universe, 0, true);
    }
    // Starts from the current levels, so channels outside the given range keep what earlier calls
    // sent. The mask has all 512 bits set. The copy is not bounds-checked: first plus the number
    // of levels must fit into the universe.
    void Send(const std::vector<uint8_t>& levels, uint16_t first = 0) {
        DmxUniverse::Levels all = universe->GetEffectiveLevels();
        std::ranges::copy(levels, all.begin() + first);
        universe->ApplyFeedbackLevels(all, ~std::bitset<512>());
    }
    Vector3f GetEyeAfter(int milliseconds) {
        Pass(milliseconds, 25);
        return camera->GetSceneTransformation().GetTranslation();
    }

    // The order of these members matters: each one is initialized from those above it, and all
    // exist before the constructor body runs.
    TestProject project;
    DmxUniverse* universe = project.DmxUniverses.Add(std::make_unique<DmxUniverse>(&project));
    SimulatorView* view =
        project.SimulatorViews.Add(SimulatorView::CreateDefault(&project, 1, {0, 0, 20}, {}));
    Camera* camera = view->Camera.Get();
};

TEST_F(CameraMotionTest, StaysAsItIsWhileAllLevelsAreZero) {
    manager.Tick(true);
    ExpectNear(GetEyeAfter(100), {0, 0, 20});
    EXPECT_EQ(camera->ExposureAdjustment, 0);
}

TEST_F(CameraMotionTest, ARecallTakesItsTimeWhateverTheDampening) {
    const int32_t undoCount = project.GetUndo().GetUndoCount();
    // Distance covered after a quarter of the time, on a way of 8. Without dampening the speed is
    // even: 8 / 4 = 2. With 255 it rises until halfway: 8 × 2 × 0.25² = 1. With 128 it rises for
    // about a quarter of the time, which gives 8 / 6 = 4 / 3.
    const std::pair<uint8_t, float> quarterWays[] = {{255, 1}, {128, 4.0f / 3}, {0, 2}};
    for (const auto& [dampening, way] : quarterWays) {
        // Clears the request first, as the same one would not start again in the next round.
        Send({1, 0});
        camera->SetPose({At(0, 0, 20)});
        // The duration is 1 × 256 + 244 = 500 hundredths of a second, so four steps of 1250 ms
        // reach the end exactly.
        Send({1, 2, 1, 244, dampening, dampening, 0, 0, 0, 0, 128, 0});
        ExpectNear(GetEyeAfter(1250), {way, 0, 20});
        ExpectNear(GetEyeAfter(1250), {4, 0, 20});
        ExpectNear(GetEyeAfter(1250), {8 - way, 0, 20});
        ExpectNear(GetEyeAfter(1250), {8, 0, 20});
    }
    EXPECT_EQ(camera->VerticalFieldOfView, 45);
    // Movement by DMX must not fill the undo history.
    EXPECT_EQ(project.GetUndo().GetUndoCount(), undoCount);
}

TEST_F(CameraMotionTest, CurvatureKeepsTheDistance) {
    Send({1, 3, 0, 100, 0, 0, 255, 255});
    // Half of the one second has passed. On the circle of radius 20 around the origin this is 45
    // degrees, 20 × 0.7071 = 14.142; a straight way would pass (10, 0, 10). The field of view is
    // halfway too, between 45 and 25.
    ExpectNear(GetEyeAfter(500), {14.142f, 0, 14.142f});
    ExpectNear(camera->GetPose().GetFocusPoint(), {});
    EXPECT_NEAR(camera->VerticalFieldOfView, 35, 0.01f);
}

TEST_F(CameraMotionTest, NeverStandsOnItsTarget) {
    // Position 4 is opposite the start, and without curvature the way leads straight through the
    // origin that both look at. The fourth step of 125 ms falls on that very moment.
    Send({1, 4, 0, 100});
    for (int step = 0; step < 8; ++step) {
        Pass(125);
        EXPECT_GE(camera->FocalDistance, 0.1f);
    }
    ExpectNear(GetEyeAfter(25), {0, 0, -20});
}

TEST_F(CameraMotionTest, OnlyANewRequestThrowsBackAViewThatWasMoved) {
    Send({1, 2});
    ExpectNear(GetEyeAfter(1), {8, 0, 20});
    camera->SetPose({At(1, 2, 3)});
    // Catalog and position are the same as before, so new values for duration, dampening and
    // curvature do not bring the camera back. The last four levels still take effect at once.
    Send({1, 2, 0, 9, 9, 9, 9, 9, 255, 255, 255, 255});
    ExpectNear(GetEyeAfter(500), {1, 2, 3});
    EXPECT_EQ(camera->AmbientLighting, 1);
    EXPECT_EQ(camera->ExposureAdjustment, 3);
    // No position has number 99, so nothing moves. It does replace the last request, however,
    // which makes the following {1, 2} a new one.
    Send({1, 99, 0, 0});
    ExpectNear(GetEyeAfter(1), {1, 2, 3});
    Send({1, 2});
    ExpectNear(GetEyeAfter(1), {8, 0, 20});
}

TEST_F(CameraMotionTest, LegacyModesPlaceItAtOnceEvenAfterASlowRecall) {
    // 23 × 256 + 112 = 6000, a minute, so the recall is still under way when the mode changes and
    // must not go on.
    Send({1, 2, 23, 112});
    Pass(100);
    camera->PatchMode.Set(Modes::Legacy16BitStandard, true);
    // Pairs of levels form 16-bit values. Positions span -50 to 50: 255, 255 is 50, 128, 0 is the
    // middle and 64, 0 is -25. For angles, 144, 0 is 0.5625 of the range, and 0.0625 above the
    // middle × 360 = 22.5 degrees.
    Send({255, 255, 128, 0, 64, 0, 64, 0, 144, 0, 128, 0, 255, 255});
    ExpectNear(GetEyeAfter(1), {50, 0, -25});
    // A quarter turn to the left, and 22.5 degrees upwards.
    ExpectNear(-camera->GetSceneTransformation().GetRow(2), {-0.924f, 0.383f, 0});
    EXPECT_EQ(camera->VerticalFieldOfView, 90);

    camera->PatchMode.Set(Modes::Legacy8BitStandard, true);
    // Starts at channel 6 and leaves the levels below it alone. The camera rolls by a quarter
    // turn, so its right-hand axis points upwards; the ambient light is 51 / 255 = 0.2.
    Send({128, 0, 128, 0, 64, 0, 0, 51, 255}, 6);
    Pass(1);
    ExpectNear(camera->GetSceneTransformation().GetRow(0), {0, 1, 0});
    EXPECT_FLOAT_EQ(camera->AmbientLighting, 0.2f);
    EXPECT_EQ(camera->VerticalFieldOfView, 90);
}

TEST_F(CameraMotionTest, ExtendedModesChooseLayersAndScene) {
    FilterSet* set = project.LayerSets.Add(std::make_unique<FilterSet>(&project));
    set->DMXControlSlot.Set(7, true);
    project.Scenes[1]->DMXControlSlot.Set(3, true);
    project.Scenes[2]->DMXControlSlot.Set(64, true);
    // The default mode ignores these channels. They take effect once the mode is Extended and the
    // next Send, to an unrelated channel, applies the levels again.
    Send({7, 3}, 12);
    EXPECT_FALSE(view->LayerSet);
    camera->PatchMode.Set(Modes::Extended, true);
    Send({1}, 100);
    EXPECT_EQ(view->LayerSet.Get(), set);
    EXPECT_EQ(project.CurrentScene.Get(), project.Scenes[1]);

    camera->PatchMode.Set(Modes::Legacy8BitExtended, true);
    Send({252}, 17);
    EXPECT_EQ(project.CurrentScene.Get(), project.Scenes[2]);
    project.CurrentScene.Set(project.Scenes[0], false);
    // 252 chose the scene with slot 64, and 255 stands for the same one. The request has not
    // changed, so the scene picked by hand stays.
    Send({255}, 17);
    EXPECT_EQ(project.CurrentScene.Get(), project.Scenes[0]);
}

TEST_F(CameraMotionTest, TheTickNeverWaitsForTheDocument) {
    Send({1, 2});
    std::promise<void> held, done;
    // Holds the read lock until done is set. The test waits for held first, so the lock is certain
    // to be in place when time passes. If a tick waited for the lock, this test would hang, as
    // done is set only afterwards.
    std::thread reader([&] {
        const DocumentReadTransactionLock lock(&project);
        held.set_value();
        done.get_future().wait();
    });
    held.get_future().wait();
    ExpectNear(GetEyeAfter(100), {0, 0, 20});
    done.set_value();
    reader.join();
    // The recall was put off, not lost: it happens as soon as the lock is free.
    ExpectNear(GetEyeAfter(1), {8, 0, 20});
}

TEST_F(CameraMotionTest, AllCamerasShareABodyAroundTheirPosition) {
    Camera other(&project);
    other.Transformation.Edit() = {};
    EXPECT_EQ(other.Body->Model.Get()->Model, camera->Body->Model.Get()->Model);
    ExpectNear(other.GetExtent({}).minimum, {-0.1f, -0.15f, -0.31f});
    ExpectNear(other.GetExtent({}).maximum, {0.1f, 0.374f, 0.25f});
}

}  // namespace
}  // namespace Model::Base
