#pragma once

#include <functional>

#include "Core/Windows/LayoutItem.h"
#include "Core/Windows/Window.h"

namespace UI::Windows {

// Floats over the main window with one pane inside, and opens again where the user has left it.
class ToolPaneWindow final : public Core::Windows::Window {
public:
    // The main window has one for each kind of pane, and closes its window before it goes.
    struct Entry {
        WindowHandle window;  // while it is open
        Placement placement;
    };
    struct Pane {
        WindowHandle window;
        const Core::Windows::LayoutItem* layout = nullptr;  // tells how small it may become
    };

    // Brings the entry's window forward when it has one already.
    static void Open(Entry& entry, WindowHandle owner, const Core::Types::String& title,
                     const std::function<Pane(WindowHandle parent)>& createPane);

    void OnFocusChanged(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowDestroy(Message& message) override;

private:
    explicit ToolPaneWindow(Entry& entry) : entry(entry) {}

    int32_t GetMargin() const;
    void PlaceHosted(Core::Windows::Size size);

    Entry& entry;
    Pane pane;
};

}  // namespace UI::Windows
