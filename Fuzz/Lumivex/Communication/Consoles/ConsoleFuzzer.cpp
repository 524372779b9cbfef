/*
 * Sends fuzzed bytes through the code that parses OSC streams, Enttec widget data and Compulite
 * packets. For the first two, ReceiveInPieces imitates a connection: whatever the reader leaves in
 * the buffer stands in front of the next piece. Compulite gets its packet whole and ignores the
 * piece size.
 */
#include <algorithm>
#include <memory>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/OscMessage.h"
#include "Communication/Providers/CompuliteVC.h"
#include "Communication/Providers/ETCEosSession.h"
#include "Communication/Providers/EntTecDMXUSBProBox.h"

// What consoles and widgets send: the first byte tells who, the second how many bytes arrive at a
// time.

using namespace Communication;
using Core::IO::Buffer;

namespace {

using Bytes = std::span<const uint8_t>;

// Each piece comes in memory of its own size, so that reading beyond its end is found.
template <typename Read>
void ReceiveInPieces(Bytes bytes, size_t size, Read read) {
    auto received = std::make_unique<Buffer>();
    while (!bytes.empty()) {
        // Adding 1 makes sure that the loop moves on: 0 means single bytes, 255 means pieces of
        // 256.
        const Bytes piece = bytes.first(std::min(bytes.size(), size + 1));
        auto grown = std::make_unique<Buffer>();
        grown->Reserve(received->length + uint32_t(piece.size()));
        grown->Append(received->data, received->length);
        grown->Append(piece.data(), uint32_t(piece.size()));
        received = std::move(grown);
        read(*received);
        bytes = bytes.subspan(piece.size());
    }
}

void ReceiveOsc(Bytes bytes, size_t size) {
    using Base::OscMessage;
    // Lives outside the lambda, so that all pieces of a stream, and the messages written back, go
    // by one framing.
    auto framing = OscMessage::Framing::Unknown;
    ReceiveInPieces(bytes, size, [&](Buffer& received) {
        while (const auto message = OscMessage::ReadFromStream(
                   framing, received, [](const Core::Types::String&) { return true; })) {
            for (const OscMessage::Argument& argument : message->Arguments)
                Providers::ETCEosSession::ParseChannels(argument.Text);
            Buffer output;
            message->WriteToStream(framing, output);
        }
    });
}

void ReceiveFromWidget(Bytes bytes, size_t size) {
    // Manager and driver stay for all runs; device and provider are new in each, so no claim is
    // carried over.
    static Base::CommunicationManager manager;
    static Base::VCPDriver driver(manager, "/nowhere");
    Base::VCPDevice device(driver, 0, U"", "/dev/null");
    Providers::EntTecDMXUSBPro provider(manager);
    dynamic_cast<Core::Types::StringProperty&>(*provider.GetProperties()[0])
        .SetValue(U"01020304", true);
    provider.Initialize();
    {
        // The box has its own block, so it is gone before the provider gets the same device and
        // the same bytes.
        Providers::EntTecDMXUSBProBox box(provider, device);
        ReceiveInPieces(bytes, size,
                        [&](Buffer& received) { box.HandleDataRead(device, received); });
    }
    device.AddHandler(provider);
    ReceiveInPieces(bytes, size, [&](Buffer& received) {
        // Once the provider has claimed the device, the remaining pieces are dropped.
        if (!device.IsClaimed())
            provider.HandleDataRead(device, received);
    });
    provider.Cleanup();
}

void ReceiveCompulite(Bytes bytes, size_t) {
    const std::vector<uint8_t> packet(bytes.begin(), bytes.end());
    Base::Universe::Slots levels{};
    Providers::CompuliteVC::Decode(packet, levels);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr void (*receivers[])(Bytes, size_t) = {ReceiveOsc, ReceiveFromWidget,
                                                    ReceiveCompulite};
    // At least one byte must follow the two that choose, so no receiver gets empty content.
    if (size > 2)
        receivers[data[0] % std::size(receivers)]({data + 2, size - 2}, data[1]);
    return 0;
}
