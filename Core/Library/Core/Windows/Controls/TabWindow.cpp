#include "Core/Windows/Controls/TabWindow.h"

#include <algorithm>
#include <utility>

#include "Platform/Windowing/Controls.h"

namespace Core::Windows::Controls {

using Native::MessageType;

TabWindow* TabWindow::Create(WindowHandle parent) {
    auto* window = new TabWindow;
    if (!window->CreateHandle(parent, {.child = true}))
        return nullptr;
    window->tabControl = Native::CreateControl({.kind = Native::ControlKind::TabBar,
                                                .tabStop = true,
                                                .font = DpiFont::Get(window->GetDpi(), false)},
                                               window->Handle, nullptr);
    window->SetVisible(true);
    return window;
}

bool TabWindow::AddTab(WindowHandle page, const Types::String& title) {
    if (!page || !Native::AddTab(tabControl.Handle, title.View()))
        return false;
    pages.push_back(page);
    if (SelectedIndex == -1)
        SelectedIndex = 0;
    page.SetVisible(pages.size() == 1);
    Size size = GetClientSize();
    Message message;
    OnSize(message, uint16_t(size.width), uint16_t(size.height));
    return true;
}

void TabWindow::SelectTab(int32_t index) {
    Native::SelectTab(tabControl.Handle, index);
}

void TabWindow::OnFocusChanged(Message&) {
    if (Native::GetFocus() == Handle)
        tabControl.SetFocus();
}

void TabWindow::OnSize(Message&, uint16_t width, uint16_t height) {
    int32_t tabs = Native::GetTabHeight(tabControl.Handle);
    tabControl.Move(0, 0, width, tabs);
    // Inside of the frame around the page.
    for (WindowHandle page : pages)
        page.Move(1, tabs, std::max(width - 2, 0), std::max(height - tabs - 1, 0));
    Invalidate();
}

void TabWindow::OnPaint(Message&, DrawingContext& context) {
    constexpr uint32_t frame = 0xFFB4B4B4;
    Size size = GetClientSize();
    int32_t top = Native::GetTabHeight(tabControl.Handle) - 1;
    context.Painter.DrawFrame({0, top, size.width, size.height - top}, frame);
}

int64_t TabWindow::DefaultProc(const Native::Message& message) {
    if (message.type == MessageType::Notice && message.source == tabControl.Handle) {
        const int32_t selected = Native::GetSelectedTab(tabControl.Handle);
        const WindowHandle left = pages[std::exchange(SelectedIndex, selected)];
        pages[selected].SetVisible(true);
        left.SetVisible(false);  // last, as a field on it may keep its text now
        return 1;
    }
    if (message.type == MessageType::DpiChanging) {
        Native::SetFont(tabControl.Handle, DpiFont::Get(GetDpi(), false));
        return 0;
    }
    return Window::DefaultProc(message);
}

}  // namespace Core::Windows::Controls
