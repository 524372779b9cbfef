/*
 * Builds lighting packets byte by byte, so that tests can feed providers without a console. Each
 * function returns the whole datagram as a string, with explicit lengths wherever a literal
 * contains zero bytes. ACNPacket starts from valid defaults, and a test sets just the fields that
 * matter to it.
 */
#pragma once

#include <cstdint>
#include <string>

// Packets as consoles send them.

inline std::string MakeNetwork16(uint32_t value) {
    // Bits above the lower 16 are dropped, which lets callers pass either half of a longer number.
    return {char(value >> 8), char(value)};
}

inline std::string MakeArtPoll(size_t size = 14) {
    std::string packet("Art-Net\0\0\x20\0\x0E\0\0", 14);
    // Another size cuts the packet short or fills it up with zeros.
    packet.resize(size);
    return packet;
}

inline std::string MakeArtDmx(uint32_t portAddress, const std::string& levels) {
    std::string packet("Art-Net\0\0\x50\0\x0E\0\0", 14);
    // The port address goes low byte first, the length after it high byte first: 0x0123 becomes 23
    // 01, but 512 levels become 02 00.
    packet += {char(portAddress), char(portAddress >> 8)};
    packet += MakeNetwork16(uint32_t(levels.size()));
    return packet + levels;
}

inline std::string MakeCompuliteVC(char coding, const std::string& data) {
    std::string packet(5, 0);
    packet += {coding, char(data.size()), char(data.size() >> 8)};
    return packet.append(16, 0) + data;
}

// Streaming ACN (ANSI E1.31).
struct ACNPacket {
    uint16_t universe = 1;
    std::string levels = std::string(512, 0);
    char source = 'A';
    uint8_t priority = 100;
    uint8_t options = 0;  // 0x80 for a preview
    uint8_t startCode = 0;

    std::string Make() const {
        // Each layer's length counts from its own length field to the end of the packet: 512
        // levels give 600 for the outer and 523 for the inner one. The start code counts as a
        // slot, hence 513.
        return MakeRoot(4, source) + MakeLayer(88 + levels.size()) + Make32(2) +
               std::string(64, 'N') + char(priority) + MakeNetwork16(0) + char(0) + char(options) +
               MakeNetwork16(universe) + MakeLayer(11 + levels.size()) + "\x02\xA1" +
               MakeNetwork16(0) + MakeNetwork16(1) + MakeNetwork16(uint32_t(levels.size()) + 1) +
               char(startCode) + levels;
    }
    // As older devices send it.
    std::string MakeDraft() const {
        // The name is half as long here, and the start code stands where the first address is
        // otherwise, so it is not counted among the slots.
        return MakeRoot(3, source) + MakeLayer(52 + levels.size()) + Make32(2) +
               std::string(32, 'N') + char(priority) + char(0) + MakeNetwork16(universe) +
               MakeLayer(10 + levels.size()) + "\x02\xA1" + MakeNetwork16(startCode) +
               MakeNetwork16(1) + MakeNetwork16(uint32_t(levels.size())) + levels;
    }
    static std::string MakeAnnouncement(const std::string& universes) {
        return MakeRoot(8, 'A') + MakeLayer(82 + universes.size()) + Make32(2) +
               std::string(64, 'N') + Make32(0) + MakeLayer(8 + universes.size()) + Make32(1) +
               MakeNetwork16(0) + universes;
    }

private:
    static std::string Make32(uint32_t value) {
        return MakeNetwork16(value >> 16) + MakeNetwork16(value);
    }
    // The length has the lower 12 bits, so it must stay below 4096; 600 becomes 0x7258.
    static std::string MakeLayer(size_t size) { return MakeNetwork16(0x7000 | uint32_t(size)); }
    static std::string MakeRoot(uint32_t vector, char source) {
        return std::string(
                   "\0\x10\0\0"
                   "ASC-E1.17\0\0\0",
                   16) +
               MakeLayer(600) + Make32(vector) + std::string(16, source);
    }
};
