#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

// Shows a page of HTML, and nothing that is not in its text: no pictures, no other pages.
class WebBrowser : public SubClassWindow {
public:
    static WebBrowser* Create(WindowHandle parent);  // null when it cannot be created

    void SetHtml(const Types::String& html) { SetText(html); }

    int64_t SubclassProc(const Native::Message& message) override;
};

}  // namespace Core::Windows::Controls
