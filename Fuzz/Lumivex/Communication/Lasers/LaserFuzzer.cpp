#include <algorithm>
#include <string>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/LaserImage.h"
#include "Communication/Providers/LasergraphDSP.h"
#include "Communication/Providers/PangolinLD.h"
#include "Core/Assert.h"
#include "Core/Types/StringProperty.h"

// The first byte chooses what the rest is: a stored frame, or the content of a number of datagrams,
// each behind its length (2 bytes). They get their header here, with a key that scrambles nothing.

using namespace Communication;
using Base::LaserImage;

namespace {

using Bytes = std::span<const uint8_t>;

void ReadFrame(Bytes bytes) {
    const auto image = LaserImage::Deserialize(bytes);
    if (!image)
        return;
    Core::Types::Collections::ValBuffer<uint8_t> copy;
    CORE_ASSERT("LaserFuzzer", image->Serialize(copy));
    CORE_ASSERT("LaserFuzzer", LaserImage::Deserialize({copy.GetData(), copy.GetCount()}));
}

void Receive(Providers::LaserProvider& provider, const std::string& header, Bytes bytes,
             size_t fixedSize) {
    while (bytes.size() > 2) {
        const size_t length = std::min<size_t>(bytes[0] | bytes[1] << 8, bytes.size() - 2);
        std::vector<uint8_t> datagram(header.begin(), header.end());
        datagram.insert(datagram.end(), bytes.begin() + 2, bytes.begin() + 2 + length);
        if (fixedSize)
            datagram.resize(fixedSize);
        datagram.shrink_to_fit();  // so that reading beyond its end is found
        provider.HandleDatagram(nullptr, 1, 1, datagram.data(), uint32_t(datagram.size()));
        bytes = bytes.subspan(2 + length);
    }
}

// Has read its settings, and stopped, so that no thread of its own gets in the way.
Providers::LasergraphDSP& GetLasergraph() {
    static Base::CommunicationManager manager;
    static Providers::LasergraphDSP provider(manager);
    static const bool isSetUp = [] {
        const auto settings = provider.GetProperties();
        dynamic_cast<Core::Types::StringProperty&>(*settings[1]).SetValue(U"Laser", true);
        dynamic_cast<Core::Types::StringProperty&>(*settings[2]).SetValue(U"00000000", true);
        return provider.Initialize();
    }();
    CORE_ASSERT("LaserFuzzer", isSetUp);
    provider.Cleanup();
    return provider;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 1)
        return 0;
    const Bytes bytes(data + 1, size - 1);
    if (data[0] % 3 == 0) {
        ReadFrame(bytes);
    } else if (data[0] % 3 == 1) {
        Base::CommunicationManager manager;
        Providers::PangolinLD provider(manager);
        std::string header = "Pangolin-LightConverse v1.0";
        header.resize(36);
        Receive(provider, header, bytes, 0);
    } else {
        std::string header = "Laser";
        header.resize(31);
        header += '\x01';
        header.resize(36);
        Receive(GetLasergraph(), header, bytes, 1'472);
    }
    return 0;
}
