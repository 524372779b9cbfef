#pragma once

#include "DemoShow/Building.h"

namespace DemoShow {

// The style of the plan, a page with it, and a report. The program keeps the last two, and does not
// show them.
void AddPaperwork(Project& project);

}  // namespace DemoShow
