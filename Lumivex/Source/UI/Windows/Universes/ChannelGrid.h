#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "UI/Support/Widgets/GxUiTypes.h"
#include "UI/Windows/Universes/PatchableGroup.h"

namespace UI::Windows {

// Where the channels of a universe and the devices on them stand, in pixels.
//
//   +------+ +------+ +------+
//   |  1   | |  2   | |  3   |    a cell for each channel, as high as its row
//   | 50 % | |      | |100 % |
//   | [Spot_________] | [Wash_    lanes of blocks; a block goes on in the next row
//   | [Par_] |      | |      |
//   +------+ +------+ +------+
struct ChannelGrid {
    struct Block {
        Support::Rect Area;
        size_t Group;        // its index
        int32_t TextOffset;  // how wide its pieces in earlier rows are
    };

    // The groups are sorted by channel. The grid is empty when not even one cell has room.
    static ChannelGrid Layout(std::span<const PatchableGroup> groups, int32_t width,
                              float dpiScale);

    const Block* FindBlock(Support::Point point) const;
    std::optional<uint16_t> FindChannel(Support::Point point) const;  // none under a block

    std::vector<Support::Rect> Cells;  // by channel
    std::vector<Block> Blocks;
    int32_t Height = 0;
};

}  // namespace UI::Windows
