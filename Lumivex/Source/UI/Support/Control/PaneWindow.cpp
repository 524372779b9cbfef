/*
 * Places the fixture windows side by side in a scroll view below a toggle button, and sizes itself
 * to fit them within the room it is given. Rebuild replaces the windows and gathers their rows in
 * one flat list, which serves both enabling and moving the focus. Layout remembers its room, so
 * that later changes of state can repeat it.
 */
#include "UI/Support/Control/PaneWindow.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "UI/Support/Control/Row.h"
#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

using Core::Types::Ref;

namespace {

constexpr int32_t buttonSize = 28, gap = 2;  // at 96 dpi

}  // namespace

ControlPane::PaneWindow::PaneWindow(GxUiSpace& space, ControlPane& pane)
    : GxUiWindow(space, nullptr),
      pane(pane),
      toggle(new GxUiButton(*this, {buttonSize, buttonSize}, nullptr, *this)),
      playingHint(new GxUiLabel(
          *this, Application::Translator::Translate(U"ControlPane", U"SnapshotPlaying"))),
      scrollView(new GxUiScrollView(*this)) {
    playingHint->isFaint = true;
}

void ControlPane::PaneWindow::Rebuild(std::vector<FixtureWindow::Group> groups) {
    // Cleared before the windows, since rows points into them.
    rows.clear();
    fixtureWindows.clear();
    const Ref<GxUiLayout> line = new GxUiLayout(space, Orientation::Horizontal);
    line->spacing = gap;
    for (FixtureWindow::Group& group : groups) {
        fixtureWindows.push_back(new FixtureWindow(*scrollView->content, *this, std::move(group)));
        line->AddItem(*fixtureWindows.back());
        fixtureWindows.back()->CollectRows(rows);
    }
    // The rows are new and must take on the current playing state: SetPlaying returns early when
    // nothing changes.
    for (Row* row : rows)
        row->SetEnabled(!isPlaying);
    scrollView->content->SetLayout(line);
    SetVisible(!rows.empty());
    Layout(room);
}

void ControlPane::PaneWindow::Layout(const Rect& newRoom) {
    room = newRoom;
    const Size button = toggle->GetPreferredSize();
    const Size wanted = scrollView->content->GetPreferredSize();
    scrollView->content->SetRect(MakeRect({}, wanted));

    // Each scrollbar takes room, and so may call for the other.
    const Size most{std::max(room.GetWidth(), 0), std::max(room.GetHeight() - button.height, 0)};
    const int32_t bar = scrollView->horizontalScrollbar->GetPreferredSize().height;
    // A view too wide for the room needs a horizontal scrollbar, whose height is added if it fits.
    // With 272 available, content 200 high and a bar of 16, 216 is shown.
    const bool isTooWide = scrollView->GetWidthForHeight(most.height) > most.width;
    const Size shown{std::min(scrollView->GetWidthForHeight(most.height), most.width),
                     std::min(wanted.height + (isTooWide ? bar : 0), most.height)};

    toggle->SetRect(MakeRect({}, button));
    playingHint->SetRect(MakeRect({button.width, 0}, {shown.width - button.width, button.height}));
    playingHint->SetVisible(isPlaying && IsContentVisible());
    scrollView->SetRect(MakeRect({0, button.height}, shown));
    const Size size = IsContentVisible() ? Size{shown.width, button.height + shown.height} : button;
    // With no width to show, the whole window shrinks to nothing, button included.
    SetRect(shown.width > 0 ? MakeRect({room.Left, room.Top}, size) : Rect());
    space.RequestRedraw();
}

void ControlPane::PaneWindow::SetContentVisible(bool visible) {
    toggle->image =
        pane.GetImage(visible ? "Images/SelectionExit.png" : "Images/SelectionControl.png");
    scrollView->SetVisible(visible);
    Layout(room);
}

void ControlPane::PaneWindow::SetPlaying(bool playing) {
    if (std::exchange(isPlaying, playing) == playing)
        return;
    for (Row* row : rows)
        row->SetEnabled(!playing);
    Layout(room);
}

void ControlPane::PaneWindow::FocusNextRow(const Row& from, bool backwards) {
    const size_t count = rows.size();
    size_t index = std::ranges::find(rows, &from) - rows.begin();
    // Adding count - 1 steps back without going below zero: of 5 rows, index 0 goes to (0 + 4) % 5
    // = 4. Rows that refuse the focus are passed over, and the search ends at the latest back at
    // from, which must therefore be in rows.
    do
        index = (index + (backwards ? count - 1 : 1)) % count;
    while (!rows[index]->TakeFocus() && rows[index] != &from);
    scrollView->ScrollIntoView(*rows[index]);
}

void ControlPane::PaneWindow::Draw(const GxUiDrawContext& context, DrawState& state) {
    GxUiPainter(*this, context, state)
        .Fill(GetLocalRect(), space.style.backgroundColor, PrimitiveBuffer::BlendMode::Alpha);
}

}  // namespace UI::Support
