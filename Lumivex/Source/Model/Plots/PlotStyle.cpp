/*
 * Stores the style of a plot: sizes of texts and symbols, and switches for what is annotated.
 * VisitRecord serves reading and writing alike, and its order of calls is the order in the file.
 * Values that an older file lacks are derived afterwards from those it has, so a plot from such a
 * file keeps one size or switch where there are now several. Changes to what is drawn are gathered
 * into styleChanged.
 */
#include "Model/Plots/PlotStyle.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Plots {

using namespace Base;

namespace {

// The numbers still grow where the digits change: 240000009 is below 2019000014.
constexpr uint32_t firstVersionWithOwnTextSizes = 230000012;
constexpr uint32_t firstVersionWithSymbolScale = 240000009;
constexpr uint32_t firstVersionWithMeasurementSize = 2019000014;
constexpr uint32_t firstVersionWithMeasurementSwitch = 2019000015;
constexpr uint32_t firstVersionWithGoboSwitch = 2021000026;

}  // namespace

PlotStyle::PlotStyle(Project* project) : RecordedItem(project, NodeType::PlotStyle) {}

// The defaults are made on the first call, belong to no project and are shared by all callers,
// hence the const.
const PlotStyle& PlotStyle::OrDefault(const PlotStyle* style) {
    static const PlotStyle defaults(nullptr);
    return style ? *style : defaults;
}

void PlotStyle::NotifyPropertyChanged(PropertyChange change) {
    ProjectItem::NotifyPropertyChanged(change);
    // Name is not in the list, so renaming a style sends no styleChanged. Neither is styleChanged
    // itself, which ends the recursion. A new property that affects the drawing has to be added
    // here.
    if (IsAttached() &&
        change.IsOneOf(TextSize, MeasurementTextSize, MeasurementSize, SymbolScale, SymbolTextSize,
                       SymbolSmallTextSize, ObjectAnnotations, MeasurementAnnotations,
                       SymbolAnnotations, TrussAnnotations, LightingFixtureFocus,
                       LightingFixtureFilters, LightingFixtureGobos, LightingFixtureOptics,
                       LightingFixtureUnit, LightingFixturePowerLocation, LightingFixtureWattage,
                       LightingFixtureChannel, LightingFixturePatch, LightingFixtureCircuit))
        NotifyPropertyChanged(change.WithId(styleChanged));
}

// Switches take one byte in tagged styles, and the version lets Has decide there as well.
RecordVisitor::TaggedForm PlotStyle::GetTaggedForm(const ProjectDeserializationContext& context) {
    return {.flagSize = sizeof(uint8_t), .version = context.Version};
}

void PlotStyle::VisitRecord(RecordVisitor& record) {
    record.VisitIdentifier(Identifier);
    record.Visit(Name, U"Name");
    if (record.Has(firstVersionWithOwnTextSizes)) {
        record.Visit(TextSize);
        record.Visit(MeasurementTextSize);
    }
    if (record.Has(firstVersionWithMeasurementSize))
        record.Visit(MeasurementSize);
    record.Visit(SymbolTextSize, U"RegularTextSize");
    record.Visit(SymbolSmallTextSize, U"SmallTextSize");
    // There is no substitute further down: a style from an older file keeps the scale it was made
    // with.
    if (record.Has(firstVersionWithSymbolScale))
        record.Visit(SymbolScale);
    record.Visit(ObjectAnnotations, U"ObjectAnnotations");
    if (record.Has(firstVersionWithMeasurementSwitch))
        record.Visit(MeasurementAnnotations);
    record.Visit(SymbolAnnotations, U"SymbolAnnotations");
    record.Visit(TrussAnnotations, U"TrussAnnotations");
    record.Visit(LightingFixtureFocus, U"LightingFixtureFocus");
    // Older files have one switch for both. With filters on and gobos off it is written as true,
    // and reading it turns both on.
    bool slotFrames = LightingFixtureFilters || LightingFixtureGobos;
    if (record.Has(firstVersionWithGoboSwitch)) {
        record.Visit(LightingFixtureFilters);
        record.Visit(LightingFixtureGobos);
    } else {
        record.Visit(slotFrames, U"LightingFixtureSlotFrames");
    }
    record.Visit(LightingFixtureOptics, U"LightingFixtureOptics");
    record.Visit(LightingFixtureUnit, U"LightingFixtureUnit");
    record.Visit(LightingFixturePowerLocation, U"LightingFixturePowerLocation");
    record.Visit(LightingFixtureWattage, U"LightingFixtureWattage");
    record.Visit(LightingFixtureChannel, U"LightingFixtureChannel");
    record.Visit(LightingFixturePatch, U"LightingFixturePatch");
    record.Visit(LightingFixtureCircuit, U"LightingFixtureCircuit");
    // What follows fills gaps after reading; while writing to an older version it would change the
    // style that is being saved.
    if (record.IsWriting())
        return;

    // This has to come before the next step, which builds on MeasurementTextSize. A file that has
    // only a SymbolTextSize of 8 gives 8 for both texts here and then 8 for MeasurementSize.
    if (!record.Has(firstVersionWithOwnTextSizes))
        TextSize.Edit() = MeasurementTextSize.Edit() = SymbolTextSize;
    if (!record.Has(firstVersionWithMeasurementSize))
        MeasurementSize.Edit() = MeasurementTextSize;
    if (!record.Has(firstVersionWithMeasurementSwitch))
        MeasurementAnnotations.Edit() = ObjectAnnotations;
    if (!record.Has(firstVersionWithGoboSwitch))
        LightingFixtureFilters.Edit() = LightingFixtureGobos.Edit() = slotFrames;
}

}  // namespace Model::Plots
