#include "Model/Plots/PlotStyle.h"

#include "Core/IO/BlockTree.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Plots {

using namespace Base;

namespace {

constexpr uint32_t firstVersionWithOwnTextSizes = 230000012;
constexpr uint32_t firstVersionWithSymbolScale = 240000009;
constexpr uint32_t firstVersionWithMeasurementSize = 2019000014;
constexpr uint32_t firstVersionWithMeasurementSwitch = 2019000015;
constexpr uint32_t firstVersionWithGoboSwitch = 2021000026;

}  // namespace

PlotStyle::PlotStyle(Project* project) : ProjectItem(project, NodeType::PlotStyle) {}

const PlotStyle& PlotStyle::OrDefault(const PlotStyle* style) {
    static const PlotStyle defaults(nullptr);
    return style ? *style : defaults;
}

void PlotStyle::NotifyPropertyChanged(PropertyChange change) {
    ProjectItem::NotifyPropertyChanged(change);
    if (IsAttached() && change.id >= TextSize.GetId() &&
        change.id <= LightingFixtureCircuit.GetId())
        NotifyPropertyChanged(change.WithId(styleChanged));
}

void PlotStyle::VisitFields(FieldVisitor&& fields, uint32_t version) {
    fields.Visit(Identifier, U"Identifier");
    fields.Visit(Name, U"Name");
    if (version >= firstVersionWithOwnTextSizes) {
        fields.Visit(TextSize);
        fields.Visit(MeasurementTextSize);
    }
    if (version >= firstVersionWithMeasurementSize)
        fields.Visit(MeasurementSize);
    fields.Visit(SymbolTextSize, U"RegularTextSize");
    fields.Visit(SymbolSmallTextSize, U"SmallTextSize");
    if (version >= firstVersionWithSymbolScale)
        fields.Visit(SymbolScale);
    fields.Visit(ObjectAnnotations, U"ObjectAnnotations");
    if (version >= firstVersionWithMeasurementSwitch)
        fields.Visit(MeasurementAnnotations);
    fields.Visit(SymbolAnnotations, U"SymbolAnnotations");
    fields.Visit(TrussAnnotations, U"TrussAnnotations");
    fields.Visit(LightingFixtureFocus, U"LightingFixtureFocus");
    bool slotFrames = LightingFixtureFilters || LightingFixtureGobos;
    if (version >= firstVersionWithGoboSwitch) {
        fields.Visit(LightingFixtureFilters);
        fields.Visit(LightingFixtureGobos);
    } else {
        fields.Visit(slotFrames, U"LightingFixtureSlotFrames");
    }
    fields.Visit(LightingFixtureOptics, U"LightingFixtureOptics");
    fields.Visit(LightingFixtureUnit, U"LightingFixtureUnit");
    fields.Visit(LightingFixturePowerLocation, U"LightingFixturePowerLocation");
    fields.Visit(LightingFixtureWattage, U"LightingFixtureWattage");
    fields.Visit(LightingFixtureChannel, U"LightingFixtureChannel");
    fields.Visit(LightingFixturePatch, U"LightingFixturePatch");
    fields.Visit(LightingFixtureCircuit, U"LightingFixtureCircuit");
    if (!fields.IsReading())
        return;

    if (version < firstVersionWithOwnTextSizes)
        TextSize.Edit() = MeasurementTextSize.Edit() = SymbolTextSize;
    if (version < firstVersionWithMeasurementSize)
        MeasurementSize.Edit() = MeasurementTextSize;
    if (version < firstVersionWithMeasurementSwitch)
        MeasurementAnnotations.Edit() = ObjectAnnotations;
    if (version < firstVersionWithGoboSwitch)
        LightingFixtureFilters.Edit() = LightingFixtureGobos.Edit() = slotFrames;
}

void PlotStyle::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    VisitFields(FieldWriter(writer, context.Version), context.Version);
}

std::unique_ptr<PlotStyle> PlotStyle::Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader,
                                                  Project* project) {
    auto style = std::make_unique<PlotStyle>(project);
    style->VisitFields(FieldReader(reader, context.Version), context.Version);
    return context.HasFailedWith(reader) ? nullptr : std::move(style);
}

std::unique_ptr<PlotStyle> PlotStyle::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& element,
                                                           Project* project) {
    if (element.GetName() != U"PlotStyle")
        return nullptr;
    auto style = std::make_unique<PlotStyle>(project);
    style->VisitFields(TaggedFieldReader(context, element, sizeof(uint8_t)), context.Version);
    return context.HasFailed() ? nullptr : std::move(style);
}

}  // namespace Model::Plots
