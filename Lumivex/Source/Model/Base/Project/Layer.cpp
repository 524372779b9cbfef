/*
 * Reads and writes the properties of a layer, fills in what older files lack, copies layers and
 * orders them by name.
 */
#include "Model/Base/Project/Layer.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

constexpr uint32_t firstVersionWithPaperTextColor = 2019000013;
constexpr uint32_t firstVersionWithUnselectableLayers = 2020000011;

Layer::Layer(Project* project) : RecordedItem(project, NodeType::Layer) {}

void Layer::VisitRecord(RecordVisitor& record) {
    record.VisitIdentifier(Identifier);
    record.Visit(Name, U"Name");
    record.Visit(ScreenColor, U"ScreenColor");
    record.Visit(PaperWeight, U"PaperWeight");
    record.Visit(PaperColor, U"PaperColor");
    record.Visit(PaperSolidColor, U"PaperSolidColor");
    if (record.Has(firstVersionWithPaperTextColor))
        record.Visit(PaperTextColor);
    // Older files have no text colour and get the paper colour for it, so this must come after
    // PaperColor has been read.
    if (record.IsReadingBefore(firstVersionWithPaperTextColor))
        PaperTextColor.Edit() = PaperColor;
    record.Visit(PaperPriority, U"PaperPriority");
    record.Visit(Locked, U"Locked");
    // When this is skipped for an older file, the property stays at its default.
    if (record.Has(firstVersionWithUnselectableLayers))
        record.Visit(Unselectable);
    record.Visit(IncludeInReports, U"IncludeInReports");
    record.Visit(FixtureInformation, U"FixtureInformation");
    record.Visit(FixtureSimulation, U"FixtureSimulation");
}

std::unique_ptr<Layer> Layer::Clone(Project* target, bool keepIdentifier) const {
    auto copy = RecordedItem::Clone(target);
    // A copy that keeps the identifier counts as the same item to a FilterSet, which compares
    // nothing else.
    if (keepIdentifier)
        copy->Identifier = Identifier;
    return copy;
}

int Layer::NameComparer::Compare(const Layer* a, const Layer* b) const {
    return a->Name->CompareNatural(b->Name);
}

}  // namespace Model::Base
