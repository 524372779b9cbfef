/*
 * Supplies the coordinate fields of the dialogs that move objects, and maps the plan that a view
 * shows to an axis or a target. GetLineOfSight gives the axis that AddVectorFields takes as its
 * only enabled one.
 */
#include "UI/Dialogs/PlacementFields.h"

#include "Model/Base/Views/SimulatorView.h"

namespace UI::Dialogs {

using Core::Types::String;
using Model::Base::TransformationTarget;
using Model::Operations::Axis;

void AddVectorFields(Form& form, const String& heading, Core::Types::Composite::Vector3f& vector,
                     Core::Types::Units::Kind kind, std::optional<Axis> only) {
    const auto add = [&](const String& label, float& value, Axis axis) {
        // Copies the axis and the restriction, as the form asks after this function has returned.
        // The vector is held by reference and must outlive the form.
        form.AddNumber(label, value, kind).isEnabled = [=] { return !only || only == axis; };
    };
    form.AddHeading(heading);
    add(U"X:", vector.x, Axis::X);
    add(U"Y:", vector.y, Axis::Y);
    add(U"Z:", vector.z, Axis::Z);
}

std::optional<Axis> GetLineOfSight(const Model::Base::SimulatorView& view) {
    const std::optional<TransformationTarget> plot = view.GetAlignedPlotView();
    if (!plot)
        return std::nullopt;
    if (plot == TransformationTarget::PlotTop)
        return Axis::Y;
    // Top gives Y and front Z; what remains gives X.
    return plot == TransformationTarget::PlotFront ? Axis::Z : Axis::X;
}

TransformationTarget GetTransformationTarget(const Model::Base::SimulatorView& view,
                                             bool plotAdjustments) {
    const std::optional<TransformationTarget> plot = view.GetAlignedPlotView();
    return plotAdjustments && plot ? *plot : TransformationTarget::Scene;
}

}  // namespace UI::Dialogs
