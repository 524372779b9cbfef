/*
 * Builds the packets of three tracking systems from nested byte strings. MakeNumber writes the
 * integers in either byte order, and the other functions put lengths and headers around content
 * that is already encoded, so packets are composed from the inside out.
 */
#pragma once

#include <cstdint>
#include <string>

#include "Core/Types/Composite/Vector3f.h"

// Packets as tracking systems send them.

inline std::string MakeNumber(uint64_t value, int size, bool bigEndian = true) {
    std::string bytes;
    for (int i = 0; i < size; ++i)
        bytes += char(value >> 8 * (bigEndian ? size - 1 - i : i));
    return bytes;
}

// PosiStageNet.
inline std::string MakeChunk(uint16_t identifier, const std::string& content) {
    // The top bit is set in each chunk, which leaves 15 bits for the size.
    return MakeNumber(identifier, 2, false) + MakeNumber(content.size() | 0x8000, 2, false) +
           content;
}
inline std::string MakeVector(Core::Types::Composite::Vector3f v) {
    return {reinterpret_cast<const char*>(&v), 12};
}

inline std::string MakeBlackTrax(bool bigEndian, const std::string& modules) {
    const std::string rest = std::string(4, 0) + '\x01' + modules;
    // The mark itself tells the byte order. The header up to and including the size takes 13
    // bytes.
    return std::string(bigEndian ? "ATC4" : "TA4C") + std::string("\0\x02", 2) + std::string(5, 0) +
           MakeNumber(13 + rest.size(), 2, bigEndian) + rest;
}

inline std::string MakeKinesys(uint16_t sequence, bool hundredths, const std::string& records) {
    // A record takes 10 bytes, so the count follows from the length.
    return std::string("KINESYS NET\0", 12) + MakeNumber(3, 2) + MakeNumber(hundredths, 2) +
           MakeNumber(0, 2) + MakeNumber(sequence, 2) + char(records.size() / 10) +
           std::string(9, 0) + records;
}
inline std::string MakeKinesysRecord(uint16_t identifier, int32_t value, int16_t speed) {
    return MakeNumber(identifier, 2) + MakeNumber(uint32_t(value), 4) +
           MakeNumber(uint16_t(speed), 2) + std::string(2, 0);
}
