#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Model::Base {

class UniversePatchProperty;

// A device that takes its values from the channels of a DMX universe. Patch lists, the views of
// universes and the link with a console see every such device through this.
class UniversePatchable {
public:
    struct PatchChannel {
        enum Kinds : int32_t { Single, Coarse, Fine };  // the last two are a value of 16 bits
        static constexpr int32_t noPartner = -1;

        Core::Types::String Name;
        Kinds Kind = Single;
        int32_t Partner = noPartner;  // the row of the value's other byte
        int32_t Function = 0;         // the code of what the channel does; 0 for nothing special
    };

    virtual Core::Types::Uuid GetFixtureIdentifier() const = 0;
    virtual UniversePatchProperty& GetPatchProperty() = 0;
    virtual Core::Types::String GetMake() const = 0;
    virtual Core::Types::String GetName() const = 0;
    virtual Core::Types::Uuid GetModeIdentifier() const = 0;  // nil without a mode
    virtual uint16_t GetChannelCount() const = 0;
    virtual void GetChannels(std::vector<PatchChannel>& channels) const = 0;

protected:
    ~UniversePatchable() = default;
};

}  // namespace Model::Base
