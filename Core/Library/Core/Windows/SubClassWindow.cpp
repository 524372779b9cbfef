/*
 * Attaches an object to a system control and routes the control's messages. HandleMessage sees
 * each one first, lets drags and the menu bar's key bindings take theirs, and passes the rest,
 * except for the destruction, to the virtual SubclassProc. The object deletes itself when its
 * control is destroyed or could not be created. The measuring methods turn pixels into 96 dpi
 * units.
 */
#include "Core/Windows/SubClassWindow.h"

#include "Core/Windows/Window.h"
#include "Platform/Windowing/Painter.h"

namespace Core::Windows {

using Native::MessageType;

bool SubClassWindow::Create(WindowHandle parent, Native::ControlOptions options) {
    options.font = Window::DpiFont::Get(parent.GetDpi(), options.font.bold);
    Handle = Native::CreateControl(options, parent.Handle, this);
    // The caller must not touch the object after false.
    if (!Handle)
        delete this;
    return bool(Handle);
}

int64_t SubClassWindow::SubclassProc(const Native::Message& message) {
    if (message.type == MessageType::DpiChanging) {
        Native::SetFont(Handle, Window::DpiFont::Get(GetDpi(), false));
        return 0;
    }
    return Native::HandleByDefault(message);
}

int64_t SubClassWindow::HandleMessage(const Native::Message& message) {
    switch (message.type) {
        case MessageType::Destroy:
            DragAndDrop::HandleMessage(*this, message);
            Handle = {};
            delete this;
            return 0;
        case MessageType::FocusGained:
        case MessageType::FocusLost:
            // While a drag runs, changes of the focus are not passed on to the windows around.
            if (!ActiveDrag)
                NotifyFocusChanged(*this, message.type == MessageType::FocusGained);
            break;
        case MessageType::KeyDown:
            // A held key repeats to the control, but triggers its binding once.
            if (DragAndDrop::HandleMessage(*this, message) ||
                (!message.repeated &&
                 Window::HandleKeyBinding(*this, uint32_t(message.key), message.modifiers)))
                return 0;
            // The action may have destroyed the control.
            if (!Native::Exists(message.window))
                return 0;
            break;
        default:
            if (DragAndDrop::HandleMessage(*this, message))
                return 0;
    }
    return SubclassProc(message);
}

SubClassWindow* SubClassWindow::FromHandle(WindowHandle window) {
    return dynamic_cast<SubClassWindow*>(Native::GetHandler(window.Handle));
}

Size SubClassWindow::MeasureText(bool bold) const {
    // At a high density, so that the result holds there as well.
    Size size = Native::MeasureText(Window::DpiFont::Get(144, bold), Native::GetText(Handle));
    // Back from 144 to 96 dpi, rounded to the nearest: 100 becomes 67.
    return {int32_t(size.width * 0.667f + 0.5f), int32_t(size.height * 0.667f + 0.5f)};
}

Size SubClassWindow::GetIdealSize() const {
    const int32_t dpi = int32_t(GetDpi());
    // At 144 dpi a width of 100 gives (9600 + 143) / 144, which is 67.
    const Size size = Native::GetIdealSize(Handle);
    // Rounded up, as nothing may be cut off.
    return {(size.width * 96 + dpi - 1) / dpi, (size.height * 96 + dpi - 1) / dpi};
}

int32_t SubClassWindow::GetTextAsInteger() const {
    return GetText().ToInteger();
}

}  // namespace Core::Windows
