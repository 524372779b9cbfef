#pragma once

#include <future>
#include <memory>

#include "Application/Settings/Configuration.h"
#include "Application/Settings/Translator.h"
#include "Core/FontList.h"
#include "Core/Process.h"
#include "Core/Types/Ref.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Graphics/Device.h"

namespace Communication::Base {
class CommunicationManager;
}
namespace Library {
class LibraryManager;
}
namespace Model::Base {
class ModelResources;
}
namespace Model::RealTime {
class RealTimeManager;
}
namespace UI::Gx {
class D3D11Renderer;
class RenderResources;
}  // namespace UI::Gx

namespace Application {

// The application object: the services that the whole program shares. They are made at start-up in
// the order in which they stand here, and go in the reverse order. Main thread only.
class Lumivex : public Core::Process {
public:
    ~Lumivex() override;

    static Lumivex* GetInstance();  // null before start-up and after shut-down

    // Finds the graphics device. False when the computer has none that can draw for us.
    bool InitializeGx();

    // For all text that the graphics device draws. The first call takes a tenth of a second, which
    // the start of the program is spared.
    const Core::Types::Ref<Core::FontList>& GetInterfaceFonts(bool bold);

    // The page that tells what the program is, what it runs on and whose work it is built on.
    Core::Types::String BuildAboutHtml() const;

    const std::unique_ptr<Application::Translator> Translator;
    Application::Configuration Configuration{*Translator};
    std::unique_ptr<Communication::Base::CommunicationManager> CommunicationManager;
    std::unique_ptr<Model::Base::ModelResources> ModelResources;
    std::unique_ptr<Model::RealTime::RealTimeManager> RealTimeManager;
    std::unique_ptr<Library::LibraryManager> LibraryManager;  // empty without an archive

    // From InitializeGx to the end of the main window.
    std::unique_ptr<UI::Gx::D3D11Renderer> Renderer;
    std::unique_ptr<UI::Gx::RenderResources> RenderResources;

private:
    friend bool Startup(const Core::Types::String& applicationDirectory);
    using GraphicsContext = std::shared_ptr<Platform::Graphics::Device::Context>;
    Lumivex(std::unique_ptr<Application::Translator> translator,
            std::future<GraphicsContext> graphicsContext);

    std::future<GraphicsContext> graphicsContext;  // until InitializeGx takes it
    Core::Types::Ref<Core::FontList> interfaceFonts[2];
};

// Makes everything that the main window needs. False after the user has been told why the program
// cannot start. The directory is where media files are looked for last, null for the program's own.
bool Startup(const Core::Types::String& applicationDirectory);

// Takes down what Startup has made, also when it failed half-way.
void Shutdown();

// Tells the user, in a window and on the console, why the program cannot start.
void ReportStartupError(const Core::Types::String& text);

}  // namespace Application
