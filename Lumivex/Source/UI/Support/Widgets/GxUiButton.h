#pragma once

#include "Core/Imaging/Image.h"
#include "UI/Support/Widgets/GxUiClickable.h"

namespace UI::Support {

class GxUiButton;

class GxUiButtonHandler {
public:
    virtual void HandleButtonClicked(GxUiButton& button) = 0;

protected:
    ~GxUiButtonHandler() = default;
};

// A picture to click. It is white, and takes the colour of the style's text.
class GxUiButton : public GxUiClickable {
public:
    GxUiButton(GxUiWindow& parent, Size size, Core::Types::Ref<const Core::Imaging::Image> image,
               GxUiButtonHandler& handler)
        : GxUiClickable(parent), size(size), image(std::move(image)), handler(handler) {}

    Size GetPreferredSize() const override;
    void HandleDraw(const GxUiDrawContext& context, const DrawState& state) override;

    Size size;  // at 96 dpi
    Core::Types::Ref<const Core::Imaging::Image> image;

private:
    void OnClicked() override { handler.HandleButtonClicked(*this); }

    GxUiButtonHandler& handler;
};

}  // namespace UI::Support
