#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Platform/Windowing/Types.h"

namespace UI::Gx {
struct RenderOptions;
}
namespace UI::Support {
class ViewShot;
}

namespace UI::Windows {

class SimulatorViewWindow;

// Makes pictures of a view.
class SimulatorViewImages {
public:
    using ImageRef = Core::Types::Ref<Core::Imaging::Image>;
    using Vector3f = Core::Types::Composite::Vector3f;

    // Kept with the project: the patterns of the kinds of file that were chosen last, or null.
    struct WindowState {
        Core::Types::String saveImagePattern, renderImagePattern;
    };

    explicit SimulatorViewImages(SimulatorViewWindow& window) : window(window) {}

    // These ask for a file, and tell the user when it cannot be written.
    void SaveImage();    // of a plan
    void RenderImage();  // of a lit view

    // The others give null when the picture would be empty or the device has failed.
    ImageRef TakeImage();  // the scene as the window shows it
    // Of the stage alone. It is no larger than the window, or than 960 x 540 where that is small.
    ImageRef RenderPreviewImage(Platform::Windowing::Size size, const Vector3f& eye,
                                const Vector3f& target);

    WindowState ReadWindowState() const;
    void WriteWindowState(const WindowState& state);

private:
    Core::Types::String AskForFile(const Core::Types::String& title, bool withHighRange,
                                   Core::Types::String WindowState::*pattern);
    ImageRef ReadBackView(Support::ViewShot& shot, const Gx::RenderOptions& options);

    SimulatorViewWindow& window;
};

}  // namespace UI::Windows
