#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Media/MediaStreamBroker.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

// What files hold of every fixture.
namespace Model::Base {

using Core::IO::BlockTree;

constexpr uint32_t firstVersionWithPlotSymbolScale = 240000009;
constexpr uint32_t firstVersionWithExternalIdentifier = 2019000005;
constexpr uint32_t firstVersionWithPurpose = 2019000006;
constexpr uint32_t firstVersionWithRating = 2022000019;

constexpr uint32_t newestLibraryScheme = 25;

void Fixture::VisitFields(FieldVisitor&& fields) {
    fields.VisitLibraryLink(LibraryIdentifier, LibraryRevision, LibrarySchemeRevision,
                            LibrarySchemeRevisionRecognizedAtSave, newestLibraryScheme);
    fields.Visit(Make, U"Make");
    fields.Visit(Name, U"Name");
    if (fields.GetVersion() >= firstVersionWithRating)
        fields.Visit(Rating);
    fields.Visit(Weight, U"Weight");
    fields.Visit(Channel, U"Channel");
    if (fields.GetVersion() >= firstVersionWithCircuitInAllFixtures)
        fields.Visit(Circuit);
    if (fields.GetVersion() >= firstVersionWithPurpose)
        fields.Visit(Purpose);
}

void Fixture::VisitFieldsBehindSymbol(FieldVisitor&& fields) {
    if (fields.GetVersion() >= firstVersionWithPlotSymbolScale)
        fields.Visit(PlotSymbolScale);
    fields.Visit(ConsoleIdentifier, U"ConsoleIdentifier");
    if (fields.GetVersion() >= firstVersionWithExternalIdentifier)
        fields.Visit(ExternalIdentifier);
}

// Files hold its name only.
void Fixture::VisitBinding(FieldVisitor& fields, DocumentProperty<SourceBinding>& binding,
                           const Core::Types::String& tag) {
    Core::Types::String name = binding->Name.IsNull() ? Core::Types::String(U"") : binding->Name;
    fields.Visit(name, tag);
    if (fields.IsReading())
        binding.Edit().Name = name;
}

// Also notes the fixture, for the groups and objects that name it.
IdentifierPolicy Fixture::GetIdentifierPolicy(ProjectDeserializationContext& context) {
    if (!GetProject())
        return {};
    return [&context, this](Core::Types::Uuid& identifier) {
        const bool isNew = context.Fixtures.emplace(identifier, this).second;
        if (isNew || !MayRepeatFixtureIdentifiers(context.Version))
            return true;
        ++context.DuplicateFixtureIdentifiers;
        return false;
    };
}

void Fixture::SerializeBase(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    Object::SerializeRecord(context, writer);
    VisitFields(FieldWriter(writer, context.Version));
    writer.WriteUInt8(bool(PlotSymbol));
    if (PlotSymbol)
        PlotSymbol->Serialize(context, writer);
    VisitFieldsBehindSymbol(FieldWriter(writer, context.Version));
    writer.WriteUInt32(Controllers.GetCount());
    for (const FixtureController* controller : Controllers)
        controller->Serialize(context, writer);
}

void Fixture::DeserializeBase(ProjectDeserializationContext& context,
                              Core::IO::StreamReader& reader) {
    Object::Deserialize(context, reader, GetIdentifierPolicy(context));
    VisitFields(FieldReader(reader, context.Version));
    if (reader.ReadUInt8() != 0)
        PlotSymbol.Set(PlotSymbol::Deserialize(context, reader, GetProject()), false);
    VisitFieldsBehindSymbol(FieldReader(reader, context.Version));
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left)
        AddController().Deserialize(context, reader);
}

void Fixture::DeserializeBaseBlockTree(ProjectDeserializationContext& context,
                                       const BlockTree& element) {
    Object::DeserializeBlockTree(context, element, GetIdentifierPolicy(context));
    VisitFields(TaggedFieldReader(context, element));
    VisitFieldsBehindSymbol(TaggedFieldReader(context, element));
    element.ForEachChildNamed(U"FixtureDMXController", [&](const BlockTree& child) {
        AddController().DeserializeBlockTree(context, child);
        return true;
    });
}

bool Fixture::ReadPlotSymbol(ProjectDeserializationContext& context, const BlockTree& element,
                             const Core::Types::String& name) {
    const BlockTree* child = element.FindChild(name);
    if (!child)
        return false;
    if (!PlotSymbol.Set(PlotSymbol::DeserializeBlockTree(context, *child, GetProject(), name),
                        false))
        context.SetError();
    return true;
}

}  // namespace Model::Base
