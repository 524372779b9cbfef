/*
 * A click on this text widget goes straight to its handler, which gets the button itself and so
 * can tell several apart.
 */
#pragma once

#include "Core/Types/String.h"
#include "UI/Support/Widgets/GxUiClickable.h"

namespace UI::Support {

class GxUiLinkButton;

class GxUiLinkButtonHandler {
public:
    virtual void HandleLinkButtonClicked(GxUiLinkButton& button) = 0;

protected:
    // Not virtual, and protected so that nobody deletes a handler through this interface.
    ~GxUiLinkButtonHandler() = default;
};

// A text to click, white in every style. The whole window takes the click.
class GxUiLinkButton : public GxUiClickable {
public:
    GxUiLinkButton(GxUiWindow& parent, Core::Types::String text, GxUiLinkButtonHandler& handler)
        : GxUiClickable(parent), text(std::move(text)), handler(handler) {}

    Size GetPreferredSize() const override;
    void HandleDraw(const GxUiDrawContext& context, const DrawState& state) override;

    Core::Types::String text;
    TextAlignment alignment = TextAlignment::Left;

private:
    void OnClicked() override { handler.HandleLinkButtonClicked(*this); }

    // Not owned; it must live as long as clicks can come.
    GxUiLinkButtonHandler& handler;
};

}  // namespace UI::Support
