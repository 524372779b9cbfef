#include "Core/Windows/Controls/EditBox.h"

#include "Platform/Windowing/Painter.h"

namespace Core::Windows::Controls {

using Native::Key;
using Native::MessageType;
using Types::String;

EditBox* EditBox::Open(WindowHandle parent, EditBox* box) {
    Native::ControlOptions options{.kind = Native::ControlKind::Edit,
                                   .sunken = (box->style & SunkenEdge) != 0,
                                   .readOnly = (box->style & ReadOnly) != 0,
                                   .tabStop = true};
    if (!box->SubClassWindow::Create(parent, options))
        return nullptr;
    box->UpdateColours();
    return box;
}

EditBox* EditBox::Create(WindowHandle parent, EditBoxHandler* handler, uint32_t style) {
    return Open(parent, new EditBox(handler, style));
}

EditBox* EditBox::CreateIntegerInput(WindowHandle parent, EditBoxHandler* handler, uint32_t style) {
    auto* box = new EditBox(handler, style);
    box->allowedCharacters = U"-0123456789";
    return Open(parent, box);
}

EditBox* EditBox::CreateNumberInput(WindowHandle parent, EditBoxHandler* handler,
                                    Types::Units::Kind kind, uint32_t style) {
    auto* box = new EditBox(handler, style);
    box->allowedCharacters = Types::Units::GetAllowedCharacters(kind);
    box->number.emplace(kind);
    return Open(parent, box);
}

EditBox* EditBox::CreateFormatted(WindowHandle parent, EditBoxHandler* handler,
                                  Types::Ref<EditBoxFormatter> formatter, uint32_t style) {
    auto* box = new EditBox(handler, style);
    if (const String allowed = formatter->GetAllowedCharacters(); !allowed.IsNull())
        box->allowedCharacters = allowed;
    box->formatter = std::move(formatter);
    return Open(parent, box);
}

void EditBox::SetText(const String& text) {
    Native::SetText(Handle, text.View());
    Native::SelectText(Handle, 0, -1);
    UpdateColours();
}

void EditBox::SetNumber(float value) {
    SetText(number->Show(value));
}

bool EditBox::TryGetNumber(float& value) const {
    auto error = Types::Expression::Error::None;
    value = number->Evaluate(GetText(), error);
    return error == Types::Expression::Error::None;
}

float EditBox::GetNumber() const {
    float value;
    return TryGetNumber(value) ? value : 0;
}

bool EditBox::IsAcceptable() const {
    float value;
    return number ? TryGetNumber(value) : !formatter || formatter->Validate(GetText());
}

void EditBox::UpdateColours() {
    constexpr Native::Colour red = 0xFFFF0000;
    std::optional<Native::Colour> background;
    if (style & ReadOnly)
        background = Native::GetSystemColour(Native::SystemColour::ButtonFace);
    Native::SetColours(
        Handle, IsAcceptable() ? Native::GetSystemColour(Native::SystemColour::WindowText) : red,
        background);
}

void EditBox::LeaveFocus() {
    WindowHandle box = *this;
    EditBoxHandler* told = handler;
    if ((!IsAcceptable() || !told->OnEditCommit(*this, false)) && Native::Exists(box.Handle))
        told->OnEditLeave(*this);
}

int64_t EditBox::SubclassProc(const Native::Message& message) {
    switch (message.type) {
        case MessageType::Char:
            // Backspace and keys held with Ctrl type nothing.
            if (allowedCharacters && message.character >= U' ' &&
                !(message.modifiers & Native::Ctrl) &&
                allowedCharacters->View().find(message.character) == std::u32string_view::npos)
                return 0;
            break;
        case MessageType::TextEdited:
            UpdateColours();
            if (handler)
                handler->OnEditChange(*this);
            return 0;
        case MessageType::KeyDown:
            if (message.key != Key::Enter && message.key != Key::Escape)
                break;
            // One press is one answer, however long it takes.
            if (!handler || message.repeated)
                return 0;
            if (message.key == Key::Escape)
                handler->OnEditCancel(*this);
            else if (IsAcceptable())
                handler->OnEditCommit(*this, true);
            return 0;
        case MessageType::FocusLost:
            if (handler && !Closing)
                LeaveFocus();
            if (!Native::Exists(message.window))
                return 0;
            break;
        case MessageType::ClaimKey:
            if (style & KeepDialogKeys && message.key != Key::Tab)
                return 1;
            break;
        default:
            break;
    }
    return SubClassWindow::SubclassProc(message);
}

}  // namespace Core::Windows::Controls
