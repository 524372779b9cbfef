#include "Core/Windows/Controls/ImageButton.h"

namespace Core::Windows::Controls {

using Types::Ref;

ImageButton::ImageButton(const Ref<Imaging::Image>& image)
    : images(Imaging::ScaledImageSet::Create(image)),
      baseSize{int32_t(image->width), int32_t(image->height)} {}

ImageButton* ImageButton::Create(WindowHandle parent, const Types::String& text,
                                 Ref<Imaging::Image> image, int32_t identifier) {
    auto* button = new ImageButton(image);
    const Native::ControlOptions options{.kind = Native::ControlKind::Button,
                                         .text = text.View(),
                                         .command = identifier,
                                         .tabStop = true};
    if (!button->SubClassWindow::Create(parent, options))
        return nullptr;
    button->UpdateImage();
    return button;
}

void ImageButton::UpdateImage() {
    const uint32_t dpi = GetDpi();
    const auto scale = [&](int32_t length) { return (uint32_t(length) * dpi + 48) / 96; };
    const Size size{int32_t(scale(baseSize.width)), int32_t(scale(baseSize.height))};
    if (const Ref<Imaging::Image> image =
            images->GetImageForSize(uint32_t(size.width), uint32_t(size.height))) {
        Native::SetButtonImage(Handle, reinterpret_cast<const uint8_t*>(image->GetBgraPixels()),
                               size);
    }
}

Size ImageButton::GetPreferredSize() const {
    return GetIdealSize();
}

int64_t ImageButton::SubclassProc(const Native::Message& message) {
    if (message.type == Native::MessageType::DpiChanging)
        UpdateImage();
    return SubClassWindow::SubclassProc(message);
}

}  // namespace Core::Windows::Controls
