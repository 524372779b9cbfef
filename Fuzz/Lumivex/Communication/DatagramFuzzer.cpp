#include <algorithm>
#include <iterator>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/ArtNet.h"
#include "Communication/Providers/SACN.h"
#include "Lumivex/Communication/Packets.h"

// The input is a number of datagrams for one run of the providers. Each begins as a good one:
//
//   which | sender | bytes cut off (2) | offset (2) | bytes to put there: count | ...

using namespace Communication;

namespace {

const std::string levels(512, 100);
const std::string good[] = {
    MakeArtPoll(),
    MakeArtDmx(1, levels),
    ACNPacket{.levels = levels}.Make(),
    ACNPacket{.levels = levels, .options = 0x80}.Make(),
    ACNPacket{.levels = levels, .startCode = 0xDD}.Make(),
    ACNPacket{.levels = levels}.MakeDraft(),
    ACNPacket::MakeAnnouncement(levels),
};
constexpr size_t firstACN = 2, headSize = 7;

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Base::CommunicationManager manager;
    Providers::ArtNet artNet(manager);
    Providers::SACN sacn(manager);
    while (size >= headSize) {
        const size_t which = data[0] % std::size(good);
        std::vector<uint8_t> packet(good[which].begin(), good[which].end());
        const size_t cut = data[2] | data[3] << 8, offset = data[4] | data[5] << 8;
        const size_t count = std::min<size_t>(data[6], size - headSize);
        if (offset < packet.size())
            std::copy_n(data + headSize, std::min(count, packet.size() - offset),
                        packet.begin() + offset);
        packet.resize(packet.size() - std::min(cut, packet.size()));
        packet.shrink_to_fit();  // so that reading beyond its end is found
        Core::Networking::UDPSocket::Handler& provider =
            which < firstACN ? static_cast<Core::Networking::UDPSocket::Handler&>(artNet) : sacn;
        if (!packet.empty())
            provider.HandleDatagram(nullptr, data[1], 1, packet.data(), uint32_t(packet.size()));
        data += headSize + count;
        size -= headSize + count;
    }
    return 0;
}
