/*
 * Checks what the universe windows compute, without opening one: where cells and blocks lie, how
 * levels read, which devices form a group and which channels a slider writes. The tests of layout
 * and level text need no project. The others start from a fresh one with two universes, change it,
 * and read the result back from the universe, the selection or a cell's text. Some of them undo,
 * so the number of transactions before that matters.
 */
#include <gmock/gmock.h>

#include "Lumivex/Communication/TestProvider.h"
#include "Lumivex/UI/Windows/Universes/PatchedProject.h"
#include "Model/Base/Dmx/DmxInput.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Support/EditingHost.h"
#include "Support/PrintString.h"
#include "UI/Windows/Universes/ChannelGrid.h"
#include "UI/Windows/Universes/ExternalUniverseUIProperty.h"
#include "UI/Windows/Universes/LevelSlider.h"
#include "UI/Windows/Universes/UniverseStyle.h"

namespace UI::Windows {
namespace {

using namespace Model::Base;
using Core::Types::String;
using testing::ElementsAre;
using testing::FieldsAre;
using PatchChannel = UniversePatchable::PatchChannel;

PatchableGroup MakeGroup(uint16_t channel, size_t footprint) {
    return {.Channel = channel, .Channels = std::vector<PatchChannel>(footprint)};
}

// Left, top, width and text offset of each block
std::vector<std::array<int32_t, 4>> Describe(const ChannelGrid& grid) {
    std::vector<std::array<int32_t, 4>> blocks;
    for (const ChannelGrid::Block& block : grid.Blocks)
        blocks.push_back(
            {block.Area.Left, block.Area.Top, block.Area.GetWidth(), block.TextOffset});
    return blocks;
}

TEST(ChannelGrid, HasAsManyColumnsAsFit) {
    const ChannelGrid grid = ChannelGrid::Layout({}, 600, 1);
    ASSERT_EQ(grid.Cells.size(), 512u);
    // A column takes 54 pixels and a gap of 4. Ten make 4 + 10 * 58 = 584 and an eleventh would
    // need 642, so 512 cells fill 52 rows of 36 + 4 pixels.
    EXPECT_EQ(grid.Height, 4 + 52 * 40);
    // 51 full rows hold 510 cells, which leaves index 511 in the second column, at 4 + 58 = 62.
    EXPECT_EQ(grid.Cells[511], Support::MakeRect({62, 4 + 51 * 40}, {54, 36}));
    EXPECT_EQ(ChannelGrid::Layout({}, 1200, 2).Height, 2 * grid.Height);
    // A single column needs 4 + 54 + 4 = 62 pixels. One pixel less gives no layout, hence the
    // height of 0.
    EXPECT_EQ(ChannelGrid::Layout({}, 61, 1).Height, 0);
    EXPECT_EQ(ChannelGrid::Layout({}, 62, 1).Cells.size(), 512u);
}

TEST(ChannelGrid, BlocksGoOnInTheNextRowAndMoveUpToFreeLanes) {
    const PatchableGroup groups[] = {MakeGroup(7, 2), MakeGroup(8, 16), MakeGroup(9, 1)};
    const ChannelGrid grid = ChannelGrid::Layout(groups, 600, 1);
    using Block = std::array<int32_t, 4>;
    // The second group shares column 8 with the first, so it drops to the lane 16 pixels lower;
    // the third starts at column 9, where the upper lane is free again. Two of the 16 channels fit
    // in the first row, ten in the next and four in the last. The last number is the width already
    // shown in earlier rows: 2 * 58 = 116, then 116 + 10 * 58 = 696.
    EXPECT_THAT(Describe(grid),
                ElementsAre(Block{412, 38, 108, 0}, Block{470, 54, 116, 0}, Block{528, 38, 50, 0},
                            Block{0, 110, 584, 116}, Block{0, 166, 228, 696}));
    EXPECT_EQ(grid.FindChannel({480, 10}), 8);
    EXPECT_EQ(grid.FindChannel({480, 60}), std::nullopt) << "on a block";
    EXPECT_EQ(grid.FindChannel({60, 10}), std::nullopt) << "between two cells";
}

TEST(UniverseStyle, PercentagesAreRoundedExactly) {
    for (const uint32_t maximum : {255, 65535}) {
        for (uint32_t level = 0; level <= maximum; ++level)
            ASSERT_EQ(UniverseStyle::FormatLevel(level, maximum, false).ToInteger(),
                      std::lround(100.0 * level / maximum));
    }
    EXPECT_EQ(UniverseStyle::FormatLevel(127, 255, false), String(U"50 %"));
    EXPECT_EQ(UniverseStyle::FormatLevel(33023, 65535, true), String(U"33023"));
}

class UniverseContentTest : public testing::Test, protected PatchedProject {};

TEST_F(UniverseContentTest, DevicesOfOneAddressAndModeAreOneGroup) {
    AddDevice(20, 3);
    AddDevice(10, 2);
    AddDevice(10, 4);
    AddDevice(10, 2);
    // Has no channels and so forms no group.
    AddDevice(30, 0);
    AddDevice(40, 1);
    project.GetUndo().Undo();
    std::vector<std::tuple<int, int, size_t>> found;
    for (const PatchableGroup& group : PatchableGroup::Collect(universe))
        found.emplace_back(group.Channel, group.GetFootprint(), group.Members.size());
    EXPECT_THAT(found, testing::UnorderedElementsAre(FieldsAre(10, 2, 2), FieldsAre(10, 4, 1),
                                                     FieldsAre(20, 3, 1)));
    // The matcher above ignores order. The device at 20 was added first, yet its group must come
    // last, after those at 10.
    EXPECT_EQ(std::get<0>(found.back()), 20);
}

TEST_F(UniverseContentTest, ClicksSelectCamerasOfViewsAndOfTheSceneToo) {
    Camera* const cameras[] = {
        project.SimulatorViews.Add(SimulatorView::CreateDefault(&project, 0, {0, 0, 10}, {}))
            ->Camera.Get(),
        project.Objects.Add(std::make_unique<Camera>(&project))};
    for (Camera* camera : cameras)
        camera->Patch.Set(&universe, 100, false);
    ReportItem& dimmer = AddDevice(0, 1);
    std::vector<PatchableGroup> groups = PatchableGroup::Collect(universe);
    ASSERT_EQ(groups.size(), 2u);
    // Select works on the devices, so CountSelection has to bring the counts in the groups up to
    // date before they are read.
    const auto click = [&](size_t group, bool toggle) {
        groups[group].Select(universe, toggle);
        PatchableGroup::CountSelection(universe, groups);
        return std::pair(groups[0].SelectedCount, groups[1].SelectedCount);
    };
    EXPECT_THAT(click(0, false), FieldsAre(1, 0));
    EXPECT_THAT(click(1, true), FieldsAre(1, 2));
    EXPECT_THAT(click(1, false), FieldsAre(1, 2)) << "so that all can be dragged";
    EXPECT_THAT(click(1, true), FieldsAre(1, 0));
    EXPECT_THAT(click(1, false), FieldsAre(0, 2));
    EXPECT_FALSE(dimmer.Selected);
}

TEST_F(UniverseContentTest, ASliderWritesOnlyChannelsOfItsDevice) {
    const struct {
        uint16_t start;
        // Distance from the coarse channel to its fine one: 10 with 1 gives 11. With -1 or 2 it
        // leaves the group of two, with 0 it meets itself, and 511 + 1 lies past the end of the
        // universe, so there is no fine channel.
        int32_t partner;
        std::optional<uint16_t> fine;
    } cases[] = {{10, 1, 11}, {10, -1, {}}, {10, 0, {}}, {10, 2, {}}, {511, 1, {}}};
    for (const auto& [start, partner, fine] : cases) {
        const PatchableGroup group{
            .Channel = start,
            .Channels = {{U"Pan", PatchChannel::Coarse, partner}, {U"Fine", PatchChannel::Fine}}};
        EXPECT_EQ(LevelChannels::Find(group, 0)->fine, fine) << start << " " << partner;
        EXPECT_FALSE(LevelChannels::Find(group, 1));
    }
    EXPECT_FALSE(LevelChannels::Find(MakeGroup(511, 2), 1));

    const LevelChannels narrow{5}, wide{10, 11};
    narrow.SetValue(universe, 0.5f);
    EXPECT_EQ(universe.GetEffectiveLevels()[5], 128);
    wide.SetValue(universe, 33023 / 65535.0f);
    // Writing back what was read must change nothing: 33023 is 128 * 256 + 255, and the loss of a
    // single step would show in the lower byte.
    wide.SetValue(universe, wide.GetValue(universe));
    EXPECT_EQ(universe.GetEffectiveLevels()[10] * 256 + universe.GetEffectiveLevels()[11], 33023);
}

TEST_F(UniverseContentTest, AddedUniversesTakeFreeNumbers) {
    namespace Operation = Model::Operations::AddUniversesOperation;
    Operation::Execute(project, 2);
    project.DmxUniverses.RemoveAt(1);
    const DmxUniverse& added = *Operation::Execute(project, 1).front();
    // Four universes were made, and the number that RemoveAt freed is not used again.
    EXPECT_EQ(added.PatchBase, 5);
    EXPECT_EQ(added.Name.Get(), String(U"5"));
    EXPECT_EQ(Operation::GetNextNumber(project), 6);
    // The third argument numbers the names only. The second name passes INT32_MAX, so it has to be
    // counted in a wider type than int32_t.
    const DmxUniverse& last = *Operation::Execute(project, 2, INT32_MAX).back();
    EXPECT_EQ(last.PatchBase, 7);
    EXPECT_EQ(last.Name.Get(), String(U"2147483648"));
    project.GetUndo().Undo();
    EXPECT_EQ(project.DmxUniverses.GetCount(), 4u);
}

TEST_F(UniverseContentTest, TheSourceIsShownChosenAndBroughtBackByUndo) {
    using Communication::Base::Universe;
    Communication::Base::CommunicationManager manager;
    TestProvider& provider = AddTestProvider(manager);
    Universe first(provider, {U"First", U"1", U"K0", 0}),
        other(provider, {U"Other", U"2", U"K7", 7});
    DmxInput input(project, manager);
    ExternalUniverseUIProperty cell(U"Source", universe, input, manager, nullptr);
    const auto show = [&] {
        input.Update();
        return cell.GetText();
    };
    EXPECT_EQ(show(), String(U"(automatic)"));
    manager.AddUniverse(first);
    manager.AddUniverse(other);
    EXPECT_EQ(show(), String(U"(First)"));
    EditingHost(cell).choice.commit(3);
    EXPECT_EQ(show(), String(U"Other"));
    EXPECT_EQ(EditingHost(cell).choice.selected, 3);
    EditingHost(cell).choice.commit(1);
    EXPECT_EQ(show(), String(U""));
    project.GetUndo().Undo();
    EXPECT_EQ(show(), String(U"Other"));
    manager.RemoveUniverse(other);
    EXPECT_EQ(show(), String(U"Searching.."));
    // The universe is destroyed before the manager, so it is taken out while it exists.
    manager.RemoveUniverse(first);
}

}  // namespace
}  // namespace UI::Windows
