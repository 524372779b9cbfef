#pragma once

#include <cstdint>
#include <functional>

#include "Core/Destructable.h"
#include "Core/Windows/WindowHandle.h"

namespace Core::Windows {

// A node of the tree that places the controls of a window:
//
//     BoxLayout layout{BoxLayout::Vertical};                   a member of the window
//     layout.AddWindow(*name, name->GetPreferredSize());       in OnCreate
//     layout.GetMinimumSize(*this)                             in the content size callback
//     layout.Arrange(*this, 0, 0, width, height)               in OnSize
//
// Sizes given to a layout are pixels at 96 dpi; those it returns and takes to arrange are pixels of
// the window that it is asked about.
class LayoutItem : public Destructable {
public:
    // Takes effect when the owner arranges the layout again.
    virtual void SetHidden(bool hidden) { Hidden = hidden; }
    virtual Size GetMinimumSize(WindowHandle window) const;
    virtual void Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width,
                         int32_t height) = 0;

    static int32_t ScaleForDpi(WindowHandle window, int32_t length);

    Point Stretch;  // share of the spare room compared with its neighbours; 0 keeps its size
    bool Hidden = false;
    Size MinimumSize;
    int32_t ColumnSpan = 1;  // columns of a table that it covers, all inside of the table
};

// One window, or an empty space.
class LayoutWindowItem : public LayoutItem {
public:
    enum : uint32_t { NotWider = 1, NotTaller = 2 };  // than its own size; NotTaller centres it

    void SetHidden(bool hidden) override;
    Size GetMinimumSize(WindowHandle window) const override;
    void Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) override;

    WindowHandle Window;
    std::function<Size()> SizeCallback;  // replaces MinimumSize
    uint32_t Flags = 0;
    Native::Rect Cell;  // where it was last arranged
};

}  // namespace Core::Windows
