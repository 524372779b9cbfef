/*
 * Converts one command, a range of DMX levels with the function and values it drives, to and from
 * its stored forms. SerializeCommand writes the stream form and DeserializeCommand reads the same
 * fields in the same order, with the version deciding which parts are present and how wide they
 * are. DeserializeCommandBlockTree reads packed records instead, whose layout follows from their
 * size. Both readers finish with Normalise, so the rest of the program meets older data in the
 * current form.
 */
#include "Model/Base/Fixtures/FixtureControllerCommand.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <span>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"

namespace Model::Base {

using Attribute = RealTime::FunctionAttribute;
using Code = RealTime::FunctionCode;

namespace {

constexpr uint32_t firstVersionWithWideCells = 230000004;
constexpr uint32_t firstVersionWithAttributeFlags = 2019000012;

// A word holds a code in its low bits, and the emitter or the flags above it.
constexpr int codeBits = 14;
constexpr uint32_t codeMask = (1 << codeBits) - 1;

// Normalise turns this number into Position, but only for the axis functions; with another
// function it is kept as read.
constexpr Attribute formerPosition{12};

// With high 1 and code 5 the word is 0x4005. Only two bits are left above the code, so a high part
// over 3 loses its upper bits in the cast.
uint16_t Pack(uint32_t high, uint32_t code) {
    return uint16_t(high << codeBits | (code & codeMask));
}

// The reverse of Pack; the emitter comes out as 0 to 3.
void UnpackFunction(uint16_t word, FixtureControllerCommand& command) {
    command.Function = Code(word & codeMask);
    command.Emitter = uint8_t(word >> codeBits);
}

bool IsAxis(Code code) {
    return code == Code::Pan || code == Code::Tilt || code == Code::Pitch;
}

// These were once for the whole fixture.
bool NeedsCell(Code code) {
    constexpr Code codes[] = {Code::White, Code::Shutter,    Code::Zoom,
                              Code::Lamp,  Code::Master,     Code::FlashDuration,
                              Code::Hue,   Code::Saturation, Code::ColorTemperature};
    return IsAxis(code) || (code >= Code::Red && code <= Code::Extra5) ||
           std::ranges::count(codes, code) != 0;
}

void Normalise(FixtureControllerCommand& command, bool needsCell) {
    if (IsAxis(command.Function) && command.Attribute == formerPosition)
        command.Attribute = Attribute::Position;
    // Both ends have to be 0 for this: 0 to 0 becomes 1 to 1, while 0 to 3 stays as it is.
    if (needsCell && command.FirstCell == 0 && command.LastCell == 0)
        command.FirstCell = command.LastCell = 1;
    // Infinity and NaN would spread through the interpolation and the comparisons that are later
    // made with these values.
    for (float* value : {&command.ValueFrom, &command.ValueTo}) {
        if (!std::isfinite(*value))
            *value = 0;
    }
}

// Checks no bounds, so the caller has to know that offset plus the size of T lies within the data.
// The copy is needed because a field may start at an address that is not aligned for T.
template <typename T>
T Get(std::span<const uint8_t> data, size_t offset) {
    T value;
    std::memcpy(&value, data.data() + offset, sizeof value);
    return value;
}

}  // namespace

void SerializeCommand(const FixtureControllerCommand& command, uint32_t version,
                      Core::IO::StreamWriter& writer) {
    writer.WriteUInt16(command.DmxFrom);
    writer.WriteUInt16(command.DmxTo);
    writer.WriteUInt32(std::bit_cast<uint32_t>(command.ValueFrom));
    writer.WriteUInt32(std::bit_cast<uint32_t>(command.ValueTo));
    writer.WriteUInt16(Pack(command.Emitter, uint32_t(command.Function)));
    // Older versions give the whole word to the attribute, so the flags are dropped when writing
    // for them.
    writer.WriteUInt16(version >= firstVersionWithAttributeFlags
                           ? Pack(command.AttributeFlags, uint32_t(command.Attribute))
                           : uint16_t(command.Attribute));
    // Older versions have one byte for each cell. Cell 300 is written as 255 there; a plain cast
    // would wrap it to 44.
    for (const uint16_t cell : {command.FirstCell, command.LastCell}) {
        if (version >= firstVersionWithWideCells)
            writer.WriteUInt16(cell);
        else
            writer.WriteUInt8(uint8_t(std::min<uint16_t>(cell, UINT8_MAX)));
    }
    writer.WriteUInt8(command.Override);
}

FixtureControllerCommand DeserializeCommand(uint32_t version, Core::IO::StreamReader& reader) {
    FixtureControllerCommand command;
    command.DmxFrom = reader.ReadUInt16();
    command.DmxTo = reader.ReadUInt16();
    command.ValueFrom = reader.ReadValue<float>();
    command.ValueTo = reader.ReadValue<float>();
    UnpackFunction(reader.ReadUInt16(), command);
    const uint16_t attribute = reader.ReadUInt16();
    command.Attribute = Attribute(attribute & codeMask);
    if (version >= firstVersionWithAttributeFlags)
        command.AttributeFlags = attribute >> codeBits;
    for (uint16_t* cell : {&command.FirstCell, &command.LastCell})
        *cell = version >= firstVersionWithWideCells ? reader.ReadUInt16() : reader.ReadUInt8();
    command.Override = reader.ReadUInt8() != 0;

    const Code code = command.Function;
    // The strobe functions get cell 1 only in this reader; the block tree reader leaves their 0 to
    // 0 alone.
    const bool isStrobe = code >= Code::StrobeFrequency && code <= Code::StrobeDuty;
    Normalise(command, isStrobe || NeedsCell(code));
    return command;
}

// The element holds one of four packed records, which only their sizes tell apart.
std::optional<FixtureControllerCommand> DeserializeCommandBlockTree(
    Core::IO::StreamingContext& context, const Core::IO::BlockTree& element) {
    // The sizes are 18, 19, 20 and 21 bytes, without a gap, so the range check below admits
    // exactly these four and the switch needs no default.
    enum Layout : size_t { OneCell = 18, CellRange, ByteLevels, WideCellRange };

    if (element.GetName() != U"Cmd")
        return {};
    const std::span<const uint8_t> data = element.GetData();
    if (data.size() < OneCell || data.size() > WideCellRange) {
        context.SetError();
        return {};
    }

    const auto word = Get<uint16_t>(data, 12);
    // Starts from the OneCell layout: two-byte levels, one cell at 16 and the override in the last
    // byte. The cases below replace what their layout stores differently.
    FixtureControllerCommand command{.Attribute = Attribute(Get<uint16_t>(data, 14)),
                                     .FirstCell = data[16],
                                     .LastCell = data[16],
                                     .Override = data.back() != 0,
                                     .DmxFrom = Get<uint16_t>(data, 0),
                                     .DmxTo = Get<uint16_t>(data, 2),
                                     .ValueFrom = Get<float>(data, 4),
                                     .ValueTo = Get<float>(data, 8)};
    switch (data.size()) {
        case OneCell:
            // The whole word is the function here, and the emitter keeps its default.
            command.Function = Code(word);
            break;
        case CellRange:
            UnpackFunction(word, command);
            command.LastCell = data[17];
            break;
        case ByteLevels:
            // The levels are single bytes, and the override is the top bit of the word instead of
            // the last byte: 0x8005 is function 5 with override.
            command.DmxFrom = data[0];
            command.DmxTo = data[1];
            command.Function = Code(word & 0x7FFF);
            command.Override = (word & 0x8000) != 0;
            break;
        case WideCellRange:
            UnpackFunction(word, command);
            command.FirstCell = Get<uint16_t>(data, 16);
            command.LastCell = Get<uint16_t>(data, 18);
            break;
    }
    Normalise(command, NeedsCell(command.Function));
    return command;
}

}  // namespace Model::Base
