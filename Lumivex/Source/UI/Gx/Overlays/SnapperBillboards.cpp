/*
 * Draws a snapper as lines whose parts DrawSnapper picks by type. Three of the four types end in
 * the cross of DrawMark at their own origin, while a line puts one at each of its handles. Crosses
 * and arcs are projected first and go to the screen buffer in pixels.
 */
#include "UI/Gx/Overlays/SnapperBillboards.h"

#include <algorithm>
#include <vector>

#include "Model/Base/Drafting/Snapper.h"
#include "Model/Base/Drafting/SnapperHandle.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::Snapper;

namespace {

// Eleven equal parts make six dashes and five gaps, so a dash lies at both ends. A radius of 110
// pixels gives dashes of 10; one of 22 would give 2 and gets 3.
constexpr float minDashPixels = 3, dashesAndGapsPerRadius = 11;

// The billboard is a copy, so the colour set here does not reach the caller.
void DrawMark(Billboard point) {
    const OverlayPass& pass = point.pass;
    const auto anchor = pass.Project(point.origin);
    const auto reach = pass.GetPixels(point.origin, pass.style.MeasurementSize / 2);
    if (!anchor || !reach)
        return;
    if (pass.view.IsLit())
        point.state.color = pass.GetLabelColor();
    for (const Vector3f& arm : {Vector3f{*reach, *reach}, Vector3f{*reach, -*reach}})
        point.screen.AddLine(point.state, *anchor + arm, *anchor - arm);
}

// The way that what snaps to it will face
void DrawDirections(Billboard snapper) {
    if (snapper.pass.view.IsLit())
        snapper.state.color = snapper.pass.GetLabelColor();
    snapper.DrawLine(std::array{snapper.placement.TransformPoint({-0.5f, 0, 0}), snapper.origin,
                                snapper.placement.TransformPoint({0, 0.2f, 0})});
}

void DrawLine(const Billboard& billboard, const Snapper& snapper) {
    // Both handles must be set, as they are dereferenced at once. If the pass does not show one of
    // them, neither the line nor the crosses appear.
    const auto first = billboard.pass.Show(*snapper.HandleA.Get());
    const auto second = billboard.pass.Show(*snapper.HandleB.Get());
    if (!first || !second)
        return;
    const Billboard a(billboard.pass, *first, billboard.outlines, billboard.screen);
    const Billboard b(billboard.pass, *second, billboard.outlines, billboard.screen);
    billboard.DrawLine(a.origin, b.origin);
    DrawMark(a);
    DrawMark(b);
}

// With dashed lines from its centre to its ends
void DrawArc(const Billboard& billboard, const Snapper& snapper) {
    std::vector<Vector3f> points;
    for (uint32_t i = 0; i < snapper.GetArcPointCount(); ++i) {
        const auto point =
            billboard.pass.Project(billboard.placement.TransformPoint(snapper.GetArcPoint(i)));
        // One point that cannot be projected drops the whole arc; DrawSnapper still goes on to the
        // cross.
        if (!point)
            return;
        points.push_back(*point);
    }
    const auto centre = billboard.pass.Project(billboard.origin);
    if (points.empty() || !centre)
        return;
    billboard.screen.AddPolyline(billboard.state, points);
    const float dash =
        std::max((points[0] - *centre).GetLength() / dashesAndGapsPerRadius, minDashPixels);
    for (const Vector3f& end : {points.front(), points.back()})
        billboard.screen.AddDashedLine(billboard.state, *centre, end, dash, dash);
}

}  // namespace

void DrawSnapper(const Billboard& billboard) {
    // The caller must pass a billboard whose object is a Snapper, as the cast does not check.
    const auto& snapper = static_cast<const Snapper&>(billboard.shown.object);
    switch (snapper.Type) {
        case Snapper::Types::Point:
            return DrawMark(billboard);
        case Snapper::Types::Directional:
            DrawDirections(billboard);
            return DrawMark(billboard);
        case Snapper::Types::Line:
            return DrawLine(billboard, snapper);
        case Snapper::Types::Circular:
            DrawArc(billboard, snapper);
            return DrawMark(billboard);
    }
}

}  // namespace UI::Gx
