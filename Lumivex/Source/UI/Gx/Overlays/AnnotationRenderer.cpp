/*
 * Turns annotations into filled plates, frames, leaders and centred text in a primitive buffer.
 * Reset gathers the annotations, and Draw then asks for the layout of each one, places it in the
 * world and passes its shapes on. A layout is made on first need and reused while the class of the
 * view and the style object stay the same. Reset drops the layouts along with the labels, so it
 * must also be called when the contents of an annotation have changed. The pointers are held
 * without ownership.
 */
#include "UI/Gx/Overlays/AnnotationRenderer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Layer.h"
#include "UI/Gx/Overlays/PlotSymbolRenderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/Displacement.h"
#include "UI/Gx/Scene/LabelTextMetrics.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::Annotation;
using Model::Base::LabelShape;
using Model::Base::Object;
using Support::PrimitiveBuffer;

namespace {

constexpr size_t circleSides = 20;
constexpr float plateTip = 0.4f;  // of its height
// Steps above the plane of the label
constexpr int leaderStep = 0, fillStep = 1, frameStep = 2, textStep = 3;

// Closed: it ends with its first point.
std::span<const Vector3f> GetOutline(const LabelShape& shape,
                                     std::array<Vector3f, circleSides + 1>& points) {
    // Minimum has the top edge, so y grows downwards in the coordinates of a label.
    const auto [left, top] = shape.Minimum;
    const auto [right, bottom] = shape.Maximum;
    const auto copy = [&](std::initializer_list<Vector3f> corners) {
        // The span views the array of the caller and holds only until that array is filled again.
        // A box fills 5 of its 21 places.
        return std::span(points.begin(), std::ranges::copy(corners, points.begin()).out);
    };
    if (shape.Form == LabelShape::Forms::Box)
        return copy({{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}});
    // A plate 10 high has tips 4 long at its left and right ends, both at half its height.
    const float middle = (top + bottom) / 2, tip = plateTip * (bottom - top);
    if (shape.Form == LabelShape::Forms::Plate)
        return copy({{left, middle},
                     {left + tip, top},
                     {right - tip, top},
                     {right, middle},
                     {right - tip, bottom},
                     {left + tip, bottom},
                     {left, middle}});
    // The radius comes from the width alone, and the height serves only to find the middle.
    const float radius = (right - left) / 2;
    for (size_t i = 0; i <= circleSides; ++i) {
        // The remainder makes point 20 use angle 0 again, so that it equals point 0 exactly. The
        // sine of a rounded full turn would not be quite zero and would leave a tiny gap.
        const float angle = 2 * std::numbers::pi_v<float> * (i % circleSides) / circleSides;
        points[i] = {left + radius + radius * std::sin(angle), middle + radius * std::cos(angle)};
    }
    return points;
}

Vector3f GetCentre(const LabelShape& shape) {
    const Vector2f centre = (shape.Minimum + shape.Maximum) / 2;
    return {centre.x, centre.y};
}

void DrawShapes(const OverlayPass& pass, PrimitiveBuffer& buffer, const ShownObject& shown,
                std::span<const LabelShape> shapes) {
    // Fill, frame and text share one plane, and the rising steps decide which of them covers the
    // others.
    OverlayPass::DrawState fill = pass.Raise(shown.state, fillStep);
    OverlayPass::DrawState text = pass.Raise(shown.state, textStep);
    const OverlayPass::DrawState frame = pass.Raise(shown.state, frameStep);
    fill.color = shown.colors.fill;
    text.color = shown.colors.text;
    // Text leaves no depth behind, so it cannot hide what is drawn after it.
    text.depthWrite = false;
    const bool isUpsideDown = pass.ReadsBackwards(shown.state.modelMatrix);

    std::array<Vector3f, circleSides + 1> points;
    for (const LabelShape& shape : shapes) {
        const Vector3f centre = GetCentre(shape);
        // Shapes after the first are tied to their predecessor by a line from its lower edge to
        // their own upper edge. Stepping back by pointer works because a span is contiguous, and
        // the test keeps the first shape from reading before it.
        if (&shape != shapes.data())
            buffer.AddLine(frame, {centre.x, (&shape - 1)->Maximum.y}, {centre.x, shape.Minimum.y});
        if (shape.Form != LabelShape::Forms::Bare) {
            const auto outline = GetOutline(shape, points);
            // The outline repeats its first point to close the polyline. The fan needs each corner
            // once, so a box passes 4 of its 5 points.
            buffer.AddTriangleFan(fill, outline.first(outline.size() - 1));
            buffer.AddPolyline(frame, outline);
        }
        const size_t count = shape.Lines.size();
        // The offsets centre the block of lines: three lines of size 2 are written at -3, -1 and 1
        // from the centre. When the label reads backwards its lines are taken from last to first,
        // so that the first still comes first for the reader.
        for (size_t i = 0; i < count; ++i)
            pass.font.DrawTextCentred(buffer, text, shape.Lines[isUpsideDown ? count - 1 - i : i],
                                      {centre.x, centre.y + (i - count / 2.0f) * shape.TextSize},
                                      shape.TextSize / RenderResources::labelFontSize,
                                      Support::PrimitiveFont::anyWidth, isUpsideDown);
    }
}

// From the symbol of the object to the first shape of its label, beneath both
void DrawLeader(const OverlayPass& pass, PrimitiveBuffer& buffer, const ShownObject& shown,
                const Vector3f& end) {
    // The cast holds because Draw passes only what it has shown for an annotation.
    const Object& owner = static_cast<const Annotation&>(shown.object).Owner;
    const Vector3f start = PlotSymbolRenderer::GetLeaderStart(pass, owner);
    const Vector3f& away = pass.view.viewPlane.direction;
    OverlayPass::DrawState state = shown.state;
    // Both ends are world points already, so the matrix of the label must not be applied to them
    // again.
    state.modelMatrix = {};
    state.layer = leaderStep;
    // The end is moved along the direction of the view until it is as deep as the start, which
    // does not shift it on the plan. Looking down with a direction of (0, -1, 0), a start at
    // height 1 and an end at height 3 give a product of 2, and the end drops to height 1.
    buffer.AddLine(state, start, end + away * away.Dot(start - end));
}

}  // namespace

void AnnotationRenderer::Reset(std::span<Object* const> objects) {
    labels.clear();
    for (Object* object : objects) {
        if (auto* label = As<Annotation>(object))
            labels.push_back({label});
    }
}

void AnnotationRenderer::Draw(const OverlayPass& pass, PrimitiveBuffer& buffer) {
    if (!pass.IsPlan())
        return;
    const RenderView& view = pass.view;
    for (Label& label : labels) {
        Annotation& annotation = *label.annotation;
        // An empty layout ends the work before the object is even asked for, and it makes the
        // access to the first shape below valid.
        const Layout& layout = GetLayout(pass, label);
        auto shown = layout.shapes.empty() ? std::nullopt : pass.Show(annotation);
        if (!shown)
            continue;
        // The elevation counts against the direction of the view, towards the viewer. Looking
        // straight down, an elevation of 2 raises the label by 2.
        const Vector3f lift = GetLayerShift(view, annotation.Owner.Layer.Get()) -
                              view.viewPlane.direction * annotation.LabelLayout.PlotElevation;
        // The factors apply from left to right: the place of the label, then the preview of a
        // running change, then the lift in world axes. The result is stored in the draw state too,
        // since DrawShapes takes its matrix from there.
        const Matrix4f& toWorld = shown->state.modelMatrix =
            annotation.GetLabelMatrix(view.viewClass, &pass.style, view.scene,
                                      view.passKind != PassKind::PlotAdjustment) *
            shown->preview * Matrix4f::FromTranslation(lift);
        // The leader comes before the test of sight, as it can cross the view while the label
        // itself lies outside. It is left out of picking.
        if (annotation.LabelLayout.AlternatePlacement && !view.IsPicking())
            DrawLeader(pass, buffer, *shown, toWorld.TransformPoint(GetCentre(layout.shapes[0])));
        if (pass.IsInSight(toWorld, layout.radius))
            DrawShapes(pass, buffer, *shown, layout.shapes);
    }
}

const AnnotationRenderer::Layout& AnnotationRenderer::GetLayout(const OverlayPass& pass,
                                                                Label& label) {
    std::optional<Layout>& layout = label.layouts[size_t(pass.view.viewClass)];
    // Styles are compared by address, so new values in the same style object do not renew a
    // layout.
    if (layout && layout->style == &pass.style)
        return *layout;
    // The slot is filled even for an invisible annotation, so that the empty result is remembered
    // as well.
    layout = {&pass.style};
    const LabelTextMetrics metrics(pass.resources);
    if (label.annotation->Visible)
        layout->shapes = label.annotation->GetShapes({.View = pass.view.viewClass,
                                                      .Space = pass.view.modelSpace,
                                                      .Style = &pass.style,
                                                      .TextMetrics = &metrics});
    // The radius reaches the farthest corner of any shape. A shape from (0, 0) to (6, 8) has its
    // centre 5 from the origin and half a diagonal of 5, which gives 10.
    for (const LabelShape& shape : layout->shapes)
        layout->radius =
            std::max(layout->radius, GetCentre(shape).GetLength() +
                                         (shape.Maximum - shape.Minimum).GetLength() / 2);
    return *layout;
}

}  // namespace UI::Gx
