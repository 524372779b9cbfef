/*
 * Keeps a group of fixtures as a list of entries that each refer to one fixture, and stores the
 * members by identifier. An entry lives only as long as its reference: when that is cleared, the
 * group removes the entry itself. Loading looks the identifiers up in the context, so the fixtures
 * have to be registered there before the groups are read.
 */
#include "Model/Base/Fixtures/FixtureGroup.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;

FixtureGroup::FixtureEntry::FixtureEntry(Project* project, Base::Fixture& fixture)
    : ProjectItem(project, NodeType::FixtureGroupEntry) {
    Fixture.Set(&fixture, false);
}

FixtureGroup::FixtureGroup(Project* project) : ProjectItem(project, NodeType::FixtureGroup) {}

void FixtureGroup::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    // The base class is told first, while the entry is still in the list; the code below may
    // remove it.
    ProjectItem::NotifyChildPropertyChanged(child, change);
    if (!IsAttached() || !change.recorded || child.GetType() != NodeType::FixtureGroupEntry)
        return;
    const auto& entry = static_cast<const FixtureEntry&>(child);
    // A reference that changes to another fixture keeps its entry; only an empty one leads to the
    // removal.
    if (change.id == entry.Fixture.GetId() && !entry.Fixture)
        Entries.RemoveAt(Entries.IndexOf(&entry));
}

void FixtureGroup::Serialize(ProjectSerializationContext& context,
                             Core::IO::StreamWriter& writer) const {
    // A member that the file lacks would make it unreadable.
    std::vector<Uuid> members;
    // The members are collected before anything is written because their count precedes them. Of
    // five entries with one empty reference and one fixture that cannot be saved, the count is 3
    // and three identifiers follow.
    for (const FixtureEntry* entry : Entries) {
        if (entry->Fixture && entry->Fixture->CanSerialize(context))
            members.push_back(entry->Fixture->Identifier);
    }
    writer.WriteUuid(Identifier);
    writer.WriteUInt32(uint32_t(Number));
    writer.WriteString(Name);
    writer.WriteUInt32(uint32_t(members.size()));
    for (const Uuid& member : members)
        writer.WriteUuid(member);
}

std::unique_ptr<FixtureGroup> FixtureGroup::Deserialize(ProjectDeserializationContext& context,
                                                        Core::IO::StreamReader& reader,
                                                        Project* project) {
    auto group = std::make_unique<FixtureGroup>(project);
    group->Identifier = reader.ReadUuid();
    // The number is stored unsigned, and the cast back restores a negative one.
    group->Number.Edit() = int32_t(reader.ReadUInt32());
    group->Name.Edit() = reader.ReadString();
    for (uint32_t left = reader.ReadUInt32(); left > 0; --left) {
        const Uuid member = reader.ReadUuid();
        // Asked after each identifier, so that one from a failed read is not looked up and a
        // damaged count cannot keep the loop going.
        if (context.HasFailedWith(reader))
            break;
        // An unknown member is only counted as dropped for versions in which identifiers may
        // repeat; for others it is an error of the whole file.
        if (const auto found = context.Fixtures.find(member); found != context.Fixtures.end()) {
            group->Entries.AddWithoutUndo(std::make_unique<FixtureEntry>(project, *found->second));
        } else if (MayRepeatFixtureIdentifiers(context.Version)) {
            ++context.DroppedFixtureGroupEntries;
        } else {
            context.SetError(String::FormatWithString(U"Unresolved fixture group fixture '{0}'.",
                                                      member.ToString())
                                 .ToString());
        }
    }
    // After a failure the group built so far is destroyed on return, and the caller gets null.
    return context.HasFailedWith(reader) ? nullptr : std::move(group);
}

}  // namespace Model::Base
