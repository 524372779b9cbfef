/*
 * Shows a scrolling column of controls over a view. AddControl puts a control into both the
 * layout, which Place measures, and the list that Refresh walks, so Place has to run again once
 * controls have been added.
 */
#include "UI/Support/Navigation/DebugPane.h"

#include <algorithm>

#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

namespace {

constexpr int32_t margin = 10;  // at 96 dpi
constexpr int32_t contentWidth = 150;

}  // namespace

DebugPane::DebugPane(GxUiSpace& space, const Gx::ViewportRenderer& renderer)
    : GxUiWindow(space, nullptr),
      renderer(renderer),
      scrollView(new GxUiScrollView(*this)),
      contentLayout(new GxUiLayout(space, Orientation::Vertical)) {
    const Core::Types::Ref<GxUiLayout> column(new GxUiLayout(space, Orientation::Vertical));
    column->margin = margin;
    column->AddItem(*scrollView, 1);
    SetLayout(column);
    GetContent().SetLayout(contentLayout);
    SetVisible(false);
}

void DebugPane::AddControl(Core::Types::Ref<DebugControl> control) {
    // The layout comes first, because the move below empties the reference.
    contentLayout->AddItem(*control);
    controls.push_back(std::move(control));
}

void DebugPane::Place(Size viewSize) {
    const int32_t contentHeight = contentLayout->Measure().height;
    GetContent().SetRect(MakeRect({}, {contentWidth, contentHeight}));
    const int32_t margins = 2 * space.ToPixels(margin);
    // The pane takes at most half the view's width and all its height. With margins of 20 in a
    // view 240 wide, 170 is cut to 120.
    const Size size{std::min(contentWidth + margins, viewSize.width / 2),
                    std::min(contentHeight + margins, viewSize.height)};
    SetRect(MakeRect({viewSize.width - size.width, 0}, size));
}

void DebugPane::Refresh() {
    for (const auto& control : controls)
        control->Refresh(renderer);
}

void DebugPane::Draw(const GxUiDrawContext& context, DrawState& state) {
    // An alpha of 0x96, or 150 of 255, lets the view show through.
    GxUiPainter(*this, context, state)
        .Fill(GetLocalRect(), Core::Types::Color::FromArgb(0x96326432),
              PrimitiveBuffer::BlendMode::Alpha);
}

}  // namespace UI::Support
