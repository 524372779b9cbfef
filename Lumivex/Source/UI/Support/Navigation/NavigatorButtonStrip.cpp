/*
 * Builds a row of buttons and passes what they report to the functions that the owner gave. Each
 * button is made with the strip as its handler and kept in an item beside its flag and functions.
 * When a button reports, the strip finds the item by the button's address and calls the function
 * that fits. UpdateOptions shows and hides buttons by their flags and then places the strip again;
 * a flagged button added later stays hidden until the next such call.
 */
#include "UI/Support/Navigation/NavigatorButtonStrip.h"

#include <algorithm>

#include "UI/Gx/Resources/RenderResources.h"

namespace UI::Support {

using Behaviour = NavigatorButton::Behaviour;

namespace {

// Through a copy, which outlives a strip that the function destroys.
template <typename Function, typename... Arguments>
void Call(Function function, Arguments... arguments) {
    // Empty functions are skipped, which is why a Drag may lack its begin or end.
    if (function)
        function(arguments...);
}

}  // namespace

NavigatorButtonStrip::NavigatorButtonStrip(GxUiWindow& parent, int32_t margin, uint32_t color)
    : GxUiWindow(parent, 0),
      color(Core::Types::Color::FromArgb(color)),
      row(new GxUiLayout(space, Orientation::Horizontal)) {
    row->margin = margin;
    row->spacing = 4;
    SetLayout(row);
}

NavigatorButton& NavigatorButtonStrip::AddButton(Gx::UiImage image, std::function<void()> clicked,
                                                 uint32_t flag) {
    NavigatorButton* button = CreateButton(Behaviour::Click, image);
    Add({.button = button, .flag = flag, .run = std::move(clicked)});
    return *button;
}

NavigatorButton& NavigatorButtonStrip::AddDragButton(Gx::UiImage image, Drag drag, uint32_t flag) {
    NavigatorButton* button = CreateButton(Behaviour::Drag, image);
    Add({.button = button, .flag = flag, .drag = std::move(drag)});
    return *button;
}

NavigatorButton& NavigatorButtonStrip::AddDragOutButton(Gx::UiImage image,
                                                        std::function<void()> pulled,
                                                        uint32_t flag) {
    NavigatorButton* button = CreateButton(Behaviour::DragOut, image);
    // Shares `run` with the click buttons, as the button's behaviour decides whether a click or a
    // pull sets it off.
    Add({.button = button, .flag = flag, .run = std::move(pulled)});
    return *button;
}

NavigatorOptionsButton& NavigatorButtonStrip::AddOptions(std::initializer_list<Gx::UiImage> images,
                                                         std::function<void(int32_t)> selected,
                                                         uint32_t flag) {
    std::vector<const Core::Imaging::Image*> icons;
    for (const Gx::UiImage image : images)
        icons.push_back(space.resources.GetImage(image));
    auto* button = new NavigatorOptionsButton(*this, std::move(icons), color, *this);
    Add({.button = button, .flag = flag, .select = std::move(selected)});
    return *button;
}

NavigatorButton* NavigatorButtonStrip::CreateButton(Behaviour behaviour, Gx::UiImage image) {
    return new NavigatorButton(*this, behaviour, space.resources.GetImage(image), color, *this);
}

// The item is moved into the list last, since the steps before it still use its button.
void NavigatorButtonStrip::Add(Item item) {
    item.button->SetVisible(item.flag == always);
    row->AddItem(*item.button);
    items.push_back(std::move(item));
}

void NavigatorButtonStrip::UpdateOptions(uint32_t flags) {
    for (const Item& item : items)
        item.button->SetVisible((flags & item.flag) == item.flag);
    const Rect& old = GetRect();
    // A strip without a place yet starts at the top left: with a width of 100 its corner is column
    // 99, which puts the left edge at 0.
    PlaceTopRight(old.Valid ? Point{old.Right, old.Top} : Point{GetPreferredSize().width - 1, 0});
}

// The corner lies inside the strip, hence the + 1: a width of 100 at column 799 starts at 700.
void NavigatorButtonStrip::PlaceTopRight(Point corner) {
    const Size size = GetPreferredSize();
    SetRect(MakeRect({corner.x - size.width + 1, corner.y}, size));
}

// The result is not tested, so the button must be in `items`. That holds because each button made
// with this strip as its handler goes through Add before the owner gets it.
const NavigatorButtonStrip::Item& NavigatorButtonStrip::Find(const GxUiWindow& button) const {
    return *std::ranges::find_if(items, [&](const Item& item) { return item.button == &button; });
}

void NavigatorButtonStrip::OnButtonClicked(NavigatorButton& button) {
    Call(Find(button).run);
}

void NavigatorButtonStrip::OnButtonDragBegin(NavigatorButton& button, uint32_t modifiers) {
    Call(Find(button).drag.begin, modifiers);
}

void NavigatorButtonStrip::OnButtonDrag(NavigatorButton& button, Point delta) {
    Call(Find(button).drag.move, delta);
}

void NavigatorButtonStrip::OnButtonDragEnd(NavigatorButton& button) {
    Call(Find(button).drag.end);
}

void NavigatorButtonStrip::OnButtonDraggedOut(NavigatorButton& button) {
    Call(Find(button).run);
}

void NavigatorButtonStrip::OnOptionSelected(NavigatorOptionsButton& button, int32_t index) {
    Call(Find(button).select, index);
}

}  // namespace UI::Support
