#pragma once

#include <cstdint>
#include <vector>

#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

// Pages one behind the other, each with a tab to choose it by. Pages are windows inside this one.
class TabWindow : public Window {
public:
    static TabWindow* Create(WindowHandle parent);  // null when it cannot be created

    // The first page is shown. False without a window.
    bool AddTab(WindowHandle page, const Types::String& title);
    void SelectTab(int32_t index);

    void OnFocusChanged(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void OnPaint(Message& message, DrawingContext& context) override;
    int64_t DefaultProc(const Native::Message& message) override;

    int32_t SelectedIndex = -1;  // the page that is shown

private:
    WindowHandle tabControl;
    std::vector<WindowHandle> pages;
};

}  // namespace Core::Windows::Controls
