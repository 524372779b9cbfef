#pragma once

#include "DemoShow/Building.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Media/TextureGenerator.h"

namespace DemoShow {

// What of it a console drives. Neither is patched yet.
struct Venue {
    MotionFixture* Hoist;  // of the ring
    TextureGenerator* Screen;
};

Venue BuildVenue(Project& project);

}  // namespace DemoShow
