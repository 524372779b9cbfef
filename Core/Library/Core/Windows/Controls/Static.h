#pragma once

#include <cstdint>

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

// A text that is only shown. It breaks between words where it does not fit one line.
class Static : public SubClassWindow {
public:
    enum : uint32_t { WhiteBackground = 1, Bold = 2, AlignRight = 4 };

    // On pages the background is white without the flag. Null when it cannot be created.
    static Static* Create(WindowHandle parent, const Types::String& text, uint32_t flags = 0);

    Size GetPreferredSize() const;  // on one line, in pixels at 96 dpi
    void SetTextColour(uint32_t colour);

    int64_t SubclassProc(const Native::Message& message) override;

private:
    explicit Static(uint32_t flags) : flags(flags) {}

    uint32_t flags;
};

}  // namespace Core::Windows::Controls
