#pragma once

#include <functional>
#include <optional>

#include "UI/Windows/Universes/ChannelGrid.h"
#include "UI/Windows/Universes/UniverseDisplay.h"
#include "UI/Windows/Universes/UniverseStyle.h"

namespace UI::Windows {

// Shows the 512 channels with their levels, and the devices as blocks. A click on a block selects
// its devices, and they can be dragged from there.
class ChannelsWindow final : public UniverseDisplay {
public:
    ChannelsWindow(Support::GxUiSpace& space, const Content& content,
                   std::function<void()> beginDrag);

    int32_t Layout(int32_t width) override;
    bool OnMouse(const Support::GxUiMouseEvent& event) override;
    void Draw(const Support::GxUiDrawContext& context, DrawState& state) override;

    // Marks the channels that a drop at this point of the host would take, and gives the first.
    std::optional<uint16_t> HighlightDrop(Support::Point hostPoint, uint16_t footprint);
    void ClearDropHighlight() { dropCount = 0; }

private:
    struct Press {
        Support::Point point;
        const PatchableGroup* group;
    };

    bool PressBlock(const Support::GxUiMouseEvent& event);
    void DragBlock(const Support::GxUiMouseEvent& event);
    void DrawCells(UniverseStyle::Painter& painter) const;
    void DrawBlocks(UniverseStyle::Painter& painter) const;

    const std::function<void()> beginDrag;
    std::vector<Core::Types::String> labels;  // by group
    ChannelGrid grid;
    std::optional<Press> press;  // that may become a drag
    uint16_t dropStart = 0, dropCount = 0;
};

}  // namespace UI::Windows
