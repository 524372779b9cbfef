#pragma once

#include "UI/Gx/Overlays/Billboard.h"

namespace UI::Gx {

// Decides, for one pass, which icons, outlines and marks each object shows.
class BillboardRenderer {
public:
    // The points of the first buffer are the world's, those of the second logical pixels.
    BillboardRenderer(const OverlayPass& pass, Support::PrimitiveBuffer& outlines,
                      Support::PrimitiveBuffer& screen)
        : pass(pass), outlines(outlines), screen(screen) {}

    void Draw(Model::Base::Object& object) const;

private:
    const OverlayPass& pass;
    Support::PrimitiveBuffer &outlines, &screen;
};

}  // namespace UI::Gx
