/*
 * Draws a measure's lines, arrows, ruler bands and dots as pixel shapes on top of a view.
 * DrawMeasure gathers the handles that the pass shows and sends an angle to DrawAngleLeg, other
 * measures to DrawSection for a pair of neighbouring handles. A section is first projected as a
 * Stretch, which turns metres along the measure into screen points and works out the range of
 * dashes or divisions worth drawing. Lines take the draw state of the measure, while arrows and
 * dots take that of their handle, so the two are coloured and picked apart.
 */
#include "UI/Gx/Overlays/MeasureBillboards.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "Core/Types/Units.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/MeasureHandle.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::Measure;
using Model::Base::MeasureHandle;
namespace Units = Core::Types::Units;

namespace {

constexpr float minStepPixels = 2;  // finer dashes and divisions are not drawn
constexpr float dotSize = 12;       // pixels
constexpr float dotDepthLead = 0.005f;

// A straight part of a measure, both of whose ends lie before the eye
struct Stretch {
    // Counted in steps from a point of it: the first and the last step that can be seen
    struct Steps {
        int64_t first, last;
    };

    // Refuses ends that fall on the same pixel position, so that GetDirection has something to
    // normalize and At never divides by a length of zero.
    static std::optional<Stretch> Between(const OverlayPass& pass, const Vector3f& from,
                                          const Vector3f& to) {
        const auto start = pass.Project(from), end = pass.Project(to);
        if (!start || !end || !(to - from).IsFinite() || (start->x == end->x && start->y == end->y))
            return {};
        return Stretch{pass, from, to, *start, *end, (to - from).GetLength()};
    }

    // On the screen; metres beyond an end count as that end.
    Vector3f At(double metres) const {
        // The share is taken in the world and projected afterwards, so perspective shortens far
        // dashes as it should. Interpolating between start and end on the screen would space them
        // evenly.
        const auto share = float(std::clamp(metres / length, 0.0, 1.0));
        return pass.Project(from + (to - from) * share).value_or(start);
    }
    Vector2f GetDirection() const {
        Vector2f direction{end.x - start.x, end.y - start.y};
        direction.Normalize();
        return direction;
    }
    std::optional<float> GetPixels(float metres) const {
        return pass.GetPixels((from + to) / 2, metres);
    }
    // None when they would be too fine to see.
    std::optional<Steps> GetSteps(double zero, double step) const;

    const OverlayPass& pass;
    Vector3f from, to;    // in the world
    Vector3f start, end;  // on the screen
    float length;
};

// Clips the stretch to the view frustum, so that a very long line costs only the steps in sight,
// and then counts those steps from zero. Counting from a fixed point of the measure keeps dashes
// and divisions in place when the view moves.
std::optional<Stretch::Steps> Stretch::GetSteps(double zero, double step) const {
    double near = 0, far = length;
    for (const Core::Types::Plane& plane : pass.view.frustum.planes) {
        const double a = plane.GetDistance(from), b = plane.GetDistance(to);
        // A negative distance lies outside the plane. With a length of 10, a = -2 and b = 3, the
        // line enters at 10 * -2 / -5 = 4 metres; with a = 3 and b = -2 it leaves at 6. Outside at
        // both ends of one plane means that nothing can be seen.
        if (a < 0 && b >= 0)
            near = std::max(near, length * a / (a - b));
        else if (b < 0 && a >= 0)
            far = std::min(far, length * a / (a - b));
        else if (a < 0)
            return {};
    }
    const Vector3f seen = At(far) - At(near);
    // No straight line in sight is longer than width and height together, so this also caps the
    // number of steps when a projected end lies far off the screen.
    const float limit = pass.view.logicalRectangle.width + pass.view.logicalRectangle.height;
    const double pixels = std::min(std::hypot(seen.x, seen.y), limit);
    // Written as a negated whole so that a NaN fails too. A step of 0, as a solid line has, ends
    // here before any division by it matters. 10 metres in steps of 0.5 need at least 40 pixels.
    // The bound of 1e15 keeps the counts exact in a double and within int64_t.
    if (!(step > 0 && near < far && (far - near) / step * minStepPixels <= pixels &&
          length / step < 1e15))
        return {};
    // Both ends are inclusive. From 0 to 2 metres in steps of 0.6 this gives 0 to 3; with zero at
    // 1 metre it gives -2 to 1, so the first may be negative.
    return Steps{int64_t(std::floor((near - zero) / step)),
                 int64_t(std::ceil((far - zero) / step)) - 1};
}

// On the screen: x runs along the direction, and y to the right of it.
Matrix4f MakeFrame(const Vector3f& origin, Vector2f along, float scale) {
    // Normalized before scaling, so callers may pass an offset of any length other than zero. Rows
    // are axes and the last row is the origin, as vectors are multiplied from the left.
    along.Normalize();
    along *= scale;
    return {{{along.x, along.y, 0, 0},
             {-along.y, along.x, 0, 0},
             {0, 0, 1, 0},
             {origin.x, origin.y, origin.z, 1}}};
}

Vector2f GetOffset(const Vector3f& from, const Vector3f& to) {
    return {to.x - from.x, to.y - from.y};
}

// Dashes and gaps in turn, in metres
std::span<const float> GetDashPattern(Measure::LineStyles style) {
    static constexpr float shortDashes[] = {0.15f, 0.45f}, medium[] = {0.25f, 0.25f},
                           longDashes[] = {0.35f, 0.1f}, mixed[] = {0.4f, 0.15f, 0.1f, 0.15f};
    switch (style) {
        case Measure::LineStyles::Solid:
            return {};
        case Measure::LineStyles::MediumDashes:
            return medium;
        case Measure::LineStyles::LongDashes:
            return longDashes;
        case Measure::LineStyles::MixedDashes:
            return mixed;
        default:
            return shortDashes;
    }
}

// Falls back to one plain line both for a solid style, whose empty pattern has a period of 0, and
// for dashes too fine to tell apart.
void DrawStyledLine(const Billboard& billboard, const Stretch& line, Measure::LineStyles style) {
    const auto pattern = GetDashPattern(style);
    const double period = std::accumulate(pattern.begin(), pattern.end(), 0.0);
    const auto steps = line.GetSteps(0, period);
    if (!steps) {
        billboard.screen.AddLine(billboard.state, line.start, line.end);
        return;
    }
    for (int64_t step = steps->first; step <= steps->last; ++step) {
        double metres = step * period;
        // Entries go in pairs of dash and gap, so a pattern needs an even count. The mixed one has
        // a period of 0.8 and draws 0 to 0.4, then 0.55 to 0.65. Dashes that run past an end are
        // cut there by At.
        for (size_t i = 0; i < pattern.size(); i += 2) {
            billboard.screen.AddLine(billboard.state, line.At(metres),
                                     line.At(metres + pattern[i]));
            metres += pattern[i] + pattern[i + 1];
        }
    }
}

// In a plot it ends at the arrows, whose tips a wide line would blunt.
void DrawDimension(const Billboard& billboard, const Stretch& line, bool isCumulative) {
    const float arrow = billboard.pass.IsPlot()
                            ? line.GetPixels(billboard.pass.style.MeasurementSize).value_or(0)
                            : 0;
    // A cumulative dimension has no arrow at its start, so the line is shortened there only when
    // it is not cumulative.
    const Vector3f inset = (line.end - line.start).Normalized() * arrow;
    billboard.screen.AddLine(billboard.state, isCumulative ? line.start : line.start + inset,
                             line.end - inset);
}

// Beside the band, and always to be read from the left to the right
void DrawRulerNumber(const Billboard& billboard, const Stretch& ruler, const Vector3f& place,
                     float metres, float halfBand) {
    const float height = ruler.GetPixels(billboard.pass.style.MeasurementTextSize).value_or(0);
    const float scale = height / RenderResources::labelFontSize, gap = halfBand + 0.2f * height;
    const Core::Types::String text = Units::Format(metres, Units::Kind::Length);
    const Vector2f along = ruler.GetDirection();
    Support::PrimitiveFont& font = billboard.pass.font;
    Billboard::DrawState state = billboard.state;
    state.depthWrite = false;
    // Nearly level rulers carry their numbers along the band, steeper ones across it. In either
    // case the frame is turned so that its x axis points to the right on the screen, and the
    // number stays on the right-hand side of the ruler's direction.
    if (std::abs(along.x) >= std::abs(along.y)) {
        state.modelMatrix = MakeFrame(place, along.x > 0 ? along : -along, 1);
        // When the frame is turned round, that side has negative y, and the text's own height must
        // be added. With a half band of 5 and a height of 10 the text spans 6.5 to 16.5, or -16.5
        // to -6.5.
        const float top = along.x > 0 ? halfBand + 0.15f * height : -halfBand - 1.15f * height;
        font.DrawTextCentred(billboard.screen, state, text, {0, top}, scale);
    } else if (along.y > 0) {
        state.modelMatrix = MakeFrame(place, {along.y, -along.x}, 1);
        font.DrawTextRightAligned(billboard.screen, state, text, {-gap, -height / 2}, scale);
    } else {
        state.modelMatrix = MakeFrame(place, {-along.y, along.x}, 1);
        font.DrawText(billboard.screen, state, text, {gap, -height / 2}, scale);
    }
}

void DrawRuler(const Billboard& billboard, const Stretch& ruler, const Measure& measure) {
    const float halfBand = ruler.GetPixels(billboard.pass.style.MeasurementSize).value_or(0) / 2;
    const Vector3f aside = Vector3f{-ruler.GetDirection().y, ruler.GetDirection().x} * halfBand;
    const auto getBand = [&](const Vector3f& start, const Vector3f& end) {
        // The fifth point repeats the first to close the outline; the filled fan below leaves it
        // out.
        return std::array{start - aside, start + aside, end + aside, end - aside, start - aside};
    };
    billboard.screen.AddPolyline(billboard.state, getBand(ruler.start, ruler.end));

    // Numbers count from here, so a centred ruler shows negative ones before its middle.
    const double zero = measure.Alignment == Measure::Alignments::Center  ? ruler.length / 2
                        : measure.Alignment == Measure::Alignments::Right ? ruler.length
                                                                          : 0;
    const double step = measure.SegmentLength;
    const auto steps = ruler.GetSteps(zero, step);
    if (!steps)
        return;
    // Goes one past the last step to number its far end. A centred ruler of 10 metres in steps of
    // 2 has the steps -3 to 2, and i = 3 adds nothing, as 11 metres lies beyond the ruler.
    for (int64_t i = steps->first; i <= steps->last + 1; ++i) {
        const double metres = zero + i * step;
        // Compared with 0 and not with 1, as the remainder of a negative odd number is -1. A band
        // that sticks out of the ruler is clamped by At: from -1 to 1 metre it is filled from 0 to
        // 1.
        if (i % 2 != 0 && i <= steps->last)
            billboard.screen.AddTriangleFan(
                billboard.state,
                std::span<const Vector3f>(getBand(ruler.At(metres), ruler.At(metres + step)))
                    .first(4));
        // Lets rounding push a division just past an end without losing its number.
        const double slack = step / 1000;
        if (metres > -slack && metres < ruler.length + slack)
            DrawRulerNumber(billboard, ruler, ruler.At(metres), float(i * step), halfBand);
    }
}

// In a frame at a handle whose unit is the size of arrows. None when a point is behind the eye.
std::optional<Billboard::DrawState> GetArrowState(const Billboard& handle, const Vector3f& from,
                                                  const Vector3f& to) {
    const OverlayPass& pass = handle.pass;
    // Taken a millimetre towards the eye, so that the arrow is not lost in a surface on which the
    // handle lies.
    const auto anchor =
        pass.Project(handle.origin - pass.view.viewPlane.direction.Normalized() * 0.001f);
    const auto start = pass.Project(from), end = pass.Project(to);
    const auto size = pass.GetPixels(handle.origin, pass.style.MeasurementSize);
    if (!anchor || !start || !end || !size)
        return {};
    Billboard::DrawState state = handle.state;
    state.modelMatrix = MakeFrame(*anchor, GetOffset(*start, *end), *size);
    return state;
}

void DrawDimensionEnd(const Billboard& handle, const Billboard& neighbour, bool withArrow) {
    const auto state = GetArrowState(handle, handle.origin, neighbour.origin);
    if (!state)
        return;
    // The tip is on the handle and the base one arrow size towards the neighbour, so the arrow
    // points outwards. The cross stroke is drawn with or without it.
    if (withArrow)
        handle.screen.AddTriangles(*state,
                                   std::array<Vector3f, 3>{{{0, 0}, {1, 0.5f}, {1, -0.5f}}});
    handle.screen.AddLine(*state, {0, 0.5f}, {0, -0.5f});
}

// A leg, with an arrow whose base lies towards the other leg
void DrawAngleLeg(const Billboard& measure, const Billboard& handle, const Billboard& other) {
    measure.DrawLine(measure.origin, handle.origin);
    const auto state = GetArrowState(handle, measure.origin, handle.origin);
    const auto vertex = measure.pass.Project(measure.origin),
               otherEnd = measure.pass.Project(other.origin);
    if (!state || !vertex || !otherEnd)
        return;
    // The second row is the frame's y axis, so the sign of the product tells on which side the
    // other leg ends. The tip touches this leg half an arrow size short of the handle.
    const float side = (*otherEnd - *vertex).Dot(state->modelMatrix.GetRow(1)) >= 0 ? 1 : -1;
    handle.screen.AddTriangles(*state,
                               std::array<Vector3f, 3>{{{-0.5f, 0}, {-1, side}, {0, side}}});
}

void DrawDot(const Billboard& handle) {
    auto state = handle.PlaceAt(handle.origin);
    if (!state || !(state->texture = handle.pass.resources.GetImage(UiImage::Dot)))
        return;
    ++state->layer;
    // Never more than the depth itself, so that a handle close to the eye does not get a negative
    // depth.
    const float lead = std::min(dotDepthLead, state->modelMatrix.GetTranslation().z);
    handle.screen.AddPointMarker(*state, {0, 0, -lead}, dotSize);
}

void DrawSection(const Billboard& billboard, const Measure& measure, const Billboard& from,
                 const Billboard& to, bool isFirst) {
    const auto stretch = Stretch::Between(billboard.pass, from.origin, to.origin);
    if (!stretch)
        return;
    if (measure.Type == Measure::Types::Distance) {
        DrawDimension(billboard, *stretch, measure.Cumulative);
        // A cumulative chain has one plain stroke at its very start and an arrow at the end of
        // each section. Otherwise each section has arrows at both ends.
        if (isFirst || !measure.Cumulative)
            DrawDimensionEnd(from, to, !measure.Cumulative);
        DrawDimensionEnd(to, from, true);
    } else if (measure.Type == Measure::Types::Ruler) {
        DrawRuler(billboard, *stretch, measure);
    } else {
        DrawStyledLine(billboard, *stretch, measure.LineStyle);
    }
}

}  // namespace

void DrawMeasure(const Billboard& billboard) {
    if (billboard.pass.view.IsLit())
        return;
    const auto& measure = static_cast<const Measure&>(billboard.shown.object);
    std::vector<Billboard> handles;
    bool isActive = billboard.shown.selected;
    // Hidden handles are left out, so a chain joins the visible ones on either side of them. In a
    // pick, Show gives each handle its own number, apart from that of the measure.
    for (MeasureHandle* handle : measure.Handles) {
        if (const auto shown = billboard.pass.Show(*handle)) {
            handles.emplace_back(billboard.pass, *shown, billboard.outlines, billboard.screen);
            isActive |= shown->selected;
        }
    }
    if (handles.size() < 2)
        return;
    using enum Measure::Types;
    if (measure.Type == Angle) {
        DrawAngleLeg(billboard, handles[0], handles[1]);
        DrawAngleLeg(billboard, handles[1], handles[0]);
        return;
    }
    if (!measure.IsChain() && measure.Type != Line && measure.Type != Ruler)
        return;
    for (size_t i = 1; i < (measure.IsChain() ? handles.size() : 2); ++i)
        DrawSection(billboard, measure, handles[i - 1], handles[i], i == 1);
    // A pick draws the dots even when nothing is selected, so that handles can be hit. A distance
    // needs none, as its strokes and arrows already carry the state of the handles.
    if (measure.Type != Distance && (isActive || billboard.pass.view.IsPicking()))
        std::ranges::for_each(handles, DrawDot);
}

}  // namespace UI::Gx
