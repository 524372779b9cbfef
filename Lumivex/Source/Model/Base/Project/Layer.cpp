#include "Model/Base/Project/Layer.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

constexpr uint32_t firstVersionWithPaperTextColor = 2019000013;
constexpr uint32_t firstVersionWithUnselectableLayers = 2020000011;

Layer::Layer(Project* project) : ProjectItem(project, NodeType::Layer) {}

void Layer::VisitFields(FieldVisitor&& fields) {
    fields.Visit(Identifier, U"Identifier");
    fields.Visit(Name, U"Name");
    fields.Visit(ScreenColor, U"ScreenColor");
    fields.Visit(PaperWeight, U"PaperWeight");
    fields.Visit(PaperColor, U"PaperColor");
    fields.Visit(PaperSolidColor, U"PaperSolidColor");
    if (fields.GetVersion() >= firstVersionWithPaperTextColor)
        fields.Visit(PaperTextColor);
    else if (fields.IsReading())
        PaperTextColor.Edit() = PaperColor;
    fields.Visit(PaperPriority, U"PaperPriority");
    fields.Visit(Locked, U"Locked");
    if (fields.GetVersion() >= firstVersionWithUnselectableLayers)
        fields.Visit(Unselectable);
    fields.Visit(IncludeInReports, U"IncludeInReports");
    fields.Visit(FixtureInformation, U"FixtureInformation");
    fields.Visit(FixtureSimulation, U"FixtureSimulation");
}

std::unique_ptr<Layer> Layer::Clone(Project* target, bool keepIdentifier) {
    auto copy = std::make_unique<Layer>(target);
    const Core::Types::Uuid fresh = copy->Identifier;
    copy->VisitFields(FieldCopier(*copy, *this));
    if (!keepIdentifier)
        copy->Identifier = fresh;
    return copy;
}

void Layer::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    VisitFields(FieldWriter(writer, context.Version));
}

std::unique_ptr<Layer> Layer::Deserialize(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader, Project* project) {
    auto layer = std::make_unique<Layer>(project);
    layer->VisitFields(FieldReader(reader, context.Version));
    return context.HasFailedWith(reader) ? nullptr : std::move(layer);
}

std::unique_ptr<Layer> Layer::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& element,
                                                   Project* project) {
    if (element.GetName() != U"Layer")
        return nullptr;
    auto layer = std::make_unique<Layer>(project);
    layer->VisitFields(TaggedFieldReader(context, element));
    layer->PaperTextColor.Edit() = layer->PaperColor;  // newer than such files
    return context.HasFailed() ? nullptr : std::move(layer);
}

int Layer::NameComparer::Compare(const Layer* a, const Layer* b) const {
    return a->Name->CompareNatural(b->Name);
}

}  // namespace Model::Base
