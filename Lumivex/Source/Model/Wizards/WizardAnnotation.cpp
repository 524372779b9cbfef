/*
 * Derives the label of a stage object from its Unit and, for a Panel, its Circuit. The text is not
 * stored: GetShapes asks GetLabelText each time, and NotifyReferencedNodeChanged tells listeners
 * when one of the two sources has changed.
 */
#include "Model/Wizards/WizardAnnotation.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Objects/As.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Wizards/Panel.h"

namespace Model::Wizards {

using namespace Base;
using Core::Types::String;

// The constructor of Wizard calls this before the members of the derived class exist, so nothing
// of a Panel may be read here.
WizardAnnotation::WizardAnnotation(Wizard& owner)
    : Annotation(NodeType::WizardAnnotation, owner, Layout()) {}

void WizardAnnotation::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Annotation::NotifyReferencedNodeChanged(node, change);
    if (!IsAttached() || &node != &Owner)
        return;
    const auto* panel = As<Panel>(Owner);
    if (change.id == Owner.Unit.GetId() || (panel && change.id == panel->Circuit.GetId())) {
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
        NotifyPropertyChanged(change.WithId(textChanged));
    }
}

// The separator appears only between two filled texts: A1 and 3 give "A1, 3", while 3 alone stays
// "3".
String WizardAnnotation::GetLabelText() const {
    const auto* panel = As<Panel>(Owner);
    if (!panel || panel->Circuit->IsEmpty())
        return Owner.Unit;
    if (Owner.Unit->IsEmpty())
        return panel->Circuit;
    return String::Formatter(U"{0}, {1}")
        .AddArgument(Owner.Unit.Get())
        .AddArgument(panel->Circuit.Get())
        .ToString();
}

std::vector<LabelShape> WizardAnnotation::GetShapes(const ExtentQuery& query) const {
    const Plots::PlotStyle& style = Plots::PlotStyle::OrDefault(query.Style);
    if (!style.ObjectAnnotations)
        return {};
    return GetTextBox(query, GetLabelText(), style.TextSize);
}

}  // namespace Model::Wizards
