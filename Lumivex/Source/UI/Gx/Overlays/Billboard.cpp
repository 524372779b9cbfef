/*
 * Carries one object's view-adjusted placement and draw states, and projects world points to the
 * screen for whatever is drawn about it. Outlines keep the object's matrix, while texts and icons
 * get a matrix moved to their projected point. It keeps references to the pass, the shown object
 * and both buffers, so it must not outlive them.
 */
#include "UI/Gx/Overlays/Billboard.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

using Support::PrimitiveBuffer;

namespace {

constexpr float reach = 400;  // pixels: no text or icon lies farther from its point

}  // namespace

Billboard::Billboard(const OverlayPass& pass, const ShownObject& shown, PrimitiveBuffer& outlines,
                     PrimitiveBuffer& screen)
    : pass(pass),
      shown(shown),
      outlines(outlines),
      screen(screen),
      placement(pass.GetViewObjectTransform(shown)),
      origin(placement.GetTranslation()),
      state(shown.state) {
    state.blendMode = PrimitiveBuffer::BlendMode::Alpha;
}

Billboard::DrawState Billboard::GetOutlineState() const {
    DrawState outline = shown.state;
    outline.color = pass.GetLabelColor();
    outline.modelMatrix = placement;
    return outline;
}

// The margin keeps a text whose point is just outside: in a view 1000 wide, x may lie between -400
// and 1400. Whole pixels keep glyphs and icons sharp, and the depth stays as projected.
std::optional<Billboard::DrawState> Billboard::PlaceAt(const Vector3f& point) const {
    const auto anchor = pass.Project(point);
    const auto isNear = [](float x, float size) { return x > -reach && x < size + reach; };
    std::optional placed = state;
    if (anchor && isNear(anchor->x, pass.view.logicalRectangle.width) &&
        isNear(anchor->y, pass.view.logicalRectangle.height))
        placed->modelMatrix.SetTranslation(
            {std::round(anchor->x), std::round(anchor->y), anchor->z});
    else
        placed.reset();
    return placed;
}

void Billboard::DrawLine(std::span<const Vector3f> points) const {
    // One point without a projection drops the entire line instead of clipping it. This check is
    // also what allows the results below to be used untested.
    if (!std::ranges::all_of(points,
                             [&](const Vector3f& p) { return pass.Project(p).has_value(); }))
        return;
    for (size_t i = 1; i < points.size(); ++i)
        screen.AddLine(state, *pass.Project(points[i - 1]), *pass.Project(points[i]));
}

void Billboard::DrawMarker(const Vector3f& point, float pixels) const {
    if (const auto anchor = pass.Project(point))
        screen.AddPointMarker(state, *anchor, pixels);
}

}  // namespace UI::Gx
