/*
 * Shows the channel grid of a universe and turns mouse events on it into selection and drags.
 * Layout makes the grid that drawing and hit tests read; until then it is empty and nothing is
 * hit. A left press on a block selects its group and may be remembered in press, and a later move
 * that goes far enough starts the drag. HighlightDrop sets the range of channels that DrawCells
 * colours.
 */
#include "UI/Windows/Universes/ChannelsWindow.h"

#include <algorithm>
#include <cstdlib>

#include "Core/Types/StringFormatter.h"
#include "Core/Windows/KeyBinding.h"
#include "Core/Windows/WindowHandle.h"
#include "Model/Base/Dmx/DmxUniverse.h"

namespace UI::Windows {

using namespace Support;
using Core::Types::String;
namespace Style = UniverseStyle;

ChannelsWindow::ChannelsWindow(GxUiSpace& space, const Content& content,
                               std::function<void()> beginDrag)
    : UniverseDisplay(space, content), beginDrag(std::move(beginDrag)) {
    // The labels are made once and found by group index, so content.groups must keep its order and
    // size while the window lives. A group of several members named Spot is labelled "Spot+".
    for (const PatchableGroup& group : content.groups) {
        labels.push_back(group.Members.size() == 1
                             ? group.Name
                             : String::FormatWithString(U"{0}+", group.Name).ToString());
    }
}

int32_t ChannelsWindow::Layout(int32_t width) {
    grid = ChannelGrid::Layout(content.groups, width, space.GetDpiScale());
    return grid.Height;
}

// A left press counts as handled only on a block; moves and left releases always do, and all other
// events are declined.
bool ChannelsWindow::OnMouse(const GxUiMouseEvent& event) {
    if (event.kind == MouseEvent::LeftDown)
        return PressBlock(event);
    if (event.kind == MouseEvent::Move)
        DragBlock(event);
    else if (event.kind == MouseEvent::LeftUp)
        press.reset();
    else
        return false;
    return true;
}

bool ChannelsWindow::PressBlock(const GxUiMouseEvent& event) {
    // Forgets an earlier press first, so that a press beside the blocks or with Ctrl cannot leave
    // an old one to start a drag.
    press.reset();
    const ChannelGrid::Block* block = grid.FindBlock(event.point);
    if (!block)
        return false;
    const PatchableGroup& group = content.groups[block->Group];
    const bool toggle = event.modifiers & Core::Windows::CtrlKey;
    // With Ctrl the click only toggles the selection and never begins a drag.
    if (!toggle)
        press = {event.point, &group};
    group.Select(*content.universe, toggle);
    return true;
}

void ChannelsWindow::DragBlock(const GxUiMouseEvent& event) {
    // The group may have nothing selected after the press, and then there is nothing to drag.
    if (!press || press->group->SelectedCount == 0)
        return;
    // The larger of the two distances counts: from (10, 10) to (13, 16) it is 6. The drag starts
    // only beyond the system's limit, so a slightly shaky click remains a click.
    const int32_t distance = std::max(std::abs(event.point.x - press->point.x),
                                      std::abs(event.point.y - press->point.y));
    if (distance <= Core::Windows::GetDragDistance())
        return;
    // Lets go of the mouse before the drag begins. The event is in local coordinates, so the
    // window's top is added to y.
    space.EndCapture({event.point.x, event.point.y + GetRect().Top}, event.modifiers);
    beginDrag();
}

// The channel is counted from zero. Away from a free channel the count becomes 0, which clears the
// marks. A footprint may reach past the last channel, as DrawCells visits only cells that exist.
std::optional<uint16_t> ChannelsWindow::HighlightDrop(Point hostPoint, uint16_t footprint) {
    const std::optional<uint16_t> channel = grid.FindChannel(ToLocal(hostPoint));
    dropStart = channel.value_or(0);
    dropCount = channel ? footprint : 0;
    return channel;
}

void ChannelsWindow::Draw(const GxUiDrawContext& context, DrawState& state) {
    // The blocks are drawn after the cells because they lie on top of them.
    Style::Painter painter(space, context, state);
    DrawCells(painter);
    DrawBlocks(painter);
}

void ChannelsWindow::DrawCells(Style::Painter& painter) const {
    // Runs one kind of drawing over all visible cells and then starts a new layer, so that fills
    // lie below the lines, and the lines below the text.
    const auto forEachInSight = [&](auto draw) {
        for (uint16_t channel = 0; channel < grid.Cells.size(); ++channel) {
            if (content.IsInSight(grid.Cells[channel]))
                draw(channel, grid.Cells[channel]);
        }
        painter.NextLayer();
    };
    const int32_t padding = space.ToPixels(Style::cellPadding);
    const int32_t rowHeight = space.ToPixels(Style::cellRowHeight);

    forEachInSight([&](uint16_t channel, const Rect& cell) {
        // The end is exclusive: a start of 10 and a count of 3 mark channels 10, 11 and 12. The
        // sum is computed as int, so it cannot wrap.
        const bool isTarget = channel >= dropStart && channel < dropStart + dropCount;
        painter.Fill(cell, isTarget ? Style::dropHighlightColor : Style::cellColor);
    });
    forEachInSight([&](uint16_t, const Rect& cell) {
        const int32_t width = cell.GetWidth();
        // Centres the line: were the fraction 0.5, a cell 40 wide would get a line of 20 with 10
        // free on each side. It is one pixel high, at the bottom of the first text row.
        const int32_t inset = (width - int32_t(width * Style::separatorFraction)) / 2;
        painter.Fill(MakeRect({cell.Left + inset, cell.Top + padding + rowHeight - 1},
                              {width - 2 * inset, 1}),
                     Style::textColor);
    });
    forEachInSight([&](uint16_t channel, const Rect& cell) {
        const auto write = [&](const String& text, int32_t row) {
            const Point corner{cell.Left, cell.Top + padding + row * rowHeight};
            painter.DrawText(text, MakeRect(corner, {cell.GetWidth(), rowHeight}),
                             TextAlignment::Centred);
        };
        // Channels count from zero inside and from one on screen.
        write(Style::FormatNumber(channel + 1), 0);
        // A level of zero is left blank, so that channels in use stand out.
        if (const uint8_t level = content.universe->GetEffectiveLevels()[channel])
            write(Style::FormatLevel(level, 255, content.levelsInDmx), 1);
    });
}

void ChannelsWindow::DrawBlocks(Style::Painter& painter) const {
    for (const ChannelGrid::Block& block : grid.Blocks) {
        const bool isSelected = content.groups[block.Group].SelectedCount > 0;
        if (content.IsInSight(block.Area))
            painter.Fill(block.Area, isSelected ? Style::selectedBlockColor : Style::blockColor);
    }
    // All fills come before the first label, so no block can cover the text of another.
    painter.NextLayer();
    const int32_t inset = space.ToPixels(2);
    for (const ChannelGrid::Block& block : grid.Blocks) {
        // A later piece repeats the label only where the earlier ones were too short for it.
        const String& label = labels[block.Group];
        // A label 60 wide is repeated on a piece with an offset of 44, but not on one with 88. The
        // first piece has an offset of 0 and so shows any label that has a width.
        if (!content.IsInSight(block.Area) || painter.MeasureText(label) <= block.TextOffset)
            continue;
        Rect area = block.Area;
        area.Left += inset;
        area.Right -= inset;
        painter.DrawText(label, area, TextAlignment::Left);
    }
}

}  // namespace UI::Windows
