#pragma once

#include <cstdint>
#include <span>

// The transfer functions of television in high dynamic range. Both work in place on pixels of four
// half floats of linear light, in which 1 is the reference white, and make them opaque. What is
// negative or no number becomes black.
namespace Core::Imaging::HdrTransfer {

constexpr float referenceWhite = 203;  // cd/m²

// SMPTE ST 2084, to whole numbers: 0xFFFF is 10,000 cd/m² and more.
void EncodePq(std::span<uint16_t> pixels);
// Hybrid log-gamma of ITU-R BT.2100, to half floats: 1 is 1000 cd/m².
void EncodeHlg(std::span<uint16_t> pixels);

}  // namespace Core::Imaging::HdrTransfer
