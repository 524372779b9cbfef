#pragma once

#include "UI/Gx/Overlays/Billboard.h"

namespace UI::Gx {

// With its handles, which are picked by themselves. Its texts are labels, but for the numbers on a
// ruler.
void DrawMeasure(const Billboard& measure);

}  // namespace UI::Gx
