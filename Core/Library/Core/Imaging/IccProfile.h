#pragma once

#include <cstdint>
#include <span>

// Profiles that go into the files we write, so that other programs show their colours right. Both
// live to the end of the program.
namespace Core::Imaging::IccProfile {

std::span<const uint8_t> GetSrgb();
std::span<const uint8_t> GetPq();  // primaries of BT.2020, full light at 10,000 candela a m²

}  // namespace Core::Imaging::IccProfile
