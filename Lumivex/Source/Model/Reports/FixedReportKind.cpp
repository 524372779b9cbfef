/*
 * Turns the records of a few fixed kinds of report into tables of the general Report. Find gives
 * the entry for a number or tag, and the entry's function reads the record and describes the
 * tables as layouts, which AddTable builds. Many fields are visited without a tag and some exist
 * only from a certain version on, so the order of the Visit calls must follow the record exactly.
 * A field has to be read even when its value is not needed.
 */
#include "Model/Reports/FixedReportKind.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <vector>

#include "Model/Reports/Report.h"
#include "Model/Reports/ReportTable.h"

namespace Model::Reports {

using Base::RecordVisitor;
using Core::Types::String;

namespace {

// These are handed to Has, which decides whether a field is in the record at all. A wrong one
// would shift the reading of the fields after it.
constexpr uint32_t firstVersionWithoutSpareText = 240000001;
constexpr uint32_t firstVersionWithColumnSwitches = 240000002;
constexpr uint32_t firstVersionWithSixthSwitch = 240000006;
constexpr uint32_t firstVersionWithSeventhSwitch = 2019000017;

// Lists of keys for one table. A list that is left out stays empty.
struct Layout {
    Keys sources, columns, sorting, grouping, filtering;
};

ReportTable& AddTable(Report& report, const Layout& layout) {
    auto table = std::make_unique<ReportTable>(report.GetProject());
    table->Sources.Edit() = layout.sources;
    table->AddColumns(layout.columns);
    table->AddSorting(layout.sorting);
    table->Grouping.Edit() = layout.grouping;
    table->Filtering.Edit() = layout.filtering;
    // The report takes ownership; the reference lets the caller still set the title.
    return *report.Tables.AddWithoutUndo(std::move(table));
}

void ReadEquipment(RecordVisitor& fields, Report& report) {
    struct Category {
        String switchTag, titleTag;
        std::vector<Layout> tables;
    };
    using Column::count;
    // Stands in the order of the record, since the loop below reads one switch and one title for
    // each entry. The last entry makes three tables from a single switch.
    static const Category categories[] = {
        {U"IncludeFixtures",
         U"FixturesText",
         {{{Source::fixtures}, {count, 2, 0x10006, 5, 6}, {2}}}},
        {U"IncludeFilters", U"FiltersText", {{{Source::filters}, {count, 2, 3}, {2, 3}}}},
        {U"IncludeGobos", U"GobosText", {{{Source::gobos}, {count, 2, 3}, {2, 3}}}},
        {U"IncludeAccessories",
         U"AccessoriesText",
         {{{Source::accessories}, {count, 2, 3}, {2, 3}}}},
        {U"IncludeTrusses", U"TrussesText", {{{Source::trusses}, {count, 2, 5}, {2}}}},
        {U"IncludeOthers",
         U"OthersText",
         {{{0x90000}, {count, 1, 2, 5, 6}, {2}},
          {{0xA0000}, {count, 2, 0x1000E}, {2}},
          {{0x40000}, {count, 1, 2, 5, 6}, {2}}}},
    };
    for (const Category& category : categories) {
        bool isIncluded = true;
        String title, unused;
        fields.Visit(isIncluded, category.switchTag);
        // Only the last category has this text between its switch and its title, and only in older
        // records. It is read and dropped to get to the title.
        if (&category == std::end(categories) - 1 && !fields.Has(firstVersionWithoutSpareText))
            fields.Visit(unused);
        fields.Visit(title, category.titleTag);
        // Tested after the title has been read; leaving earlier would make the next category start
        // at the wrong field.
        if (!isIncluded)
            continue;
        // Tables of the same category all get its title.
        for (const Layout& layout : category.tables)
            AddTable(report, layout).Title.Edit() = title;
    }
}

void ReadFixtures(RecordVisitor& fields, Report& report) {
    // The sort key of the record is an index into this: 0 sorts by 0x10001 and then 0x10004, 3 by
    // 0x10004 and then 0x10002.
    static const Keys sortings[] = {{0x10001, 0x10004}, {0x10002, 0x10004}, {2, 0x10004},
                                    {0x10004, 0x10002}, {0x10003, 0x10004}, {4, 0x10004},
                                    {0x10009, 0x10004}};
    // The columns that can be switched, in the order of the record.
    struct Switch {
        // A record older than firstVersion has no such switch, and isOnBefore stands in for it.
        uint32_t key, firstVersion;
        bool isOnBefore;
    };
    constexpr Switch switches[] = {
        {0x10006, firstVersionWithColumnSwitches, false},
        {0x10009, firstVersionWithSeventhSwitch, true},
        {0x10005, firstVersionWithColumnSwitches, false},
        {4, firstVersionWithColumnSwitches, true},
        {Column::splitFirst, firstVersionWithColumnSwitches, true},
        {0x10008, firstVersionWithColumnSwitches, true},
        {0x1000A, firstVersionWithSixthSwitch, false},
    };

    // Starts with all columns in the order of the table. Switches only take columns out, so their
    // own order, that of the record, does not matter here.
    Layout layout{{Source::fixtures},
                  {0x10001, 0x10002, 2, Column::fixtureNotes, 0x10006, 0x10009, 0x10003, 0x10004,
                   0x10005, 4, 0x1000A, Column::splitFirst, Column::splitSecond, 0x10008}};
    uint32_t sortKey = 0;
    fields.Visit(sortKey, U"SortKey");
    // A key past the end, 7 or more, leaves the table unsorted.
    if (sortKey < std::size(sortings))
        layout.sorting = sortings[sortKey];
    for (const Switch& column : switches) {
        bool isOn = column.isOnBefore;
        // A record with the column switches but neither of the later two gives five flags here.
        // Column 0x10009 then stays and 0x1000A goes.
        if (fields.Has(column.firstVersion))
            fields.Visit(isOn);
        if (!isOn)
            std::erase(layout.columns, column.key);
        // The two split columns share one switch, that of the first.
        if (!isOn && column.key == Column::splitFirst)
            std::erase(layout.columns, Column::splitSecond);
    }
    bool withNotesOnly = false, includeNotes = false;
    fields.Visit(withNotesOnly, U"WithNotesOnly");
    fields.Visit(includeNotes, U"IncludeNotes");
    // The filter wins over the other flag: with notes only, the column of notes stays even if
    // includeNotes is false.
    if (withNotesOnly)
        layout.filtering = {Column::fixtureNotes};
    else if (!includeNotes)
        std::erase(layout.columns, Column::fixtureNotes);
    AddTable(report, layout);
}

// Takes nothing from the record; the table is the same for each such report.
void ReadFrameLists(RecordVisitor&, Report& report) {
    AddTable(report, {.sources = {Source::frameLists},
                      .columns = {0x20001, 0x20002, 2},
                      .sorting = {0x20002},
                      .grouping = {0x20001}});
}

void ReadGrouped(RecordVisitor& fields, Report& report) {
    Layout layout{.sources = {Source::trusses, Source::fixtures, 0x90000, 0x40000},
                  .columns = {4, Column::count, 1, 2, 0x10006, 5, 6},
                  .sorting = {1, 2},
                  .grouping = {4},
                  .filtering = {4}};
    bool includeTrusses = false;
    fields.Visit(includeTrusses);
    // Trusses stand in the layout from the start and are taken out unless the record asks for
    // them.
    if (!includeTrusses)
        std::erase(layout.sources, Source::trusses);
    AddTable(report, layout);
}

// By their numbers.
constexpr FixedReportKind kinds[] = {
    {U"EquipmentReport", ReadEquipment},
    {U"FixturesReport", ReadFixtures},
    {U"FrameListsReport", ReadFrameLists},
    {nullptr, ReadGrouped},
};

}  // namespace

// The number is the position in the table, so entries must keep their places. 3 gives the grouped
// report, 4 gives null.
const FixedReportKind* FixedReportKind::Find(uint32_t number) {
    return number < std::size(kinds) ? &kinds[number] : nullptr;
}

const FixedReportKind* FixedReportKind::Find(const String& tag) {
    const auto found = std::ranges::find(kinds, tag, &FixedReportKind::Tag);
    // A null tag is refused because it could match the entry that has none, which is meant to be
    // found by number only.
    return tag.IsNull() || found == std::end(kinds) ? nullptr : found;
}

}  // namespace Model::Reports
