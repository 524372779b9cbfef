#include "Communication/Base/OscMessage.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace Communication::Base {

using Core::IO::Buffer;
using Core::IO::MemoryStreamReader;
using Core::Types::String;

namespace {

// Around and inside messages of the framing Slip.
constexpr uint8_t slipEnd = 0xC0, slipEscape = 0xDB, slipEscapedEnd = 0xDC,
                  slipEscapedEscape = 0xDD;

uint32_t ReadNumber(MemoryStreamReader& reader) {
    return __builtin_bswap32(reader.ReadUInt32());
}

// Some senders leave out the zeros at the very end.
void SkipPadding(MemoryStreamReader& reader, uint32_t size) {
    reader.ReadSome(nullptr, -size & 3);
}

String ReadText(MemoryStreamReader& reader) {
    const uint32_t start = reader.GetPosition();
    String text = reader.ReadUcs1Text();
    SkipPadding(reader, reader.GetPosition() - start);
    return text;
}

void WriteNumber(Buffer& output, uint32_t value) {
    value = __builtin_bswap32(value);
    output.Append(&value, sizeof value);
}

void WriteText(Buffer& output, std::u32string_view text) {
    std::vector<char> bytes(text.size() + 4 - text.size() % 4);
    std::ranges::transform(text, bytes.begin(),
                           [](char32_t each) { return each < 255 ? char(each) : ' '; });
    output.Append(bytes.data(), uint32_t(bytes.size()));
}

OscMessage::Framing DetectFraming(const Buffer& received) {
    using enum OscMessage::Framing;
    const uint8_t* bytes = received.data;
    if (received.length < 4)
        return Unknown;
    if (bytes[0] == 0)
        return BigEndian;
    if (bytes[0] == slipEnd)
        return bytes[1] == '/' && bytes[2] >= ' ' ? Slip : LittleEndian;
    if (bytes[0] != '/')
        return LittleEndian;
    // Either the first mark is missing or a size of 47.
    if (bytes[3] != 0)
        return Slip;
    if (bytes[1] < ' ')
        return LittleEndian;
    if (received.length < 5)
        return Unknown;
    switch (bytes[4]) {
        case 0:
        case ',':
        case slipEnd:
            return Slip;
        case '/':
        case '#':
            return LittleEndian;
        default:
            return Unusable;
    }
}

std::vector<uint8_t> Unescape(const uint8_t* frame, const uint8_t* end) {
    std::vector<uint8_t> bytes;
    bytes.reserve(size_t(end - frame));
    for (; frame < end; ++frame) {
        if (*frame != slipEscape) {
            bytes.push_back(*frame);
            continue;
        }
        const uint8_t escaped = ++frame < end ? *frame : 0;
        bytes.push_back(escaped == slipEscapedEnd      ? slipEnd
                        : escaped == slipEscapedEscape ? slipEscape
                                                       : 0);
    }
    return bytes;
}

}  // namespace

std::optional<OscMessage> OscMessage::Read(MemoryStreamReader reader, AddressFilter filter) {
    OscMessage message{.Address = ReadText(reader)};
    if (!message.Address.StartsWith(U"/") || !filter(message.Address))
        return {};
    // Old senders leave the tags out when there are no arguments.
    const String tags = reader.GetRemaining() > 0 ? ReadText(reader) : String();
    for (const char32_t tag : tags.View().substr(std::min<size_t>(tags.GetLength(), 1))) {
        Argument& argument = message.Arguments.emplace_back(Argument{.Tag = char(tag)});
        switch (tag) {
            case 'i':
                argument.Integer = int32_t(ReadNumber(reader));
                break;
            case 'f':
                argument.Float = std::bit_cast<float>(ReadNumber(reader));
                break;
            case 's':
                argument.Text = ReadText(reader);
                break;
            case 'b': {
                const uint32_t size = ReadNumber(reader);
                reader.Read(nullptr, size);
                SkipPadding(reader, size);
                break;
            }
            case 'T':
            case 'F':
                break;
            default:
                return {};
        }
        if (reader.HasFailed())
            return {};
    }
    return reader.HasFailed() ? std::nullopt : std::optional(std::move(message));
}

void OscMessage::Write(Buffer& output) const {
    std::u32string tags = U",";
    for (const Argument& argument : Arguments)
        tags += char32_t(argument.Tag);
    WriteText(output, Address.View());
    WriteText(output, tags);
    for (const Argument& argument : Arguments) {
        if (argument.Tag == 'i')
            WriteNumber(output, uint32_t(argument.Integer));
        else if (argument.Tag == 'f')
            WriteNumber(output, std::bit_cast<uint32_t>(argument.Float));
        else if (argument.Tag == 's')
            WriteText(output, argument.Text.View());
    }
}

std::optional<OscMessage> OscMessage::ReadFromStream(Framing& framing, Buffer& received,
                                                     AddressFilter filter) {
    if (framing == Framing::Unknown)
        framing = DetectFraming(received);
    if (framing == Framing::Unknown)
        return {};

    std::optional<OscMessage> message;
    const uint8_t* next = received.data;
    const uint8_t* const end = next + received.length;
    while (!message && framing < Framing::Unusable) {
        const size_t left = size_t(end - next);
        if (framing == Framing::Slip) {
            const auto* mark =
                left > 0 ? static_cast<const uint8_t*>(std::memchr(next, slipEnd, left)) : nullptr;
            if (size_t(mark ? mark - next : left) > maxSize)
                framing = Framing::TooLong;
            if (!mark || framing == Framing::TooLong)
                break;
            const std::vector<uint8_t> body = Unescape(next, mark);
            if (!body.empty())
                message = Read({body.data(), uint32_t(body.size())}, filter);
            next = mark + 1;
        } else {
            uint32_t size;
            if (left < sizeof size)
                break;
            std::memcpy(&size, next, sizeof size);
            if (framing == Framing::BigEndian)
                size = __builtin_bswap32(size);
            if (size > maxSize)
                framing = Framing::TooLong;
            if (size > left - sizeof size || framing == Framing::TooLong)
                break;
            next += sizeof size;
            message = Read({next, size}, filter);
            next += size;
        }
    }
    received.RemoveFront(framing < Framing::Unusable ? uint32_t(next - received.data)
                                                     : received.length);
    return message;
}

void OscMessage::WriteToStream(Framing framing, Buffer& output) const {
    if (framing == Framing::Unknown || framing >= Framing::Unusable)
        return;
    Buffer body;
    Write(body);
    if (framing != Framing::Slip) {
        const uint32_t size = body.length;
        if (framing == Framing::BigEndian)
            WriteNumber(output, size);
        else
            output.Append(&size, sizeof size);
        output.Append(body.data, size);
        return;
    }
    std::vector<uint8_t> frame{slipEnd};
    for (const uint8_t* byte = body.data; byte < body.data + body.length; ++byte) {
        if (*byte == slipEnd || *byte == slipEscape) {
            frame.push_back(slipEscape);
            frame.push_back(*byte == slipEnd ? slipEscapedEnd : slipEscapedEscape);
        } else {
            frame.push_back(*byte);
        }
    }
    frame.push_back(slipEnd);
    output.Append(frame.data(), uint32_t(frame.size()));
}

}  // namespace Communication::Base
