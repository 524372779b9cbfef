/*
 * Drives lamps through DMX levels, features and edits of the document, and checks the state that
 * their beams hand to renderers. The usual path is to add a lamp to the stage, send levels from an
 * address on, let the stage settle and then look at a beam. Without settling or running a frame, a
 * level that was just sent does not show yet. Further tests cover undo, accessories and mounted
 * parts, while the last two do without a stage and check beam measures and plot symbols directly.
 */
#include <thread>

#include "Lumivex/Model/Base/Drafting/Drafting.h"
#include "Lumivex/Model/Base/Fixtures/Stage.h"
#include "Model/Base/Lighting/LightingFixtureAccessoryBody.h"
#include "Model/Base/Project/Layer.h"

namespace Model::Base::Samples {
namespace {

using Accessories = LightingFixture::AccessoryTypes;
using Lighting = Stage;

Vector3f GetColor(const LightingFixture& lamp, size_t beam = 0, size_t cell = 0) {
    return Look(lamp, beam).Parameters.CellColors[cell];
}

TEST_F(Lighting, SixteenBitsPutTheBeamWhereGeometryPredicts) {
    const LightingFixture& spot = Add(MakeSpot(project.get()), 0, {0, 6, 0});
    // The levels are the high and low bytes of 40000 and 45000. Pan is (40000 / 65535 * 2 - 1) *
    // 270, about 59.6 degrees, and tilt is likewise 0.373 * 135, about 50.4 degrees. The cosine of
    // the tilt gives the 0.637 by which the beam points down.
    Send(pan, {40000 >> 8, 40000 & 255, 45000 >> 8, 45000 & 255});
    Settle();
    const Ray ray = GetRay(spot);
    EXPECT_AT(ray.direction, 0.66452f, -0.63746f, -0.38995f);
    // Follows the beam to the floor at height 0. The quotient is negative for a beam that points
    // down, hence the minus.
    EXPECT_AT(ray.origin - ray.direction * (ray.origin.y / ray.direction.y), 5.838f, 0, -3.426f);

    for (const int fine : {0, 1, 128, 255}) {
        Send(pan, {128, fine});
        Settle();
        // Maps the feature's range of -1 to 1 onto 0 to 1. One fine step is 1.5e-5 there, well
        // above the tolerance, so a lost low byte would be noticed.
        EXPECT_NEAR((*spot.GetFeatureValue(Feature::Pan, 0) + 1) / 2, (32768 + fine) / 65535.f,
                    1e-6f);
    }
}

TEST_F(Lighting, RestsInTheMiddleOfItsLimits) {
    LightingFixture& spot = Add(MakeSpot(project.get()), std::nullopt);
    // Pan runs from -270 to 270 degrees. Cutting 90 off the start leaves -180 to 270, whose middle
    // is 45, and that turns the x axis to equal parts of x and z. The lamp has no address, so no
    // level moves it away from there.
    spot.LimitPanStart.Set(90, true);
    Settle();
    for (const auto pose : {&LightingFixturePart::RestPoseTransformation,
                            &LightingFixturePart::LivePoseTransformation})
        EXPECT_AT((spot.Parts[1]->*pose)->TransformVector({1, 0, 0}), 0.7071f, 0, 0.7071f);
}

TEST_F(Lighting, RenderersHearOfEveryTurnOnce) {
    LightingFixture& spot = Add(MakeSpot(project.get()));
    Settle();
    NewsCounter light(spot, Object::lightChanged), poses(spot, LightingFixture::posesChanged);
    for (const bool affectsLight : {false, true}) {
        spot.AffectsLight.SetWithoutUndo(affectsLight);
        Settle();
        // The counters go back to zero only after settling, so that the change of AffectsLight
        // itself is not counted.
        light.count = poses.count = 0;
        // The two rounds send different pan levels, so the lamp really turns in each. The single
        // long frame lets it finish the turn at once, which makes one notice the right number.
        Send(pan, {affectsLight ? 20 : 200, 0, 90, 0});
        RunFrame(10'000);
        EXPECT_EQ(light.count, affectsLight);
        EXPECT_EQ(poses.count, !affectsLight);
    }
}

TEST_F(Lighting, DimsColoursZoomsAndChangesFrames) {
    const LightingFixture& spot = Add(MakeSpot(project.get()));
    Settle();
    EXPECT_EQ(GetColor(spot), Vector3f());
    EXPECT_EQ(Look(spot).Parameters.GetZoomedAngle(&BeamProfile::FieldAngle), 50);

    Send(dimmer, {255});
    Settle();
    const Vector3f white = GetColor(spot);
    EXPECT_GT(std::min({white.x, white.y, white.z}), 0.8f);

    // Cyan takes out red but hardly any blue. Full zoom narrows the field from 50 to 10 degrees,
    // and an iris of 51 / 255 is 0.2.
    Send(cyan, {255, 255, 51, 85});
    Settle();
    EXPECT_LT(GetColor(spot).x, 0.5f * white.x);
    EXPECT_GT(GetColor(spot).z, 0.9f * white.z);
    LightBeamState state = Look(spot);
    EXPECT_EQ(state.Parameters.GetZoomedAngle(&BeamProfile::FieldAngle), 10);
    EXPECT_FLOAT_EQ(state.Parameters.Iris, 0.2f);
    EXPECT_TRUE(state.HasSegmentedGobos());

    // Three steps between frames share 255 levels, 85 each. Frame 2 is at 170, so 191 is 21 / 85
    // or 0.247 of the way on.
    Send(gobo, {191});  // a quarter of the way from frame 2 to frame 3
    Settle();
    state = Look(spot);
    EXPECT_EQ(state.Parameters.Wheels[0].Slot.HorizontalFrost, 2);
    EXPECT_EQ(state.Parameters.Wheels[0].NextSlot.HorizontalFrost, 3);
    EXPECT_NEAR(state.Parameters.Wheels[0].Blend, 0.25f, 0.01f);
    EXPECT_FALSE(state.HasSegmentedGobos());
}

TEST_F(Lighting, AnInvertedColourMixLeavesTheFlagsAloneThatItLacks) {
    LightingFixture& spot = Add(MakeSpot(project.get()));  // its only flag is cyan
    // The levels go to dimmer, shutter and cyan in turn, so this is full light through full cyan.
    Send(dimmer, {255, 0, 255});
    Settle();
    const Vector3f blue = GetColor(spot);
    Send(cyan, {0});
    Settle();
    const Vector3f white = GetColor(spot);
    spot.InvertColorMix.SetWithoutUndo(true);
    Settle();
    // Inverted, level 0 puts cyan fully in. The exact match shows that magenta and yellow, which
    // the lamp does not have, were not driven in along with it.
    EXPECT_EQ(GetColor(spot), blue);
    Send(cyan, {255});
    Settle();
    EXPECT_EQ(GetColor(spot), white);
}

TEST_F(Lighting, ShutterClosesAndStrobes) {
    const LightingFixture& spot = Add(MakeSpot(project.get()));
    Send(dimmer, {255, 0});
    Settle();
    EXPECT_EQ(spot.GetFeatureValue(Feature::Shutter, 0), shutterOpen);
    Send(shutter, {64});
    for (int frame = 0; frame < 20; ++frame)
        RunFrame(10);
    EXPECT_EQ(GetColor(spot), Vector3f());
    EXPECT_EQ(spot.GetFeatureValue(Feature::Shutter, 0), shutterClosed);

    Send(shutter, {179});  // 5 Hz
    int flashes = 0;
    bool lit = false;
    for (int frame = 0; frame < 200; ++frame) {
        RunFrame(10);
        // Counts the changes from dark to lit. The exchange returns the old state and stores the
        // new one, and it has to run before lit is read on the right of the &&.
        flashes += !std::exchange(lit, GetColor(spot).y > 0.5f) && lit;
    }
    // 200 frames of 10 ms are 2 seconds, which makes 10 flashes at 5 Hz. One more or less depends
    // on where in a flash the counting starts and ends.
    EXPECT_NEAR(flashes, 10, 1);
}

TEST_F(Lighting, FlagsActOnTheFirstSourceOnly) {
    auto lamp = MakeSpot(project.get());
    lamp->CellCount = 2;
    lamp->LightSources[0]->Apertures[0].Cell = 0;  // which is the first too
    AddLightSource(*lamp, 2);
    // The one dimmer command has to reach the second cell too, or the second source would stay
    // dark and could not serve as the reference below.
    lamp->Controllers[0]->Modes[0].Parameters[dimmer].Commands[0].LastCell = 2;
    lamp->FlagColors[RealTime::OpticalState::Magenta] = {
        Core::Types::XyyColor::FromTemperature(3200), 3200};
    lamp->Complete();
    LightingFixture& spot = Add(std::move(lamp));
    Settle();
    EXPECT_EQ(GetColor(spot), Vector3f());

    Send(dimmer, {255});
    spot.SetFeatureValue(Feature::MagentaFlag, 0, 1);  // as clear as glass
    Settle();
    const Vector3f white = GetColor(spot, 1, 1);
    EXPECT_LT((GetColor(spot) - white).GetLength(), 2e-4f);
    // The iris closes in the first beam only. The second keeps both its colour and an iris of 0.
    Send(iris, {255});
    Settle();
    EXPECT_EQ(GetColor(spot), Vector3f());
    EXPECT_EQ(GetColor(spot, 1, 1), white);
    EXPECT_EQ(Look(spot, 1).Parameters.Iris, 0);

    spot.InvertIris.Set(true, true);  // then this level opens it
    Settle();
    EXPECT_LT((GetColor(spot) - white).GetLength(), 2e-4f);
    EXPECT_EQ(Look(spot).Parameters.Iris, 0);
}

TEST_F(Lighting, ForgetsTheOldModeAndTheOldPatch) {
    LightingFixture& spot = Add(MakeSpot(project.get()));
    FixtureController& controller = *spot.Controllers[0];
    Send(0, {255, 255});
    Settle();
    // The levels stay as they were, but the new mode reads them differently. Pan and tilt from the
    // old mode must not linger, so the beam points straight down again.
    controller.ActiveMode.Set(1, true);
    Settle();
    EXPECT_AT(GetRay(spot).direction, 0, -1, 0);
    EXPECT_GT(GetColor(spot).y, 0.8f);

    controller.Patch.Set(nullptr, 0, true);
    Settle();
    EXPECT_EQ(GetColor(spot), Vector3f());
    // Only the change of the patch is undone. The levels are still there, so the lamp lights up
    // without another Send.
    project->GetUndo().Undo();
    Settle();
    EXPECT_GT(GetColor(spot).y, 0.8f);
}

TEST_F(Lighting, BeamStaysWithItsLampOnALayerThatIsNotSimulated) {
    Layer* layer = project->Layers.AddWithoutUndo(std::make_unique<Layer>(project.get()));
    layer->FixtureSimulation.SetWithoutUndo(false);
    auto lamp = MakeProfile(project.get());
    lamp->Layer.Set(layer, false);
    LightingFixture& profile = Add(std::move(lamp), 0, {3, 0, 0});
    // The beam is in place without settling, and it follows the move below in the same way.
    EXPECT_EQ(GetRay(profile).origin.x, 3);
    profile.SetSceneTransformation(Matrix4f::FromTranslation({4, 0, 0}), true);
    EXPECT_EQ(GetRay(profile).origin.x, 4);

    Send(0, {255});
    Settle();
    EXPECT_EQ(GetColor(profile), Vector3f());
    // The level was sent while the simulation was off. It takes effect now without being sent
    // again.
    layer->FixtureSimulation.Set(true, true);
    Settle();
    EXPECT_GT(GetColor(profile).y, 0.8f);
}

TEST_F(Lighting, FrameNeverWaitsForTheDocument) {
    const LightingFixture& profile = Add(MakeProfile(project.get()));
    Settle();
    Send(0, {255});
    {
        const DocumentReadTransactionLock lock(project.get());
        // The frames run on a second thread while this one holds the lock. If a frame waited for
        // the document, join would never return; instead it goes on without the new level, and the
        // colour stays black until a frame runs after the lock is gone.
        std::jthread([&] { Settle(); }).join();
    }
    EXPECT_EQ(GetColor(profile), Vector3f());
    RunFrame(16);
    EXPECT_GT(GetColor(profile).y, 0.8f);
}

TEST_F(Lighting, FeaturesGoToTheConsoleOrStayWithTheLamp) {
    LightingFixture& spot = Add(MakeSpot(project.get()), 100);
    DmxUniverseFeedbackBuffer buffer;
    // Features that have a channel become levels in the buffer and leave the lamp's own value
    // alone. Zoom 20 lies 30 of 40 degrees from the wide end, so its level is 0.75 * 255, cut to
    // 191.
    spot.SetFeatureValue(Feature::ZoomAngle, 0, 20, &buffer);
    spot.SetFeatureValue(Feature::Shutter, 0, shutterClosed, &buffer);
    spot.SetFeatureValue(Feature::WheelSlot, 0, 2, &buffer);
    spot.SetFeatureValue(Feature::Focus, 0, 0.25f, &buffer);  // which it has no channel for
    spot.SetFeatureValue(Feature::BladeInsertion, 4, 1, &buffer);
    ASSERT_EQ(buffer.Universes.size(), 1u);
    const auto& levels = buffer.Universes[0];
    // Three features had a channel. Focus had none and is kept in the lamp, and blade number 4
    // must leave the first blade angle untouched.
    EXPECT_EQ(levels.Changed.count(), 3u);
    EXPECT_EQ(levels.Levels[100 + zoom], 191);
    EXPECT_EQ(levels.Levels[100 + shutter], 64);
    EXPECT_EQ(levels.Levels[100 + gobo], 170);
    EXPECT_EQ(spot.Zoom, 0);
    EXPECT_EQ(spot.Focus, 0.25f);
    EXPECT_EQ(spot.FramingShutterAngles[0], 0);

    // Without a patch even zoom stays with the lamp, although a buffer is given. The inversion
    // must not alter the value that is read back after saving.
    spot.Controllers[0]->Patch.Set(nullptr, 0, false);
    spot.InvertZoom.SetWithoutUndo(true);
    spot.SetFeatureValue(Feature::ZoomAngle, 0, 10, &buffer);
    SaveAndOpen();
    Settle();
    const auto& opened = Get<LightingFixture>(0);
    EXPECT_EQ(opened.GetFeatureValue(Feature::ZoomAngle, 0), 10);
    EXPECT_EQ(Look(opened).Parameters.GetZoomedAngle(&BeamProfile::FieldAngle), 10);
    EXPECT_EQ(Look(opened).Parameters.Focus, 0.25f);
}

TEST_F(Lighting, ScrollerShowsEachOfItsFramesExactly) {
    LightingFixture& profile = Add(MakeProfile(project.get()));
    // The comma settles the stage first, so the origin is measured before the scroller is mounted.
    const float front = GetRay((Settle(), profile)).origin.y;
    LightingFixture& scroller = *profile.FrontMount.Set(MakeScroller(project.get()), true);
    scroller.Controllers[0]->Patch.Set(universe, 10, false);
    for (const float frame : {2.f, 3.f, 5.f}) {
        scroller.SetFeatureValue(Feature::WheelSlot, 0, frame);
        Settle();
        const auto wheel = Look(profile).Parameters.Wheels[10];
        // A frame can be shown as the slot itself or as the next slot fully blended in.
        // Interpolating accepts both, as the frost value of each sample frame is its number.
        EXPECT_NEAR(
            std::lerp(wheel.Slot.HorizontalFrost, wheel.NextSlot.HorizontalFrost, wheel.Blend),
            frame, 1e-3f);
    }
    EXPECT_FLOAT_EQ(GetRay(profile).origin.y, front - 0.1f);

    scroller.SetSelected(true, false);
    profile.RemoveSelectedParts();
    Settle();
    EXPECT_EQ(Look(profile).Parameters.Wheels[10].Slot.Kind, FrameState::Kinds::Empty);
    EXPECT_EQ(GetRay(profile).origin.y, front);
}

TEST_F(Lighting, YokeMovesItsHostAndGoesWithIt) {
    LightingFixture& profile = Add(MakeProfile(project.get()), 0, {1, 5, 0});
    LightingFixture& yoke = *profile.Yoke.Set(MakeYoke(project.get()), true);
    // Two thirds of 135 degrees is 90, which turns the beam from straight down to level.
    yoke.SetFeatureValue(Feature::Tilt, 0, 2.f / 3);
    Settle();
    EXPECT_AT(GetRay(profile).direction, 0, 0, -1);

    // Moving both, as with a selection of host and yoke, must move the pair once: x goes from 1 to
    // 3, not to 5.
    for (LightingFixture* each : {&profile, &yoke})
        each->Transform(TransformationTarget::Scene, Matrix4f::FromTranslation({2, 0, 0}),
                        TransformationMode::World, true);
    EXPECT_AT(yoke.GetSceneTransformation().GetTranslation(), 3, 5, 0);
    project->Objects.RemoveAt(0);
    // The first undo brings back the removed lamp with its yoke still attached. The second one
    // takes back the whole move.
    project->GetUndo().Undo();
    EXPECT_EQ(yoke.Host.Get(), &profile);
    project->GetUndo().Undo();
    EXPECT_AT(yoke.GetSceneTransformation().GetTranslation(), 1, 5, 0);

    yoke.SetFeatureValue(Feature::Tilt, 0, 1);
    Settle();
    profile.Yoke.Clear(true);
    // The tilt that the yoke gave its host goes away together with the yoke, and not only at the
    // next frame.
    EXPECT_EQ(profile.MountTransformation.Get(), Matrix4f());
    Settle();
    EXPECT_AT(GetRay(profile).direction, 0, -1, 0);
}

TEST_F(Lighting, BarnDoorsCutTheBeamUntilTheyAreTakenOff) {
    LightingFixture& profile = Add(MakeProfile(project.get()));
    profile.ExternalAccessory.Set(Accessories::Barndoors, true);
    Settle();
    const float angle = Look(profile).Parameters.WideProfile.TailAngle;
    // The insertion that brings a door halfway depends on the width of the beam, so the angle is
    // read from the settled beam first. A tail angle of 36 degrees would give 0.9.
    const float halfway = 1 - angle / 360;
    profile.SetFeatureValue(Feature::BladeInsertion, 1, halfway);
    Settle();
    EXPECT_NEAR(Look(profile).Parameters.Shutters[1].Position, 0.5f, 1e-4f);
    EXPECT_EQ(Look(profile).Parameters.Shutters[0].Position, 0);
    EXPECT_EQ(profile.AccessoryBody->DoorInsertions[1], halfway);
    EXPECT_TRUE(profile.AccessoryBody->Model.Get());

    // The door is still inserted when the accessory goes, yet the beam has to be whole again and
    // the body must have no extent.
    profile.ExternalAccessory.Set(Accessories::No, true);
    Settle();
    EXPECT_EQ(Look(profile).Parameters.Shutters[1].Position, 0);
    EXPECT_FALSE(profile.AccessoryBody->GetBoundingBox({}).valid);
}

TEST_F(Lighting, GelAndLensChangeInTheBeamThatRenderersHold) {
    auto lamp = MakeProfile(project.get());
    auto& optics = lamp->LightSources[0]->Optics;
    optics.AddWithoutUndo(optics[0]->Clone(project.get()))->MaxField = {26, 26, 9000, nullptr};
    LightingFixture& profile = Add(std::move(lamp));
    const LightBeam* beam = profile.GetBeams()[0].get();
    Settle();

    auto* frame = profile.SlotFrames->Frames.Add(std::make_unique<FrameList::Frame>(project.get()));
    frame->Filter.Set(std::make_unique<Filter>(project.get()), true)->Code.Set(U"201", true);
    profile.LightSources[0]->ActiveOptics.Set(1, true);
    Settle();
    // The beam must be the same object as before the changes, since a renderer that holds it would
    // otherwise go on showing the old one.
    EXPECT_EQ(profile.GetBeams()[0].get(), beam);
    EXPECT_EQ(Look(profile).Parameters.SlotFrames[0].Kind, FrameState::Kinds::Filter);
    EXPECT_EQ(Look(profile).Parameters.WideProfile.FieldAngle, 26);
    EXPECT_EQ(profile.GetAnnotationFields().Filters, std::vector<Core::Types::String>{U"201"});
    // The first address is 0 in the code but is shown as 1.
    EXPECT_EQ(profile.GetAnnotationFields().Patch, U"A.1");
}

TEST_F(Lighting, LevelsCountAnewWithAnotherLensOrString) {
    auto lamp = MakeSpot(project.get());
    auto& optics = lamp->LightSources[0]->Optics;
    // This curve is 1 at both ends, so any zoom level gives the narrow end.
    optics.AddWithoutUndo(optics[0]->Clone(project.get()))->ZoomCurve.Points = {{0, 1}, {1, 1}};
    LightingFixture& spot = Add(std::move(lamp));
    spot.Wheels[0]->Slots->Frames.RemoveAt(3);
    Send(gobo, {255});  // frame 3, in whose place the first comes again
    Settle();
    // With three frames left, level 255 still asks for number 3, which is now the first frame
    // again.
    EXPECT_EQ(Look(spot).Parameters.Wheels[0].Slot.Kind, FrameState::Kinds::Empty);
    project->GetUndo().Undo();
    Settle();
    EXPECT_EQ(Look(spot).Parameters.Wheels[0].Slot.HorizontalFrost, 3);

    spot.LightSources[0]->ActiveOptics.Set(1, true);
    Settle();
    // No zoom level was sent. The first lens would show 50 degrees at level 0, and the flat curve
    // of the second makes it 10.
    EXPECT_EQ(Look(spot).Parameters.GetZoomedAngle(&BeamProfile::FieldAngle), 10);
}

TEST_F(Lighting, ProjectorWithoutDimmerIsOn) {
    auto lamp = MakeMirror(project.get(), Types::Mirror);
    lamp->LightSources[0]->Kind = LightSourceKind::Video;
    lamp->Complete();
    const LightingFixture& projector = Add(std::move(lamp));
    Settle();
    // No level is ever sent here: a source without a dimmer channel must not wait for one.
    EXPECT_GT(GetColor(projector).y, 0.8f);
    EXPECT_EQ(Look(projector).Parameters.Media.XScale, 1);
}

TEST_F(Lighting, ShapeGlowsWhereItIs) {
    LightingShape& bulb = Add(MakeBulb(project.get()), 0, {1, 2, 3});
    bulb.Diameter.Set(0.4f, true);
    Send(0, {255});
    Settle();
    const LightSphereRealTimeParameters light = bulb.Sphere->Snapshot();
    EXPECT_AT(light.Transformation.GetTranslation(), 1, 2, 3);
    EXPECT_EQ(light.Radius, 0.2f);
    EXPECT_GT(light.Color.x, 1.5f * light.Color.z);

    Matrix4f turned;
    turned.SetEulerRotation({0, 0, 0.7853982f});
    // A sphere keeps its extent when turned by 45 degrees. Turning the corners of its box instead
    // would give 0.28.
    EXPECT_AT(bulb.GetPartsExtent(turned).maximum, 0.2f, 0.2f, 0.2f);
}

TEST(LightBeamTest, MeasuresItsCells) {
    const struct {
        ApertureType type;
        Aperture cell;
        float area, aspect;
        bool fitsCircle;
    } cases[] = {
        {ApertureType::Profile, {1, {0.3f, 0}, 1}, 0.785398f, 1.6f, true},
        {ApertureType::Profile, {1, {0.3f, 0.3f}, 1}, 0.785398f, 1, false},
        {ApertureType::LedPanel, {1, {}, 1, 2}, 2, 2, false},
        {ApertureType::LedRing, {1, {}, 1, 2, 30, 120}, 0.589049f, 1, false},
        {ApertureType::LedRing, {1, {}, 1, 2, 0, 400}, 2.356194f, 1, false},
        {ApertureType::PixelTube, {1, {}, 0.5f}, 0.5f, 1, false},
        {ApertureType::Profile, {}, 0, 1, true},
    };
    const MediaStreamBroker broker;
    for (const auto& each : cases) {
        LightingFixtureLightSource source(nullptr);
        source.ApertureType = each.type;
        source.Apertures.Append(each.cell);
        const LightBeam beam(source, broker);
        EXPECT_NEAR(beam.Area, each.area, 1e-5f);
        EXPECT_FLOAT_EQ(beam.AspectRatio, each.aspect);
        EXPECT_EQ(beam.FitsCircle, each.fitsCircle);
    }

    LightingFixtureLightSource panel(nullptr);
    // Cells 0 and 1 both mean the first colour, while 60000 lies far past the single colour given
    // and counts as black. So black is common to all three, but white is not.
    for (const int cell : {0, 1, 60'000})
        panel.Apertures.Append({cell, {}, 1});
    const Vector3f black[1] = {}, white[1] = {{1, 1, 1}};
    EXPECT_EQ(LightBeam(panel, broker).GetCommonCellColor(black), Vector3f());
    EXPECT_FALSE(LightBeam(panel, broker).GetCommonCellColor(white));
}

TEST(FixtureLabelTest, SymbolSnapsToItsAngles) {
    using enum LightingFixture::PlotSymbolSnaps;
    const auto profile = MakeProfile(nullptr);
    // Diagonals are 45, 135 and so on: 100 is 35 degrees from 135 but 55 from 45, so it goes to
    // 135.
    for (const auto& [snap, turned, drawn] :
         {std::tuple{Diagonals, 50, 45}, {Diagonals, 100, 135}, {Every90, -100, -90}}) {
        Matrix4f placement, expected;
        placement.SetRotationY(float(turned) * 0.01745329f);
        expected.SetRotationY(float(drawn) * 0.01745329f);
        profile->SetSceneTransformation(placement, false);
        profile->PlotSymbolSnap.SetWithoutUndo(snap);
        // Comparing directions by their dot product avoids angles that differ by a full turn; it
        // is 1 when both point the same way.
        EXPECT_NEAR(
            profile->GetAnnotationOrientation(ViewClass::Top).GetRow(0).Dot(expected.GetRow(0)), 1,
            1e-5f);
    }
}

}  // namespace
}  // namespace Model::Base::Samples
