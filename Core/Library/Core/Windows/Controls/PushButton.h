#pragma once

#include <cstdint>

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

// A click comes to the parent's WindowCommand with the button's identifier. In dialogs 1 is OK,
// which Enter presses as well, and 2 is Cancel, as Esc.
class PushButton : public SubClassWindow {
public:
    // Null when it cannot be created.
    static PushButton* Create(WindowHandle parent, const Types::String& text, int32_t identifier);

    Size GetPreferredSize() const;  // in pixels at 96 dpi
};

}  // namespace Core::Windows::Controls
