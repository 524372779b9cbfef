#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Model/Base/Dmx/UniversePatchable.h"

namespace Model::Base {
class DmxUniverse;
}

namespace UI::Windows {

// The devices of a universe that share their address and their mode, and so all their channels. It
// knows them by identifier: they may be gone by the time that the user clicks.
struct PatchableGroup {
    // By address, then by mode; without devices that have no channels. These two take as long as
    // the universe has devices, whatever else the project holds.
    static std::vector<PatchableGroup> Collect(const Model::Base::DmxUniverse& universe);
    static void CountSelection(const Model::Base::DmxUniverse& universe,
                               std::span<PatchableGroup> groups);

    // As a click does: the members and nothing else, unless all are selected already. With
    // `toggle` each member changes, and the rest of the selection stays.
    void Select(const Model::Base::DmxUniverse& universe, bool toggle) const;

    int32_t GetFootprint() const { return int32_t(Channels.size()); }

    uint16_t Channel = 0;      // the first, from 0
    Core::Types::String Name;  // of the first member
    Core::Types::Uuid Mode;
    std::vector<Model::Base::UniversePatchable::PatchChannel> Channels;
    std::vector<Core::Types::Uuid> Members;  // a fixture is here once for each of its controllers
    size_t SelectedCount = 0;
};

}  // namespace UI::Windows
