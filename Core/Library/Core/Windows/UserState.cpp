/*
 * Reads and writes a window's placement as a short binary record. Both versions are read alike,
 * and version 2 is written.
 */
#include "Core/Windows/UserState.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Windows {

Placement ReadUserState(IO::StreamingContext& context, IO::StreamReader& reader) {
    uint8_t version = reader.ReadUInt8();
    if (version != 1 && version != 2) {
        context.SetError(
            Types::String::FormatWithUnsigned(U"Unexpected window user state version {0}.", version)
                .ToString());
        return {};
    }
    Placement placement;
    if (reader.ReadUInt8() != 0) {
        Rect& rect = placement.Rectangle;
        for (int32_t* side : {&rect.Left, &rect.Top, &rect.Right, &rect.Bottom})
            *side = reader.ReadValue<int32_t>();
        constexpr int64_t longest = 16384;
        // In 64 bits, since sides from a damaged project may lie further apart than 32 bits hold:
        // 2147483647 less -1 overflows. Right and bottom lie outside, so 100 to 900 is 800 wide.
        int64_t width = int64_t(rect.Right) - rect.Left;
        int64_t height = int64_t(rect.Bottom) - rect.Top;
        rect.Valid = width >= 1 && width <= longest && height >= 1 && height <= longest;
    }
    placement.State = reader.ReadUInt8();
    return placement;
}

void WriteUserState(IO::StreamWriter& writer, const Placement& placement) {
    const Rect& rect = placement.Rectangle;
    writer.WriteUInt8(2);
    // Read back as whether four sides follow, so an invalid rectangle takes one byte.
    writer.WriteUInt8(rect.Valid);
    if (rect.Valid) {
        for (const int32_t side : {rect.Left, rect.Top, rect.Right, rect.Bottom})
            writer.WriteUInt32(uint32_t(side));
    }
    writer.WriteUInt8(uint8_t(placement.State));
}

}  // namespace Core::Windows
