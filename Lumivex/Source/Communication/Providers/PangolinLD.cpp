#include "Communication/Providers/PangolinLD.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "Application/Settings/Translator.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Application::Translator;
using Core::Types::String;

namespace {

// header | u32 key | scrambled content                                 lowest byte first
constexpr char textHeader[] = "Pangolin-LightConverse v1.0";
constexpr size_t headerSize = 32, contentOffset = 36, minContentSize = 30, maxContentSize = 1'436,
                 tableSize = 1'024;
// The content: name | u8 projector | 4 bytes | u8 frame | u8 packet | u8 packets | u8 type |
// 4 bytes | u16 number of sections | sections: u16, u16 number of points, points
constexpr size_t nameSize = 15, projectorOffset = 15, frameOffset = 20, packetOffset = 21,
                 countOffset = 22, typeOffset = 23, sectionCountOffset = 28, pointSize = 6;

constexpr uint32_t GetGroup(uint32_t projector, uint32_t number) {
    return 0xEFFF0000 | projector << 8 | number;  // 239.255.projector.number
}
constexpr uint32_t lastGroup = 20;

uint16_t Read16(const uint8_t* data) {
    return uint16_t(data[0] | data[1] << 8);
}

std::vector<uint8_t> ReadHex(const String& text) {
    int count = 0;
    const auto bytes = text.HexToBytes(&count);
    return bytes ? std::vector<uint8_t>(bytes.get(), bytes.get() + count) : std::vector<uint8_t>();
}

LaserStream::Point ReadPoint(const uint8_t* data) {
    const auto x = int16_t(Read16(data)), y = int16_t(Read16(data + 2));
    const uint16_t color = Read16(data + 4);
    return {.x = float(x + 32768) / 65535.0f,
            .y = float(std::min(32768 - y, 65535)) / 65535.0f,
            .red = uint8_t((color >> 11) * 255 / 31),
            .green = uint8_t((color >> 5 & 63) * 255 / 63),
            .blue = uint8_t((color & 31) * 255 / 31)};
}

}  // namespace

PangolinLD::PangolinLD(Base::CommunicationManager& manager)
    : LaserProvider(manager, U"PangolinLD", Core::Log::error),
      projectorCount(*this, U"DeviceCount",
                     Translator::Translate(U"Communication", U"PangolinNumberOfProjectors"), 10, 1,
                     256),
      header(*this, U"Identification",
             Translator::Translate(U"Communication", U"ProtocolIdentification"), U""),
      table(*this, U"Scrambling", Translator::Translate(U"Communication", U"ProtocolScrambling"),
            U"") {}

bool PangolinLD::JoinGroups() {
    joined.reset();
    fixedHeader = ReadHex(header.GetValue());
    const std::vector<uint8_t> bytes = ReadHex(table.GetValue());
    fixedTable.clear();
    if (fixedHeader.size() == headerSize && bytes.size() == tableSize * 4) {
        fixedTable.resize(tableSize);
        std::memcpy(fixedTable.data(), bytes.data(), bytes.size());
    }
    for (int32_t projector = 0; projector < projectorCount.GetValue(); ++projector) {
        if (!JoinGroup(GetGroup(uint32_t(projector), 1)))
            return false;
    }
    return true;
}

void PangolinLD::JoinGroupsOf(uint8_t projector) {
    if (joined[projector])
        return;
    joined.set(projector);
    bool succeeded = true;
    for (uint32_t number = 2; number <= lastGroup; ++number)
        succeeded = JoinGroup(GetGroup(projector, number)) && succeeded;
    if (!succeeded)
        Core::Log::Write(
            Core::Log::error, U"Communication::Providers::PangolinLD::InitializeDeviceNetworking()",
            String::FormatWithInt(U"Failed to initialize networking for device {0}", projector)
                .ToString());
}

void PangolinLD::HandlePacket(uint32_t sender, std::span<const uint8_t> datagram, int64_t now) {
    if (datagram.size() < contentOffset + minContentSize)
        return;
    const bool isText = std::memcmp(datagram.data(), textHeader, sizeof textHeader) == 0;
    const bool isFixed =
        !fixedTable.empty() && std::ranges::equal(datagram.first(headerSize), fixedHeader);
    if (!isText && !isFixed)
        return;

    std::array<uint8_t, maxContentSize> buffer{};
    const size_t size = std::min(datagram.size() - contentOffset, maxContentSize);
    std::memcpy(buffer.data(), datagram.data() + contentOffset, size);
    uint32_t key;
    std::memcpy(&key, datagram.data() + headerSize, sizeof key);
    uint32_t entry = key % tableSize;
    const uint32_t step = (key >> 10) % tableSize;
    for (size_t offset = 0; offset < maxContentSize; offset += 4) {
        uint32_t word;
        std::memcpy(&word, buffer.data() + offset, sizeof word);
        word ^= isText ? key : fixedTable[entry];
        entry = (entry + step) % tableSize;
        std::memcpy(buffer.data() + offset, &word, sizeof word);
    }
    const std::span<const uint8_t> content(buffer.data(), size);
    const uint8_t projector = content[projectorOffset];
    JoinGroupsOf(projector);  // whatever it sent here, its frames may come there
    if (content[typeOffset] != 1 && content[typeOffset] != 100)
        return;

    // A packet that does not hold all the points it promises is as good as lost.
    std::array<LaserStream::Point, maxContentSize / pointSize> points;
    size_t count = 0;
    std::span<const uint8_t> rest = content.subspan(minContentSize);
    for (uint16_t sections = Read16(&content[sectionCountOffset]); sections > 0; --sections) {
        if (rest.size() < 4)
            return;
        const size_t sectionSize = Read16(&rest[2]) * pointSize;
        if (rest.size() - 4 < sectionSize)
            return;
        for (size_t offset = 4; offset < 4 + sectionSize; offset += pointSize)
            points[count++] = ReadPoint(&rest[offset]);
        rest = rest.subspan(4 + sectionSize);
    }

    const auto* name = reinterpret_cast<const char*>(content.data());
    LaserStream* const stream = FindOrCreateStream(
        sender, isText ? String::FromUcs1(name, int64_t(strnlen(name, nameSize))) : U"Pangolin",
        projector, now);
    if (stream)
        stream->HandlePacket({.frame = content[frameOffset],
                              .index = content[packetOffset],
                              .count = content[countOffset],
                              .points = std::span(points).first(count)},
                             now);
}

}  // namespace Communication::Providers
