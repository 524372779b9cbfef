#include "Core/Windows/Controls/PushButton.h"

#include <algorithm>

namespace Core::Windows::Controls {

PushButton* PushButton::Create(WindowHandle parent, const Types::String& text, int32_t identifier) {
    auto* button = new PushButton;
    Native::ControlOptions options{.kind = Native::ControlKind::Button,
                                   .text = text.View(),
                                   .command = identifier,
                                   .tabStop = true};
    return button->SubClassWindow::Create(parent, options) ? button : nullptr;
}

Size PushButton::GetPreferredSize() const {
    Size text = MeasureText();
    return {std::max(text.width + 28, 75), text.height + 8};
}

}  // namespace Core::Windows::Controls
