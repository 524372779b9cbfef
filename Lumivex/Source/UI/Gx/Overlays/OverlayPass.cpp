/*
 * Decides how one object appears in one view, and offers the placement and visibility tests that
 * overlay renderers share. Show comes first: it filters by visibility and fills in colours,
 * preview transform and draw state, and its result is what GetViewObjectTransform takes. The pass
 * holds references to the view and the resources, so both must outlive it, while the clip matrix
 * is computed once on construction.
 */
#include "UI/Gx/Overlays/OverlayPass.h"

#include <algorithm>

#include "Application/Settings/Configuration.h"
#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Layer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/Displacement.h"
#include "UI/Gx/Scene/PickList.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Model::Base::Object;
using Support::PrimitiveBuffer;

OverlayPass::OverlayPass(const RenderView& view, RenderResources& resources)
    : view(view),
      resources(resources),
      style(Model::Plots::PlotStyle::OrDefault(view.plotStyle)),
      font(resources.GetLabelFont()),
      toClipSpace(view.GetViewProjection()) {}

std::optional<ShownObject> OverlayPass::Show(Object& object) const {
    const auto* label = As<Model::Base::Annotation>(object);
    // Layer, hiding and colours come from the owner; selection, marking and highlighting stay
    // those of the label.
    const Object& owner = label ? label->Owner : object;
    const Model::Base::Layer* layer = owner.Layer.Get();
    const bool selected = object.Selected && view.selectionShown;
    std::optional<ShownObject> shown;  // the only one, as copies of it take time
    if (!view.IsVisibleByState(
            {&owner, layer, owner.IsHidden(view.scene), object.Marked, selected}))
        return shown;
    shown.emplace(object, selected,
                  view.GetObjectColors(&owner, selected, object.Highlighted, layer),
                  GetPreviewTransform(view, selected, object.Marked));
    PrimitiveBuffer::DrawState& state = shown->state;
    // Numbers are handed out only after the visibility test, so hidden objects use none up. 0
    // means that none was left.
    if (view.IsPicking() && !(state.pickId = view.pickList->AssignId(object))) {
        shown.reset();
        return shown;
    }
    state.color = shown->GetPen();
    state.depthTest = PrimitiveBuffer::DepthTest::Nearer;
    if (IsPlot())
        state.lineWidth = shown->colors.weight * view.scaledPointsToPixels;
    return shown;
}

Core::Types::Color OverlayPass::GetLabelColor() const {
    return Core::Types::Color::FromArgb(0xFF000000 | view.configuration->LabelColor.GetValue());
}

Matrix4f OverlayPass::GetViewObjectTransform(const ShownObject& shown) const {
    const Object& object = shown.object;
    // The preview stands last in both products, as it moves the object in the world after it has
    // been placed.
    if (IsPlan())
        return GetPlotPlacement(view, object) * shown.preview;
    Matrix4f placement = object.GetSceneTransformation(view.scene);
    if (view.IsLive())
        placement.Multiply(object.MotionTransformation);
    return placement * shown.preview;
}

bool OverlayPass::ReadsBackwards(const Matrix4f& toWorld) const {
    const Vector3f along = view.transform.view.TransformVector(toWorld.GetRow(0)).Normalized();
    // The vector has unit length, so the limit is an angle: less than about 0.006 degrees short of
    // a quarter turn already counts.
    return along.x < 1e-4f;  // both quarter turns count, whichever way they were rounded
}

bool OverlayPass::IsInSight(const Matrix4f& toWorld, float radius) const {
    // The longer of the x and y axes, so an unevenly scaled object is not dropped too early. The z
    // axis is left out.
    const float scale = std::max(toWorld.GetRow(0).GetLength(), toWorld.GetRow(1).GetLength());
    return view.frustum.ClassifySphere(toWorld.GetTranslation(), radius * scale) !=
           Core::Types::Frustum::Side::Outside;
}

OverlayPass::DrawState OverlayPass::Raise(DrawState state, int steps) const {
    state.layer += steps;
    state.modelMatrix.SetTranslation(state.modelMatrix.GetTranslation() -
                                     view.viewPlane.direction.Normalized() * (0.001f * steps));
    return state;
}

}  // namespace UI::Gx
