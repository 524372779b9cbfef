#pragma once

#include <functional>
#include <initializer_list>
#include <vector>

#include "UI/Support/Navigation/NavigatorButton.h"
#include "UI/Support/Navigation/NavigatorOptionsButton.h"

namespace UI::Gx {
enum class UiImage;
}

namespace UI::Support {

// A row of buttons over the stage. Its owner lists them from left to right, each with what it does,
// and places it at its preferred size:
//
//   strip = new NavigatorButtonStrip(*this, NavigatorButtonStrip::cornerMargin, color);
//   strip->AddDragButton(UiImage::NavigationZoom, {.move = [this](Point by) { Zoom(by.y); }});
//   strip->AddButton(UiImage::SelectionExit, [this] { Close(); });
//   strip->PlaceTopRight({width - 1, 0});
//
// Each function may destroy the strip.
class NavigatorButtonStrip final : public GxUiWindow,
                                   private NavigatorButtonHandler,
                                   private NavigatorOptionsButtonHandler {
public:
    static constexpr int32_t cornerMargin = 8;  // at 96 dpi, for strips in a corner of the view
    static constexpr uint32_t always = 0;

    struct Drag {
        std::function<void(uint32_t modifiers)> begin;  // may be empty
        std::function<void(Point delta)> move;
        std::function<void()> end;  // may be empty
    };

    // The colour is that of a setting, 0xRRGGBB.
    NavigatorButtonStrip(GxUiWindow& parent, int32_t margin, uint32_t color);

    // A button with a flag is hidden until UpdateOptions brings that flag.
    NavigatorButton& AddButton(Gx::UiImage image, std::function<void()> clicked,
                               uint32_t flag = always);
    NavigatorButton& AddDragButton(Gx::UiImage image, Drag drag, uint32_t flag = always);
    NavigatorButton& AddDragOutButton(Gx::UiImage image, std::function<void()> pulled,
                                      uint32_t flag = always);
    NavigatorOptionsButton& AddOptions(std::initializer_list<Gx::UiImage> images,
                                       std::function<void(int32_t index)> selected,
                                       uint32_t flag = always);

    void UpdateOptions(uint32_t flags);  // keeps its top right corner
    void PlaceTopRight(Point corner);    // the corner is its last column and first row

private:
    struct Item {
        Core::Types::Ref<GxUiWindow> button;
        uint32_t flag;
        std::function<void()> run{};
        Drag drag{};
        std::function<void(int32_t)> select{};
    };

    NavigatorButton* CreateButton(NavigatorButton::Behaviour behaviour, Gx::UiImage image);
    void Add(Item item);
    const Item& Find(const GxUiWindow& button) const;

    void OnButtonClicked(NavigatorButton& button) override;
    void OnButtonDragBegin(NavigatorButton& button, uint32_t modifiers) override;
    void OnButtonDrag(NavigatorButton& button, Point delta) override;
    void OnButtonDragEnd(NavigatorButton& button) override;
    void OnButtonDraggedOut(NavigatorButton& button) override;
    void OnOptionSelected(NavigatorOptionsButton& button, int32_t index) override;

    const Core::Types::Color color;
    const Core::Types::Ref<GxUiLayout> row;
    std::vector<Item> items;
};

}  // namespace UI::Support
