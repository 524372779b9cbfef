#pragma once

#include "Core/Windows/Window.h"

namespace UI::Windows {

// A note at the pointer, which goes at the next click or when it loses the focus.
class InformationWindow final : public Core::Windows::Window {
public:
    static bool Show(WindowHandle owner, const Core::Types::String& text);

    void OnPaint(Message& message, Core::Windows::DrawingContext& context) override;
    void OnMouse(Message& message, Core::Windows::MouseEvent event, Core::Windows::Point point,
                 std::pair<float, float> wheel, uint32_t modifiers) override;
    void OnFocusChanged(Message& message) override;

private:
    InformationWindow(Core::Types::String text, uint32_t dpi) : text(std::move(text)), dpi(dpi) {}

    int32_t GetMargin() const { return int32_t((dpi + 16) / 32); }

    const Core::Types::String text;
    const uint32_t dpi;  // of the owner, for which the text was measured
};

}  // namespace UI::Windows
