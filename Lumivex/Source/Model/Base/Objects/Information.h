#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/String.h"

namespace Model::Base {

class DmxUniverse;
class Layer;

// What the user is told about the selected objects. An operation gathers it and shows the text.
class Information {
public:
    void AddChannel(uint16_t channel);  // the number of a fixture; 0 for none
    void AddPatchInfo(const DmxUniverse* universe, uint16_t channel);  // null when unpatched
    // The code decides which filters are the same.
    void AddFilterInfo(const Core::Types::String& code, const Core::Types::String& name);

    // A line for each fact, "Fixtures: 12".
    Core::Types::String FormatSelectionInformation() const;

    int32_t FixtureCount = 0;
    std::vector<const Layer*> Layers;
    float TotalWeight = 0;  // kilograms
    float TotalRating = 0;  // watts

private:
    struct PatchInfo {
        const DmxUniverse* universe;
        uint16_t channel;
        int64_t absolute;  // counted through all universes; -1 when unpatched, which comes last
    };
    struct FilterInfo {
        Core::Types::String code;
        Core::Types::String name;
        uint32_t count;
    };

    std::vector<uint16_t> channels;
    std::vector<PatchInfo> patches;
    std::vector<FilterInfo> filters;
};

}  // namespace Model::Base
