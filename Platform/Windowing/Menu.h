#pragma once

#include <memory>
#include <string_view>

#include "Platform/Windowing/Types.h"

namespace Platform::Windowing {

// A menu bar or popup menu. Items are known by their position, separators and sub-menus included,
// and carry a pointer to what they stand for. Text after a tab is shown at the right edge; it names
// a key, but the program finds its keys itself. An ampersand is shown as it is.
class Menu {
public:
    enum class Kind { Bar, Popup };
    explicit Menu(Kind kind);
    ~Menu();
    Menu(const Menu&) = delete;
    Menu& operator=(const Menu&) = delete;

    void AppendItem(std::u32string_view text, bool enabled, bool checked, void* item);
    void AppendSeparator();
    // The sub-menu lives as long as this menu.
    Menu& AppendSubMenu(std::u32string_view title);

    int32_t GetCount() const;
    void* GetItem(int32_t position) const;  // null for separators and sub-menus
    void SetState(int32_t position, bool enabled, bool checked);
    void RemoveItem(int32_t position);

    // Shows a popup menu and waits for the choice; null when there was none. Input, painting and
    // posted calls go on meanwhile.
    void* Track(WindowId owner, Point screenPoint);

private:
    friend void SetMenuBar(WindowId window, Menu* menu);
    struct Native;
    explicit Menu(std::unique_ptr<Native> native);
    std::unique_ptr<Native> native;
};

// Shows the menu above the client area of a top-level window, which is told MenuChoice; null takes
// it away. The menu stays its creator's; either may go first.
void SetMenuBar(WindowId window, Menu* menu);

}  // namespace Platform::Windowing
