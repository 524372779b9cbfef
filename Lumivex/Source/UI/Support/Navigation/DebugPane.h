#pragma once

#include <vector>

#include "UI/Support/Widgets/GxUiScrollView.h"

namespace UI::Gx {
class ViewportRenderer;
}

namespace UI::Support {

// A row of the debug pane.
class DebugControl : public GxUiWindow {
public:
    using GxUiWindow::GxUiWindow;

    virtual void Refresh(const Gx::ViewportRenderer& renderer) = 0;
};

// For developers: a column in the top right corner of a view, into which they put the controls that
// they need to watch its renderer. It begins hidden and empty.
class DebugPane final : public GxUiWindow {
public:
    DebugPane(GxUiSpace& space, const Gx::ViewportRenderer& renderer);

    GxUiWindow& GetContent() const { return *scrollView->content; }  // the parent of controls
    void AddControl(Core::Types::Ref<DebugControl> control);

    void Place(Size viewSize);
    void Refresh();  // in every frame while it shows
    void Draw(const GxUiDrawContext& context, DrawState& state) override;

private:
    const Gx::ViewportRenderer& renderer;
    const Core::Types::Ref<GxUiScrollView> scrollView;
    const Core::Types::Ref<GxUiLayout> contentLayout;
    std::vector<Core::Types::Ref<DebugControl>> controls;
};

}  // namespace UI::Support
