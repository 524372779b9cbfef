/*
 * Carries a fixture's simulated outputs into the state of its beams. A change arrives at the
 * handler, which needs the document lock; an accessory passes the change on to its host, so the
 * host alone updates the beams. The update reads the fixture's outputs, folds in those of the
 * accessories, refreshes the pose if a moving part changed, and then edits each beam in turn. The
 * outputs of the last update are kept beside the new ones, so that costly lookups run only where
 * something differs.
 */
#include <algorithm>
#include <cmath>

#include "Model/Base/Document/DocumentTryWriteLock.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/RealTime/Components.h"

// From the simulated state to poses and beams. It runs in every frame for every fixture that has
// changed, and allocates nothing.
namespace Model::Base {

using Core::Types::Composite::Vector3f;
using RealTime::OpticalState;

namespace {

float Invert(float value, bool inverted) {
    return inverted ? 1 - value : value;
}

// Truncation keeps the sign: 2.75 gives 0.75 and -0.25 stays -0.25. Infinity and NaN give 0.
float GetFraction(float value) {
    return std::isfinite(value) ? value - std::trunc(value) : 0;
}

// Zero, negative and NaN positions all fail the comparison and give slot 0. The cap keeps the
// conversion to an integer defined and leaves room for the slot + 1 that UpdateWheels asks for.
uint32_t GetSlot(const OpticalState::Wheel& wheel) {
    return wheel.Position > 0 ? uint32_t(std::min(wheel.Position, 1e9f)) : 0;
}

FrameState GetFrame(const FrameList* list, uint32_t slot) {
    if (!list || list->Frames.IsEmpty())
        return {};
    // The slot wraps, so a wheel can turn on without end: with 5 frames, slot 7 shows frame 2, and
    // the frame after the last is the first.
    return FrameState::FromFrame(list->Frames[slot % list->Frames.GetCount()]);
}

}  // namespace

void LightingFixture::HandleMechanicalStateChanged(RealTime::MechanicalState& state) {
    const DocumentTryWriteLock lock(GetDocument());
    if (!lock) {
        // Does not wait for the document; the state is asked to report again, so the change is not
        // lost.
        state.RequestUpdate();
    } else if (!IsAccessory()) {
        Update();
    } else if (Host && state.IsRegistered()) {
        // Not at once: the host locks this state under its own, and the tick holds this one.
        Host->mechanicalState.RequestUpdate();
    } else if (Host) {
        Host->RequestUpdate();
    }
}

// Call this once per update. The swap keeps the last outputs for comparison and reuses their
// storage; a second call would move the new values into previousOutputs, and a changed wheel slot
// would go unnoticed.
void LightingFixture::ReadOutputs(bool complement) {
    std::swap(outputs, previousOutputs);
    mechanicalState.GetCellOutputs(complement, outputs);
}

void LightingFixture::Update() {
    ReadOutputs(InvertColorMix);
    for (LightingFixture* accessory : GetAccessories()) {
        if (!accessory)
            continue;
        // Only the accessory in the front mount has its own colour inversion applied; the others
        // are read plain.
        accessory->ReadOutputs(accessory == FrontMount.Get() && accessory->InvertColorMix);
        outputs.Combine(accessory->outputs);
    }
    // Inverted after the accessories are combined, so the setting acts on the joint iris.
    outputs.Iris = Invert(outputs.Iris, InvertIris);
    if (!previousValid || outputs.MotionParts != previousOutputs.MotionParts)
        UpdatePose();

    const Vector3f filtered = outputs.ComputeFilteredColor(true, flagTransmissions, InvertColorMix);
    for (uint32_t i = 0; i < beams.size(); ++i)
        beams[i]->EditState([&](LightBeamState& state) { UpdateBeam(i, filtered, state); });
    // Cleared last, because UpdateBeam still reads both flags to decide what must be built anew.
    previousValid = true;
    opticsChanged = false;
}

// The index selects both the beam and its light source, so the two lists must run in parallel.
// Zoom has to be set before the cell phases, which depend on it.
void LightingFixture::UpdateBeam(uint32_t index, const Vector3f& filtered,
                                 LightBeamState& state) const {
    const LightBeam& beam = *beams[index];
    const LightingFixtureLightSource& source = *LightSources[index];
    const LightingFixtureOptics* optics = source.GetActiveOptics();
    Parameters& out = state.Parameters;

    if (optics && opticsChanged)
        optics->BuildBeamProfiles(source.ApertureType, out.NarrowProfile, out.WideProfile);
    if (const LightingFixturePart* part = FindPart(source.HostPartIndex))
        out.Transform = GetBeamTransformation(*part, state.Center);
    out.IntensityScale = IntensityScale;
    // SIZE_MAX fails the range check below, so a beam without cells gets zoom 0, or 1 when the
    // zoom is inverted.
    const size_t cell = beam.Cells.empty() ? SIZE_MAX : beam.Cells.front().GetCellIndex();
    out.Zoom = Invert(cell < outputs.Cells.size() ? outputs.Cells[cell].Zoom : 0, InvertZoom);

    UpdateCellColors(beam, filtered, out);
    if (optics)
        UpdateCellPhases(beam, *optics, out);
    if (index == 0)
        UpdateFirstBeam(out);
}

// Colours are stored under the cell's index in the fixture, not its place in the beam. A beam with
// cells 3 and 5 therefore raises the count to at least 6. Cells beyond the outputs or the capacity
// are skipped.
void LightingFixture::UpdateCellColors(const LightBeam& beam, const Vector3f& filtered,
                                       Parameters& out) const {
    const size_t cellCount = std::min<size_t>(outputs.Cells.size(), Parameters::maxCellCount);
    for (const Aperture& aperture : beam.Cells) {
        const uint32_t cell = aperture.GetCellIndex();
        if (cell >= cellCount)
            continue;
        const Vector3f& color = outputs.Cells[cell].Color;
        out.CellColors[cell] =
            filteredCells[cell] ? RealTime::MultiplyComponents(color, filtered) : color;
        out.CellColors.Count = std::max(out.CellColors.Count, cell + 1);
    }
}

// Lenses that turn in front of the cells throw each cell's beam aside, at the narrow end of the
// zoom.
void LightingFixture::UpdateCellPhases(const LightBeam& beam, const LightingFixtureOptics& optics,
                                       Parameters& out) const {
    // The axis index counts from 1. A 0 wraps to the largest size_t and fails the check, which
    // leaves the phases untouched.
    const size_t index = size_t(beam.HostedAxisIndex) - 1;
    if (index >= outputs.MotionParts.size())
        return;
    const OpticalState::MotionPart& lenses = outputs.MotionParts[index];
    // Pan from -1 to 1 becomes 0 to the full range, counted in turns: with a range of 540 degrees,
    // pan 0 gives 0.75. A whole number of turns gives 0, which counts as inactive unless the
    // lenses spin.
    const float turn = GetFraction((lenses.Pan + 1) / 2 * beam.HostedAxisRange / 360);
    const bool isActive = out.Zoom == 1 && (turn > 0 || lenses.Spinning);
    out.PhaseScale = isActive ? optics.EffectBeamFactor : 1;
    out.CellPhases.Count =
        isActive ? uint32_t(std::min<size_t>(beam.Cells.size(), Parameters::maxPhaseCount)) : 0;
    for (uint32_t i = 0; i < out.CellPhases.Count; ++i) {
        // A round cell has the number of lenses on its ring in its third dimension, in thousands.
        const float offset = GetFraction(beam.Cells[i].DimC * 1000 * turn);
        // Maps the fraction to a signed phase: six lenses at a turn of 0.125 give 0.75, which
        // becomes -0.5.
        out.CellPhases[i] = offset > 0.5f ? 2 * offset - 2 : 2 * offset;
    }
}

void LightingFixture::UpdateFirstBeam(Parameters& out) const {
    out.Iris = outputs.Iris;
    out.FilamentAngle = outputs.FilamentAngle;
    out.Focus = SimulateFocus ? outputs.Focus : 1;
    out.Media = outputs.Media;
    float frost = 0;
    for (size_t i = 0; i < FrostWeights.size(); ++i)
        frost += outputs.Frosts[i] * FrostWeights[i];
    // Contributions add up and stop at full frost: 0.7 and 0.6 give 1.
    out.Frost = std::min(frost, 1.f);

    const std::span wheels(out.Wheels);
    if (!previousValid)
        std::ranges::fill(wheels, Parameters::Wheel());
    UpdateWheels(wheels.first(Parameters::maxOwnWheelCount), !previousValid);
    out.Wheels.Count = std::min(Wheels.GetCount(), Parameters::maxOwnWheelCount);
    // The mount's wheels start at a fixed index behind the fixture's own, so the count must span
    // the whole array, including unused places between them.
    if (FrontMount) {
        FrontMount->UpdateWheels(wheels.subspan(Parameters::maxOwnWheelCount), !previousValid);
        out.Wheels.Count = uint32_t(wheels.size());
    }
    UpdateShutters(out);
}

void LightingFixture::UpdateWheels(std::span<Parameters::Wheel> out, bool renewFrames) const {
    // A changed wheel count renews all frames. It also guards the comparison below, which reads
    // previousOutputs only when both lists have the same length.
    renewFrames |= outputs.Wheels.size() != previousOutputs.Wheels.size();
    const size_t count = std::min({out.size(), outputs.Wheels.size(), size_t(Wheels.GetCount())});
    for (uint32_t i = 0; i < count; ++i) {
        const OpticalState::Wheel& wheel = outputs.Wheels[i];
        const uint32_t slot = GetSlot(wheel);
        // Frames are looked up only when the slot changes, while blend and rotation follow every
        // update. Position 2.25 shows slots 2 and 3 with a blend of 0.25.
        if (renewFrames || slot != GetSlot(previousOutputs.Wheels[i])) {
            out[i].Slot = GetFrame(Wheels[i]->Slots.Get(), slot);
            out[i].NextSlot = GetFrame(Wheels[i]->Slots.Get(), slot + 1);
        }
        out[i].Blend = GetFraction(wheel.Position);
        out[i].Rotation = wheel.Rotation;
        out[i].ValueA = wheel.ValueA;
        out[i].ValueB = wheel.ValueB;
    }
}

void LightingFixture::UpdateShutters(Parameters& out) const {
    const bool hasDoors = HasBarndoors() && beams.size() == 1;
    const bool hasShutters = hasDoors || FramingShutters != FramingShutterTypes::None;
    // Copied afresh from the outputs each time, so the door conversion below never acts on its own
    // result.
    out.Shutters = hasShutters ? outputs.Blades : decltype(out.Shutters){};
    out.ShutterRotation = hasShutters ? outputs.ShutterRotation : 0;
    if (!hasDoors)
        return;

    // A door swings through half a turn, and cuts the beam only in the last part of that.
    const float angle =
        out.GetZoomedAngle(Photometry ? &BeamProfile::TailAngle : &BeamProfile::CutoffAngle);
    for (OpticalState::Blade& door : out.Shutters) {
        // With an angle of 45 degrees, position 0.75 is still open (0), 0.875 becomes 0.5 and 1
        // stays closed. An angle of 0 would divide by zero, so the position is then kept.
        if (angle > 0)
            door.Position = 1 - std::clamp(180 * (1 - door.Position) / angle, 0.f, 1.f);
    }
}

}  // namespace Model::Base
