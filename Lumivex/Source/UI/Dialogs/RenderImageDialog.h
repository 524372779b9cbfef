#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Application {
class Configuration;
}
namespace Model::Base {
class SimulatorView;
}
namespace Model::RealTime {
class RealTimeManager;
}
namespace UI::Gx {
class RenderResources;
class ViewportRenderer;
}  // namespace UI::Gx

// Asks for the size of a still, renders it and writes it in the format that the file's name ends
// with: JPEG, PNG of standard or high dynamic range, EXR or AVIF.
namespace UI::Dialogs::RenderImageDialog {

struct Source {
    const Model::Base::SimulatorView& view;
    Gx::ViewportRenderer& viewport;
    Gx::RenderResources& resources;
    const Application::Configuration& configuration;
    Model::RealTime::RealTimeManager& realTime;
};

// Stays until the file is written or the user gives up. True when it is written.
bool Show(Core::Windows::WindowHandle owner, const Source& source, const Core::Types::String& path);

// Tells the user that a picture could not be written to this file.
void ReportUnsaved(Core::Windows::WindowHandle owner, const Core::Types::String& title,
                   const Core::Types::String& path);

}  // namespace UI::Dialogs::RenderImageDialog
