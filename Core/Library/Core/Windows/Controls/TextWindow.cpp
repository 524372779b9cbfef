#include "Core/Windows/Controls/TextWindow.h"

namespace Core::Windows::Controls {

TextWindow* TextWindow::Create(WindowHandle parent, uint32_t style) {
    auto* window = new TextWindow;
    Native::ControlOptions options{.kind = Native::ControlKind::TextEdit,
                                   .sunken = (style & SunkenEdge) != 0,
                                   .readOnly = (style & ReadOnly) != 0,
                                   .tabStop = true};
    return window->SubClassWindow::Create(parent, options) ? window : nullptr;
}

void TextWindow::SetText(const Types::String& text) {
    Native::SetText(Handle, text.View());
    Native::SelectText(Handle, 0, 0);
}

int64_t TextWindow::SubclassProc(const Native::Message& message) {
    if (message.type != Native::MessageType::TextEdited)
        return SubClassWindow::SubclassProc(message);
    if (Handler)
        Handler(*this);
    return 0;
}

}  // namespace Core::Windows::Controls
