#include "Core/Windows/LayoutItem.h"

#include <algorithm>

namespace Core::Windows {

int32_t LayoutItem::ScaleForDpi(WindowHandle window, int32_t length) {
    return int32_t((int64_t(length) * window.GetDpi() + 48) / 96);
}

Size LayoutItem::GetMinimumSize(WindowHandle window) const {
    if (Hidden)
        return {};
    return {ScaleForDpi(window, MinimumSize.width), ScaleForDpi(window, MinimumSize.height)};
}

void LayoutWindowItem::SetHidden(bool hidden) {
    Hidden = hidden;
    Window.SetVisible(!hidden);
}

Size LayoutWindowItem::GetMinimumSize(WindowHandle window) const {
    if (Hidden || !SizeCallback)
        return LayoutItem::GetMinimumSize(window);
    Size size = SizeCallback();
    return {ScaleForDpi(window, size.width), ScaleForDpi(window, size.height)};
}

void LayoutWindowItem::Arrange(WindowHandle, int32_t x, int32_t y, int32_t width, int32_t height) {
    Cell = {x, y, width, height};
    if (!Window)
        return;
    Size own = Flags ? GetMinimumSize(Window) : Size();
    if (Flags & NotWider)
        width = std::min(width, own.width);
    if (Flags & NotTaller && height > own.height) {
        y += (height - own.height) / 2;
        height = own.height;
    }
    Window.Move(x, y, width, height);
}

}  // namespace Core::Windows
