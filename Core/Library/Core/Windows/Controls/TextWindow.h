#pragma once

#include <cstdint>
#include <functional>

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

// A field for many lines of text. In dialogs Enter starts a new line.
class TextWindow : public SubClassWindow {
public:
    enum Styles : uint32_t { SunkenEdge = 1, ReadOnly = 2 };

    static TextWindow* Create(WindowHandle parent, uint32_t style);  // null when it cannot be

    void SetText(const Types::String& text);  // and shows its beginning

    int64_t SubclassProc(const Native::Message& message) override;

    std::function<void(TextWindow&)> Handler;  // the user has changed the text
};

}  // namespace Core::Windows::Controls
