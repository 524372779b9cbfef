#pragma once

#include <vector>

#include "DemoShow/FixtureTypes.h"
#include "DemoShow/Venue.h"

namespace DemoShow {

// All that the looks play with. Each row runs from left to right, as the audience sees it.
struct Rig {
    using Lamps = std::vector<LightingFixture*>;

    Lamps BackSpots, FloorSpots, RingWashes, SideWashes, FrontLight, Bars, Blinders, Strobes,
        Lasers;
    std::vector<EffectFixture*> Flames, Fountains;
    MotionFixture* Hoist;
    TextureGenerator* Screen;
};

Rig HangRig(Project& project, const Venue& venue);

}  // namespace DemoShow
