#include "Core/Windows/Controls/WebBrowser.h"

namespace Core::Windows::Controls {

WebBrowser* WebBrowser::Create(WindowHandle parent) {
    auto* browser = new WebBrowser;
    Native::ControlOptions options{
        .kind = Native::ControlKind::Browser, .sunken = true, .tabStop = true};
    return browser->SubClassWindow::Create(parent, options) ? browser : nullptr;
}

int64_t WebBrowser::SubclassProc(const Native::Message& message) {
    if (message.type == Native::MessageType::ContextMenu)
        return 0;
    return SubClassWindow::SubclassProc(message);
}

}  // namespace Core::Windows::Controls
