#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Ref.h"
#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

// Shows a picture, and another one while the left button is held on it.
class ImageBox : public Window {
public:
    // The picture is centred at its size times the scale, in pixels at 96 dpi, or stretched over
    // the whole box. Either picture may be null. Null when the box cannot be created.
    static ImageBox* Create(WindowHandle parent, Types::Ref<Imaging::Image> image,
                            Types::Ref<Imaging::Image> pressedImage, float scale, bool stretch);

    void SetImage(Types::Ref<Imaging::Image> image, Types::Ref<Imaging::Image> pressedImage);

    void OnMouse(Message& message, MouseEvent event, Point point, std::pair<float, float> wheel,
                 uint32_t modifiers) override;
    void OnPaint(Message& message, DrawingContext& context) override;

private:
    Types::Ref<Imaging::Image> image;
    Types::Ref<Imaging::Image> pressedImage;
    float scale = 1;
    bool stretch = false;
    bool pressed = false;
};

}  // namespace Core::Windows::Controls
