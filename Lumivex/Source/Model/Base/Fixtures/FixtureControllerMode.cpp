/*
 * Decodes DMX levels into calls on a fixture, encodes a wanted value back into levels, and stores
 * and labels the channel layout that both rely on. The index of a parameter is the offset of its
 * channel from the start channel, and a coarse parameter finds its fine one through OSBPI, so
 * changing the order of the parameters breaks the pairs. Decoding and encoding leave the meaning
 * of a level to the parameters and handle the pairing of bytes here. Neither the adding methods
 * nor the readers call Finalize, so it has to run after them before the derived fields are used.
 */
#include "Model/Base/Fixtures/FixtureControllerMode.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/RealTime/MechanicalStateScope.h"

namespace Model::Base {

using Core::Types::String;
using Attribute = RealTime::FunctionAttribute;
using Code = RealTime::FunctionCode;
using Command = FixtureControllerCommand;
using Mode = FixtureControllerMode;
using Parameter = FixtureControllerParameter;

namespace {

constexpr uint32_t firstVersionWithModeProperties = 2021000027;

// Works in two passes so that the version ends up last, wherever it stands among the properties. A
// text property Size with the value Wide turns "Standard" into "Standard [Size=Wide]"; a yes/no
// property shows its key alone, and only when it is "true".
String FormatDisplayName(const Mode& mode) {
    String name = mode.Name;
    // The name so far is argument 0, the key 1 and the value 2, so each call wraps the result of
    // the one before.
    const auto append = [&](const String& format, const Mode::Property& property) {
        name = String::FormatWithString(format, name)
                   .AddArgument(property.Key)
                   .AddArgument(property.Value)
                   .ToString();
    };
    for (const Mode::Property& property : mode.Properties) {
        if (property.Key == U"Version")
            continue;
        if (property.Kind != Mode::Property::Kinds::YesNo)
            append(U"{0} [{1}={2}]", property);
        else if (property.Value == U"true")
            append(U"{0} [{1}]", property);
    }
    for (const Mode::Property& property : mode.Properties) {
        if (property.Key == U"Version")
            append(U"{0} {2}", property);
    }
    return name;
}

// Finalize uses the emitter as an index into the two entries of CellAttributes, while a stored
// command can hold an emitter up to 3. The test for less than 2 keeps that index in range.
bool TellsColorMode(const Command& command) {
    const Code code = command.Function;
    return !command.Override && command.Emitter < 2 &&
           (code == Code::White || (code >= Code::Red && code <= Code::Extra5) ||
            (code >= Code::ColorMode && code <= Code::Mix3) ||
            (code >= Code::Hue && code <= Code::CieBrightness));
}

// Cells count from 1, so cell n is kept at index n - 1. Cells 2 to 3 grow the list to three
// entries and fill indices 1 and 2. An entry that is already set stays, which lets the first
// command win.
void NoteColorMode(const Command& command, std::vector<Attribute>& cells) {
    cells.resize(std::max<size_t>(cells.size(), command.LastCell));
    // Starting at 1 keeps cell 0 from giving an index below zero. The counter is wider than
    // LastCell, since a 16-bit one could never pass 65535 and the loop would not end.
    for (uint32_t cell = std::max<uint32_t>(command.FirstCell, 1); cell <= command.LastCell;
         ++cell) {
        if (cells[cell - 1] == Attribute::None)
            cells[cell - 1] = command.Attribute;
    }
}

bool IsCoarsePanOrTilt(const Parameter& parameter) {
    return parameter.Type == Parameter::Types::Single &&
           std::ranges::any_of(parameter.Commands, [](const Command& command) {
               return (command.Function == Code::Pan || command.Function == Code::Tilt) &&
                      command.FirstCell == 1;
           });
}

// The count is that of the channels at hand, not of the mode: a pair whose fine channel lies past
// the end is treated as having none. The sign is tested first because -1 would become a huge
// size_t.
bool HasFineChannel(const Parameter& parameter, size_t channelCount) {
    return parameter.Type == Parameter::Types::Coarse && parameter.OSBPI >= 0 &&
           size_t(parameter.OSBPI) < channelCount;
}

// Only the low byte of the level is kept, so a caller can pass a whole 16-bit level for the fine
// channel.
void WriteLevel(DmxUniverse& universe, size_t channel, uint16_t level,
                DmxUniverseFeedbackBuffer* buffer) {
    if (buffer)
        buffer->SetLevel(universe, uint16_t(channel), uint8_t(level));
    else if (universe.GetExternalUniverseKey().IsEmpty())
        universe.SetLevel(uint16_t(channel), uint8_t(level));
}

}  // namespace

// Both ends of the levels belong to the range, and the first must not be above the second, or no
// level matches. The values may run downwards.
Command MakeCommand(Feature feature, uint32_t index, std::array<uint16_t, 2> levels,
                    std::array<float, 2> values) {
    Command command = GetChannelFunction(feature, index);
    command.DmxFrom = levels[0];
    command.DmxTo = levels[1];
    command.ValueFrom = values[0];
    command.ValueTo = values[1];
    return command;
}

void Mode::AddChannel(String name, std::vector<Command> commands) {
    Parameter& parameter = Parameters.emplace_back();
    parameter.Name = std::move(name);
    parameter.Commands = std::move(commands);
}

void Mode::AddChannel(String name, Feature feature, uint32_t index) {
    AddChannel(std::move(name), {MakeCommand(feature, index, {0, UINT8_MAX}, {0, 1})});
}

void Mode::AddChannelPair(String name, std::vector<Command> commands) {
    AddChannel(name, std::move(commands));
    Parameters.back().Type = Parameter::Types::Coarse;
    // The fine channel comes next, so its index is the current size. In an empty mode the coarse
    // channel at 0 gets 1, and the fine one at 1 gets 0 below.
    Parameters.back().OSBPI = int16_t(Parameters.size());

    // The fine channel has no commands; its level counts only as the low byte of the coarse one.
    AddChannel(std::move(name), std::vector<Command>());
    Parameters.back().Type = Parameter::Types::Fine;
    Parameters.back().OSBPI = int16_t(Parameters.size() - 2);
}

void Mode::AddChannelPair(String name, Feature feature, uint32_t index) {
    AddChannelPair(std::move(name), {MakeCommand(feature, index, {0, UINT16_MAX}, {0, 1})});
}

void Mode::Finalize() {
    for (Parameter& parameter : Parameters)
        parameter.Classify();

    DisplayName = FormatDisplayName(*this);
    const String format =
        Parameters.size() > 1 ? String(U"{0} ({1} chs)") : String(U"{0} ({1} ch)");
    DisplayNameWithChannels = String::FormatWithString(format, DisplayName)
                                  .AppendUnsigned(uint32_t(Parameters.size()))
                                  .ToString();

    // Starts afresh, because NoteColorMode keeps entries that are set and a second call would
    // otherwise hold on to old colour modes.
    CellAttributes = {};
    ForEachCommand([&](const Command& command) {
        if (TellsColorMode(command))
            NoteColorMode(command, CellAttributes[command.Emitter]);
    });
    HasCoarsePanOrTilt = std::ranges::any_of(Parameters, IsCoarsePanOrTilt);
}

void Mode::Serialize(uint32_t version, Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(LibraryIdentifier);
    writer.WriteString(Name);
    // Older versions have no place for the properties, so they are left out, count included.
    if (version >= firstVersionWithModeProperties) {
        writer.WriteUInt32(uint32_t(Properties.size()));
        for (const Property& property : Properties) {
            writer.WriteString(property.Key);
            writer.WriteUInt32(uint32_t(property.Kind));
            writer.WriteString(property.Value);
        }
    }
    writer.WriteUInt32(uint32_t(Parameters.size()));
    for (const Parameter& parameter : Parameters)
        parameter.Serialize(version, writer);
}

Mode Mode::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    // Initialisers in braces are evaluated from left to right, which guarantees that the
    // identifier is read before the name. The properties below depend on the same rule.
    Mode mode{.LibraryIdentifier = reader.ReadUuid(), .Name = reader.ReadString()};
    const bool hasProperties = context.Version >= firstVersionWithModeProperties;
    // Asking for a failure before each element stops a damaged count from running on past the end
    // of the data.
    for (uint32_t left = hasProperties ? reader.ReadUInt32() : 0;
         left > 0 && !context.HasFailedWith(reader); --left) {
        mode.Properties.push_back(
            {reader.ReadString(), Property::Kinds(reader.ReadUInt32()), reader.ReadString()});
    }
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left)
        mode.Parameters.push_back(Parameter::Deserialize(context, reader));
    // The loops ask only before an element, so a failure in the last one, or in a count read as 0,
    // would not reach the context without this call.
    context.HasFailedWith(reader);
    return mode;
}

// This form fills only the identifier, the name and the parameters; the properties stay empty.
Mode Mode::DeserializeBlockTree(ProjectDeserializationContext& context,
                                const Core::IO::BlockTree& element) {
    Mode mode;
    element.ReadUuid(context, U"LibraryIdentifier", mode.LibraryIdentifier);
    element.ReadString(context, U"Name", mode.Name);
    element.ForEachChildNamed(U"Parameter", [&](const Core::IO::BlockTree& child) {
        mode.Parameters.push_back(Parameter::DeserializeBlockTree(context, child));
        return true;
    });
    return mode;
}

void Mode::DecodeDmx(Fixture& fixture, std::span<const uint8_t> levels) {
    const size_t count = std::min(Parameters.size(), levels.size());
    RealTime::MechanicalStateScope scope;
    const auto apply = [&](bool force) {
        bool selectionChanged = false;
        for (size_t i = 0; i < count; ++i) {
            Parameter& parameter = Parameters[i];
            uint16_t level = levels[i];
            // Bytes 0x12 and 0x34 make level 0x1234. Fine channels are skipped, and so is a coarse
            // one whose fine byte was not received, as half a level would be wrong.
            if (HasFineChannel(parameter, count))
                level = uint16_t(level << 8 | levels[parameter.OSBPI]);
            else if (parameter.Type != Parameter::Types::Single)
                continue;
            // The operator must not short-circuit: each channel has to get its level even after
            // the selection has changed.
            selectionChanged |= parameter.ApplyLevel(fixture, scope, level, force);
        }
        return selectionChanged;
    };
    // The first pass applies only changed levels. When one of them changes a selection, all
    // channels are applied again by force, because commands with unchanged levels may count now.
    // There are at most three passes, so channels that keep changing each other's selection cannot
    // loop forever.
    if (apply(false) && apply(true))
        apply(true);  // for channels that stand before the one that selects them
}

bool Mode::EncodeChannelFunction(DmxUniverse& universe, uint16_t startChannel,
                                 const Command& request, float value,
                                 DmxUniverseFeedbackBuffer* buffer) const {
    // The start channel counts from 0. Testing it here also keeps the subtraction for the count
    // below from going under zero.
    if (!std::isfinite(value) || startChannel >= DmxUniverse::channelCount)
        return false;
    // First finds the best value that any channel can reach, then the first channel that gives
    // exactly this value. If 0.8 is wanted and two channels reach 0.5 and 1, the second wins with
    // a distance of 0.2, although it stands later. On a tie the earlier value stays.
    std::optional<float> best;
    for (const Parameter& parameter : Parameters) {
        const std::optional<float> nearest = parameter.FindNearestValue(request, value);
        if (nearest && (!best || std::abs(*nearest - value) < std::abs(*best - value)))
            best = nearest;
    }

    const size_t count =
        std::min<size_t>(Parameters.size(), DmxUniverse::channelCount - startChannel);
    for (size_t i = 0; best && i < count; ++i) {
        const Parameter& parameter = Parameters[i];
        const std::optional<uint16_t> level = parameter.FindLevel(request, *best);
        if (!level)
            continue;
        if (parameter.Type == Parameter::Types::Single) {
            WriteLevel(universe, startChannel + i, *level, buffer);
            return true;
        }
        // Nothing has been written yet, so a pair that the end of the universe cuts in two does
        // not get a coarse byte alone.
        if (!HasFineChannel(parameter, count))
            return false;
        // Level 0x1234 gives 18 on the coarse channel and 52 on the fine one.
        WriteLevel(universe, startChannel + i, *level >> 8, buffer);
        WriteLevel(universe, startChannel + parameter.OSBPI, *level, buffer);
        return true;
    }
    return false;
}

}  // namespace Model::Base
