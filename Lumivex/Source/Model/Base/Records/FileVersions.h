#pragma once

#include <cstdint>

// Project files bear the version of the program that wrote them. Versions that end in a build
// number of a year (2019000003) follow those that begin with the number of a release (240000003),
// so that a plain comparison orders them all.
namespace Model::Base {

// Before, a tree of named elements.
constexpr uint32_t firstVersionWithStream = 220000000;
// Before, files held nothing of a group but its members.
constexpr uint32_t firstVersionWithGroupRecords = 2022000002;
// Before, the scenes held the states of their objects.
constexpr uint32_t firstVersionWithStatesInObjects = 2024000004;

}  // namespace Model::Base
