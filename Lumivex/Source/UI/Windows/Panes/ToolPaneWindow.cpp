/*
 * Opens a pane inside its own floating window, and keeps the window handle and its last placement
 * in an entry of the caller. Open fills the entry, and WindowDestroy empties its handle again but
 * leaves the placement for the next Open. Between the two, size and focus changes are passed on to
 * the pane.
 */
#include "UI/Windows/Panes/ToolPaneWindow.h"

#include <algorithm>

namespace UI::Windows {

using Core::Windows::Size;

void ToolPaneWindow::Open(Entry& entry, WindowHandle owner, const Core::Types::String& title,
                          const std::function<Pane(WindowHandle parent)>& createPane) {
    if (entry.window)
        return entry.window.Raise();
    auto* window = new ToolPaneWindow(entry);
    if (!window->Create(owner, title, Core::Windows::WindowFlags::CentreOnParent, -1, -1, 1000,
                        500))
        return;
    entry.window = *window;
    window->pane = createPane(*window);
    if (window->pane.layout) {
        window->SetContentSizeCallback([window] {
            const Size inside = window->pane.layout->GetMinimumSize(*window);
            const int32_t margins = 2 * window->GetMargin();
            return Size{inside.width + margins, inside.height + margins};
        });
    }
    // The pane is made after the window, so it is placed once here; later sizes reach it through
    // OnSize.
    window->PlaceHosted(window->GetClientSize());
    window->SetPlacement(entry.placement);
    window->SetVisible(true);
    window->pane.window.SetFocus();
}

int32_t ToolPaneWindow::GetMargin() const {
    return Core::Windows::LayoutItem::ScaleForDpi(*this, 12);
}

void ToolPaneWindow::PlaceHosted(Size size) {
    const int32_t margin = GetMargin();
    // A client width of 20 with a margin of 12 gives 0 here, not -4.
    pane.window.Move(margin, margin, std::max(size.width - 2 * margin, 0),
                     std::max(size.height - 2 * margin, 0));
}

void ToolPaneWindow::OnFocusChanged(Message&) {
    if (Core::Windows::Native::GetFocus() == Handle)
        pane.window.SetFocus();
}

void ToolPaneWindow::OnSize(Message&, uint16_t width, uint16_t height) {
    PlaceHosted({width, height});
}

void ToolPaneWindow::WindowDestroy(Message& message) {
    // The placement has to be read before the base class ends the window. The new entry has no
    // window, so the next Open makes one.
    if (Created)
        entry = {.placement = GetPlacement()};
    Window::WindowDestroy(message);
}

}  // namespace UI::Windows
