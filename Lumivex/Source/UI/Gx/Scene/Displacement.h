#pragma once

#include "Model/Base/Objects/Object.h"
#include "Model/Base/Project/Layer.h"
#include "UI/Gx/Scene/RenderView.h"

// How a view moves bodies, symbols and labels from where they stand.
namespace UI::Gx {

// Where a plot shows an object: in the view's own scene, and adjusted about its position.
inline RenderView::Matrix4f GetPlotPlacement(const RenderView& view,
                                             const Model::Base::Object& object) {
    RenderView::Matrix4f placement = object.GetSceneTransformation(view.scene);
    const RenderView::Matrix4f* adjustment = object.GetPlotAdjustment(view.viewClass);
    if (adjustment && view.passKind != PassKind::PlotAdjustment) {
        const RenderView::Vector3f position = placement.GetTranslation();
        placement.Multiply(*adjustment);
        placement.SetTranslation(position + adjustment->GetTranslation());
    }
    return placement;
}

// Of the world, for an object that is being dragged; else the identity
inline RenderView::Matrix4f GetPreviewTransform(const RenderView& view, bool selected,
                                                bool marked) {
    const auto& preview = view.preview;
    const bool isDragged = (preview.selected && selected) || (preview.marked && marked);
    const bool follows = view.passKind != PassKind::PlotAdjustment || preview.inPlotAdjustmentPass;
    return isDragged && view.selectionShown && follows ? preview.transform : RenderView::Matrix4f();
}

// Takes the layers of a plot's background and foreground behind and before all others.
inline RenderView::Vector3f GetLayerShift(const RenderView& view, const Model::Base::Layer* layer) {
    constexpr int32_t backgroundPriority = 10, foregroundPriority = 1000;
    if (!layer || view.modelSpace != Model::Base::ModelSpace::Plot ||
        view.viewClass == Model::Base::ViewClass::Perspective)
        return {};
    const RenderView::Vector3f back = view.viewPlane.direction * (view.orthographicDepth / 3);
    if (layer->PaperPriority == backgroundPriority)
        return back;
    return layer->PaperPriority == foregroundPriority ? -back : RenderView::Vector3f();
}

}  // namespace UI::Gx
