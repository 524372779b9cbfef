#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/Types/String.h"

namespace Communication::Base {

// A message of Open Sound Control, and how it travels over TCP.
//
//   "/eos/newcmd"   ",s"    "Chan 1 Enter"      each text ends in zeros up to a multiple of 4 bytes
//    address         tags    arguments in order
//
// Peers mark where a message ends in one of three ways. The first bytes that come from them tell
// which; we answer in the same way and until then cannot send.
struct OscMessage {
    enum class Framing {
        Unknown,       // nothing usable has come yet
        LittleEndian,  // the size first
        BigEndian,
        Slip,      // a mark around each message (RFC 1055)
        Unusable,  // none of these: nothing more is read or written
        TooLong,   // the same, after a message that is longer than any should be
    };

    struct Argument {
        char Tag;  // i, f, s, T or F; also b, whose content is skipped
        int32_t Integer = 0;
        float Float = 0;
        Core::Types::String Text;
    };

    using AddressFilter = bool (*)(const Core::Types::String& address);

    static constexpr uint32_t maxSize = 1 << 20;

    // Takes the next message that the filter lets pass out of what has been received, and all
    // before it. The rest stays for the next call; without a whole message there is none.
    static std::optional<OscMessage> ReadFromStream(Framing& framing, Core::IO::Buffer& received,
                                                    AddressFilter filter);
    void WriteToStream(Framing framing, Core::IO::Buffer& output) const;  // appends

    // Without framing. None for a message that is damaged, rejected or has arguments of other
    // kinds.
    static std::optional<OscMessage> Read(Core::IO::MemoryStreamReader reader,
                                          AddressFilter filter);
    void Write(Core::IO::Buffer& output) const;

    Core::Types::String Address;
    std::vector<Argument> Arguments;
};

}  // namespace Communication::Base
