/*
 * Asks for an axis, and for aligning also an edge, then runs the matching operation on the view's
 * project. Nothing is run on cancel. The extent options and the target are worked out from the
 * view only after the form has been accepted.
 */
#include "UI/Dialogs/AlignDialogs.h"

#include "Application/Settings/Translator.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Plots/PlotStyle.h"
#include "UI/Dialogs/PlacementFields.h"
#include "UI/Gx/Scene/RenderView.h"

namespace UI::Dialogs {

using namespace Model::Operations;
using Application::Translator;
using Core::Windows::WindowHandle;
using Model::Base::SimulatorView;
using Model::Base::TextMetrics;

namespace {

// The options borrow textMetrics as a pointer, so it must outlive the operation that uses them.
ExtentOptions GetExtentOptions(const SimulatorView& view, const TextMetrics* textMetrics) {
    ExtentOptions options;
    options.Query.View = Gx::ClassifySimulatorView(view);
    options.Query.Space = view.GetModelSpace();
    options.Query.Style = view.PlotStyle.Get();
    options.Query.TextMetrics = textMetrics;
    options.IncludeHidden = view.HiddenObjects;
    return options;
}

// The position in the list is later cast to Axis, so the names must keep the order of that
// enumeration. The form writes to the variable while it is open, so the variable must live as
// long.
void AddAxisChoice(Form& form, int32_t& axis) {
    form.AddChoice(Translator::Translate(U"Align", U"Axis"), axis, {U"X", U"Y", U"Z"});
}

}  // namespace

void AlignDialog::Show(WindowHandle owner, SimulatorView& view, const TextMetrics* textMetrics,
                       bool plotAdjustments) {
    int32_t axis = 0, edge = 0;
    Form form(Translator::Translate(U"Align", U"Title"));
    AddAxisChoice(form, axis);
    // Position 1, Centre, becomes Edge(1), so this order is bound to its enumeration too.
    form.AddChoice(
        Translator::Translate(U"Align", U"Edge"), edge,
        {Translator::Translate(U"Align", U"Minimum"), Translator::Translate(U"Align", U"Centre"),
         Translator::Translate(U"Align", U"Maximum")});
    if (form.Show(owner)) {
        AlignOperation::Execute(*view.GetProject(), GetExtentOptions(view, textMetrics), Axis(axis),
                                AlignOperation::Edge(edge),
                                GetTransformationTarget(view, plotAdjustments));
    }
}

void SpreadEvenDialog::Show(WindowHandle owner, SimulatorView& view, const TextMetrics* textMetrics,
                            bool plotAdjustments) {
    int32_t axis = 0;
    Form form(Translator::Translate(U"SpreadEven", U"Title"));
    AddAxisChoice(form, axis);
    if (form.Show(owner)) {
        SpreadEvenOperation::Execute(*view.GetProject(), GetExtentOptions(view, textMetrics),
                                     Axis(axis), GetTransformationTarget(view, plotAdjustments));
    }
}

}  // namespace UI::Dialogs
