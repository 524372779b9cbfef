#include "Core/Windows/Controls/ImageBox.h"

#include <algorithm>

namespace Core::Windows::Controls {

using Imaging::Image;
using Types::Ref;

ImageBox* ImageBox::Create(WindowHandle parent, Ref<Image> image, Ref<Image> pressedImage,
                           float scale, bool stretch) {
    auto* box = new ImageBox;
    box->image = std::move(image);
    box->pressedImage = std::move(pressedImage);
    box->scale = scale;
    box->stretch = stretch;
    return box->Window::Create(parent, {}, WindowFlags::Child | WindowFlags::Borderless) ? box
                                                                                         : nullptr;
}

void ImageBox::SetImage(Ref<Image> newImage, Ref<Image> newPressedImage) {
    image = std::move(newImage);
    pressedImage = std::move(newPressedImage);
    Invalidate();
}

void ImageBox::OnMouse(Message&, MouseEvent event, Point, std::pair<float, float>, uint32_t) {
    if (event == MouseEvent::LeftDown || event == MouseEvent::LeftDoubleClick) {
        CaptureMouse();
        pressed = true;
    } else if (event == MouseEvent::LeftUp && pressed) {
        ReleaseMouse();
        pressed = false;
    } else {
        return;
    }
    Invalidate();
}

void ImageBox::OnPaint(Message&, DrawingContext& context) {
    const Image* shown = pressed && pressedImage ? pressedImage.Get() : image.Get();
    if (!shown)
        return;
    Size client = GetClientSize();
    Native::Rect place{0, 0, client.width, client.height};
    if (!stretch) {
        float density = context.Dpi * (1 / 96.0f);
        auto fit = [&](uint32_t length, int32_t room) {
            return std::min(int32_t(int32_t(length * scale) * density + 0.5f), room);
        };
        place.width = fit(shown->width, client.width);
        place.height = fit(shown->height, client.height);
        place.x = (client.width - place.width) / 2;
        place.y = (client.height - place.height) / 2;
    }
    context.DrawImage(reinterpret_cast<const uint8_t*>(shown->GetBgraPixels()), shown->hasAlpha,
                      shown->width, shown->height, Rect::FromNative(place));
}

}  // namespace Core::Windows::Controls
