/*
 * Applies the level of one channel to a fixture through the commands that cover it, and answers
 * the reverse question of which level gives a wanted value. For decoding, the object keeps the
 * last level and the range whose release is pending, so ApplyLevel depends on the calls before it.
 * For encoding, FindNearestValue comes first and its result goes to FindLevel; both ask Serves
 * which commands are suitable and change nothing. GetValue and GetLevel hold the linear relation
 * between levels and values.
 */
#include "Model/Base/Fixtures/FixtureControllerParameter.h"

#include <algorithm>
#include <cmath>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/RealTime/MechanicalStateScope.h"

namespace Model::Base {

using Command = FixtureControllerCommand;
using enum RealTime::FunctionCode;

namespace {

using Code = RealTime::FunctionCode;
using Classes = FixtureControllerParameter::Classes;

// The order of the rules matters only for codes that stand in two of them. A channel with PanSpeed
// alone is Position, since that rule comes before Speed. One with PanSpeed and PanTiltSpeed is
// Speed, because Position holds for just one of the two commands.
struct ClassRule {
    Classes result;
    std::vector<Code> codes;
};

// The first that holds for more than half of the commands wins.
const ClassRule classRules[] = {
    {Classes::Intensity, {Intensity, Lamp, Darkening}},
    {Classes::Shutter,
     {Shutter, StrobeFrequency, StrobeHoldOpen, StrobeHoldClosed, FlashDuration, StrobeDuty}},
    {Classes::Dimmer, {White}},
    {Classes::Red, {Red}},
    {Classes::Green, {Green}},
    {Classes::Blue, {Blue}},
    {Classes::ColorMix, {CyanFlag, MagentaFlag, YellowFlag}},
    {Classes::ColorCorrection, {WhitePoint, WarmFlag, ColdFlag}},
    {Classes::Wheel,
     {WheelKind, WheelSlot, WheelSpeed, WheelDirection, WheelInsertion, WheelApproach, RotationKind,
      RotationAngle, RotationSpeed, RotationDirection}},
    {Classes::Iris, {Iris}},
    {Classes::Zoom, {Zoom}},
    {Classes::Focus, {Focus}},
    {Classes::Frost, {Frost}},
    {Classes::Position,
     {PanKind, Pan, PanSpeed, PanDirection, TiltKind, Tilt, TiltSpeed, TiltDirection, Pitch}},
    {Classes::Speed, {StrobeFrequency, PanSpeed, TiltSpeed, PanTiltSpeed, MotionFadeTime}},
};

// Whether any level of its range does the same, whatever the value.
bool IsSwitch(Code code) {
    return code == Shutter || code == StrobeHoldOpen || code == StrobeHoldClosed ||
           code == WheelKind;
}

// The ranges rely on the order of the codes in their enumeration: a code inserted between two ends
// becomes a fader without a change here.
bool IsFader(Code code) {
    const auto isWithin = [&](Code first, Code last) { return code >= first && code <= last; };
    return code == White || code == Darkening || isWithin(Iris, Frost) || code == Focus ||
           isWithin(CyanFlag, ColdFlag) || code == StrobeFrequency ||
           isWithin(BladeInsertion, ShutterRotation) || isWithin(Red, Extra5) ||
           isWithin(Lamp, Intensity) || isWithin(ColorTemperature, Mix3) ||
           isWithin(Master, CieBrightness);
}

// Whether levels for the request can be made from the command.
bool Serves(const Command& command, const Command& request) {
    // A command that overrides others is never used to make levels.
    if (command.Function != request.Function || command.Emitter != request.Emitter ||
        command.Override)
        return false;
    const bool sameAttribute = command.Attribute == request.Attribute;
    const bool sameFirstCell = command.FirstCell == request.FirstCell;
    const bool sameCells = sameFirstCell && command.LastCell == request.LastCell;
    // A command for cells 1 to 4 can serve a request for cells 2 to 3, but not one for 4 to 5.
    const bool holdsCells =
        command.FirstCell <= request.FirstCell && request.LastCell <= command.LastCell;
    // Where the attribute is not compared, as for the strobe holds and the faders, a command
    // serves the request whatever its attribute is.
    switch (command.Function) {
        case Shutter:
            return sameAttribute && holdsCells;
        case StrobeHoldOpen:
        case StrobeHoldClosed:
            return holdsCells;
        case Pan:
        case Tilt:
            return sameFirstCell;
        case FreeValue:
            return sameCells;
        case WheelKind:
        case WheelSlot:
            return sameAttribute && sameCells;
        default:
            // A function that has no case above and is no fader gets no level at all.
            return IsFader(command.Function) && holdsCells;
    }
}

// The values may run downwards, and clamp requires its bounds in order, so they are sorted first.
float ClampToValues(const Command& command, float value) {
    const auto [least, greatest] = std::minmax(command.ValueFrom, command.ValueTo);
    return std::clamp(value, least, greatest);
}

// For levels 10 to 20 and values 1 to 0, level 15 gives 0.5. A range of a single level would
// divide by zero and gives ValueFrom instead. The level has to lie within the range, which
// ApplyLevel checks.
float GetValue(const Command& command, uint16_t level) {
    const int span = command.DmxTo - command.DmxFrom;
    const float share = span == 0 ? 0 : float(level - command.DmxFrom) / float(span);
    return (command.ValueTo - command.ValueFrom) * share + command.ValueFrom;
}

// For a value within the command's.
uint16_t GetLevel(const Command& command, float value) {
    // All levels give the same value here, and the division below would be by zero.
    if (command.ValueFrom == command.ValueTo)
        return command.DmxFrom;
    const double share =
        (double(value) - command.ValueFrom) / (double(command.ValueTo) - command.ValueFrom);
    // Adding 0.5 rounds to the nearest level, as the cast cuts off the fraction: value 0.5 over
    // levels 0 to 255 is 127.5 and becomes 128.
    return uint16_t(share * (command.DmxTo - command.DmxFrom) + command.DmxFrom + 0.5);
}

}  // namespace

void FixtureControllerParameter::Serialize(uint32_t version, Core::IO::StreamWriter& writer) const {
    writer.WriteString(Name);
    writer.WriteUInt8(uint8_t(Type));
    // An index of -1 is stored as 65535, and the cast to int16_t in Deserialize turns it back into
    // -1.
    writer.WriteUInt16(uint16_t(OSBPI));
    writer.WriteUInt32(uint32_t(Commands.size()));
    for (const Command& command : Commands)
        SerializeCommand(command, version, writer);
}

FixtureControllerParameter FixtureControllerParameter::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    FixtureControllerParameter parameter;
    parameter.Name = reader.ReadString();
    parameter.Type = Types(reader.ReadUInt8());
    parameter.OSBPI = int16_t(reader.ReadUInt16());
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left)
        parameter.Commands.push_back(DeserializeCommand(context.Version, reader));
    // The list grows with the commands actually read, so a damaged count reserves no memory. The
    // spare room from growing is given back here.
    parameter.Commands.shrink_to_fit();
    context.HasFailedWith(reader);
    return parameter;
}

FixtureControllerParameter FixtureControllerParameter::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& element) {
    FixtureControllerParameter parameter;
    RecordVisitor fields(context, element);
    fields.Visit(parameter.Name, U"Name");
    fields.Visit(parameter.Type, U"Type");
    fields.Visit(parameter.OSBPI, U"OSBPI");
    // A child that is no command gives nothing and is passed over; a damaged one is left out too,
    // but has failed the context.
    for (const auto& child : element.GetChildren()) {
        if (const auto command = DeserializeCommandBlockTree(context, *child))
            parameter.Commands.push_back(*command);
    }
    return parameter;
}

void FixtureControllerParameter::Classify() {
    const auto holds = [&](const ClassRule& rule) {
        const size_t hits = std::ranges::count_if(Commands, [&](const Command& command) {
            return std::ranges::count(rule.codes, command.Function) != 0;
        });
        // Exactly half is not enough: 2 of 4 commands fail and 3 of 4 pass. A channel without
        // commands never passes and ends as None, as a fine channel from AddChannelPair does.
        return 2 * hits > Commands.size();
    };
    const auto found = std::ranges::find_if(classRules, holds);
    Class = found != std::end(classRules) ? found->result : Classes::None;
}

bool FixtureControllerParameter::ApplyLevel(Fixture& fixture, RealTime::MechanicalStateScope& scope,
                                            uint16_t level, bool force) {
    // lastLevel starts at -1, which no 16-bit level equals, so the first level is always applied,
    // 0 included.
    if (!force && level == lastLevel)
        return false;
    lastLevel = level;

    // The range that was left is released before the commands of the new level apply, so that the
    // release cannot undo what they set.
    bool selectionChanged = ReleaseIfLeft(fixture, scope, level);
    for (const Command& command : Commands) {
        if (level < command.DmxFrom || level > command.DmxTo)
            continue;
        // This command does nothing to the fixture by itself. It marks its range, so that
        // ReleaseIfLeft can act once a later level is outside.
        if (command.Function == ReleaseRange)
            release = Range{command.DmxFrom, command.DmxTo};
        else if (fixture.ApplyChannelFunction(scope, command, GetValue(command, level)) ==
                 RealTime::ApplyResult::SelectionChanged)
            selectionChanged = true;
    }
    return selectionChanged;
}

// Releases the commands whose range has exactly the marked bounds. When the level goes from 15 to
// 20 and 10 to 19 was marked, the commands for 10 to 19 are released, while one for 0 to 255 is
// not.
bool FixtureControllerParameter::ReleaseIfLeft(Fixture& fixture,
                                               RealTime::MechanicalStateScope& scope,
                                               uint16_t level) {
    if (!release || (level >= release->from && level <= release->to))
        return false;
    for (const Command& command : Commands) {
        if (command.DmxFrom == release->from && command.DmxTo == release->to)
            scope.Enter(fixture.GetMechanicalState()).Release(command);
    }
    // Without this, each further level outside the range would release the commands again and
    // report a changed selection.
    release.reset();
    return true;
}

// Makes the next level apply even if it equals the last one. A pending range is dropped without
// releasing its commands.
void FixtureControllerParameter::ForgetLevel() {
    lastLevel = -1;
    release.reset();
}

// With commands for 0 to 0.4 and 0.6 to 1, a wanted 0.55 gives 0.6. A wheel slot may be off by up
// to 0.5: if slots 1 and 2 exist, 2.5 still gives 2, but 3 gives nothing.
std::optional<float> FixtureControllerParameter::FindNearestValue(const Command& request,
                                                                  float value) const {
    std::optional<float> best;
    for (const Command& command : Commands) {
        if (!Serves(command, request))
            continue;
        // The value does not matter to a switch, so it counts as reached exactly.
        const float reached = IsSwitch(command.Function) ? value : ClampToValues(command, value);
        if (!best || std::abs(reached - value) < std::abs(*best - value))
            best = reached;
    }
    // Another slot is no answer to the wish for this one.
    if (best && request.Function == WheelSlot && std::abs(*best - value) > 0.5f)
        return {};
    return best;
}

// The value should come from FindNearestValue for the same request. One that lies between the
// ranges of the commands gives no level, as nothing is rounded to the nearest range here.
std::optional<uint16_t> FixtureControllerParameter::FindLevel(const Command& request,
                                                              float value) const {
    for (const Command& command : Commands) {
        if (!Serves(command, request))
            continue;
        if (IsSwitch(command.Function))
            return command.DmxFrom;
        // Clamping returns a value within the range unchanged, so the exact comparison of floats
        // is a test for being inside.
        if (ClampToValues(command, value) == value)
            return GetLevel(command, value);
    }
    return {};
}

}  // namespace Model::Base
