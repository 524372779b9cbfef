#pragma once

#include "DemoShow/Rig.h"

namespace DemoShow {

// Adds the snapshots, and leaves the universes with the opening of the first.
void RecordLooks(Project& project, const Rig& rig);

}  // namespace DemoShow
