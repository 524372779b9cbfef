/*
 * Collects the lines of an orthographic view's grid in a primitive buffer and renders them in view
 * space, where x and y are metres from the middle of the picture. Draw describes each direction as
 * an Axis, ForEachLine turns that into line positions, and two small functions add the lines. The
 * view transform is replaced for this one draw and put back at the end.
 */
#include "UI/Gx/Scene/ReferenceGrid.h"

#include <cmath>

#include "Application/Settings/Configuration.h"
#include "UI/Gx/Scene/RenderView.h"

namespace UI::Gx {

using Core::Types::Color;
using Support::PrimitiveBuffer;

namespace {

// Closer lines would only fill the view.
constexpr float minPixelsBetweenLines = 2;

// One direction of the view, in metres from its middle.
struct Axis {
    float extent, origin, spacing;
    int32_t pixels;
};

// With an origin at 3.2 and a spacing of 0.5, fmod gives 0.2, the grid line nearest the middle on
// the origin's side. An extent of 20 then makes reach 21, enough to pass both edges.
template <typename AddLine>
void ForEachLine(const Axis& axis, AddLine add) {
    const float step = std::abs(axis.spacing);
    // Written with negations so that NaN returns too. A spacing of 0 also ends here, before it is
    // divided by, and the pixel test keeps extent / step small enough for the cast.
    if (!std::isfinite(step) || !std::isfinite(axis.origin) || !(axis.extent > 0) ||
        !(step / axis.extent * axis.pixels >= minPixelsBetweenLines))
        return;
    const auto reach = int32_t(axis.extent / step / 2) + 1;
    const float middle = std::fmod(axis.origin, step);
    for (int32_t i = -reach; i <= reach; ++i)
        add(middle + i * step);
}

Color ToOpaque(const Core::Types::ColorProperty& setting) {
    return Color::FromArgb(setting.GetValue() | 0xFF000000);
}

}  // namespace

void ReferenceGrid::Draw(RenderCommandEncoder& encoder, const RenderView& view) {
    if (!view.gridShown || view.viewClass == Model::Base::ViewClass::Perspective)
        return;
    // The view matrix's translation is where the world's origin lands in view space.
    const auto origin = view.transform.view.GetTranslation();
    const Axis x{view.viewPlane.width, origin.x, view.gridWidth, view.pixelRectangle.width};
    const Axis y{view.viewPlane.height, origin.y, view.gridHeight, view.pixelRectangle.height};
    const float z = -view.orthographicDepth / 2;

    const Application::Configuration& colors = *view.configuration;
    const bool isPaper = view.modelSpace == Model::Base::ModelSpace::Plot;
    PrimitiveBuffer::DrawState state;
    state.depthWrite = false;
    const auto addUpright = [&](float at) {
        buffer.AddLine(state, {at, -y.extent, z}, {at, y.extent, z});
    };
    const auto addLevel = [&](float at) {
        buffer.AddLine(state, {-x.extent, at, z}, {x.extent, at, z});
    };
    state.color = ToOpaque(isPaper ? colors.GridPaperColor : colors.GridColor);
    ForEachLine(x, addUpright);
    ForEachLine(y, addLevel);
    if (view.gridAxesShown) {
        state.color =
            ToOpaque(isPaper ? colors.GridPaperHighlightColor : colors.GridHighlightColor);
        // The axes coincide with grid lines, so they get a layer of their own.
        state.layer = 1;
        addUpright(x.origin);
        addLevel(y.origin);
    }

    encoder.SetViewTransform({.projection = view.transform.projection});
    primitives.Render(encoder, buffer, view.outputColorMode);
    encoder.SetViewTransform(view.transform);
}

}  // namespace UI::Gx
