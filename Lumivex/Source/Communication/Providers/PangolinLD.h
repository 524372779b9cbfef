#pragma once

#include <bitset>
#include <vector>

#include "Communication/Providers/LaserProvider.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/StringProperty.h"

namespace Communication::Providers {

// Receives the output of Pangolin laser software. Some of its versions scramble it with a table
// that is not published; whoever has it enters it in the settings.
class PangolinLD : public LaserProvider {
public:
    explicit PangolinLD(Base::CommunicationManager& manager);

private:
    bool JoinGroups() override;
    void HandlePacket(uint32_t sender, std::span<const uint8_t> datagram, int64_t now) override;
    void JoinGroupsOf(uint8_t projector);

    Setting<Core::Types::IntProperty> projectorCount;
    Setting<Core::Types::StringProperty> header;  // both in hexadecimal
    Setting<Core::Types::StringProperty> table;

    // For the provider's own thread, as copied by JoinGroups.
    std::vector<uint8_t> fixedHeader;
    std::vector<uint32_t> fixedTable;
    std::bitset<256> joined;  // projectors whose further groups have been asked for
};

}  // namespace Communication::Providers
