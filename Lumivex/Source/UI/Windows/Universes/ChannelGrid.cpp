/*
 * Lays out cells and blocks in one pass, row by row, and finds what lies at a point. Layout hands
 * its input to a GridBuilder that serves for one grid. Each row first continues the blocks left
 * open by the row above, then starts those of its own channels, and only then gets its cells, as
 * their height depends on the lanes used. A position in Cells is the zero-based channel, and
 * Block::Group is an index into the groups given.
 */
#include "UI/Windows/Universes/ChannelGrid.h"

#include <algorithm>

#include "Model/Base/Dmx/DmxUniverse.h"
#include "UI/Windows/Universes/UniverseStyle.h"

namespace UI::Windows {

using Support::MakeRect;
using Support::Point;

namespace {

constexpr int32_t channelCount = Model::Base::DmxUniverse::channelCount;

// Carries the state from row to row: grid.Height is the top of the row being built, lanes holds
// the groups still open, and next moves only forward, which is why the groups must be sorted.
// Build moves the grid out, so a builder is used once.
class GridBuilder {
public:
    GridBuilder(std::span<const PatchableGroup> groups, int32_t width, float dpiScale)
        : groups(groups), width(width), dpiScale(dpiScale) {}

    ChannelGrid Build() {
        // Without a column the loop below would never advance, and GetCellLeft would divide by
        // zero.
        if (columns <= 0)
            return {};
        grid.Height = spacing;
        for (int32_t first = 0; first < channelCount; first += columns)
            AddRow(first, std::min(first + columns, channelCount));
        return std::move(grid);
    }

private:
    // Rounds to the nearest pixel for lengths that are not negative: 5 at a scale of 1.5 gives 8,
    // at 1.25 it gives 6.
    int32_t Scale(int32_t length) const { return int32_t(length * dpiScale + 0.5f); }
    int32_t GetCellLeft(int32_t channel) const { return spacing + channel % columns * pitch; }

    void AddRow(int32_t first, int32_t end) {
        // No lane is null here, since the previous row erased the free ones; AddBlock dereferences
        // them.
        for (size_t lane = 0; lane < lanes.size(); ++lane)
            AddBlock(lane, first);
        for (int32_t channel = first; channel < end; ++channel) {
            for (; next < groups.size() && groups[next].Channel == channel; ++next)
                AddBlock(TakeLane(groups[next]), channel);
            // Frees lanes after the blocks of this channel are placed, so a lane can be reused
            // from the next channel on. A group at channel 3 with a footprint of 2 is freed at
            // channel 4, as 3 + 2 <= 5.
            for (const PatchableGroup*& group : lanes) {
                if (group && group->Channel + group->GetFootprint() <= channel + 1)
                    group = nullptr;
            }
        }
        const int32_t height = cellHeight + padding + int32_t(lanes.size()) * laneHeight;
        for (int32_t channel = first; channel < end; ++channel)
            grid.Cells.push_back(
                MakeRect({GetCellLeft(channel), grid.Height}, {cellWidth, height}));
        grid.Height += height + spacing;
        // Groups that go on close ranks: lanes of {null, A} become {A}, and A continues one lane
        // higher up.
        std::erase(lanes, nullptr);
    }

    size_t TakeLane(const PatchableGroup& group) {
        // Takes the first free lane. If there is none, find gives the end, and the resize adds one
        // lane.
        const size_t lane = std::ranges::find(lanes, nullptr) - lanes.begin();
        lanes.resize(std::max(lanes.size(), lane + 1));
        lanes[lane] = &group;
        return lane;
    }

    // From this channel on. Where it goes on from or to another row, it reaches the edge.
    void AddBlock(size_t lane, int32_t channel) {
        const PatchableGroup& group = *lanes[lane];
        const int32_t shown = channel - group.Channel;
        const int32_t start = shown > 0 ? 0 : GetCellLeft(channel);
        // With a pitch of 44, cells 40 wide and a padding of 3, a new block of 3 channels wants 2
        // * 44 + 40 - 6 = 122 pixels.
        const int32_t wanted = (group.GetFootprint() - shown - 1) * pitch + cellWidth -
                               2 * padding + (shown > 0 ? spacing : 0);
        const Point corner{shown > 0 ? 0 : start + padding,
                           grid.Height + cellHeight + int32_t(lane) * laneHeight};
        const int32_t room = pitch * columns + spacing - start;
        grid.Blocks.push_back({MakeRect(corner, {std::min(wanted, room), laneHeight}),
                               size_t(&group - groups.data()), shown * pitch});
    }

    const std::span<const PatchableGroup> groups;
    const int32_t width;
    const float dpiScale;
    // The sizes below build on the members above them, so the order of declaration matters.
    const int32_t padding = Scale(UniverseStyle::cellPadding);
    const int32_t spacing = Scale(UniverseStyle::spacing);
    const int32_t cellWidth = 2 * padding + Scale(UniverseStyle::cellWidth);
    const int32_t cellHeight = padding + 2 * Scale(UniverseStyle::cellRowHeight);
    const int32_t laneHeight = Scale(UniverseStyle::laneHeight);
    const int32_t pitch = cellWidth + spacing;
    // With a spacing of 4 and a pitch of 44, a width of 100 gives 96 / 44 = 2 columns.
    const int32_t columns = (width - spacing) / pitch;

    ChannelGrid grid;
    std::vector<const PatchableGroup*> lanes;  // null where one is free
    size_t next = 0;                           // the first group without a block
};

}  // namespace

ChannelGrid ChannelGrid::Layout(std::span<const PatchableGroup> groups, int32_t width,
                                float dpiScale) {
    return GridBuilder(groups, width, dpiScale).Build();
}

// The pointer leads into Blocks and holds only until the grid is replaced.
const ChannelGrid::Block* ChannelGrid::FindBlock(Point point) const {
    const auto found = std::ranges::find_if(
        Blocks, [&](const Block& block) { return Support::Contains(block.Area, point); });
    return found == Blocks.end() ? nullptr : &*found;
}

std::optional<uint16_t> ChannelGrid::FindChannel(Point point) const {
    const auto found = std::ranges::find_if(
        Cells, [&](const Support::Rect& cell) { return Support::Contains(cell, point); });
    if (found == Cells.end() || FindBlock(point))
        return {};
    return uint16_t(found - Cells.begin());
}

}  // namespace UI::Windows
