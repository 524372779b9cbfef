/*
 * Builds small fixtures in code, for tests to place in a project and drive over DMX. The Add
 * helpers attach parts, a light source and a wheel to a lamp, the mode helpers describe channels,
 * and the functions for whole fixtures join the two and hand ownership to the caller. Order
 * matters within a lamp: the ranges come first, then the parts from the base outwards, then the
 * light source, because the helpers read the ranges and the part count as they stand at the call.
 */
#pragma once

#include <memory>

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Project/Project.h"

// One fixture of every kind, as small as will do. Lamps are complete; whoever changes their plain
// fields completes them again.
namespace Model::Base::Samples {

using Axes = LightingFixturePart::Axes;
using Types = LightingFixture::Types;

// The channels of the spot. Other fixtures that move begin with the first four too.
enum SpotChannel : uint16_t {
    // The values count from 0 in the order in which MakeSpotMode adds its channels: the pan pair
    // takes 0 and 1, the tilt pair 2 and 3, and the wheel comes last at 9. A channel moved in one
    // place has to move in the other.
    pan,
    panFine,
    tilt,
    tiltFine,
    dimmer,
    shutter,
    cyan,
    zoom,
    iris,
    gobo
};

// The lamp keeps ownership; callers use the reference to set the remaining fields of the part in
// place.
inline LightingFixturePart& AddPart(LightingFixture& lamp, const Housing& housing) {
    auto body = std::make_unique<LightingFixtureBody>(lamp.GetProject(), housing);
    return *lamp.Parts.AddWithoutUndo(
        std::make_unique<LightingFixturePart>(lamp.GetProject(), std::move(body)));
}

// On the part before it.
inline void AddTurningPart(LightingFixture& lamp, const Housing& housing, Axes axis) {
    LightingFixturePart& part = AddPart(lamp, housing);
    // The new part is already in the list, so its own index is the count less one and that of its
    // host the count less two. For the head of the spot, the third part, this gives 1, the yoke.
    part.HostPartIndex = int32_t(lamp.Parts.GetCount()) - 2;
    part.HostAxis = axis;
    part.HostAxisIndex = 1;
    // The axis runs through the point where the housing is placed, so the part turns about its own
    // origin.
    part.HostAxisOrigin = housing.Origin;
    part.HostAxisDirection =
        axis == Axes::Pan ? Housing::Vector3f{0, -1, 0} : Housing::Vector3f{1, 0, 0};
    // The range is taken from the lamp at this moment, so PanRange and TiltRange must be set
    // before the part is added.
    part.HostAxisRange = axis == Axes::Pan ? lamp.PanRange : lamp.TiltRange;
    part.HostAxisMinTime = 2;
}

// 10,000 lm from 50 to 10 degrees, on the last part.
inline LightingFixtureLightSource& AddLightSource(LightingFixture& lamp, int32_t cell = 1) {
    Project* const project = lamp.GetProject();
    auto& source =
        *lamp.LightSources.AddWithoutUndo(std::make_unique<LightingFixtureLightSource>(project));
    source.Kind = LightSourceKind::Light;
    // All parts must be there by now. With the three parts of the spot this is 2, the head; a lamp
    // without parts would get -1.
    source.HostPartIndex = int32_t(lamp.Parts.GetCount()) - 1;
    source.Apertures.Append({.Cell = cell, .Center = {}, .DimA = 0.15f});
    auto& optics = *source.Optics.AddWithoutUndo(std::make_unique<LightingFixtureOptics>(project));
    // Both ends carry the same 10,000, so zooming changes the angle of the field but not its flux.
    optics.MinField = {10, 10, 10'000, nullptr};
    optics.MaxField = {50, 50, 10'000, nullptr};
    // Index 0 can be made active only once the optics are in the list, and by then both fields are
    // filled in.
    source.InitializeActiveOptics(0);
    return source;
}

// Frame 0 is open, frame 1 a prism, and each of the others a filter with its number as its frost.
inline LightingFixtureWheel& AddWheel(LightingFixture& lamp, uint32_t frameCount) {
    // A count of 4 gives an open frame, a prism and frosts of 2 and 3. As the frosts differ, a
    // test can tell from the value which frame is in use.
    Project* const project = lamp.GetProject();
    auto& wheel = *lamp.Wheels.AddWithoutUndo(std::make_unique<LightingFixtureWheel>(project));
    FrameList* slots = wheel.Slots.Set(std::make_unique<FrameList>(project, false), false);
    for (uint32_t i = 0; i < frameCount; ++i) {
        auto* frame = slots->Frames.AddWithoutUndo(std::make_unique<FrameList::Frame>(project));
        if (i == 1) {
            Gobo* prism = frame->Gobo.Set(std::make_unique<Gobo>(project), false);
            prism->Type.Edit() = Gobo::Types::ThreeFacets;
            // The segments are made from the type, so the type has to be set first.
            prism->Segments.Edit() = Gobo::CreateBuiltInSegments(prism->Type);
        } else if (i > 1) {
            frame->Filter.Set(std::make_unique<Filter>(project), false)->HorizontalFrost.Edit() =
                float(i);
        }
    }
    return wheel;
}

// Pairs take two channels, so this mode fills channels 0 to 3, and whatever is added to it starts
// at 4.
inline FixtureControllerMode MakePanTiltMode() {
    FixtureControllerMode mode{.Name = U"Standard"};
    mode.AddChannelPair(U"Pan", Feature::Pan);
    mode.AddChannelPair(U"Tilt", Feature::Tilt);
    return mode;
}

// The feature sits on channel 0, so a test drives it at the patched address itself.
inline FixtureControllerMode MakeSingleChannelMode(Feature feature) {
    FixtureControllerMode mode{.Name = U"Basic"};
    mode.AddChannel(U"Level", feature);
    return mode;
}

// Both ends belong to the range, so neighbours are given as 0 to 63 and 64 to 127. The values are
// left at their defaults; a caller that needs others sets them on the result.
inline FixtureControllerCommand MakeSwitch(RealTime::FunctionCode code,
                                           RealTime::FunctionAttribute attribute, uint16_t from,
                                           uint16_t to) {
    return {.Function = code,
            .Attribute = attribute,
            .FirstCell = 1,
            .LastCell = 1,
            .DmxFrom = from,
            .DmxTo = to};
}

// Its levels run evenly from the first slot to the last.
inline void AddWheelChannel(FixtureControllerMode& mode, float lastSlot = 4) {
    // Two commands share the full range: one selects position as the way to read the wheel, the
    // other gives the slot. With a last slot of 4, level 85 means 1 + 3 * 85 / 255 = slot 2, and
    // level 170 slot 3.
    mode.AddChannel(U"Wheel", {MakeSwitch(RealTime::FunctionCode::WheelKind,
                                          RealTime::FunctionAttribute::Position, 0, 255),
                               MakeCommand(Feature::WheelSlot, 0, {0, 255}, {1, lastSlot})});
}

inline FixtureControllerMode MakeSpotMode() {
    using enum RealTime::FunctionAttribute;
    using Code = RealTime::FunctionCode;
    // The four channels of pan and tilt come first; the calls below must keep to the order of
    // SpotChannel.
    FixtureControllerMode mode = MakePanTiltMode();
    mode.AddChannel(U"Dimmer", Feature::Dimmer);
    // The rate covers the same levels as the strobe switch below, 128 to 255: one says that the
    // shutter strobes, the other how fast. Its end value is set here because MakeSwitch takes
    // none.
    FixtureControllerCommand rate = MakeSwitch(Code::StrobeFrequency, Strobe, 128, 255);
    rate.ValueTo = 1;
    mode.AddChannel(U"Shutter", {MakeSwitch(Code::Shutter, Open, 0, 63),
                                 MakeSwitch(Code::Shutter, Close, 64, 127),
                                 MakeSwitch(Code::Shutter, Strobe, 128, 255), rate});
    mode.AddChannel(U"Cyan", Feature::CyanFlag);
    mode.AddChannel(U"Zoom", Feature::Zoom);
    mode.AddChannel(U"Iris", Feature::Iris);
    AddWheelChannel(mode);
    return mode;
}

// The result is unfinished: it has no controller, and the caller adds what is missing and then
// calls Complete.
inline std::unique_ptr<LightingFixture> MakeBaseAndYoke(Project* project, Types type) {
    auto lamp = std::make_unique<LightingFixture>(project, type);
    lamp->PanRange = 540;
    lamp->TiltRange = 270;
    AddPart(*lamp, {.Origin = {}, .BodyModel = HousingType::Base, .BodyLength = 0.1f});
    AddTurningPart(*lamp,
                   {.Origin = {0, -0.1f, 0},
                    .BodyModel = HousingType::Yoke,
                    .BodyHeight = 0.1f,
                    .BodyLength = 0.35f},
                   Axes::Pan);
    return lamp;
}

// A moving head whose pivot is 0.4 m below its origin. Its second mode is a dimmer alone.
inline std::unique_ptr<LightingFixture> MakeSpot(Project* project) {
    auto lamp = MakeBaseAndYoke(project, Types::MovingHead);
    lamp->Name.Edit() = U"Spot";
    lamp->MinStrobeDuration = lamp->MaxStrobeDuration = 0.05f;
    // The tilting head is added after the yoke, which thereby becomes its host, and before the
    // light source, which goes to the last part.
    AddTurningPart(*lamp, {.Origin = {0, -0.4f, 0}, .BodyModel = HousingType::SpotHead},
                   Axes::Tilt);
    AddLightSource(*lamp);
    // Four frames, to match the last slot of 4 that MakeSpotMode leaves as the default of its
    // wheel channel.
    AddWheel(*lamp, 4);
    FixtureController& controller = lamp->AddController();
    controller.AddMode(MakeSpotMode());
    controller.AddMode(MakeSingleChannelMode(Feature::Dimmer));
    // Completed last, when parts, light source, wheel and both modes are in place.
    lamp->Complete();
    return lamp;
}

// With a dimmer on its only channel.
inline std::unique_ptr<LightingFixture> MakeProfile(Project* project) {
    auto lamp = std::make_unique<LightingFixture>(project, Types::Conventional);
    // Plain fields, so they are set ahead of Complete.
    lamp->AcceptsFrontMount = lamp->AcceptsYoke = lamp->HasFilterSlot = true;
    AddPart(*lamp, {.Origin = {}, .BodyModel = HousingType::Ellipsoidal});
    AddLightSource(*lamp);
    lamp->AddController().AddMode(MakeSingleChannelMode(Feature::Dimmer));
    lamp->Complete();
    return lamp;
}

// It has no light source of its own, only the two parts that turn and the four channels for them.
inline std::unique_ptr<LightingFixture> MakeYoke(Project* project) {
    auto yoke = MakeBaseAndYoke(project, Types::YokeAccessory);
    yoke->AddController().AddMode(MakePanTiltMode());
    yoke->Complete();
    return yoke;
}

// A scanner, or a mirror for the front of a profile.
inline std::unique_ptr<LightingFixture> MakeMirror(Project* project, Types type) {
    auto lamp = std::make_unique<LightingFixture>(project, type);
    lamp->PanRange = 170;
    lamp->TiltRange = 110;
    // The only part, added without a host axis, so the two ranges stay with the lamp and are
    // copied to no part.
    AddPart(*lamp, {.Origin = {}, .BodyModel = HousingType::Scanner, .BodyLength = 0.2f});
    if (type == Types::Mirror)
        AddLightSource(*lamp);
    else
        lamp->TiltTrim = 90;
    lamp->AddController().AddMode(MakePanTiltMode());
    lamp->Complete();
    return lamp;
}

// It holds 6 frames, and its mode reckons with 11.
inline std::unique_ptr<LightingFixture> MakeScroller(Project* project) {
    auto scroller = std::make_unique<LightingFixture>(project, Types::FrontMountAccessory);
    AddPart(*scroller, {.Origin = {}, .BodyModel = HousingType::AccessoryBox, .BodyLength = 0.1f});
    // AddWheel knows nothing of scrollers, so the type is changed on the wheel it returns, still
    // ahead of Complete.
    AddWheel(*scroller, 6).Type = LightingFixtureWheel::Types::Scroller;
    FixtureControllerMode mode;
    // Level 127 asks for 1 + 10 * 127 / 255, about slot 6, so the upper half of the range points
    // past the frames that the wheel holds.
    AddWheelChannel(mode, 11);
    scroller->AddController().AddMode(mode);
    scroller->Complete();
    return scroller;
}

// These three have one channel.
inline std::unique_ptr<LightingShape> MakeBulb(Project* project) {
    auto shape = std::make_unique<LightingShape>(project);
    shape->AddController().AddMode(MakeSingleChannelMode(Feature::Dimmer));
    return shape;
}

// The kind changes the fixture but not its channel, so a test can send the same level to any of
// them.
inline std::unique_ptr<EffectFixture> MakeJet(Project* project, EffectFixture::EffectKinds kind) {
    auto jet = std::make_unique<EffectFixture>(project, kind);
    jet->AddController().AddMode(MakeSingleChannelMode(Feature::EffectLevel));
    return jet;
}

inline std::unique_ptr<MotionFixture> MakeHoist(
    Project* project, MotionFixture::Types type = MotionFixture::Types::Linear) {
    auto hoist = std::make_unique<MotionFixture>(project, type);
    hoist->YRange.Edit() = 5;
    // A rotator is driven by its rotation and the other types by their height, for which the range
    // of 5 is set above.
    const bool turns = type == MotionFixture::Types::Rotator;
    hoist->AddController().AddMode(
        MakeSingleChannelMode(turns ? Feature::MotionRotation : Feature::MotionY));
    return hoist;
}

}  // namespace Model::Base::Samples
