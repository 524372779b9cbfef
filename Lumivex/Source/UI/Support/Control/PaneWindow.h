#pragma once

#include <span>
#include <vector>

#include "UI/Support/Control/FixtureWindow.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Support/Widgets/GxUiScrollView.h"

namespace UI::Support {

// The fixture windows side by side, below the button that folds them away.
class ControlPane::PaneWindow final : public GxUiWindow, private GxUiButtonHandler {
public:
    PaneWindow(GxUiSpace& space, ControlPane& pane);

    void Rebuild(std::vector<FixtureWindow::Group> groups);  // hidden without any
    void Layout(const Rect& newRoom);
    void SetContentVisible(bool visible);
    bool IsContentVisible() const { return scrollView->IsVisible(); }
    void SetPlaying(bool playing);  // a snapshot: then the rows are disabled

    std::span<Row* const> GetRows() const { return rows; }  // in the order of reading
    void FocusNextRow(const Row& from, bool backwards);

    void Draw(const GxUiDrawContext& context, DrawState& state) override;

    ControlPane& pane;

private:
    void HandleButtonClicked(GxUiButton&) override { SetContentVisible(!IsContentVisible()); }

    Rect room;
    const Core::Types::Ref<GxUiButton> toggle;
    const Core::Types::Ref<GxUiLabel> playingHint;
    const Core::Types::Ref<GxUiScrollView> scrollView;
    std::vector<Core::Types::Ref<FixtureWindow>> fixtureWindows;
    std::vector<Row*> rows;
    bool isPlaying = false;
};

}  // namespace UI::Support
