/*
 * Shows a warning in a window that does not block: Show creates it and returns, and the window
 * then lives on its own messages. OnCreate builds the icon, text and Close button into a layout,
 * which OnSize arranges anew at each size. Enter, Escape, Space or the button destroy the window.
 */
#include "UI/Dialogs/Notice.h"

#include "Application/Settings/Translator.h"
#include "Core/Resource.h"
#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"

namespace UI::Dialogs {

using Core::Windows::BoxLayout;
using Core::Windows::WindowHandle;
using Core::Windows::Controls::ImageBox;
using Core::Windows::Controls::PushButton;
using Core::Windows::Controls::Static;

void Notice::Show(WindowHandle owner, const Core::Types::String& text,
                  const Core::Types::String& title) {
    using namespace Core::Windows::WindowFlags;
    auto* notice = new Notice(text);
    if (!notice->Create(owner, title, CentreOnParent | NoMinMaxBoxes, -1, -1, 1, 1))
        return;
    notice->SetVisible(true);
    notice->SetFocus();  // else an owner that is only now appearing takes the keys
}

bool Notice::OnCreate(Message&) {
    auto* icon = ImageBox::Create(*this, Core::Resource::LoadImage("Images/Warning.png", true),
                                  nullptr, 0.5f, false);
    auto* message = Static::Create(*this, text);
    auto* close =
        PushButton::Create(*this, Application::Translator::Translate(U"Common", U"Close"), 1);
    // A notice that lacks one of its parts is refused as a whole.
    if (!icon || !message || !close)
        return false;
    BoxLayout& line = *layout.AddBoxLayout(BoxLayout::Horizontal);
    line.AddWindow(*icon, {32, 32});
    line.AddWindow(*message, message->GetPreferredSize(), {1, 0},
                   Core::Windows::LayoutWindowItem::NotTaller);
    BoxLayout& buttons = *layout.AddBoxLayout(BoxLayout::Horizontal);
    // The empty space takes the spare width, which puts Close at the right.
    buttons.AddSpace({}, {1, 0});
    buttons.AddWindow(*close, close->GetPreferredSize());
    // Measured when asked, from the layout that is complete by now.
    SetContentSizeCallback([this] { return layout.GetMinimumSize(*this); });
    return true;
}

void Notice::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

// The keys of dialogs come only to modal ones.
void Notice::OnKey(Message& message, uint32_t specialKey, bool down, uint32_t modifiers) {
    namespace SpecialKeys = Core::Windows::SpecialKeys;
    // Acts on the press alone, so releasing a key that was pressed in another window does not
    // close the notice.
    if (down && (specialKey == SpecialKeys::Enter || specialKey == SpecialKeys::Escape))
        DestroyHandle();
    else
        Window::OnKey(message, specialKey, down, modifiers);
}

void Notice::OnChar(Message& message, uint16_t character, uint32_t modifiers) {
    if (character == U' ')
        DestroyHandle();
    else
        Window::OnChar(message, character, modifiers);
}

// Close is the only button, so the command needs no check.
void Notice::WindowCommand(Message&, WindowHandle, uint16_t, uint16_t) {
    DestroyHandle();
}

}  // namespace UI::Dialogs
