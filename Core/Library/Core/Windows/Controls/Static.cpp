#include "Core/Windows/Controls/Static.h"

#include "Core/Windows/Window.h"
#include "Platform/Windowing/Painter.h"

namespace Core::Windows::Controls {

Static* Static::Create(WindowHandle parent, const Types::String& text, uint32_t flags) {
    Window* around = Window::FromHandle(parent);
    if (around && around->Flags & WindowFlags::WhiteBackground)
        flags |= WhiteBackground;
    auto* control = new Static(flags);
    Native::ControlOptions options{
        .kind = Native::ControlKind::Label,
        .text = text.View(),
        .alignment = flags & AlignRight ? Native::Alignment::Right : Native::Alignment::Left,
        .font = {.bold = (flags & Bold) != 0}};
    if (!control->SubClassWindow::Create(parent, options))
        return nullptr;
    control->SetTextColour(Native::GetSystemColour(Native::SystemColour::ButtonText));
    return control;
}

Size Static::GetPreferredSize() const {
    const Size size = MeasureText(flags & Bold);
    return {size.width + 2, size.height + 1};
}

void Static::SetTextColour(uint32_t colour) {
    std::optional<uint32_t> background;
    if (flags & WhiteBackground)
        background = Native::GetSystemColour(Native::SystemColour::Window);
    Native::SetColours(Handle, colour, background);
}

int64_t Static::SubclassProc(const Native::Message& message) {
    if (message.type != Native::MessageType::DpiChanging)
        return SubClassWindow::SubclassProc(message);
    Native::SetFont(Handle, Window::DpiFont::Get(GetDpi(), flags & Bold));
    return 0;
}

}  // namespace Core::Windows::Controls
