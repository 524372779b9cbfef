#pragma once

#include <cstdint>
#include <span>

#include "Core/IO/Buffer.h"

namespace Core::IO {
class StreamReader;
class StreamingContext;
}  // namespace Core::IO

namespace Core::Windows::Printer {

// The printer's settings of a plot page, as older projects hold them. The program only reads past
// them, and writes two empty sections:
//
//   u32 length, first section:  u32 length, device block A, u32 length, device block B
//   u32 length, second section: not interpreted
class PageSettings {
public:
    void Read(IO::StreamingContext& context, IO::StreamReader& reader);

    IO::Buffer FirstSection;
    IO::Buffer SecondSection;
    // In the first section; both empty unless both are complete.
    std::span<const uint8_t> DeviceBlockA;
    std::span<const uint8_t> DeviceBlockB;

private:
    void BuildDeviceBlocks();
};

}  // namespace Core::Windows::Printer
