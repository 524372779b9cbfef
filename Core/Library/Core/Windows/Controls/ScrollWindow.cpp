#include "Core/Windows/Controls/ScrollWindow.h"

#include <algorithm>

namespace Core::Windows::Controls {

using Native::ScrollAction;

ScrollWindow* ScrollWindow::Create(WindowHandle parent, Orientations orientation, bool borderless) {
    auto* window = new ScrollWindow(orientation);
    uint32_t flags = WindowFlags::Child;
    flags |= orientation == Horizontal ? WindowFlags::HorizontalScrollBar
                                       : WindowFlags::VerticalScrollBar;
    if (borderless)
        flags |= WindowFlags::Borderless;
    return window->Window::Create(parent, {}, flags) ? window : nullptr;
}

void ScrollWindow::SetContent(Content* newContent) {
    content = newContent;
    const Size size = GetClientSize();
    Message message;
    OnSize(message, uint16_t(size.width), uint16_t(size.height));
}

void ScrollWindow::OnSize(Message&, uint16_t width, uint16_t height) {
    if (content)
        content->SetViewRect(Rect::FromNative({0, 0, width, height}));
}

void ScrollWindow::SetRange(int32_t maximum, int32_t page, bool reset) {
    bar.maximum = maximum;
    bar.page = page;
    SetPosition(reset ? 0 : bar.position);
}

void ScrollWindow::ScrollBy(int32_t distance) {
    SetPosition(int64_t(bar.position) + distance);
}

void ScrollWindow::SetPosition(int64_t position) {
    const int64_t last = std::max<int64_t>(int64_t(bar.maximum) - bar.page + 1, 0);
    bar.position = int32_t(std::clamp<int64_t>(position, 0, last));
    Native::SetScrollBar(Handle, orientation == Horizontal, bar);
    if (content)
        content->SetScrollPosition(bar.position);
}

int64_t ScrollWindow::DefaultProc(const Native::Message& message) {
    if (message.type != Native::MessageType::Scroll)
        return Window::DefaultProc(message);
    switch (message.scroll) {
        case ScrollAction::LineUp:
            ScrollBy(-1);
            break;
        case ScrollAction::LineDown:
            ScrollBy(1);
            break;
        case ScrollAction::PageUp:
            ScrollBy(-bar.page);
            break;
        case ScrollAction::PageDown:
            ScrollBy(bar.page);
            break;
        case ScrollAction::Track:
            SetPosition(message.value);
            break;
        case ScrollAction::End:
            break;
    }
    return 0;
}

}  // namespace Core::Windows::Controls
