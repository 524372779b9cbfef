/*
 * Translates a fixture's model data into the description that the real-time simulation works from.
 * BuildFixtureDescription sizes the cells first, then lets each light source claim its own and
 * adds one calibration per source, so that the number in a cell is an index into the calibrations.
 * Wheels, framing shutters and moving parts follow, and the result is handed to the mechanical
 * state. ResetRealTimeState does all this, clears the state and then puts back the values that a
 * fixture has without any DMX input.
 */
#include <algorithm>

#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/AuxiliaryColors.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixtureOutput.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"

// What the simulation is told about a lighting fixture.
namespace Model::Base {

using Core::Types::Color;
using RealTime::EmitterColorimetry;
using RealTime::FixtureDescription;
using Axes = LightingFixturePart::Axes;
using Code = RealTime::FunctionCode;
using LightSource = LightingFixtureLightSource;

namespace {

constexpr float longestPositioningTime = 0.3f;  // seconds

// ROMM RGB, in which consoles mix for any lamp.
constexpr std::array<Core::Types::XyColor, 3> fixedPrimaries{
    {{0.7347f, 0.2653f}, {0.1596f, 0.8404f}, {0.0366f, 0.0001f}}};
constexpr float fixedWhite = 3200;  // kelvin

// Gives the number of the first, or 0.
uint16_t ClaimCells(const LightSource& source, uint32_t calibration, FixtureDescription& out) {
    // Cell numbers count from 1 here, which leaves 0 free for a source that has no cell.
    uint16_t first = 0;
    for (const Aperture& aperture : source.Apertures) {
        const uint32_t index = aperture.GetCellIndex();
        // The description may hold fewer cells than the fixture, so an aperture beyond its end is
        // left out.
        if (index >= out.Cells.size())
            continue;
        out.Cells[index].Calibration = calibration;
        out.Cells[index].IndependentShutters =
            source.CellOption == LightSource::CellOptions::IndependentShutters;
        // Since first is one more than an index, this keeps the lowest cell: the indices 7, 3 and
        // 5 give 8, then 4, and 5 changes nothing.
        if (first == 0 || index < first)
            first = uint16_t(index + 1);
    }
    return first;
}

EmitterColorimetry DescribeLightSource(const LightingFixture& fixture, const LightSource& source,
                                       uint16_t firstCell) {
    EmitterColorimetry out;
    if (const LightingFixtureOptics* optics = source.GetActiveOptics();
        optics && source.LampTechnology == LampTechnology::Incandescent) {
        out.Incandescent = true;
        // The power is shared out among the apertures: ratings that add up to 1000 give 250 for
        // each of four. A source without apertures divides by 1.
        out.Power =
            (fixture.Rating + optics->Rating) / float(std::max(source.Apertures.GetCount(), 1u));
    }

    // Relies on the order of LightSourceKind: the kinds from Video to VideoPanel show pictures.
    const bool showsPictures =
        source.Kind >= LightSourceKind::Video && source.Kind <= LightSourceKind::VideoPanel;
    // A picture source whose first cell has no functions gets a white channel. ResetRealTimeState
    // looks at the same flag to turn such a source on.
    out.WhiteAdded = showsPictures && fixture.GetCellFunctions(firstCell, false) == 0;
    out.Channels = fixture.GetCellFunctions(firstCell, true);
    if (out.WhiteAdded)
        out.Channels |= EmitterColorimetry::whiteChannel;
    out.ChannelColors = {source.WhiteColor, source.RedColor, source.GreenColor, source.BlueColor};
    SetExtraChannels(out, source.AuxiliaryColors);

    if (source.RgbModeModel == LightSource::RgbModeModels::FixedPrimaries) {
        out.GamutPrimaries = fixedPrimaries;
        out.ColorTemperature = fixedWhite;
    } else {
        out.GamutPrimaries = {source.RedColor, source.GreenColor, source.BlueColor};
        // When no temperature can be derived from the white colour, the default of the description
        // stays.
        out.ColorTemperature =
            Color::TemperatureFromXyz(source.WhiteColor.ToXyz()).value_or(out.ColorTemperature);
    }
    out.XRange = {source.LightRanges[0], source.LightRanges[1]};
    out.YRange = {source.LightRanges[2], source.LightRanges[3]};
    return out;
}

FixtureDescription::Wheel DescribeWheel(const LightingFixtureWheel& wheel) {
    using Types = LightingFixtureWheel::Types;
    const uint32_t count = wheel.Slots ? wheel.Slots->Frames.GetCount() : 0;
    float length = 1;  // of a scroller's string, in those that it came with
    // A string with more frames than the original takes longer to run through: 15 frames in place
    // of 10 stretch the times by 1.5. An original count of 0 means that nothing can be compared,
    // and the factor stays 1.
    if (wheel.Type == Types::Scroller && count > 0 && wheel.Slots->OriginalFrameCount > 0)
        length = float(count) / float(wheel.Slots->OriginalFrameCount);
    // Moves to a slot or an angle are capped at the longest positioning time, while spinning keeps
    // the slow time of the wheel: a MinTime of 2 seconds gives a full cycle in 0.3 but a fastest
    // spin in 2. The length affects the cycle and spin times but not the turning of a single
    // frame.
    return {.SlotCount = count,
            .LinearTravel = wheel.Type == Types::Linear || wheel.Type == Types::Scroller,
            .FullCycleTime = std::min(wheel.MinTime, longestPositioningTime) * length,
            .FastestSpinTime = wheel.MinTime * length,
            .SlowestSpinTime = wheel.MaxTime * length,
            .FullTurnTime = std::min(wheel.MinFrameTime, longestPositioningTime),
            .FastestTurnTime = wheel.MinFrameTime,
            .SlowestTurnTime = wheel.MaxFrameTime};
}

void DescribeFramingShutters(const LightingFixture& fixture, FixtureDescription& out) {
    // The limits start at 0 and grow to the largest value that an active command can reach from
    // either end, so a reversed range counts the same.
    float insertionLimit = 0, edgeLimit = 0;
    bool turns = false;
    fixture.ForEachActiveCommand([&](const FixtureControllerCommand& command) {
        // A command with Override set counts as having no function and so adds neither a limit nor
        // a turn.
        const Code code = command.Override ? Code::None : command.Function;
        if (code == Code::BladeInsertion)
            insertionLimit = std::max({insertionLimit, command.ValueFrom, command.ValueTo});
        else if (code == Code::BladeFirstEdge || code == Code::BladeSecondEdge)
            edgeLimit = std::max({edgeLimit, command.ValueFrom, command.ValueTo});
        turns |= code == Code::BladeAngle || code == Code::ShutterRotation;
    });

    using enum LightingFixture::FramingShutterTypes;
    const bool hasChannels = insertionLimit > 0 || edgeLimit > 0 || turns;
    const bool hasBlades = fixture.FramingShutters == Manual || fixture.FramingShutters == Direct;
    // Blades that no channel moves are set by hand and may go all the way in, as barn doors may.
    // If the mode has channels that do no more than turn the blades, the limit stays 0.
    if (fixture.HasBarndoors() || (hasBlades && !hasChannels))
        insertionLimit = 1;
    out.DirectFramingShutters = fixture.FramingShutters == Direct && !fixture.HasBarndoors();
    out.ShutterLimit = std::max(insertionLimit, edgeLimit);
    out.ShutterPlaneAngle = fixture.FramingShutterPlaneAngle;
    out.ShutterOverlap = fixture.FramingShutterOverlap;
    // An arrangement past the last known one is ignored, and the default of the description
    // remains.
    if (fixture.FramingShutterArrangement <=
        FixtureDescription::BladeArrangement::ThirdAndFourthPush)
        out.ShutterArrangement = fixture.FramingShutterArrangement;
}

FixtureDescription::Axis DescribeAxis(float minTime, float range) {
    return {.FastestTravelTime = minTime, .SpinWrap = GetSpinWrap(range)};
}

void DescribeMotionParts(const LightingFixture& fixture, FixtureDescription& out) {
    // The values of the whole fixture, used for its own movement and for entries that no part
    // describes more closely.
    const FixtureDescription::MotionPart usual{DescribeAxis(fixture.PanMinTime, fixture.PanRange),
                                               DescribeAxis(fixture.TiltMinTime, fixture.TiltRange),
                                               fixture.PitchMinTime};
    if (fixture.CanMove())  // a mirror has no part that turns
        out.MotionParts.push_back(usual);
    for (const LightingFixturePart* part : fixture.Parts) {
        // Axis indices count from 1. A part without a host, an axis or a valid index adds no
        // movement.
        if (part->HostPartIndex == -1 || part->HostAxis == Axes::None || part->HostAxisIndex < 1)
            continue;
        // Gaps are filled with the usual values: parts with the indices 1 and 3 give three
        // entries, of which the second is left as the fixture has it.
        if (size_t(part->HostAxisIndex) > out.MotionParts.size())
            out.MotionParts.resize(part->HostAxisIndex, usual);
        // Taken after the resize, which may move the entries and leave an earlier reference
        // dangling. Several parts can share an entry, each setting its own axis.
        FixtureDescription::MotionPart& motion = out.MotionParts[part->HostAxisIndex - 1];
        if (part->HostAxis == Axes::Pan)
            motion.Pan = DescribeAxis(part->HostAxisMinTime, part->HostAxisRange);
        else if (part->HostAxis == Axes::Tilt)
            motion.Tilt = DescribeAxis(part->HostAxisMinTime, part->HostAxisRange);
        else if (part->HostAxis == Axes::Pitch)
            motion.PitchTravelTime = part->HostAxisMinTime;
    }
}

}  // namespace

void LightingFixture::BuildFixtureDescription() {
    // Everything is gathered in a local description first, so the mechanical state receives it in
    // one piece.
    FixtureDescription description;
    // No beam shows more, and each costs far more memory than its share of a file.
    description.Cells.resize(std::min(CellCount, Parameters::maxCellCount));
    for (uint32_t i = 0; i < description.Cells.size(); ++i) {
        for (const int emitter : {0, 1})
            description.Cells[i].ColorModes[emitter] = GetColorMode(i, emitter);
    }
    for (uint32_t i = 0; i < LightSources.GetCount(); ++i) {
        // The cells must have their size by now, because ClaimCells writes into them. The index i
        // becomes their calibration, so a source may not be skipped in this loop.
        const uint16_t firstCell = ClaimCells(*LightSources[i], i, description);
        description.Calibrations.push_back(DescribeLightSource(*this, *LightSources[i], firstCell));
    }
    description.Strobe = {MinStrobeFrequency, MaxStrobeFrequency, MinStrobeDuration,
                          MaxStrobeDuration};
    for (const LightingFixtureWheel* wheel : Wheels)
        description.Wheels.push_back(DescribeWheel(*wheel));
    DescribeFramingShutters(*this, description);
    DescribeMotionParts(*this, description);
    mechanicalState.Configure(description);
    output->RefreshFlags();
    output->FindDimmer();
}

void LightingFixture::ResetRealTimeState() {
    // Must come first: the loop below reads the new calibrations by the index of the light source.
    BuildFixtureDescription();
    mechanicalState.Reset();

    // A projector without a dimmer is on.
    for (uint32_t i = 0; i < LightSources.GetCount(); ++i) {
        if (!mechanicalState.GetDescription().Calibrations[i].WhiteAdded)
            continue;
        for (const Aperture& aperture : LightSources[i]->Apertures)
            SetFeatureValue(Feature::Dimmer, aperture.GetCellIndex(), 1);
    }
    // An animation wheel rests outside the beam.
    for (uint32_t i = 0; i < Wheels.GetCount(); ++i) {
        if (Wheels[i]->HasOnlyTypeOneGobos())
            SetFeatureValue(Feature::WheelValue, i, 0);
    }
    // Follows the reset so that the user's zoom, focus, blades and the like are put into the fresh
    // state again.
    ApplyManualSettings();
    RefreshSlotFrames();
    RequestFullUpdate();
}

}  // namespace Model::Base
