#pragma once

#include <cstdint>

#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

// A frame with one scroll bar around a window that moves what it shows by itself.
class ScrollWindow : public Window {
public:
    enum Orientations { Vertical, Horizontal };

    class Content {
    public:
        virtual void SetViewRect(const Rect& visible) = 0;  // where its window belongs
        virtual void SetScrollPosition(int32_t position) = 0;

    protected:
        ~Content() = default;
    };

    // Null when it cannot be created.
    static ScrollWindow* Create(WindowHandle parent, Orientations orientation, bool borderless);

    // Not owned; null for none. Positions are in the content's own units.
    void SetContent(Content* content);
    // The content has the units 0 to `maximum`, of which `page` are visible at a time. Reset
    // shows the first ones again.
    void SetRange(int32_t maximum, int32_t page, bool reset);
    void ScrollBy(int32_t distance);

    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    int64_t DefaultProc(const Native::Message& message) override;

private:
    explicit ScrollWindow(Orientations orientation) : orientation(orientation) {}
    void SetPosition(int64_t position);

    Orientations orientation;
    Content* content = nullptr;
    Native::ScrollBar bar;
};

}  // namespace Core::Windows::Controls
