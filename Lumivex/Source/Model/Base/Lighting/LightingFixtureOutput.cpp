/*
 * Turns the simulated state of a fixture into the parameters of its light beams. MakeBeams creates
 * the beams, while RefreshFlags and FindDimmer prepare what depends on the flag colours and the
 * active commands. In an update, Read comes first: it moves the last state to previousState, reads
 * the new one and combines it with those of the accessories. UpdateBeams then writes colours, zoom
 * and placement to all beams, but iris, frost, wheels and shutters to the first alone. The
 * comparison of both states decides which wheel frames are looked up again.
 */
#include "Model/Base/Lighting/LightingFixtureOutput.h"

#include <algorithm>
#include <cmath>

#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/RealTime/Components.h"

// Updates run in every frame for every fixture that has changed, and allocate nothing.
namespace Model::Base {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using RealTime::FixtureState;
using RealTime::OpticalState;

namespace {

constexpr float longestCompactFace = 3.5f;  // in its widths

float Invert(float value, bool inverted) {
    return inverted ? 1 - value : value;
}

// The sign is kept: 2.75 gives 0.75 and -0.25 stays as it is. Infinity and NaN give 0.
float GetFraction(float value) {
    return std::isfinite(value) ? value - std::trunc(value) : 0;
}

uint32_t GetSlot(const OpticalState::Wheel& wheel) {
    // Negative positions and NaN fail the comparison and give slot 0. The upper limit keeps the
    // conversion to an integer defined for huge values. A position of 2.7 is in slot 2.
    return wheel.Position > 0 ? uint32_t(std::min(wheel.Position, 1e9f)) : 0;
}

FrameState GetFrame(const FrameList* list, uint32_t slot) {
    // The test for an empty list also protects the modulo below from a division by zero. Slots
    // wrap around: in a list of 8 frames, slot 8 is frame 0 again.
    if (!list || list->Frames.IsEmpty())
        return {};
    return FrameState::FromFrame(list->Frames[slot % list->Frames.GetCount()]);
}

// One source with several rectangular LED apertures is enough to qualify, but the beam with the
// largest face decides. The result of max_element is dereferenced, so there must be at least one
// beam; MakeBeams calls this after it has filled them.
bool IsSegmentedApertureCompact(const LightingFixture& fixture) {
    const auto isSegmented = [](const LightingFixtureLightSource& source) {
        return source.ApertureType == ApertureType::RectangularLed &&
               source.Apertures.GetCount() >= 2 && source.LampTechnology == LampTechnology::Default;
    };
    if (!fixture.LightSources.Find(isSegmented))
        return false;
    const auto getFace = [](const auto& beam) { return beam->ExtentWidth * beam->ExtentHeight; };
    const auto& largest = *std::ranges::max_element(fixture.GetBeams(), {}, getFace);
    // The test of the area rules out beams without any extent. An aspect ratio of 3.4 is compact,
    // 3.5 is not.
    return getFace(largest) > 0 && largest->AspectRatio < longestCompactFace;
}

// Adapts the colour from the white of its reference temperature to that of ACES before converting
// it to AP1, so that a flag as white as its reference stays neutral. A result that is not finite
// is replaced by a default vector.
Vector3f GetTransmission(const FilterColor& flag) {
    constexpr Vector3f acesWhite{0.95267f, 1, 1.00883f};
    const Vector3f reference =
        Core::Types::XyyColor::FromTemperature(flag.ReferenceTemperature).ToXyz();
    const Vector3f transmission = Core::Types::AcesColor::XyzToSaturatedAp1(
        flag.ToXyz() * Color::ChromaticAdaptation(reference, acesWhite));
    return transmission.IsFinite() ? transmission : Vector3f();
}

}  // namespace

void LightingFixtureOutput::MakeBeams(const MediaStreamBroker& broker) {
    beams.clear();
    filteredCells.reset();
    // Beams and light sources must stay in step, since UpdateBeam uses one index for both.
    for (const LightingFixtureLightSource* source : fixture.LightSources) {
        LightBeam& beam = *beams.emplace_back(std::make_unique<LightBeam>(*source, broker));
        // Looks for a part that pans on the same host as the light source. UpdateCellPhases later
        // reads the turn of these lenses through the axis index and range stored here.
        const LightingFixturePart* lenses =
            fixture.Parts.Find([&](const LightingFixturePart& part) {
                return part.HostPartIndex == source->HostPartIndex &&
                       part.HostAxis == LightingFixturePart::Axes::Pan;
            });
        if (lenses) {
            beam.HostedAxisIndex = lenses->HostAxisIndex;
            beam.HostedAxisRange = lenses->HostAxisRange;
        }
    }
    if (beams.empty())
        return;

    // The decision needs the faces of all beams, so it cannot be made in the loop above.
    const bool isCompact = IsSegmentedApertureCompact(fixture);
    for (const auto& beam : beams)
        beam->SegmentedApertureCompact = isCompact;
    for (const Aperture& aperture : fixture.LightSources[0]->Apertures) {
        // std::bitset::set throws for an index beyond its size, so cells that do not fit are left
        // out.
        if (aperture.GetCellIndex() < filteredCells.size())
            filteredCells.set(aperture.GetCellIndex());
    }
}

void LightingFixtureOutput::RefreshFlags() {
    std::ranges::transform(fixture.FlagColors, flagTransmissions.begin(), GetTransmission);
    usedFlags.reset();
    fixture.ForEachActiveCommand([&](const RealTime::ChannelFunction& command) {
        // Codes below CyanFlag wrap around to huge numbers, so the one comparison with the size
        // rejects functions on both sides of the flags. This relies on the flag codes following
        // each other in the order of FlagColors.
        const size_t flag = size_t(command.Function) - size_t(RealTime::FunctionCode::CyanFlag);
        if (flag < usedFlags.size())
            usedFlags.set(flag);
    });
}

// The white of coloured LEDs is one emitter of many, and may be dark while the lamp shines.
void LightingFixtureOutput::FindDimmer() {
    using Code = RealTime::FunctionCode;
    // White holds unless an active command is Intensity; the order of the commands does not
    // matter.
    dimmer = Code::White;
    fixture.ForEachActiveCommand([this](const RealTime::ChannelFunction& command) {
        if (command.Function == Code::Intensity)
            dimmer = Code::Intensity;
    });
}

void LightingFixtureOutput::ReadState(bool complement) {
    // Swapping keeps the last state for comparison and reuses the storage of the older one. A
    // second read within one update would lose the state that the beams were last made from.
    std::swap(state, previousState);
    const RealTime::MechanicalState& mechanics = fixture.GetMechanicalState();
    // Held until the end, so that the outputs and the status belong to the same simulated moment.
    // MakeStatus uses the new state and has to come after GetCellOutputs.
    const auto lock = mechanics.Lock();
    mechanics.GetCellOutputs(complement, state);
    status = MakeStatus(mechanics.GetState());
}

bool LightingFixtureOutput::IsShutterOpen() const {
    // A fixture without a shutter value counts as open.
    return LightingFixture::GetShutterValue(state).value_or(shutterOpen) == shutterOpen;
}

// While the state is still that of the lamp alone.
LampStatus LightingFixtureOutput::MakeStatus(const FixtureState& simulated) const {
    constexpr auto isInUse = [](float value) { return value > 0; };
    // Tests as many consecutive values as there are blades, starting at the given one. A blade
    // counts as used as soon as its insertion or one of its edges is above 0.
    const auto isAnyBladeIn = [&](FixtureState::Value first) {
        return std::ranges::any_of(std::span(simulated.Values).subspan(first, state.Blades.size()),
                                   isInUse, &RealTime::TimedValue::Current);
    };
    return {.dimmer = simulated.GetCurrentValue(dimmer).value_or(0),
            .iris = state.Iris,
            .isShutterOpen = IsShutterOpen(),
            .usesBlades = isAnyBladeIn(FixtureState::FirstBladeInsertion) ||
                          isAnyBladeIn(FixtureState::FirstBladeFirstEdge) ||
                          isAnyBladeIn(FixtureState::FirstBladeSecondEdge),
            .mixesColors = std::ranges::any_of(state.Flags, isInUse),
            .usesFrost = isInUse(state.Frosts.front())};
}

bool LightingFixtureOutput::Read() {
    ReadState(fixture.InvertColorMix);
    for (const LightingFixture* accessory : fixture.GetAccessories()) {
        if (!accessory)
            continue;
        // The inversion of an accessory's colour mix is honoured for the front mount alone; others
        // are read without it.
        accessory->output->ReadState(accessory == fixture.FrontMount.Get() &&
                                     accessory->InvertColorMix);
        state.Combine(accessory->output->state);
    }
    // The status was made before the accessories were combined, so the shutter is asked again: one
    // that is closed in an accessory can darken the lamp too.
    status.isShutterOpen = IsShutterOpen();
    // Inverted after combining, and after the status was made, which therefore keeps the iris as
    // it was read.
    state.Iris = Invert(state.Iris, fixture.InvertIris);
    // The previous state was combined in the same way before it was swapped out, so movements of
    // accessories count as well. Without a valid last update the answer is true.
    return !previousValid || state.MotionParts != previousState.MotionParts;
}

void LightingFixtureOutput::UpdateBeams() {
    // Inverted, a flag that no channel moves would stay in the light.
    OpticalState::FlagColors flags = flagTransmissions;
    for (size_t i = 0; i < flags.size(); ++i) {
        if (fixture.InvertColorMix && !usedFlags[i])
            flags[i] = {1, 1, 1};
    }
    // Computed once, as the same filter colour applies to all beams.
    const Vector3f filtered = state.ComputeFilteredColor(true, flags, fixture.InvertColorMix);
    for (uint32_t i = 0; i < beams.size(); ++i)
        beams[i]->EditState([&](LightBeamState& beamState) { UpdateBeam(i, filtered, beamState); });
    // Both marks are read while the beams are updated, so they may change only after the last one.
    previousValid = true;
    opticsChanged = false;
}

void LightingFixtureOutput::UpdateBeam(uint32_t index, const Vector3f& filtered,
                                       LightBeamState& beamState) const {
    const LightBeam& beam = *beams[index];
    const LightingFixtureLightSource& source = *fixture.LightSources[index];
    const LightingFixtureOptics* optics = source.GetActiveOptics();
    Parameters& out = beamState.Parameters;

    // Building profiles is limited to updates that follow ForgetOptics, and to the first one.
    if (optics && opticsChanged)
        optics->BuildBeamProfiles(source.ApertureType, out.NarrowProfile, out.WideProfile);
    if (const LightingFixturePart* part = fixture.FindPart(source.HostPartIndex))
        out.Transform = GetBeamTransformation(*part, beamState.Center);
    out.IntensityScale = fixture.IntensityScale;
    // The first cell stands for the whole beam. Without cells the index is SIZE_MAX, which fails
    // the range test, so the zoom is 0, or 1 if inverted.
    const size_t cell = beam.Cells.empty() ? SIZE_MAX : beam.Cells.front().GetCellIndex();
    out.Zoom = Invert(cell < state.Cells.size() ? state.Cells[cell].Zoom : 0, fixture.InvertZoom);

    UpdateCellColors(beam, filtered, out);
    // Reads out.Zoom, and so has to follow the line that sets it.
    if (optics)
        UpdateCellPhases(beam, *optics, out);
    if (index == 0)
        UpdateFirstBeam(out);
}

Matrix4f LightingFixtureOutput::GetBeamTransformation(const LightingFixturePart& part,
                                                      const Vector3f& center) const {
    const Matrix4f placement = part.LivePoseTransformation * fixture.GetWorldTransformation();
    const LightingFixture* mirror = fixture.GetMirror();
    // Without a mirror, or a motion part to drive it, the beam simply follows its part.
    if (!mirror || state.MotionParts.empty())
        return placement;
    const OpticalState::MotionPart& motion = state.MotionParts.front();
    const float pan = mirror->PanAngleFromValue(motion.Pan, mirror->PanRange);
    const float tilt = mirror->TiltAngleFromValue(motion.Tilt, mirror->TiltRange);
    // Applied from left to right, like the placement above: first the tilt, then the pan, both
    // about the centre of the beam, and then the way into the world.
    return MakeRotation(xAxis, tilt * radiansPerDegree, center) *
           MakeRotation(mirror->GetMirrorPanAxis(), pan * radiansPerDegree, center) * placement;
}

void LightingFixtureOutput::UpdateCellColors(const LightBeam& beam, const Vector3f& filtered,
                                             Parameters& out) const {
    // Limits cells to those that have a state and fit into the parameters, which also keeps the
    // index into filteredCells in range.
    const size_t cellCount = std::min<size_t>(state.Cells.size(), Parameters::maxCellCount);
    for (const Aperture& aperture : beam.Cells) {
        const uint32_t cell = aperture.GetCellIndex();
        if (cell >= cellCount)
            continue;
        const Vector3f& color = state.Cells[cell].Color;
        out.CellColors[cell] =
            filteredCells[cell] ? RealTime::MultiplyComponents(color, filtered) : color;
        // Ends up one past the highest cell written, and is never lowered here: cell 11 makes it
        // at least 12.
        out.CellColors.Count = std::max(out.CellColors.Count, cell + 1);
    }
}

// Lenses that turn in front of the cells throw each cell's beam aside, at the narrow end of the
// zoom.
void LightingFixtureOutput::UpdateCellPhases(const LightBeam& beam,
                                             const LightingFixtureOptics& optics,
                                             Parameters& out) const {
    // The axis index counts from 1. An index of 0 wraps around to the largest size_t, and the test
    // below returns.
    const size_t index = size_t(beam.HostedAxisIndex) - 1;
    if (index >= state.MotionParts.size())
        return;
    const OpticalState::MotionPart& lenses = state.MotionParts[index];
    // Takes the pan from -1..1 to 0..1 and then to turns. A pan of 0 on a range of 540 degrees is
    // 0.5 * 540 / 360 = 0.75 of a turn. Whole turns give 0, which counts as not turned unless the
    // lenses are spinning.
    const float turn = GetFraction((lenses.Pan + 1) / 2 * beam.HostedAxisRange / 360);
    const bool isActive = out.Zoom == 1 && (turn > 0 || lenses.Spinning);
    out.PhaseScale = isActive ? optics.EffectBeamFactor : 1;
    out.CellPhases.Count =
        isActive ? uint32_t(std::min<size_t>(beam.Cells.size(), Parameters::maxPhaseCount)) : 0;
    for (uint32_t i = 0; i < out.CellPhases.Count; ++i) {
        // A round cell has the number of lenses on its ring in its third dimension, in thousands.
        const float offset = GetFraction(beam.Cells[i].DimC * 1000 * turn);
        // Maps the fraction to a phase around 0: 0.25 gives 0.5, and 0.75 gives -0.5. With 6
        // lenses and a turn of 0.1 the fraction is 0.6 and the phase -0.8.
        out.CellPhases[i] = offset > 0.5f ? 2 * offset - 2 : 2 * offset;
    }
}

void LightingFixtureOutput::UpdateFirstBeam(Parameters& out) const {
    out.Iris = state.Iris;
    out.FilamentAngle = state.FilamentAngle;
    out.Focus = fixture.SimulateFocus ? state.Focus : 1;
    out.Media = state.Media;
    float frost = 0;
    for (size_t i = 0; i < fixture.FrostWeights.size(); ++i)
        frost += state.Frosts[i] * fixture.FrostWeights[i];
    // Several frosts add up, but not beyond full: 0.8 at weight 1 and 0.6 at weight 0.5 make 1.1,
    // which is cut to 1.
    out.Frost = std::min(frost, 1.f);

    const std::span wheels(out.Wheels);
    // Clears what earlier updates left in entries that no wheel writes any more.
    if (!previousValid)
        std::ranges::fill(wheels, Parameters::Wheel());
    // The fixture's own wheels have the first maxOwnWheelCount entries, and those of the front
    // mount the rest. With a front mount the count spans all entries, including own ones that are
    // not in use.
    UpdateWheels(wheels.first(Parameters::maxOwnWheelCount), !previousValid);
    out.Wheels.Count = std::min(fixture.Wheels.GetCount(), Parameters::maxOwnWheelCount);
    if (fixture.FrontMount) {
        fixture.FrontMount->output->UpdateWheels(wheels.subspan(Parameters::maxOwnWheelCount),
                                                 !previousValid);
        out.Wheels.Count = uint32_t(wheels.size());
    }
    UpdateShutters(out);
}

void LightingFixtureOutput::UpdateWheels(std::span<Parameters::Wheel> out, bool renewFrames) const {
    // A different number of wheels renews all frames. It also keeps the loop from indexing
    // previousState beyond its end, as the slots are compared only if renewFrames is false.
    renewFrames |= state.Wheels.size() != previousState.Wheels.size();
    const size_t count =
        std::min({out.size(), state.Wheels.size(), size_t(fixture.Wheels.GetCount())});
    for (uint32_t i = 0; i < count; ++i) {
        const OpticalState::Wheel& wheel = state.Wheels[i];
        const uint32_t slot = GetSlot(wheel);
        // Moving from 2.3 to 2.6 stays in slot 2, so its two frames are kept and just the blend
        // goes from 0.3 to 0.6.
        if (renewFrames || slot != GetSlot(previousState.Wheels[i])) {
            out[i].Slot = GetFrame(fixture.Wheels[i]->Slots.Get(), slot);
            out[i].NextSlot = GetFrame(fixture.Wheels[i]->Slots.Get(), slot + 1);
        }
        out[i].Blend = GetFraction(wheel.Position);
        out[i].Rotation = wheel.Rotation;
        out[i].Insertion = wheel.Insertion;
        out[i].Approach = wheel.Approach;
    }
}

void LightingFixtureOutput::UpdateShutters(Parameters& out) const {
    // Barn doors are applied to the beam only if the fixture has a single one.
    const bool hasDoors = fixture.HasBarndoors() && beams.size() == 1;
    const bool hasShutters =
        hasDoors || fixture.FramingShutters != LightingFixture::FramingShutterTypes::None;
    // Defaults are written if there are no shutters, so that blades from an earlier update do not
    // remain.
    out.Shutters = hasShutters ? state.Blades : decltype(out.Shutters){};
    out.ShutterRotation = hasShutters ? state.ShutterRotation : 0;
    if (!hasDoors)
        return;

    // A door swings through half a turn, and cuts the beam only in the last part of that.
    const float angle = out.GetZoomedAngle(fixture.Photometry ? &BeamProfile::TailAngle
                                                              : &BeamProfile::CutoffAngle);
    for (OpticalState::Blade& door : out.Shutters) {
        // With a beam of 60 degrees, a door at 0.5 gives 180 * 0.5 / 60 = 1.5, clamped to 1, and
        // so does not cut at all. At 0.9 it gives 0.3 and a position of 0.7. An angle of 0 would
        // divide by zero, so the positions then stay as read.
        if (angle > 0)
            door.Position = 1 - std::clamp(180 * (1 - door.Position) / angle, 0.f, 1.f);
    }
}

}  // namespace Model::Base
