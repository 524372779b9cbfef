#pragma once

#include <optional>
#include <vector>

#include "Core/ReferenceCounted.h"
#include "Core/Shaper.h"
#include "Core/Types/LanguageTag.h"
#include "UI/Support/Widgets/GxUiHost.h"
#include "UI/Support/Widgets/GxUiTypes.h"

namespace UI::Support {

class GxUiWindow;

// The root of the widgets that the renderer draws into one native window: it hands them their input
// and draws them in order.
//
//   host's mouse  -> DispatchMouse -> the window under the pointer, or the one that was pressed
//   host's keys   -> DispatchKey, DispatchChar -> the focus window, or the top-level ones
//   host's frame  -> Draw -> PrimitiveBuffer
//
// The dispatches answer whether a window took the event; any of them may end with the space
// destroyed. Its windows must go before it. Main thread only.
class GxUiSpace final : public Core::ReferenceCounted, public Watched {
public:
    // Sizes are pixels at 96 dpi.
    struct Style {
        using Color = Core::Types::Color;

        int32_t textSize = 16;
        int32_t editTextSize = 12;
        int32_t trackThickness = 7;
        int32_t knobWidth = 6, knobHeight = 17;
        int32_t scrollbarThickness = 14;

        Color hoverColor = Color::FromArgb(0x10FFFFFF);
        PrimitiveBuffer::BlendMode hoverBlendMode = PrimitiveBuffer::BlendMode::Additive;
        Color textColor = Color::FromArgb(0xFFFFFFFF);
        Color trackColor = Color::FromArgb(0xFF808080);
        Color outlineColor = Color::FromArgb(0xFF000000);
        Color selectionColor = Color::FromArgb(0xFF6E776E);
        Color errorColor = Color::FromArgb(0xFFFF5C5C);
        Color backgroundColor = Color::FromArgb(0xD2000000);

        // What a widget's colours are multiplied with
        float disabledIntensity = 0.4f, normalIntensity = 0.75f, activeIntensity = 1;
    };

    // Null when the fonts cannot be made.
    static Core::Types::Ref<GxUiSpace> Create(GxUiHost& host, Gx::RenderResources& resources);
    static void SetStyle(Style& style, bool light);  // for a dark or a light ground

    bool DispatchMouse(const GxUiMouseEvent& event);
    bool DispatchKey(uint32_t key, bool down, uint32_t modifiers);  // Core::Windows::SpecialKeys
    bool DispatchChar(char16_t unit);
    // For the host, when it loses the keyboard: no release of a key or a button will come.
    void HandleHostFocusLost();
    void Draw(PrimitiveBuffer& buffer, int32_t width, int32_t height);

    GxUiWindow* HitTest(Point point) const;  // null for none
    // As if the held button were released at this point of the host.
    void EndCapture(Point point, uint32_t modifiers = 0);
    bool IsButtonHeld() const { return awaitedRelease.has_value(); }
    void SetFocus(GxUiWindow* window);  // null for none
    GxUiWindow* GetFocus() const { return focus; }
    // While a button is held it stays where that was pressed.
    Point GetMousePosition() const { return mousePosition; }
    void RequestRedraw() const { host.RequestRedraw(); }  // from any thread

    float GetDpiScale() const { return host.GetDpiScale(); }
    int32_t ToPixels(float at96Dpi) const { return int32_t(at96Dpi * GetDpiScale() + 0.5f); }

    GxUiHost& host;
    Gx::RenderResources& resources;
    Style style;
    const Core::Types::LanguageTag language;  // the user's
    Core::Shaper shaper;

private:
    friend GxUiWindow;

    static constexpr Point nowhere{-1, -1};

    GxUiSpace(GxUiHost& host, Gx::RenderResources& resources, PrimitiveFont& font,
              PrimitiveFont& boldFont);

    bool DispatchPress(const GxUiMouseEvent& event, MouseEvent release);
    bool Bubble(const GxUiMouseEvent& event, uint32_t requiredFlags);
    template <typename Offer>
    bool OfferToTopLevelWindows(Offer offer);
    std::optional<char32_t> JoinSurrogates(char16_t unit);

    PrimitiveFont &font, &boldFont;
    const Core::Types::Ref<Core::Imaging::Image> alphaRamp, hueRamp;

    std::vector<GxUiWindow*> topLevelWindows;  // the last lies on top
    Point mousePosition = nowhere;
    std::optional<MouseEvent> awaitedRelease;  // while a button is held
    GxUiWindow* mouseOwner = nullptr;
    GxUiWindow* focus = nullptr;
    char16_t leadingSurrogate = 0;
};

}  // namespace UI::Support
