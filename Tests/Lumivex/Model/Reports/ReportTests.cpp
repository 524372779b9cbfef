/*
 * Writes reports at many file versions and reads them back, and turns records of older, fixed
 * report kinds into today's tables. The fixture sets up a project with a filter set and a sample
 * report, which the tests alter and pass through Write and Read. ReadOld and ReadTree build their
 * input by hand, the first as plain bytes and the second as a tree of tagged elements. Keys are
 * compared in order, so a column in the wrong place fails as well.
 */
#include <gtest/gtest.h>

#include <string>

#include "Lumivex/Model/Base/Drafting/Drafting.h"
#include "Lumivex/Model/Plots/SamplePages.h"

namespace Model::Reports {
namespace {

using namespace Base;
using namespace Records;
using Core::Types::Uuid;

// Accepts the lists of columns and of sorting entries alike, since all it needs of a node is its
// Key.
template <typename Node>
Keys GetKeys(const DocumentNodeList<Node>& columns) {
    Keys keys;
    for (const Node* column : columns)
        keys.push_back(column->Key);
    return keys;
}

class ReportTest : public testing::Test {
protected:
    // Of a fixed kind, in a file from before reports had identifiers.
    std::unique_ptr<Report> ReadOld(uint32_t version, uint32_t kind, const std::string& switches) {
        // The order of the bytes is the order of the old record: kind, two texts, the identifier
        // of the filter set, then whatever switches that kind has. The identifier has to belong to
        // a set in the project for the report to find it again.
        return Read<Report>(
            Bytes(kind) + Text("Old") + Text("") + Bytes(layers.Identifier) + switches, version,
            &project);
    }
    std::unique_ptr<Report> ReadTree(const std::string& bytes) {
        ProjectDeserializationContext context;
        return Report::DeserializeBlockTree(
            context, *Core::IO::BlockTree::ReadFromMemory(bytes.data(), uint32_t(bytes.size())),
            &project);
    }

    Project project;
    // Every member below project depends on one above it, so their order matters. The filter set
    // also has to exist before the sample report, which refers to it.
    FilterSet& layers = *project.LayerSets.AddWithoutUndo(std::make_unique<FilterSet>(&project));
    Report& report = Plots::AddSampleReport(project);
    ReportTable& table = *report.Tables[0];
};

TEST_F(ReportTest, ComesBackOnBothSidesOfEveryChangeOfARecord) {
    // Up to this version a report leaves no bytes at all.
    EXPECT_EQ(Write(report, 2020000002), "");
    for (const uint32_t change :
         {2020000005u, 2021000022u, 2021000023u, 2021000024u, 2023000001u, 2023000004u}) {
        // Each listed version is the first with a new layout, and the one before it is the last
        // with the old. If both wrote the same bytes, the entry would not mark a change.
        EXPECT_NE(Write(report, change - 1), Write(report, change));
        for (const uint32_t version : {change - 1, change}) {
            const auto read = Read<Report>(Write(report, version), version, &project);
            ASSERT_TRUE(read) << version;
            // Comparing the bytes written again, not the objects, leaves out whatever that version
            // cannot hold.
            EXPECT_EQ(Write(*read, version), Write(report, version)) << version;
            EXPECT_EQ(GetKeys(read->Tables[0]->Columns), GetKeys(table.Columns));
            EXPECT_EQ(read->LayerSet.Get(), &layers);
        }
    }
}

TEST_F(ReportTest, OlderFilesLackSomeColumns) {
    constexpr uint32_t fixtures = Source::fixtures, trusses = Source::trusses;
    // The first version depends on the sources as well as on the key: 0x10003 is writable from
    // 2021000025 for trusses but only from 2024000017 for fixtures together with 0x40000. Each row
    // is tested on both sides of its limit, so first - 1 has to fail and first has to pass.
    const struct {
        uint32_t key;
        Keys sources;
        uint32_t firstVersion;
    } columns[] = {
        {0x10003, {fixtures, 0x40000}, 2024000017},
        {0x10003, {trusses}, 2021000025},
        {0x1000F, {fixtures}, 2024000014},
        {0x10010, {fixtures}, 2024000014},
        {0x10001, {}, 2024000009},
        {0x10001, {0x40000, trusses}, 2024000009},
        {0x10001, {trusses}, 2024000006},
        {0x10001, {0x80000}, 2021000025},
        {0x1000E, {0xA0000}, 2022000012},
        {6, {trusses}, 2022000008},
        {0x1000D, {fixtures}, 2021000025},
    };
    for (const auto& [key, sources, first] : columns) {
        EXPECT_FALSE(ReportTable::IsColumnKeyWritable(key, sources, first - 1)) << key;
        EXPECT_TRUE(ReportTable::IsColumnKeyWritable(key, sources, first)) << key;
    }

    table.Sources.Edit() = {fixtures, 0xA0000};
    table.AddColumns({0x1000E, 0x10007, 0x1000D});
    table.Filtering.Edit() = {0x10007, 0x1000D};
    // The copy loses the source 0xA0000 and the column 0x1000E, while the remaining columns keep
    // their order and the filter stays whole.
    const auto read = Read<ReportTable>(Write(table, 2021000020), 2021000020, &project);
    EXPECT_EQ(read->Sources.Get(), Keys{fixtures});
    EXPECT_EQ(GetKeys(read->Columns), (Keys{0x10001, 2, 0x10003, 0x10007, 0x1000D}));
    EXPECT_EQ(read->Filtering.Get(), table.Filtering.Get());
}

TEST_F(ReportTest, NothingIsSortedByTheCount) {
    table.Sorting[0]->Key.Edit() = Column::count;
    // Both an old version and the newest must drop the entry, so the copy has no sorting left.
    for (const uint32_t version : {2021000023u, newest})
        EXPECT_TRUE(Read<ReportTable>(Write(table, version), version, &project)->Sorting.IsEmpty());
}

TEST_F(ReportTest, HugeCountsEndWithTheData) {
    // The data ends right after a count of 4294967295. Reading has to give up and return null when
    // the first element is missing, without relying on the count.
    const std::string head = Bytes(Uuid(), uint16_t{0});
    EXPECT_FALSE(Read<ReportTable>(head + Bytes(0, 0xFFFFFFFF), newest, &project));
    EXPECT_FALSE(Read<ReportTable>(head + Bytes(0, 0, 0, 0xFFFFFFFF), newest, &project));
    EXPECT_FALSE(
        Read<Report>(head + Text("") + Text("") + Bytes(Uuid(), 0xFFFFFFFF), 2020000003, &project));
}

TEST_F(ReportTest, EquipmentReportBecomesATableForEachCategory) {
    // Five pairs of a switch and a title, of which only the last is on.
    std::string switches;
    for (const bool isIncluded : {false, false, false, false, true})
        switches += Bytes(isIncluded) + Text(isIncluded ? "Steel" : "");
    // At 240000000 the record ends with a switch and two texts, and the second becomes a title. At
    // 240000001, further down, one text follows the switch.
    const auto read = ReadOld(240000000, 0, switches + Bytes(true) + Text("gone") + Text("Rest"));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->LayerSet.Get(), &layers);
    ASSERT_EQ(read->Tables.GetCount(), 4u);
    EXPECT_EQ(read->Tables[0]->Sources.Get(), Keys{Source::trusses});
    EXPECT_EQ(read->Tables[0]->Title.Get(), U"Steel");
    EXPECT_EQ(GetKeys(read->Tables[2]->Columns), (Keys{0xF000, 2, 0x1000E}));
    EXPECT_EQ(read->Tables[3]->Title.Get(), U"Rest");
    // With the last switch off only the Steel table remains, so that switch accounts for three of
    // the four tables above. The 8 tables of an element without tags fit this: five and three.
    EXPECT_EQ(ReadOld(240000001, 0, switches + Bytes(false) + Text(""))->Tables.GetCount(), 1u);
    EXPECT_EQ(ReadTree(Element("EquipmentReport"))->Tables.GetCount(), 8u);
}

TEST_F(ReportTest, OtherFixedKindsBecomeOneTable) {
    const auto tagged =
        ReadTree(Element("FixturesReport", {Tag("SortKey", 3), Tag("WithNotesOnly", 1)}));
    EXPECT_EQ(GetKeys(tagged->Tables[0]->Columns),
              (Keys{0x10001, 0x10002, 2, 0x1000B, 0x10009, 0x10003, 0x10004, 4, 0x10007, 0x1000D,
                    0x10008}));
    EXPECT_EQ(GetKeys(tagged->Tables[0]->Sorting), (Keys{0x10004, 0x10002}));
    EXPECT_EQ(tagged->Tables[0]->Filtering.Get(), Keys{0x1000B});

    // The leading 9 yields no sorting, unlike the SortKey of 3 above, which yields two entries.
    const auto switched = ReadOld(
        2019000017, 1, Bytes(9, true, false, true, false, false, false, true, false, false));
    EXPECT_EQ(GetKeys(switched->Tables[0]->Columns),
              (Keys{0x10001, 0x10002, 2, 0x10006, 0x10003, 0x10004, 0x10005, 0x1000A}));
    EXPECT_TRUE(switched->Tables[0]->Sorting.IsEmpty());

    EXPECT_EQ(ReadOld(240000000, 2, "")->Tables[0]->Grouping.Get(), Keys{0x20001});
    EXPECT_EQ(ReadTree(Element("FrameListsReport"))->Tables[0]->Sources.Get(), Keys{0x20000});
    EXPECT_EQ(ReadOld(240000000, 3, Bytes(false))->Tables[0]->Sources.Get(),
              (Keys{0x10000, 0x90000, 0x40000}));
    // A kind beyond the known ones and an element with an unknown name both give null instead of
    // an empty report.
    EXPECT_FALSE(ReadOld(240000000, 4, ""));
    EXPECT_FALSE(ReadTree(Element("Report")));
}

TEST_F(ReportTest, TellsOfChangesAnywhereInIt) {
    NewsCounter news(report, Report::reportChanged);
    // Neither the option nor the key of a column counts as news. From here on each Take follows a
    // single edit, so a failure points to the line above it.
    report.OptionValue.Set(1, true);
    table.Columns[0]->Key.Set(5, true);
    EXPECT_FALSE(news.Take());
    table.Columns[0]->Title.Set(U"Unit", true);
    EXPECT_TRUE(news.Take());
    table.Sorting[0]->Direction.Set(0, true);
    EXPECT_TRUE(news.Take());
    table.Grouping.Set({}, true);
    EXPECT_TRUE(news.Take());
    // This removes the set that layers refers to, so nothing after it may use layers.
    project.LayerSets.RemoveAt(0);
    EXPECT_TRUE(news.Take());
}

}  // namespace
}  // namespace Model::Reports
