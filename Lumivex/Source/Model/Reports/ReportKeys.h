#pragma once

#include <cstdint>
#include <vector>

// Files name the rows and columns of a report by numbers. Those of the kinds of row are multiples
// of 0x10000. A column below 0x10000 is there for all kinds; any other has its kind in the upper
// half. The program keeps them all, and has names for those whose meaning it knows.
namespace Model::Reports {

using Keys = std::vector<uint32_t>;

namespace Source {
constexpr uint32_t fixtures = 0x10000;
constexpr uint32_t frameLists = 0x20000;
constexpr uint32_t trusses = 0x30000;
constexpr uint32_t accessories = 0x50000;
constexpr uint32_t filters = 0x60000;
constexpr uint32_t gobos = 0x70000;
}  // namespace Source

namespace Column {
constexpr uint32_t name = 2;
constexpr uint32_t count = 0xF000;  // of equal rows; nothing is sorted by it
constexpr uint32_t fixtureNotes = 0x1000B;
// Older files have one column for these two.
constexpr uint32_t splitFirst = 0x10007, splitSecond = 0x1000D;
}  // namespace Column

}  // namespace Model::Reports
