#include "Core/Windows/Controls/CheckBox.h"

namespace Core::Windows::Controls {

CheckBox* CheckBox::Create(WindowHandle parent, const Types::String& text, int32_t identifier) {
    auto* box = new CheckBox;
    const Native::ControlOptions options{.kind = Native::ControlKind::CheckBox,
                                         .text = text.View(),
                                         .command = identifier,
                                         .tabStop = true};
    return box->SubClassWindow::Create(parent, options) ? box : nullptr;
}

}  // namespace Core::Windows::Controls
