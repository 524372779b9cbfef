#pragma once

#include <cstdint>

#include "Core/Imaging/ScaledImageSet.h"
#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

// A push button with a picture, which has its own size at 96 dpi and grows with the density.
class ImageButton : public SubClassWindow {
public:
    // The text may be empty. Null when it cannot be created.
    static ImageButton* Create(WindowHandle parent, const Types::String& text,
                               Types::Ref<Imaging::Image> image, int32_t identifier);

    Size GetPreferredSize() const;  // in pixels at 96 dpi

    int64_t SubclassProc(const Native::Message& message) override;

private:
    explicit ImageButton(const Types::Ref<Imaging::Image>& image);
    void UpdateImage();

    Types::Ref<Imaging::ScaledImageSet> images;
    Size baseSize;
};

}  // namespace Core::Windows::Controls
