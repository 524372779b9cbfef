/*
 * Turns the bounds of a selection into shapes on the screen and finds which part of them lies
 * under a point. Project stores either a pixel frame with its rotation anchor or an enlarged box
 * with the faces that look at the eye, and in both cases the hooks for the strips. Hit testing and
 * drawing then read these stored results together with the current flags, which keeps what can be
 * gripped in step with what is seen. PullCorner alters the stored frame directly, and that lasts
 * until the next projection.
 */
#include "UI/Support/Navigation/SelectionFrame.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Application/Settings/Configuration.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "UI/Support/Primitives/PrimitiveFont.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

using Core::Types::BoundingBox;
using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using BlendMode = PrimitiveBuffer::BlendMode;
using Face = SelectionFrame::Face;

namespace {

constexpr float fullTurn = 2 * std::numbers::pi_v<float>;
// Small enough that a clamped pixel converts to int32_t and leaves room for adding margins and
// strip sizes without overflow.
constexpr float farthestPixel = 1e6f;  // points beside the eye project to any number

// Lets an axis number from 0 to 2 pick a member at run time.
constexpr float Vector3f::*axes[] = {&Vector3f::x, &Vector3f::y, &Vector3f::z};

// Bit n of the index is set for the maximum on axis n.
Vector3f GetCorner(const BoundingBox& box, int index) {
    // Index 5, binary 101, gives maximum x, minimum y and maximum z.
    return {(index & 1 ? box.maximum : box.minimum).x, (index & 2 ? box.maximum : box.minimum).y,
            (index & 4 ? box.maximum : box.minimum).z};
}

// Counts on a new Vector3f being zero in the other two members.
Vector3f AlongAxis(int axis, float length) {
    Vector3f vector;
    vector.*axes[axis] = length;
    return vector;
}

// A corner of a face, and the two edges that leave it.
struct Parallelogram {
    Vector3f corner, first, second;
};

// The shift sets at most the bit of the face's own axis, so the corner is at the minimum on the
// other two and both edges run in the positive direction. The maximum face on axis 1 starts at
// index 2, with edges along z and x.
Parallelogram GetFace(const BoundingBox& box, Face face) {
    const Vector3f size = box.maximum - box.minimum;
    const int first = (face.axis + 1) % 3, second = (face.axis + 2) % 3;
    return {GetCorner(box, face.atMaximum << face.axis), AlongAxis(first, size.*axes[first]),
            AlongAxis(second, size.*axes[second])};
}

void AddParallelogram(PrimitiveBuffer& buffer, const PrimitiveBuffer::DrawState& state,
                      const Parallelogram& shape) {
    const auto& [corner, first, second] = shape;
    // The corners have to go round the outline; in another order the fan would fold over itself.
    buffer.AddTriangleFan(
        state, std::array{corner, corner + first, corner + first + second, corner + second});
}

// What a column of a projection gives for a point, or with w = 0 for a vector.
float GetClipCoordinate(const Matrix4f& projection, int column, const Vector3f& v, float w = 1) {
    // The point stands as a row before the matrix, so row 3 holds the translation and column 3
    // gives the w to divide by.
    const auto& m = projection.m;
    return v.x * m[0][column] + v.y * m[1][column] + v.z * m[2][column] + w * m[3][column];
}

Point Round(Vector2f point) {
    return {int32_t(std::lround(point.x)), int32_t(std::lround(point.y))};
}

// Any alpha in the setting itself is replaced.
Color WithAlpha(uint32_t setting, uint8_t alpha) {
    Color color = Color::FromArgb(setting);
    color.alpha = alpha;
    return color;
}

}  // namespace

void SelectionFrame::Project(const NavigatorCamera& newCamera, Size newViewSize) {
    camera = newCamera;
    viewSize = newViewSize;
    // Cleared before either path runs, so a plan keeps no faces of an earlier box and a box keeps
    // no frame or anchor of an earlier plan. The early returns rely on this too.
    frame = {};
    anchorRadius = 0;
    visibleFaces = {};
    // Of a selection behind the eye only the lower strip stays, at the lower edge.
    hooks = {.top = {0, -int32_t(farthestPixel)}, .bottom = {viewSize.width / 2, viewSize.height}};
    if (!bounds.box.valid)
        return;
    if (camera.flatFrame)
        ProjectFrame();
    else
        ProjectBox();
}

void SelectionFrame::ProjectFrame() {
    BoundingBox pixels;
    // Corners behind the eye are left out, so the frame spans those that remain. With none left,
    // it stays invalid and the hooks keep their defaults.
    for (int i = 0; i < 8; ++i) {
        if (const auto corner = ToPixels(GetCorner(bounds.box, i)))
            pixels.IncludePoint({corner->x, corner->y});
    }
    if (!pixels.valid)
        return;
    const Point first = Round({pixels.minimum.x, pixels.minimum.y});
    const Point last = Round({pixels.maximum.x, pixels.maximum.y});
    // A negative inset grows the rectangle. At 96 dpi, corners spanning 100 to 300 across and 50
    // to 150 down give a frame of 86 to 314 and 36 to 164, with hooks at (314, 28) and (314, 172).
    frame = Inset({first.x, first.y, last.x, last.y, true}, -space.ToPixels(frameMargin));
    const int32_t gap = space.ToPixels(8);
    hooks = {{frame.Right, frame.Top - gap}, {frame.Right, frame.Bottom + gap}};

    // Returning here leaves the radius at 0, which the hit test and the drawing take as no anchor.
    const auto centre = ToPixels(bounds.pivot);
    if (!centre || !(flags & NavigatorFlags::Move) || !(flags & NavigatorFlags::Rotate))
        return;
    anchorCentre = *centre;
    const float diagonal = std::hypot(frame.Right - frame.Left, frame.Bottom - frame.Top);
    const float room = std::min(viewSize.width, viewSize.height) / 2.0f;
    // The configured length is a lower limit and wins even over the room in the view. A frame of
    // 300 by 400 has a diagonal of 500 and asks for 375; a view of 1000 by 600 limits that to 300.
    anchorRadius = std::max(configuration.RotationAnchorLength.GetValue() * space.GetDpiScale(),
                            std::min(0.75f * diagonal, room));
}

void SelectionFrame::ProjectBox() {
    const Vector3f size = bounds.box.maximum - bounds.box.minimum;
    const float smallest = std::min({size.x, size.y, size.z});
    // The lower limit keeps a flat or tiny box from collapsing, so no edge of the expanded box has
    // zero length.
    const float margin = std::max(0.03f * smallest, 0.2f);
    const Vector3f margins{margin, margin, margin};
    expanded = {bounds.box.minimum - margins, bounds.box.maximum + margins, true};
    // Two ticks on the same edge can't meet: twice the first term is 0.6 of the smallest side plus
    // 1.2 margins, while the shortest expanded edge is that side plus 2 margins. A smallest side
    // of 0 gives a margin of 0.2 and ticks of 0.12.
    handleSize = std::min(0.3f * smallest + 0.6f * margin, margin);
    for (int axis = 0; axis < 3; ++axis)
        visibleFaces[axis] = FindVisibleFace(axis);

    // The first corner in front of the eye has to replace the default hooks unconditionally,
    // because their extreme values would win the comparisons. If no corner is in front, the
    // defaults stay.
    bool isFirst = true;
    for (int i = 0; i < 8; ++i) {
        const auto corner = ToPixels(GetCorner(expanded, i));
        if (!corner)
            continue;
        const Point pixel{int32_t(corner->x), int32_t(corner->y)};
        if (isFirst || pixel.y < hooks.top.y)
            hooks.top = pixel;
        if (isFirst || pixel.y > hooks.bottom.y)
            hooks.bottom = pixel;
        isFirst = false;
    }
}

std::optional<Vector2f> SelectionFrame::ToPixels(const Vector3f& point) const {
    // Written as a negation so that a NaN is turned away as well.
    if (!(GetClipCoordinate(camera.viewProjection, 3, point) > 0))
        return {};
    const Vector3f clip = camera.viewProjection.ProjectPoint(point);
    // Checked before the clamp, which would let a NaN through.
    if (!clip.IsFinite())
        return {};
    const auto limit = [](float pixel) { return std::clamp(pixel, -farthestPixel, farthestPixel); };
    // Clip coordinates run from -1 to 1 with y upwards, pixels downwards. In a view of 800 by 600,
    // (0.5, 0.5) becomes (600, 150).
    return Vector2f{limit((1 + clip.x) / 2 * viewSize.width),
                    limit((1 - clip.y) / 2 * viewSize.height)};
}

std::optional<Face> SelectionFrame::FindVisibleFace(int axis) const {
    const auto& m = camera.viewProjection.m;
    // Without these three terms, w is the same for all points, so there is no perspective.
    const bool isOrthographic = m[0][3] == 0 && m[1][3] == 0 && m[2][3] == 0;
    if (isOrthographic) {  // only the direction counts, wherever the eye is
        // The threshold drops faces seen almost edge-on, whose side would otherwise flip with
        // rounding.
        const float towardsEye = camera.viewRotation.m[axis][2];
        if (std::abs(towardsEye) > 0.001f)
            return Face{axis, towardsEye > 0};
    } else if (camera.eye.*axes[axis] > bounds.box.maximum.*axes[axis]) {
        return Face{axis, true};
    } else if (camera.eye.*axes[axis] < bounds.box.minimum.*axes[axis]) {
        return Face{axis, false};
    }
    // In perspective, the eye lies between the two faces of this axis and sees neither from
    // outside. For a box from 2 to 6, an eye at 9 sees the maximum face, one at 0 the minimum face
    // and one at 4 none.
    return {};
}

// The order matters where parts overlap: the anchor reaches across the frame, and the corners are
// part of the frame's area, so the body has to come after both.
SelectionFrame::Grip SelectionFrame::HitTest(Point point) const {
    if (const Grip::Parts part = HitTestAnchor(point); part != Grip::None)
        return {part};
    if (const auto corner = HitTestCorners(point))
        return {.part = Grip::Corner, .corner = *corner};
    if (Contains(frame, point))
        return {Grip::Body};
    // Faces include their edges, so a point on a shared edge hits two of them; the y face then
    // wins.
    for (const int axis : {1, 0, 2}) {
        if (const auto face = visibleFaces[axis]; face && HitTestFace(*face, point))
            return {.part = Grip::Body, .face = face};
    }
    return {};
}

SelectionFrame::Grip::Parts SelectionFrame::HitTestAnchor(Point point) const {
    if (anchorRadius == 0)
        return Grip::None;
    // The y difference is reversed, so that angles grow counter-clockwise as pivotAngle does.
    const Vector2f offset{point.x - anchorCentre.x, anchorCentre.y - point.y};
    const float turns = (std::atan2(offset.y, offset.x) - bounds.pivotAngle) / fullTurn;
    // Taking away the floor brings the angle into one turn from the sector's start. With a start
    // of 350 degrees and a pointer at 10, the difference of -340 becomes 20.
    if ((turns - std::floor(turns)) * fullTurn > GetAnchorAngle())
        return Grip::None;
    const float distance = offset.GetLength() / anchorRadius;
    // With a radius of 100, distances up to 80 grip the pivot, up to 90 the inner band and up to
    // 100 the outer band, the last only with RotateEach.
    if (distance <= sectorEnd)
        return Grip::Pivot;
    if (distance <= innerBandEnd)
        return Grip::InnerBand;
    return distance <= 1 && (flags & NavigatorFlags::RotateEach) ? Grip::OuterBand : Grip::None;
}

std::optional<FrameCorner> SelectionFrame::HitTestCorners(Point point) const {
    if (!HasCornerHandles() || !Contains(frame, point))
        return {};
    const Rect inside = Inset(frame, space.ToPixels(cornerSize));
    const FrameCorner corner{.isLeft = point.x <= inside.Left, .isTop = point.y <= inside.Top};
    // A corner that is not left counts as right, so the far side has to be checked too; otherwise
    // the middle of an edge would pass as a corner. For a frame from 0 to 100 and a corner size of
    // 13, (5, 95) is the lower left one.
    if ((corner.isLeft || point.x >= inside.Right) && (corner.isTop || point.y >= inside.Bottom))
        return corner;
    return {};
}

// By the pointer's ray, as corners may lie behind the eye. The ray is where both deviations are 0:
// two equations for how far along each edge it meets the face.
bool SelectionFrame::HitTestFace(Face face, Point point) const {
    const Matrix4f& projection = camera.viewProjection;
    // Aims at the middle of the pixel, in clip coordinates.
    const Vector2f target{2 * (point.x + 0.5f) / viewSize.width - 1,
                          1 - 2 * (point.y + 0.5f) / viewSize.height};
    // Multiplying the target by w in place of dividing keeps this linear, so it also holds for
    // points behind the eye. Edges are passed with w = 0, to leave out the translation.
    const auto deviate = [&](const Vector3f& v, float w) {
        return Vector2f{GetClipCoordinate(projection, 0, v, w),
                        GetClipCoordinate(projection, 1, v, w)} -
               target * GetClipCoordinate(projection, 3, v, w);
    };
    const auto [corner, first, second] = GetFace(expanded, face);
    const Vector2f origin = deviate(corner, 1), a = deviate(first, 0), b = deviate(second, 0);
    const float determinant = a.Cross(b);
    // The face is seen edge-on and covers no area.
    if (determinant == 0)
        return false;
    // Solves origin + u * a + v * b = 0. For origin (-1, -1), a = (4, 0) and b = (0, 2), the
    // determinant is 8, u is 2 / 8 and v is 4 / 8.
    const float u = b.Cross(origin) / determinant, v = origin.Cross(a) / determinant;
    // The equations also hold for a meeting point behind the eye; the last test rules that out.
    return u >= 0 && u <= 1 && v >= 0 && v <= 1 &&
           GetClipCoordinate(projection, 3, corner + first * u + second * v) > 0;
}

bool SelectionFrame::HasCornerHandles() const {
    const int32_t longerSide = std::max(frame.Right - frame.Left, frame.Bottom - frame.Top);
    // At 96 dpi, a longer side of 44 pixels has handles and one of 43 has none.
    return (flags & NavigatorFlags::Scale) && 0.3f * longerSide > space.ToPixels(cornerSize);
}

float SelectionFrame::GetAnchorAngle() const {
    return configuration.RotationAnchorAngle.GetValue() * Model::Base::radiansPerDegree;
}

Core::Types::Plane SelectionFrame::GetFacePlane(Face face) const {
    const Vector3f normal = AlongAxis(face.axis, 1);
    // Uses the real bounds and not the expanded box that is drawn. The normal points along the
    // positive axis for both faces of an axis.
    return {normal, -normal.Dot(GetFace(bounds.box, face).corner)};
}

Vector2f SelectionFrame::PullCorner(FrameCorner corner, Point& step) {
    if (!frame.Valid)
        return {1, 1};
    const int32_t margins = 2 * space.ToPixels(frameMargin), smallest = space.ToPixels(43);
    // Works on one axis; `by` enters as the wanted movement and leaves as the part followed.
    // Pulling the right edge of a frame from 100 to 200 by -80 at 96 dpi is cut to -57, which
    // leaves 43 pixels. A side already below that can't shrink further, but can grow.
    const auto pull = [&](int32_t& low, int32_t& high, bool isLow, int32_t& by) {
        const int32_t side = high - low;
        const int32_t growth = std::max(isLow ? -by : by, std::min(smallest - side, 0));
        by = isLow ? -growth : growth;
        (isLow ? low : high) += by;
        // Growth is measured against the selection without its margins, which do not scale. Here
        // that is 100 - 28 + 1 = 73, giving 16 / 73. The 1 keeps the divisor above zero for a
        // selection of a single pixel.
        const int32_t content = side - margins + 1;
        return float(content + growth) / content;
    };
    return {pull(frame.Left, frame.Right, corner.isLeft, step.x),
            pull(frame.Top, frame.Bottom, corner.isTop, step.y)};
}

void SelectionFrame::Draw(PrimitiveBuffer& buffer, DrawState& state,
                          std::optional<Face> draggedFace) const {
    // The frame and the box exclude each other. A plan whose frame is not valid draws neither, as
    // its box was not projected.
    if (frame.Valid)
        DrawFrame(buffer, state);
    else if (bounds.box.valid && !camera.flatFrame)
        DrawBox(buffer, state, draggedFace);
    ++state.layer;
}

void SelectionFrame::SetStroke(DrawState& state) const {
    state.color = WithAlpha(configuration.NavigatorColor.GetValue(), 255);
    state.blendMode = BlendMode::Opaque;
}

void SelectionFrame::SetFill(DrawState& state) const {
    state.color = WithAlpha(configuration.NavigatorColor.GetValue(), GetFillAlpha(camera));
    // Adding light to a bright background would hardly show, so there the colour is blended over
    // it.
    state.blendMode = camera.lightBackground ? BlendMode::Alpha : BlendMode::Additive;
}

void SelectionFrame::DrawFrame(PrimitiveBuffer& buffer, DrawState state) const {
    SetStroke(state);
    if (flags & NavigatorFlags::Move)
        DrawBrackets(buffer, state);

    SetFill(state);
    const int32_t width = frame.Right - frame.Left, height = frame.Bottom - frame.Top;
    if (!HasCornerHandles())
        return buffer.AddRectangle(state, frame.Left, frame.Top, width, height);

    // A cross, with a handle in each of its notches
    const int32_t notch = space.ToPixels(cornerSize), handle = space.ToPixels(10);
    // The three rectangles must not overlap, since the fill is translucent and would show stronger
    // where it is drawn twice. At 96 dpi, a handle of 10 in a notch of 13 leaves a gap of 3.
    buffer.AddRectangle(state, frame.Left, frame.Top + notch, width, height - 2 * notch);
    for (const int32_t y : {frame.Top, frame.Bottom - notch})
        buffer.AddRectangle(state, frame.Left + notch, y, width - 2 * notch, notch);
    for (const int32_t x : {frame.Left, frame.Right - handle}) {
        for (const int32_t y : {frame.Top, frame.Bottom - handle})
            buffer.AddRectangle(state, x, y, handle, handle);
    }
}

void SelectionFrame::DrawBrackets(PrimitiveBuffer& buffer, const DrawState& state) const {
    const int32_t thickness = space.ToPixels(3), length = space.ToPixels(14);
    // The brackets lie just outside the frame. Their arms overlap at the corners, which the opaque
    // stroke does not show.
    const Rect outer = Inset(frame, -thickness);
    for (const int32_t x : {outer.Left, outer.Right - length}) {
        for (const int32_t y : {outer.Top, frame.Bottom})
            buffer.AddRectangle(state, x, y, length, thickness);
    }
    for (const int32_t x : {outer.Left, frame.Right}) {
        for (const int32_t y : {outer.Top, outer.Bottom - length})
            buffer.AddRectangle(state, x, y, thickness, length);
    }
}

void SelectionFrame::DrawBox(PrimitiveBuffer& buffer, DrawState state,
                             std::optional<Face> draggedFace) const {
    // From here on, positions are in the scene and not in pixels. The state is a copy, so the
    // caller's transform stays as it was.
    state.transform = camera.viewProjection;
    state.modelMatrix = {};
    SetFill(state);
    if (draggedFace) {
        DrawBoxFace(buffer, state, *draggedFace);
    } else {
        for (const std::optional<Face>& face : visibleFaces) {
            if (face)
                DrawBoxFace(buffer, state, *face);
        }
    }
    SetStroke(state);
    if (flags & NavigatorFlags::Move)
        DrawBoxEdges(buffer, state);
}

// Three ticks at each corner; those that the box itself hides are stippled.
void SelectionFrame::DrawBoxEdges(PrimitiveBuffer& buffer, DrawState state) const {
    for (int i = 0; i < 8; ++i) {
        const auto isOnVisibleFace = [&](int axis) {
            return visibleFaces[axis] == Face{axis, bool(i >> axis & 1)};
        };
        const Vector3f corner = GetCorner(expanded, i);
        for (int axis = 0; axis < 3; ++axis) {
            // An edge along one axis borders a face of each of the other two; it is hidden when
            // neither looks at the eye.
            state.stippled = !isOnVisibleFace((axis + 1) % 3) && !isOnVisibleFace((axis + 2) % 3);
            // Ticks point inwards, so they go in the negative direction from a maximum.
            const Vector3f tick = AlongAxis(axis, i >> axis & 1 ? -handleSize : handleSize);
            buffer.AddLine(state, corner, corner + tick);
        }
    }
}

void SelectionFrame::DrawBoxFace(PrimitiveBuffer& buffer, const DrawState& state, Face face) const {
    const Parallelogram whole = GetFace(expanded, face);
    if (!camera.faceCornersOnly)
        return AddParallelogram(buffer, state, whole);
    const Vector3f first = whole.first.Normalized() * handleSize;
    const Vector3f second = whole.second.Normalized() * handleSize;
    // The four combinations of offsets put one patch at each corner of the face, flush with its
    // edges.
    for (const Vector3f& a : {Vector3f(), whole.first - first}) {
        for (const Vector3f& b : {Vector3f(), whole.second - second})
            AddParallelogram(buffer, state, {whole.corner + a + b, first, second});
    }
}

void SelectionFrame::DrawAnchor(PrimitiveBuffer& buffer, DrawState& state,
                                const std::optional<Vector3f>& snappedPivot) const {
    if (anchorRadius == 0)
        return;
    // Drawn first and so one layer lower, which leaves the anchor itself on top. A snapped pivot
    // behind the eye is skipped.
    if (const auto snapped = snappedPivot ? ToPixels(*snappedPivot) : std::nullopt) {
        DrawRotationAnchor(buffer, state, *snapped, configuration.HighlightColor.GetValue());
        ++state.layer;
    }
    DrawRotationAnchor(buffer, state, anchorCentre, configuration.NavigatorColor.GetValue());
    ++state.layer;
}

// The outline of a sector, with its inner band filled.
void SelectionFrame::DrawRotationAnchor(PrimitiveBuffer& buffer, DrawState state, Vector2f centre,
                                        uint32_t color) const {
    constexpr int steps = 15;
    // Runs through the same angles and radii as HitTestAnchor; a change to one needs the other.
    // The sine is negated because pixels run downwards.
    const auto getPoint = [&](int step, float radius) {
        const float angle = bounds.pivotAngle + GetAnchorAngle() * step / steps;
        return centre + Vector2f{std::cos(angle), -std::sin(angle)} * (radius * anchorRadius);
    };
    state.color = WithAlpha(color, 255);
    for (int i = 0; i < steps; ++i)
        buffer.AddQuad(state, {getPoint(i, sectorEnd), getPoint(i, innerBandEnd),
                               getPoint(i + 1, innerBandEnd), getPoint(i + 1, sectorEnd)});

    // The arc has steps + 1 points, and the centre stands at both ends to close the outline.
    std::array<Vector3f, steps + 3> outline;
    outline.front() = outline.back() = {centre.x, centre.y};
    for (int i = 0; i <= steps; ++i) {
        // Without RotateEach there is no outer band to grip, so the outline ends at the inner one.
        const Vector2f point = getPoint(i, flags & NavigatorFlags::RotateEach ? 1 : innerBandEnd);
        outline[i + 1] = {point.x, point.y};
    }
    buffer.AddPolyline(state, outline);
}

// Below the frame, but never outside the view.
void SelectionFrame::DrawHint(const GxUiDrawContext& context, DrawState state,
                              const Core::Types::String& text) const {
    if (!frame.Valid)
        return;
    const int32_t height = space.ToPixels(space.style.textSize);
    const float scale = float(height) / context.boldFont.GetLineHeight();
    const auto width = int32_t(std::ceil(context.boldFont.MeasureText(text, scale)));
    // Moves the text left where it would run out of the view: 120 pixels wide in a view of 800, a
    // frame at 750 gives 680 and not 755. The limit to 0 follows when drawing, so text wider than
    // the view shows its beginning.
    const int32_t x = std::min(frame.Left + space.ToPixels(5), viewSize.width - width);
    const int32_t y = std::min(frame.Bottom + space.ToPixels(4), viewSize.height - height);
    SetStroke(state);
    context.boldFont.DrawText(context.buffer, state, text,
                              {float(std::max(x, 0)), float(std::max(y, 0) + 1)}, scale);
}

}  // namespace UI::Support
