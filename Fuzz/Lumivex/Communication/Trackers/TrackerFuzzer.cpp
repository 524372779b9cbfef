/*
 * Hands one datagram to one of three tracking providers, then has that provider move its trackers.
 */
#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/BlackTrax.h"
#include "Communication/Providers/Kinesys.h"
#include "Communication/Providers/PosiStageNet.h"
#include "Core/Clock.h"

using namespace Communication;

// The first byte chooses the protocol, the rest is a datagram.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // The most that UDP carries over IPv4 is 65,535 less 20 bytes of IP header and 8 of UDP
    // header.
    if (size < 1 || size > 65'507)
        return 0;
    Base::CommunicationManager manager;
    Providers::BlackTrax blackTrax(manager);
    Providers::Kinesys kinesys(manager);
    Providers::PosiStageNet posiStageNet(manager);
    Providers::TrackingProvider* const providers[] = {&blackTrax, &kinesys, &posiStageNet};
    Providers::TrackingProvider& provider = *providers[data[0] % 3];
    provider.HandleDatagram(nullptr, 0, 0, data + 1, uint32_t(size - 1));
    provider.MoveTrackers(Core::Clock::GetMilliseconds() + 100);
    return 0;
}
