/*
 * Reads two length-prefixed sections into buffers and finds the two device blocks inside the
 * first.
 */
#include "Core/Windows/Printer/PageSettings.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/StreamingContext.h"

namespace Core::Windows::Printer {

void PageSettings::Read(IO::StreamingContext& context, IO::StreamReader& reader) {
    for (IO::Buffer* section : {&FirstSection, &SecondSection}) {
        uint32_t length = reader.ReadUInt32();
        if (!reader.ReadInto(*section, length))
            context.SetError();
    }
    BuildDeviceBlocks();
}

void PageSettings::BuildDeviceBlocks() {
    IO::MemoryStreamReader reader(FirstSection.data, FirstSection.length);
    uint32_t lengthA = reader.ReadUInt32();
    const uint8_t* blockA = reader.ReadInPlace(lengthA);
    uint32_t lengthB = reader.ReadUInt32();
    const uint8_t* blockB = reader.ReadInPlace(lengthB);
    // All or nothing: a length beyond the section's end leaves both spans as they were. The spans
    // do not own the bytes, so they hold only while FirstSection keeps its buffer.
    if (reader.HasFailed() || !blockA || !blockB)
        return;
    DeviceBlockA = {blockA, lengthA};
    DeviceBlockB = {blockB, lengthB};
}

}  // namespace Core::Windows::Printer
