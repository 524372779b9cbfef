#pragma once

#include "UI/Gx/Overlays/Billboard.h"

namespace UI::Gx {

// Its line or arc, and a cross at each of its points
void DrawSnapper(const Billboard& snapper);

}  // namespace UI::Gx
