/*
 * Shows a web page built by the application above a Close button, in a modal window. OnCreate
 * fills the layout, and OnSize fits it to the window.
 */
#include "UI/Dialogs/AboutDialog.h"

#include "Application/Lumivex.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/WebBrowser.h"

namespace UI::Dialogs {

using Application::Translator;
using Core::Windows::BoxLayout;
using Core::Windows::WindowHandle;
using Core::Windows::Controls::PushButton;
using Core::Windows::Controls::WebBrowser;

void AboutDialog::Show(WindowHandle owner) {
    (new AboutDialog)
        ->ShowModal(owner, Translator::Translate(U"About", U"About"),
                    Core::Windows::WindowFlags::CentreOnParent, 800, 500);
}

bool AboutDialog::OnCreate(Message&) {
    WebBrowser* page = WebBrowser::Create(*this);
    PushButton* close = PushButton::Create(*this, Translator::Translate(U"Common", U"Close"), 1);
    if (!page || !close)
        return false;
    page->SetHtml(Application::Lumivex::GetInstance()->BuildAboutHtml());
    // The page takes all spare room; the button row keeps its height, and the stretching space in
    // it pushes Close to the right.
    layout.AddWindow(*page, {}, {1, 1});
    BoxLayout& buttons = *layout.AddBoxLayout(BoxLayout::Horizontal);
    buttons.Stretch = {1, 0};
    buttons.AddSpace({}, {1, 0});
    buttons.AddWindow(*close, close->GetPreferredSize());
    close->SetFocus();
    return true;
}

void AboutDialog::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

// Ends the dialog on every command without looking at its number, so a second button would close
// it too.
void AboutDialog::WindowCommand(Message&, WindowHandle, uint16_t, uint16_t) {
    EndModal();
}

}  // namespace UI::Dialogs
