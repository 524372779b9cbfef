/*
 * Shows a short text in a borderless window sized to fit it, and closes it on a click or loss of
 * focus. Show measures with the owner, and OnPaint must use the same dpi and margin, or the text
 * would wrap differently from the measured size.
 */
#include "UI/Windows/Panes/InformationWindow.h"

#include "Core/Windows/DrawingContext.h"

namespace UI::Windows {

namespace Native = Core::Windows::Native;

bool InformationWindow::Show(WindowHandle owner, const Core::Types::String& text) {
    using namespace Core::Windows::WindowFlags;
    auto* window = new InformationWindow(text, owner.GetDpi());
    const Core::Windows::Size size = owner.MeasureWrappedText(text);
    // One margin for each side: at 96 dpi GetMargin gives (96 + 16) / 32 = 3, so 6 are added to
    // the width and the height.
    const int32_t margins = 2 * window->GetMargin();
    if (!window->Create(owner, U"", Borderless | TopMost | CentreOnCursor | NoDpiScaling, -1, -1,
                        size.width + margins, size.height + margins))
        return false;
    // Goes on with a copy of the handle, since a change of focus can already destroy the window in
    // OnFocusChanged.
    const WindowHandle handle = *window;
    handle.SetVisible(true);
    handle.SetFocus();
    return true;
}

void InformationWindow::OnPaint(Message&, Core::Windows::DrawingContext& context) {
    const auto [width, height] = GetClientSize();
    const int32_t margin = GetMargin();
    Native::Painter& painter = context.Painter;
    painter.Fill({0, 0, width, height}, Native::GetSystemColour(Native::SystemColour::Window));
    painter.font = DpiFont::Get(dpi, false);
    painter.textColour = Native::GetSystemColour(Native::SystemColour::WindowText);
    painter.DrawText(text.View(), {margin, margin, width - 2 * margin, height - 2 * margin},
                     Native::TextLayout::Wrapped);
}

void InformationWindow::OnMouse(Message&, Core::Windows::MouseEvent event, Core::Windows::Point,
                                std::pair<float, float>, uint32_t) {
    // It may open under the click that asks for it, and the next one is then a double click.
    using enum Core::Windows::MouseEvent;
    // The release of a button is ignored, so letting go of the click that opened the window does
    // not close it.
    if (event == LeftDown || event == LeftDoubleClick)
        DestroyHandle();
}

void InformationWindow::OnFocusChanged(Message&) {
    // Also called when the focus arrives, hence the test.
    if (!HasFocus())
        DestroyHandle();
}

}  // namespace UI::Windows
