#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The bytes of one node of a block tree, for readers to parse. Children are nodes made the same
// way.
inline std::string MakeBlockTree(const std::string& name, const std::string& payload = {},
                                 const std::vector<std::string>& children = {}) {
    const auto number = [](size_t value) {
        const auto stored = static_cast<uint32_t>(value);
        return std::string(reinterpret_cast<const char*>(&stored), sizeof stored);
    };
    std::string bytes = name + '\0' + number(payload.size()) + payload + number(children.size());
    for (const std::string& child : children)
        bytes += child;
    return bytes;
}
