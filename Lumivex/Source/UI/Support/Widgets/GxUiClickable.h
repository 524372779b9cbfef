#pragma once

#include <utility>

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

// Base of buttons: a click is a press and a release of the left button, both inside.
class GxUiClickable : public GxUiWindow {
public:
    bool HandleMouse(const GxUiMouseEvent& event) override {
        if (event.kind == MouseEvent::LeftDown)
            isPressed = enabled;
        else if (event.kind != MouseEvent::LeftUp)
            return false;
        else if (std::exchange(isPressed, false) && IsMouseInside())
            OnClicked();
        return true;
    }

    bool enabled = true;

protected:
    explicit GxUiClickable(GxUiWindow& parent) : GxUiWindow(parent, 0) {}

    virtual void OnClicked() = 0;

    bool isPressed = false;
};

}  // namespace UI::Support
