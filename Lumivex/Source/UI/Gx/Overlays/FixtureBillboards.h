#pragma once

#include "UI/Gx/Overlays/Billboard.h"

namespace UI::Gx {

// By its kind: the channel and state of a lighting fixture, the travel of a motion fixture, the
// path of a jet.
void DrawFixture(const Billboard& fixture);

}  // namespace UI::Gx
