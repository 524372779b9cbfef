#include "Model/Reports/ReportTable.h"

#include <algorithm>
#include <vector>

#include "Core/IO/ReadBuffer.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Reports {

using namespace Base;
using Core::IO::StreamReader;
using Core::IO::StreamWriter;

namespace {

constexpr uint32_t firstVersionWithSecondText = 2021000022;
constexpr uint32_t firstVersionWithColumnRecords = 2021000023;
constexpr uint32_t firstVersionWithSortingRecords = 2021000024;
constexpr uint32_t firstVersionWithSplitColumn = 2021000025;
constexpr uint32_t firstVersionWithSixthColumnInAllSources = 2022000008;
constexpr uint32_t firstVersionWithNewestSource = 2022000012;
constexpr uint32_t firstVersionWithFirstColumnInTrusses = 2024000006;
constexpr uint32_t firstVersionWithFirstColumnInAllSources = 2024000009;
constexpr uint32_t firstVersionWithNewestColumns = 2024000014;
constexpr uint32_t firstVersionWithThirdColumnInAllSources = 2024000017;

constexpr uint32_t newestSource = 0xA0000;

bool Contains(const Keys& keys, uint32_t key) {
    return std::ranges::find(keys, key) != keys.end();
}

// Files before a version lack a column, or have it only for some tables.
struct ColumnHistory {
    uint32_t key;
    uint32_t firstVersion;
    bool (*wasKnownFor)(const Keys& sources) = [](const Keys&) { return false; };
};
template <uint32_t... wanted>
bool ContainsAny(const Keys& sources) {
    return (Contains(sources, wanted) || ...);
}
constexpr ColumnHistory columnHistories[] = {
    {0x10003, firstVersionWithThirdColumnInAllSources,
     [](const Keys& sources) { return !Contains(sources, 0x40000); }},
    {0x1000F, firstVersionWithNewestColumns},
    {0x10010, firstVersionWithNewestColumns},
    {0x10001, firstVersionWithFirstColumnInAllSources,
     [](const Keys& sources) {
         return ContainsAny<Source::fixtures, 0x80000>(sources) ||
                (!sources.empty() && sources.front() == Source::trusses);
     }},
    {0x10001, firstVersionWithFirstColumnInTrusses, ContainsAny<Source::fixtures, 0x80000>},
    {0x1000E, firstVersionWithNewestSource},
    {6, firstVersionWithSixthColumnInAllSources, ContainsAny<Source::fixtures, 0x90000, 0x40000>},
    {0x10001, firstVersionWithSplitColumn, ContainsAny<Source::fixtures>},
    {0x10003, firstVersionWithSplitColumn, ContainsAny<Source::fixtures>},
    {Column::splitSecond, firstVersionWithSplitColumn},
};

template <typename Predicate>
void WriteKeys(StreamWriter& writer, Keys keys, Predicate isWritable) {
    std::erase_if(keys, [&](uint32_t key) { return !isWritable(key); });
    writer.WriteUInt32(uint32_t(keys.size() * sizeof(uint32_t)));
    for (const uint32_t key : keys)
        writer.WriteUInt32(key);
}

template <typename Node, typename Predicate>
void WriteColumns(StreamWriter& writer, uint32_t version, const DocumentNodeList<Node>& columns,
                  bool asRecords, Predicate isWritable) {
    Keys keys;
    for (const Node* column : columns)
        keys.push_back(column->Key);
    if (!asRecords)
        return WriteKeys(writer, keys, isWritable);
    writer.WriteUInt32(uint32_t(std::ranges::count_if(keys, isWritable)));
    for (Node* column : columns) {
        if (!isWritable(column->Key))
            continue;
        column->Serialize(writer);
        column->VisitFields(FieldWriter(writer, version));
    }
}

Keys ReadKeys(ProjectDeserializationContext& context, StreamReader& reader) {
    Core::Types::Collections::ValBuffer<uint32_t> keys;
    ReadBuffer(context, reader, keys);
    return {keys.begin(), keys.end()};
}

Keys SplitColumn(const Keys& oldKeys) {
    Keys keys;
    for (const uint32_t key : oldKeys) {
        keys.push_back(key);
        if (key == Column::splitFirst)
            keys.push_back(Column::splitSecond);
    }
    return keys;
}

template <typename Node>
void ReadColumns(ProjectDeserializationContext& context, StreamReader& reader, Project* project,
                 DocumentNodeList<Node>& columns) {
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left) {
        auto column = std::make_unique<Node>(project, 0);
        column->Deserialize(context, reader, {});
        column->VisitFields(FieldReader(reader, context.Version));
        if (!std::is_same_v<Node, ReportSortingColumn> || column->Key != Column::count)
            columns.AddWithoutUndo(std::move(column));
    }
}

}  // namespace

ReportTable::ReportTable(Project* project) : ProjectItem(project, NodeType::ReportTable) {}

void ReportTable::AddColumns(const Keys& keys) {
    for (const uint32_t key : keys)
        Columns.AddWithoutUndo(std::make_unique<ReportColumn>(GetProject(), key));
}

void ReportTable::AddSorting(const Keys& keys) {
    for (const uint32_t key : keys) {
        if (key != Column::count)
            Sorting.AddWithoutUndo(std::make_unique<ReportSortingColumn>(GetProject(), key));
    }
}

bool ReportTable::IsColumnKeyWritable(uint32_t key, const Keys& sources, uint32_t version) {
    return std::ranges::all_of(columnHistories, [&](const ColumnHistory& history) {
        return key != history.key || version >= history.firstVersion ||
               history.wasKnownFor(sources);
    });
}

void ReportTable::Serialize(ProjectSerializationContext& context, StreamWriter& writer) {
    const uint32_t version = context.Version;
    const auto isWritable = [&](uint32_t key) {
        return IsColumnKeyWritable(key, Sources, version);
    };
    ProjectItem::Serialize(writer);
    WriteKeys(writer, Sources, [&](uint32_t source) {
        return source != newestSource || version >= firstVersionWithNewestSource;
    });
    WriteColumns(writer, version, Columns, version >= firstVersionWithColumnRecords, isWritable);
    WriteKeys(writer, Grouping, isWritable);
    WriteColumns(writer, version, Sorting, version >= firstVersionWithSortingRecords, isWritable);
    WriteKeys(writer, Filtering, isWritable);
    if (version >= firstVersionWithSecondText)
        writer.WriteString(SecondText);
    writer.WriteString(Title);
}

std::unique_ptr<ReportTable> ReportTable::Deserialize(ProjectDeserializationContext& context,
                                                      StreamReader& reader, Project* project) {
    const uint32_t version = context.Version;
    auto table = std::make_unique<ReportTable>(project);
    table->ProjectItem::Deserialize(context, reader, {});
    table->Sources.Edit() = ReadKeys(context, reader);
    if (version >= firstVersionWithColumnRecords)
        ReadColumns(context, reader, project, table->Columns);
    else
        table->AddColumns(SplitColumn(ReadKeys(context, reader)));
    table->Grouping.Edit() = ReadKeys(context, reader);
    if (version >= firstVersionWithSortingRecords)
        ReadColumns(context, reader, project, table->Sorting);
    else
        table->AddSorting(SplitColumn(ReadKeys(context, reader)));
    const Keys filtering = ReadKeys(context, reader);
    table->Filtering.Edit() =
        version >= firstVersionWithSplitColumn ? filtering : SplitColumn(filtering);
    if (version >= firstVersionWithSecondText)
        table->SecondText.Edit() = reader.ReadString();
    table->Title.Edit() = reader.ReadString();
    return context.HasFailedWith(reader) ? nullptr : std::move(table);
}

}  // namespace Model::Reports
