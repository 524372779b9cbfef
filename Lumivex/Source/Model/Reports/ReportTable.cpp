/*
 * Reads and writes a table across file versions that know different columns. On writing, keys that
 * the target version lacks for the table's sources are left out; on reading, an old column is
 * split into two and sorting by counts is removed. Sources have to be visited first, because the
 * test of the other keys depends on them. Columns and sorting are stored as records or bare keys,
 * depending on the version.
 */
#include "Model/Reports/ReportTable.h"

#include <algorithm>
#include <vector>

namespace Model::Reports {

using namespace Base;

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
    // Asked only for versions before firstVersion; by default the key was known for no sources.
    bool (*wasKnownFor)(const Keys& sources) = [](const Keys&) { return false; };
};
template <uint32_t... wanted>
bool ContainsAny(const Keys& sources) {
    return (Contains(sources, wanted) || ...);
}
// A key may have several entries and must pass each. With trusses alone, 0x10001 passes from
// 2024000006 on: the entry for trusses is met by version, the one for all sources by its test. At
// 2024000005 the entry for trusses fails.
constexpr ColumnHistory columnHistories[] = {
    {0x10003, firstVersionWithThirdColumnInAllSources,
     [](const Keys& sources) { return !Contains(sources, 0x40000); }},
    {0x1000F, firstVersionWithNewestColumns},
    {0x10010, firstVersionWithNewestColumns},
    {0x10001, firstVersionWithFirstColumnInAllSources,
     [](const Keys& sources) {
         // Trusses count only as the first source, the other two at any place.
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
void VisitKeys(RecordVisitor& record, Keys& keys, Predicate isWritable) {
    Core::Types::Collections::ValBuffer<uint32_t> stored;
    for (const uint32_t key : keys) {
        if (record.IsWriting() && isWritable(key))
            stored.Append(key);
    }
    // The buffer is empty here when reading and gets filled. When writing, the keys of the table
    // stay whole, even those left out of the file.
    record.VisitBuffer(stored);
    if (record.SetsValues())
        keys = {stored.begin(), stored.end()};
}

Keys SplitColumn(const Keys& oldKeys) {
    Keys keys;
    for (const uint32_t key : oldKeys) {
        keys.push_back(key);
        // The second half goes right behind the first to keep the order: {2, 0x10007, 5} becomes
        // {2, 0x10007, 0x1000D, 5}.
        if (key == Column::splitFirst)
            keys.push_back(Column::splitSecond);
    }
    return keys;
}

// As records, or their keys alone, which `add` makes columns of.
template <typename Node, typename Predicate, typename Function>
void VisitColumns(RecordVisitor& record, DocumentNodeList<Node>& columns, bool asRecords,
                  Predicate isWritable, Function add) {
    if (asRecords && record.SetsValues())
        return record.VisitList(columns);
    Keys keys;
    for (const Node* column : columns)
        keys.push_back(column->Key);
    if (!asRecords) {
        VisitKeys(record, keys, isWritable);
        // Bare keys come only from versions before 2021000025, so they need the split without a
        // further test.
        if (record.SetsValues())
            add(SplitColumn(keys));
        return;
    }
    // The count must match the records that follow, so both use the same test: three columns with
    // one unknown give 2 and two records.
    uint32_t count = uint32_t(std::ranges::count_if(keys, isWritable));
    record.Visit(count);
    for (Node* column : columns) {
        if (isWritable(column->Key))
            column->VisitRecord(record);
    }
}

}  // namespace

ReportTable::ReportTable(Project* project) : RecordedItem(project, NodeType::ReportTable) {}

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
    // A key without an entry passes for every version.
    return std::ranges::all_of(columnHistories, [&](const ColumnHistory& history) {
        return key != history.key || version >= history.firstVersion ||
               history.wasKnownFor(sources);
    });
}

void ReportTable::VisitRecord(RecordVisitor& record) {
    const auto isWritable = [&](uint32_t key) {
        return IsColumnKeyWritable(key, Sources, record.GetVersion());
    };
    record.VisitItem(*this);
    VisitKeys(record, Sources.Edit(), [&](uint32_t source) {
        return source != newestSource || record.Has(firstVersionWithNewestSource);
    });
    VisitColumns(record, Columns, record.Has(firstVersionWithColumnRecords), isWritable,
                 [&](const Keys& keys) { AddColumns(keys); });
    VisitKeys(record, Grouping.Edit(), isWritable);
    VisitColumns(record, Sorting, record.Has(firstVersionWithSortingRecords), isWritable,
                 [&](const Keys& keys) { AddSorting(keys); });
    VisitKeys(record, Filtering.Edit(), isWritable);
    if (record.Has(firstVersionWithSecondText))
        record.Visit(SecondText);
    record.Visit(Title);
    // What follows changes the table, which writing must not do.
    if (record.IsWriting())
        return;
    if (!record.Has(firstVersionWithSplitColumn))
        Filtering.Edit() = SplitColumn(Filtering);
    // Goes backwards so that a deletion does not shift the indexes still to come. Sorting read as
    // records has not passed through AddSorting, which skips counts.
    for (uint32_t index = Sorting.GetCount(); index-- > 0;) {  // counts cannot be sorted by
        if (Sorting[index]->Key == Column::count)
            Sorting.DeleteAt(index);
    }
}

}  // namespace Model::Reports
