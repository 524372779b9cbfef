/*
 * Puts the fields shared by all fixtures through one list of visits, and the visitor decides
 * whether values are read or written and whether they are found by tag or by position. Without
 * tags the order of the visits and their version checks are the layout of the data, so moving one
 * changes what older files mean. Controllers come last. A copy skips this list, but VisitBinding
 * serves copies too.
 */
#include "Core/IO/BlockTree.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Media/MediaStreamBroker.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

// What files hold of every fixture.
namespace Model::Base {

using Core::IO::BlockTree;

constexpr uint32_t firstVersionWithPlotSymbolScale = 240000009;
constexpr uint32_t firstVersionWithExternalIdentifier = 2019000005;
constexpr uint32_t firstVersionWithPurpose = 2019000006;
constexpr uint32_t firstVersionWithRating = 2022000019;

constexpr uint32_t newestLibraryScheme = 25;

// Files hold its name only.
void Fixture::VisitBinding(RecordVisitor& fields, DocumentProperty<SourceBinding>& binding,
                           const Core::Types::String& tag) {
    // A copy takes the whole binding and must leave here, as the way below carries nothing but the
    // name.
    if (fields.IsCopying()) {
        binding.Edit() = fields.GetSource(binding);
        return;
    }
    Core::Types::String name = binding->Name.IsNull() ? Core::Types::String(U"") : binding->Name;
    fields.Visit(name, tag);
    if (fields.SetsValues())
        binding.Edit().Name = name;
}

// Also notes the fixture, for the groups and objects that name it.
IdentifierPolicy Fixture::GetIdentifierPolicy(ProjectDeserializationContext& context) {
    if (!GetProject())
        return {};
    // The first fixture with an identifier stays in the map, as emplace replaces nothing. For a
    // second one, a version that may repeat identifiers gets false and a count of 1; other
    // versions get true, and the map still leads to the first.
    return [&context, this](Core::Types::Uuid& identifier) {
        const bool isNew = context.Fixtures.emplace(identifier, this).second;
        if (isNew || !MayRepeatFixtureIdentifiers(context.Version))
            return true;
        ++context.DuplicateFixtureIdentifiers;
        return false;
    };
}

void Fixture::VisitRecord(RecordVisitor& record) {
    if (record.IsCopying())
        return;  // Assign has taken what a copy shares
    record.VisitObject(
        *this, record.IsWriting() ? IdentifierPolicy() : GetIdentifierPolicy(record.GetReading()));
    record.VisitLibraryLink(LibraryIdentifier, LibraryRevision, LibrarySchemeRevision,
                            LibrarySchemeRevisionRecognizedAtSave, newestLibraryScheme);
    record.Visit(Make, U"Make");
    record.Visit(Name, U"Name");
    // A field that the version lacks must not be visited, or a stream would give it the bytes of
    // the next one.
    if (record.Has(firstVersionWithRating))
        record.Visit(Rating);
    record.Visit(Weight, U"Weight");
    record.Visit(Channel, U"Channel");
    if (record.Has(firstVersionWithCircuitInAllFixtures))
        record.Visit(Circuit);
    if (record.Has(firstVersionWithPurpose))
        record.Visit(Purpose);
    if (!record.IsTagged())  // there the names of its element differ
        record.VisitChild(PlotSymbol);
    if (record.Has(firstVersionWithPlotSymbolScale))
        record.Visit(PlotSymbolScale);
    record.Visit(ConsoleIdentifier, U"ConsoleIdentifier");
    if (record.Has(firstVersionWithExternalIdentifier))
        record.Visit(ExternalIdentifier);
    VisitControllers(record);
}

void Fixture::VisitControllers(RecordVisitor& record) {
    if (record.IsTagged()) {
        record.GetElement().ForEachChildNamed(U"FixtureDMXController", [&](const BlockTree& child) {
            AddController().DeserializeBlockTree(record.GetReading(), child);
            return true;
        });
        return;
    }
    // When writing, this is the number to store; when reading, the visit replaces it. The loop
    // also ends at the first failure, so a damaged count can't keep adding controllers.
    uint32_t count = Controllers.GetCount();
    record.Visit(count);
    for (uint32_t index = 0; index < count && !record.HasFailed(); ++index) {
        if (record.SetsValues())
            AddController().Deserialize(record.GetReading(), record.GetReader());
        else
            Controllers[index]->Serialize(record.GetWriting(), record.GetWriter());
    }
}

// Tells whether the element is there, not whether it was good: a damaged symbol also gives true,
// but marks the context as failed.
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
