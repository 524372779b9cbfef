/*
 * Writes whole projects to bytes, reads them back and checks that nothing was lost. An Outline
 * reduces a project to node classes and numbered references, so that two projects in different
 * memory can be compared. The fixture's tests start from the filled sample project and go through
 * every class, many format versions and content that is cut short. The last test starts from the
 * tagged tree instead and then takes the same way through Write and Read.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>
#include <tuple>
#include <vector>

#include "Lumivex/Model/Base/Files/ProjectBytes.h"
#include "Lumivex/Model/Base/Files/SampleProject.h"
#include "Lumivex/Model/Base/Files/SampleTree.h"
#include "Support/PrintString.h"

namespace Model::Base {
namespace {

using namespace ProjectBytes;

// The nodes of a project in the order of its tree, and who refers to whom.
struct Outline {
    // The callback returns false for each node so that the search never stops early and visits the
    // whole tree. A node's place is the count of classes before it is added, so the first node
    // gets 0.
    explicit Outline(Project& project) {
        std::map<DocumentNode*, size_t> places;
        project.FindNode([&](DocumentNode& node) {
            places[&node] = classes.size();
            classes.push_back(node.GetType());
            return false;
        });
        for (const auto& [target, place] : places) {
            // Places have to be complete before this pass, since a referrer may stand anywhere in
            // the tree; at() throws if one is not in the tree at all. The map runs in the order of
            // addresses, which differs between projects, but the sorted set of triples does not
            // show it.
            target->EnumerateReferrers([&, place = place](DocumentNode& referrer, uint32_t id) {
                references.emplace(places.at(&referrer), id, place);
                referenceIds.insert(id);
            });
        }
    }
    size_t Count(NodeType type) const { return std::ranges::count(classes, type); }

    std::vector<NodeType> classes;
    std::set<std::tuple<size_t, uint32_t, size_t>> references;
    std::set<uint32_t> referenceIds;
};

class WholeProjectTest : public testing::Test {
protected:
    WholeProjectTest() { FillSampleProject(project); }

    Project project;
    Project::LoadResult result;
};

TEST_F(WholeProjectTest, EveryClassAndReferenceComesBack) {
    const Outline outline(project);
    const std::set<uint32_t> abstractOrUnused{0x04, 0x0D, 0x17, 0x18, 0x1E, 0x2F, 0x32, 0x36, 0x3B};
    // The class code is the upper half of a NodeType. The two sides must differ, so a code is
    // either present in the sample or on the list, but not both: 0x04 is listed, and finding such
    // a node would fail. A class numbered after PlotReferenceGrid is not covered until this bound
    // moves.
    for (uint32_t code = 1; code <= uint32_t(NodeType::PlotReferenceGrid) >> 16; ++code)
        EXPECT_NE(outline.Count(NodeType(code << 16)) > 0, abstractOrUnused.contains(code)) << code;
    EXPECT_EQ(outline.referenceIds.size(), 26u) << "one for each property that refers to a node";

    const auto read = Read(Write(project), result);
    ASSERT_TRUE(read) << testing::PrintToString(result.Message);
    EXPECT_EQ(Outline(*read).classes, outline.classes);
    EXPECT_EQ(Outline(*read).references, outline.references);
}

// With LUMIVEX_EXHAUSTIVE=N these two try every version and every Nth byte.
const char* const exhaustive = std::getenv("LUMIVEX_EXHAUSTIVE");

TEST_F(WholeProjectTest, EveryVersionComesBackToTheSameBytes) {
    std::vector<uint32_t> versions{220000000,  220000004,  230000014,  240000003,  2019000003,
                                   2020000008, 2021000006, 2022000003, 2023000013, 2023000014,
                                   2024000001, 2024000002, newest};
    for (const uint32_t release :
         {220000000u, 230000000u, 240000000u, 2019000000u, 2019001000u, 2019002000u, 2020000000u,
          2021000000u, 2022000000u, 2023000000u, 2024000000u}) {
        // Adds up to 30 builds for each release, such as 240000000 to 240000029, but stays below
        // newest. Versions that are already in the list are merely tried twice.
        for (uint32_t build = 0; exhaustive && build < 30 && release + build < newest; ++build)
            versions.push_back(release + build);
    }
    for (const uint32_t version : versions) {
        const Stream written = Write(project, version);
        const auto read = Read(written, result);
        ASSERT_TRUE(read) << version << " " << testing::PrintToString(result.Message);
        EXPECT_EQ(read->GetUndo().GetUndoCount(), 0u);
        // The colours that old files hold for stage objects have become materials.
        while (version < 240000018 && read->Materials.GetCount() > project.Materials.GetCount())
            read->Materials.DeleteAt(read->Materials.GetCount() - 1);
        // The yardstick is what was first written at this version, not the sample project itself,
        // so the comparison also holds for a version that cannot store everything.
        EXPECT_TRUE(Write(*read, version) == written) << version;
    }
}

// The address sanitizer sees what a reader leaves behind.
TEST_F(WholeProjectTest, ContentThatEndsAnywhereIsRefused) {
    // The cut is made in the unpacked content, which is then packed again, so that the content
    // reader meets the end and not only the unpacking. Reading the uncut content first shows that
    // a refusal below comes from the cut.
    const Stream content = Unpack(Write(project));
    ASSERT_TRUE(Read(Pack(content), result));
    // About a hundred cuts by default. A setting of 0 or one that is no number becomes 1, since a
    // step of 0 would never end the loop.
    const size_t step = exhaustive ? std::max(std::atoi(exhaustive), 1) : content.size() / 100;
    for (size_t length = 0; length < content.size(); length += step) {
        EXPECT_FALSE(Read(Pack(std::span(content).first(length)), result)) << length;
        EXPECT_EQ(result.Code, Project::LoadCode::Damaged);
    }
}

TEST(WholeTreeTest, EveryElementIsReadAndCanBeSaved) {
    const std::string tree = MakeSampleTree();
    Project::LoadCode code;
    const auto project = ReadTree(tree.data(), tree.size(), code);
    ASSERT_TRUE(project);
    const Outline outline(*project);
    for (const NodeType type :
         {NodeType::MediaPlayer, NodeType::FrameList, NodeType::Snapshot, NodeType::Group,
          NodeType::Static, NodeType::Measure, NodeType::Symbol, NodeType::LightingShape,
          NodeType::EffectFixture, NodeType::Smoke, NodeType::PlotImage, NodeType::PlotSymbolKey})
        EXPECT_GT(outline.Count(type), 0u) << std::hex << uint32_t(type);
    EXPECT_EQ(outline.Count(NodeType::LightingFixture), 2u);
    EXPECT_EQ(outline.Count(NodeType::PlotText), 10u);
    EXPECT_EQ(outline.Count(NodeType::Report), 3u);
    // The tree has 23 Selectable elements directly under Project: 8 written out and 15 from its
    // loop.
    EXPECT_EQ(project->Objects.GetCount(), 7u + 15 + 1) << "not what is of no known class";
    // The reference points forward in the tree, from the first object to the second.
    EXPECT_EQ(project->Objects[0]->MotionFixture.Get(), project->Objects[1]);
    EXPECT_EQ(outline.referenceIds.size(), 17u);
    EXPECT_EQ(project->GetUndo().GetUndoCount(), 0);

    Project::LoadResult result;
    const Stream written = Write(*project);
    const auto read = Read(written, result);
    ASSERT_TRUE(read);
    EXPECT_EQ(Outline(*read).references, outline.references);
    EXPECT_TRUE(Write(*read) == written);
}

}  // namespace
}  // namespace Model::Base
