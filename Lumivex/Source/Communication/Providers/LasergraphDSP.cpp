#include "Communication/Providers/LasergraphDSP.h"

#include <array>
#include <cstring>

#include "Application/Settings/Translator.h"

namespace Communication::Providers {

using Application::Translator;
using Core::Types::String;

namespace {

// text, 31 bytes | u8 type | u32 key | scrambled content               lowest byte first
constexpr size_t datagramSize = 1'472, typeOffset = 31, keyOffset = 32, contentOffset = 36;
constexpr size_t wordCount = (datagramSize - contentOffset) / 4;
// The content: 4 bytes | name | u8 projector | u8 frame | u8 packet | u8 packets | u8 points | 1
// byte
constexpr size_t nameOffset = 4, nameSize = 12, projectorOffset = 16, frameOffset = 17,
                 packetOffset = 18, countOffset = 19, pointCountOffset = 20, pointsOffset = 22,
                 pointSize = 6;
constexpr uint8_t frameType = 1;

// Two numbers of 12 bits with a sign.
float ReadCoordinate(uint8_t high, uint8_t low) {
    const int value = high << 4 | low;
    return float((value ^ 0x800) & 0xFFF) / 4095.0f;
}

uint32_t Read32(const uint8_t* data) {
    uint32_t value;
    std::memcpy(&value, data, sizeof value);
    return value;
}

// The four bytes of the text, the highest first.
bool ReadScrambling(const String& text, uint32_t& value) {
    int count = 0;
    const auto bytes = text.HexToBytes(&count);
    if (!bytes || count != 4)
        return false;
    value = uint32_t(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
    return true;
}

}  // namespace

LasergraphDSP::LasergraphDSP(Base::CommunicationManager& manager)
    : LaserProvider(manager, U"LasergraphDSP", Core::Log::information),
      identification(*this, U"Identification",
                     Translator::Translate(U"Communication", U"ProtocolIdentification"), U""),
      scrambling(*this, U"Scrambling",
                 Translator::Translate(U"Communication", U"ProtocolScrambling"), U"") {}

bool LasergraphDSP::IsSetUp() const {
    uint32_t value;
    return !identification.GetValue().IsEmpty() && ReadScrambling(scrambling.GetValue(), value);
}

bool LasergraphDSP::JoinGroups() {
    beginning = identification.GetValue();
    ReadScrambling(scrambling.GetValue(), keyStep);
    return JoinGroup(0xEFFF0001);  // 239.255.0.1
}

void LasergraphDSP::HandlePacket(uint32_t sender, std::span<const uint8_t> datagram, int64_t now) {
    if (datagram.size() != datagramSize || datagram[typeOffset] != frameType)
        return;
    const auto* text = reinterpret_cast<const char*>(datagram.data());
    if (String::FromUcs1(text, int64_t(strnlen(text, typeOffset))) != beginning)
        return;

    std::array<uint8_t, wordCount * 4> content;
    uint32_t key = Read32(datagram.data() + keyOffset);
    for (size_t word = 0; word < wordCount; ++word, key += keyStep) {
        const uint32_t plain = Read32(datagram.data() + contentOffset + 4 * word) ^ key;
        std::memcpy(content.data() + 4 * word, &plain, sizeof plain);
    }
    const size_t count = content[pointCountOffset];
    if (pointsOffset + count * pointSize > content.size())
        return;
    std::array<LaserStream::Point, 255> points;
    for (size_t index = 0; index < count; ++index) {
        const uint8_t* point = content.data() + pointsOffset + index * pointSize;
        points[index] = {.x = ReadCoordinate(point[0], point[2] >> 4),
                         .y = ReadCoordinate(point[1], point[2] & 15),
                         .red = point[3],
                         .green = point[4],
                         .blue = point[5]};
    }
    const auto* name = reinterpret_cast<const char*>(content.data() + nameOffset);
    LaserStream* const stream =
        FindOrCreateStream(sender, String::FromUcs1(name, int64_t(strnlen(name, nameSize))),
                           content[projectorOffset], now);
    if (stream)
        stream->HandlePacket({.frame = content[frameOffset],
                              .index = content[packetOffset],
                              .count = content[countOffset],
                              .points = std::span(points).first(count)},
                             now);
}

}  // namespace Communication::Providers
