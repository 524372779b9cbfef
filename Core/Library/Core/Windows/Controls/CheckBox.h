#pragma once

#include <cstdint>

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

// A box that each click marks or clears before the parent's WindowCommand is called.
class CheckBox : public SubClassWindow {
public:
    // Null when it cannot be created.
    static CheckBox* Create(WindowHandle parent, const Types::String& text, int32_t identifier);

    Size GetPreferredSize() const { return GetIdealSize(); }  // in pixels at 96 dpi
    bool IsChecked() const { return Native::IsChecked(Handle); }
    void SetChecked(bool checked) { Native::SetChecked(Handle, checked); }
};

}  // namespace Core::Windows::Controls
