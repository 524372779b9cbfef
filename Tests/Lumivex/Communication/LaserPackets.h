#pragma once

#include <cstdint>
#include <string>

// Packets as laser controllers send them, all numbers with the lowest byte first.

struct LaserPacket {
    char projector = 0, frame = 1;
    char index = 1, count = 1;  // within the frame

    // Sections: two bytes, u16 number of points, points.
    std::string MakePangolin(char sectionCount, const std::string& sections) const {
        std::string content = "Club" + std::string(11, 0) + projector + std::string(4, 0) + frame +
                              index + count + '\1' + std::string(4, 0) + sectionCount + '\0' +
                              sections;
        content.resize((content.size() + 3) / 4 * 4);
        for (size_t i = 0; i < content.size(); ++i)
            content[i] ^= "\x11\x22\x33\x44"[i % 4];
        std::string datagram = "Pangolin-LightConverse v1.0";
        datagram.resize(32);
        return datagram + "\x11\x22\x33\x44" + content;
    }

    // For a controller whose protocol begins with this text and adds the step to its key.
    std::string MakeLasergraph(const std::string& text, uint32_t step, char pointCount,
                               const std::string& points) const {
        std::string datagram = text;
        datagram.resize(31);
        datagram += '\1' + std::string(8, 0) + "Hall" + std::string(8, 0) + projector + frame +
                    index + count + pointCount + '\0' + points;
        datagram.resize(1'472);
        uint32_t key = 0;
        for (size_t word = 36; word < datagram.size(); word += 4, key += step) {
            for (size_t i = 0; i < 4; ++i)
                datagram[word + i] ^= char(key >> 8 * i);
        }
        return datagram;
    }
};
