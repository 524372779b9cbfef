#include "Core/Windows/Controls/TextWindow.h"

#include "Platform/Windowing/Painter.h"

namespace Core::Windows::Controls {

TextWindow* TextWindow::Create(WindowHandle parent, uint32_t style) {
    auto* window = new TextWindow;
    Native::ControlOptions options{.kind = Native::ControlKind::TextEdit,
                                   .sunken = (style & SunkenEdge) != 0,
                                   .readOnly = (style & ReadOnly) != 0,
                                   .tabStop = true};
    if (!window->SubClassWindow::Create(parent, options))
        return nullptr;
    if (style & ReadOnly) {
        Native::SetColours(window->Handle,
                           Native::GetSystemColour(Native::SystemColour::WindowText),
                           Native::GetSystemColour(Native::SystemColour::ButtonFace));
    }
    return window;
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
