#pragma once

#include <vector>

#include "UI/Gx/Lights/LightInstance.h"

namespace UI::Gx {

// Lights of one category that are shaded in one draw.
struct LightSourceGroup {
    // Makes the light list and its textures anew, and gives the members their places in them.
    void AllocateResources(Renderer& renderer, Format newShadowFormat);
    uint32_t CountEmittingLights() const;
    bool HasEmittingLights() const { return CountEmittingLights() > 0; }

    LightSourceCategory category;
    std::vector<LightInstance*> members;
    Core::Types::Ref<LightList> lightList;  // null when the device has refused it
    uint32_t cellCount = 0;                 // at the start of its table: those that are drawn
    Format shadowFormat = Format::Unknown;  // unknown while it has no resources for its members
};

}  // namespace UI::Gx
