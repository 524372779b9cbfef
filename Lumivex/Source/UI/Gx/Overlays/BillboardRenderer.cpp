/*
 * Picks a drawing function by the kind of an object and runs it on a Billboard made for this pass.
 * Draw first looks up the function, then asks the pass whether and how the object is shown, and
 * only then builds the Billboard, which lives for that one call. The functions combine the state
 * of the selection with the switches of the view to choose between an icon, an outline, both or
 * nothing.
 */
#include "UI/Gx/Overlays/BillboardRenderer.h"

#include <algorithm>

#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Views/Camera.h"
#include "UI/Gx/Overlays/FixtureBillboards.h"
#include "UI/Gx/Overlays/MeasureBillboards.h"
#include "UI/Gx/Overlays/Outlines.h"
#include "UI/Gx/Overlays/SnapperBillboards.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::Group;
using Model::Base::Object;
using Model::Base::ObjectKind;

namespace {

constexpr float iconSize = 32;  // pixels

// A selected object shows its icon even when the view has widgets switched off.
bool ShowsWidget(const Billboard& billboard) {
    return billboard.pass.view.widgetsShown || billboard.shown.selected;
}

// With a side, 1 or -1, it stands on its point or hangs from it, clear of the plane there.
void DrawWidgetIcon(const Billboard& billboard, UiImage image, float side = 0) {
    Vector3f point = billboard.origin;
    // The shift is half an icon, converted from pixels to metres at this distance. At 40 pixels
    // per metre it is 16 / 40 = 0.4 m. The lower bound prevents a division by zero and limits the
    // shift to 160 m.
    if (const auto pixelsPerMetre = billboard.pass.GetPixels(point, 1))
        point.y += side * iconSize / 2 / std::max(*pixelsPerMetre, 0.1f);
    auto state = billboard.PlaceAt(point);
    // The image is assigned within the condition, so an icon without one is skipped instead of
    // being drawn as a plain square.
    if (!state || !(state->texture = billboard.pass.resources.GetImage(image)))
        return;
    // The marker sits at zero because the matrix from PlaceAt already leads to the point.
    billboard.screen.AddPointMarker(*state, {}, iconSize);
}

void DrawCamera(const Billboard& billboard) {
    if (billboard.shown.selected)
        DrawCameraFrustum(billboard);
    if (ShowsWidget(billboard))
        DrawWidgetIcon(billboard, UiImage::CameraWidget);
}

void DrawEnvironmentImage(const Billboard& billboard) {
    if (ShowsWidget(billboard))
        DrawWidgetIcon(billboard, UiImage::EnvironmentImageWidget);
}

void DrawFocusPlane(const Billboard& billboard) {
    const RenderView& view = billboard.pass.view;
    // Grid and icon have separate switches: showing all focus planes brings the grids alone, and
    // focusing brings the icons alone.
    if (view.allFocusPlanesShown || billboard.shown.selected)
        DrawFocusPlaneGrid(billboard);
    if (view.focusing || ShowsWidget(billboard))
        DrawWidgetIcon(billboard, UiImage::FocusPlaneWidget, GetSideOfEye(billboard));
}

void DrawReflectionPlane(const Billboard& billboard) {
    if (billboard.shown.selected)
        DrawReflectionPlaneGrid(billboard);
    if (ShowsWidget(billboard))
        DrawWidgetIcon(billboard, UiImage::ReflectionPlaneWidget, 1);
}

// Aids that have been put into a group count as hidden.
bool IsPutAway(const Billboard& billboard) {
    return !billboard.pass.view.hiddenObjectsShown && As<Group>(billboard.shown.object.GetParent());
}

void DrawUngroupedSnapper(const Billboard& billboard) {
    // In a lit view a snapper appears only while selected, and one that is put away stays hidden
    // even then.
    if (!IsPutAway(billboard) && (!billboard.pass.view.IsLit() || billboard.shown.selected))
        DrawSnapper(billboard);
}

void DrawReportItem(const Billboard& billboard) {
    if (ShowsWidget(billboard) && !IsPutAway(billboard))
        DrawWidgetIcon(billboard, UiImage::ReportItemWidget);
}

void DrawSmoke(const Billboard& billboard) {
    if (billboard.shown.selected)
        DrawSmokeBox(billboard);
    if (ShowsWidget(billboard))
        DrawWidgetIcon(billboard, UiImage::SmokeWidget);
}

// The pivot of the outermost group that the selection concerns
void DrawGroup(const Billboard& billboard) {
    const RenderView& view = billboard.pass.view;
    const auto& group = static_cast<const Group&>(billboard.shown.object);
    const Group* parent = As<Group>(group.GetParent());
    // A group under a selected parent draws no cross. One that is not selected itself still draws
    // it when it has selected members.
    if (!view.IsLive() && view.selectionShown && !(parent && parent->Selected) &&
        (group.Selected || group.CountSelectedMembers()))
        DrawGroupCross(billboard);
}

using Drawing = void (*)(const Billboard&);

// Kinds missing from the table give null, and Draw skips them. The pairs must be right, because
// functions such as DrawGroup cast the object without a check.
Drawing ChooseDrawing(ObjectKind kind) {
    constexpr std::pair<ObjectKind, Drawing> drawings[] = {
        {ObjectKind::Camera, DrawCamera},
        {ObjectKind::EnvironmentImage, DrawEnvironmentImage},
        {ObjectKind::Fixture, DrawFixture},
        {ObjectKind::FocusPlane, DrawFocusPlane},
        {ObjectKind::Group, DrawGroup},
        {ObjectKind::Measure, DrawMeasure},
        {ObjectKind::ReflectionPlane, DrawReflectionPlane},
        {ObjectKind::ReportItem, DrawReportItem},
        {ObjectKind::Smoke, DrawSmoke},
        {ObjectKind::Snapper, DrawUngroupedSnapper},
    };
    const auto* found = std::ranges::find(drawings, kind, &std::pair<ObjectKind, Drawing>::first);
    return found == std::end(drawings) ? nullptr : found->second;
}

}  // namespace

void BillboardRenderer::Draw(Object& object) const {
    const Drawing draw = ChooseDrawing(object.Kind);
    // The camera that this view looks through is left out, since its icon and frustum would start
    // at the eye.
    if (!draw || &object == static_cast<const Object*>(pass.view.camera))
        return;
    if (const auto shown = pass.Show(object))
        draw(Billboard(pass, *shown, outlines, screen));
}

}  // namespace UI::Gx
