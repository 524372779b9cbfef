/*
 * Paints the drafter from back to front: the veil over the plan, the chain with its markers, the
 * cross-hair with its coordinates, and the length. All share one painter, whose layer is raised
 * along the way so that later parts cover earlier ones. Nothing here changes the chain or the
 * cursor point.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Support/Editing/Drafter.h"
#include "UI/Support/Primitives/PrimitiveFont.h"
#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Vector3f;
using BlendMode = PrimitiveBuffer::BlendMode;
namespace Units = Core::Types::Units;

namespace {

// At 96 dpi
constexpr float labelHeight = 14, labelGap = 2, markerRadius = 4;
constexpr Color markerColor = Color::FromArgb(0xC0808080);

using Circle = std::array<Vector3f, 16>;

// Starts at the top and runs clockwise on a screen whose y grows downwards: i = 0 gives (0, -1)
// and i = 4 gives (1, 0).
const Circle unitCircle = [] {
    Circle circle;
    for (size_t i = 0; i < circle.size(); ++i) {
        const float angle = float(i) * 2 * std::numbers::pi_v<float> / circle.size();
        circle[i] = {std::sin(angle), -std::cos(angle), 0};
    }
    return circle;
}();

String FormatCoordinate(const String& format, float metres) {
    return String::FormatWithString(format, Units::Format(metres, Units::Kind::SignedLength))
        .ToString();
}

// Scales the font so that a line is as high as a label: 14 at 96 dpi with a line height of 28
// gives 0.5.
float GetTextScale(const GxUiPainter& painter, const GxUiSpace& space) {
    return labelHeight * space.GetDpiScale() / float(painter.context.font.GetLineHeight());
}

}  // namespace

void Drafter::Draw(const GxUiDrawContext& context, DrawState& state) {
    GxUiPainter painter(*this, context, state);
    if (dimBackground)
        painter.Fill(GetLocalRect(), colors.veil, BlendMode::Alpha);
    DrawChain(painter);
    if (IsCursorShown()) {
        DrawCrossHair(painter);
        DrawCoordinates(painter);
    }
    // DrawLength reads the last two points, so an empty chain must not get there.
    if (!chain.empty())
        DrawLength(painter);
}

void Drafter::DrawChain(GxUiPainter& painter) const {
    const float scale = space.GetDpiScale();
    DrawState state = painter.state;
    state.color = markerColor;
    state.blendMode = BlendMode::Alpha;
    // The open end gets no marker. Adding to i instead of subtracting from the size keeps the
    // unsigned comparison from wrapping. Three points while drawing give two markers and two
    // lines.
    for (size_t i = 0; i + (drawing ? 1 : 0) < chain.size(); ++i) {
        const Vector2f centre = ToPixel(chain[i]);
        Circle marker = unitCircle;
        for (Vector3f& point : marker)
            point = point * (markerRadius * scale) + Vector3f{centre.x, centre.y, 0};
        painter.context.buffer.AddTriangleFan(state, marker);
    }

    state.color = colors.stroke;
    ++state.layer;
    for (size_t i = 1; i < chain.size(); ++i)
        painter.context.buffer.AddThickLine(state, ToPixel(chain[i - 1]), ToPixel(chain[i]), scale);
    // Markers and lines used two layers of a copied state; the painter goes on above both.
    painter.state.layer = state.layer + 1;
}

void Drafter::DrawCrossHair(GxUiPainter& painter) const {
    const Point cursor = ToWholePixel(cursorPoint);
    const Size size = GetSize();
    const auto drawBands = [&](int32_t width, Color color) {
        painter.Fill(MakeRect({0, cursor.y - width / 2}, {size.width, width}), color);
        painter.Fill(MakeRect({cursor.x - width / 2, 0}, {width, size.height}), color);
    };
    // Both wide bands come before both narrow ones, or the outline of one line would cut through
    // the other where they cross. Widths of 3 and 1 share the same middle pixel.
    drawBands(3 * painter.GetLineWidth(), colors.outline);
    drawBands(painter.GetLineWidth(), colors.stroke);
}

// Each stands where its line of the cross-hair meets the edge of the view.
void Drafter::DrawCoordinates(GxUiPainter& painter) const {
    const Model::Base::Camera& camera = *view.Camera.Get();
    if (!camera.IsAxisAlignedView())
        return;
    // The axes follow the view: a top view shows X and Z, a side view Z and Y, and other aligned
    // views X and Y. A view that is not aligned has no single axis along either line, hence the
    // return above.
    const String across = camera.IsSideView() ? FormatCoordinate(U"Z: {0}", cursorPoint.z)
                                              : FormatCoordinate(U"X: {0}", cursorPoint.x);
    const String down = camera.IsTopView() ? FormatCoordinate(U"Z: {0}", cursorPoint.z)
                                           : FormatCoordinate(U"Y: {0}", cursorPoint.y);
    const Point cursor = ToWholePixel(cursorPoint);
    const int32_t gap = space.ToPixels(labelGap);
    DrawLabel(painter, across, {cursor.x + gap, gap});
    DrawLabel(painter, down, {gap, cursor.y + gap});
}

// Beyond the end of the chain, where it covers none of the last segment.
void Drafter::DrawLength(GxUiPainter& painter) const {
    const String text = Units::Format(GetLength(), Units::Kind::Length);
    const Point end = ToWholePixel(chain.back()), before = ToWholePixel(chain[chain.size() - 2]);
    const Size size = MeasureLabel(painter, text);
    const int32_t gap = space.ToPixels(labelGap);
    // Chosen so that the label stays clear of the convert button as well. With the end at (100,
    // 200), the point before at (300, 100), a label 40 wide and a gap of 2, the corner is (58,
    // 202).
    const bool isLeft = end.x < before.x, isBelow = isLeft && end.y >= before.y;
    DrawLabel(painter, text,
              {isLeft ? end.x - size.width - gap : end.x + gap,
               isBelow ? end.y + gap : end.y - size.height - gap});
}

// DrawLabel sizes its veil with this and draws with the same text scale, so the two fit.
Size Drafter::MeasureLabel(const GxUiPainter& painter, const String& text) const {
    const float width = painter.context.font.MeasureText(text, GetTextScale(painter, space));
    return {int32_t(std::lround(width)), space.ToPixels(labelHeight)};
}

void Drafter::DrawLabel(GxUiPainter& painter, const String& text, Point corner) const {
    painter.Fill(MakeRect(corner, MeasureLabel(painter, text)), colors.veil, BlendMode::Alpha);
    painter.state.color = colors.stroke;
    painter.context.font.DrawText(painter.context.buffer, painter.state, text,
                                  {float(corner.x), float(corner.y)}, GetTextScale(painter, space));
    // Raises the layer so that whatever follows, such as a second label, lies above this text.
    ++painter.state.layer;
}

// Zoomed far in, the points of a chain lie beyond what an integer holds.
Point Drafter::ToWholePixel(const Vector3f& point) const {
    constexpr float farOutside = 1e6f;
    const auto toWhole = [](float value) {
        // Converting a float that an int32_t cannot hold is undefined, hence the limits, which
        // also leave room for adding margins. fmax ignores a NaN, which ends up at the lower
        // limit. floor keeps pixels even across zero: -0.5 becomes -1, not 0.
        return int32_t(std::floor(std::fmin(std::fmax(value, -farOutside), farOutside)));
    };
    const Vector2f pixel = ToPixel(point);
    return {toWhole(pixel.x), toWhole(pixel.y)};
}

}  // namespace UI::Support
