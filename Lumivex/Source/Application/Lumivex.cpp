/*
 * Brings the application up and down and holds its single instance. Startup prepares the services
 * that everything rests on, creates the instance, then fills in its managers one after another;
 * Shutdown takes it all down. The graphics driver is connected on another thread meanwhile, and
 * the result waits in a future until InitializeGx collects it to create the renderer. The texts of
 * the about page need that renderer.
 */
#include "Application/Lumivex.h"

#include <cstdio>
#include <utility>

#include "Application/Settings/Fonts.h"
#include "Application/Settings/Product.h"
#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/Manager.h"
#include "Core/Concurrency/WorkerThread.h"
#include "Core/FreeTypeFace.h"
#include "Core/IO/Path.h"
#include "Core/IO/TextEncoding.h"
#include "Core/Imaging/Video/WMFVideoFramework.h"
#include "Core/Log.h"
#include "Core/Resource.h"
#include "Core/Types/Locale.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"
#include "Library/LibraryManager.h"
#include "Model/Base/Project/ModelResources.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"

namespace Application {

using Core::Concurrency::WorkerThread;
using Core::Imaging::Video::WMFVideoFramework;
using Core::Types::String;
using Core::Windows::WindowHandle;
using Core::Windows::Direct3D11::AdapterInformation;
namespace Locale = Core::Types::Locale;
namespace MessageBox = Core::Windows::MessageBox;
namespace Units = Core::Types::Units;

namespace {

// Owns the only instance. GetInstance hands out a plain pointer to it, which must not be kept
// beyond Shutdown.
std::unique_ptr<Lumivex> application;

String EscapeHtml(String text) {
    // The ampersand has to come first. Otherwise "<" would become "&lt;" and then "&amp;lt;", and
    // the page would show the code instead of the sign.
    text.Replace(U"&", U"&amp;");
    text.Replace(U"<", U"&lt;");
    text.Replace(U">", U"&gt;");
    return text;
}

}  // namespace

// Also called before there is a translator, so the title falls back to English if no translation
// is found.
void ReportStartupError(const String& text) {
    std::fprintf(stderr, "lumivex: %s\n", text.ToUtf8().get());
    String title = Translator::Translate(U"Application", U"StartupErrorTitle");
    WindowHandle().ShowMessageBox(text, title.IsNull() ? U"Startup error" : title, MessageBox::Ok,
                                  MessageBox::Error, 0, MessageBox::TopMost);
}

bool Startup(const String& applicationDirectory) {
    Core::Log::SetQuiet(true);
    Core::Log::Initialize(stderr);
    // Loading the driver takes as long as all that follows.
    auto graphicsContext = std::async(std::launch::async, Platform::Graphics::Device::Connect);
    // Returning early still waits for the driver: a future from std::async blocks in its
    // destructor until Connect has finished.
    if (!Core::Windows::Native::Initialize()) {
        std::fputs("lumivex: There is no display to open a window on. Is DISPLAY set?\n", stderr);
        return false;
    }
    WorkerThread::StartPool();
    Core::FreeTypeFace::InitializeLibrary();
    if (!Core::Resource::Initialize()) {
        ReportStartupError(U"The program file is damaged. Please install Lumivex again.");
        return false;
    }
    if (const auto icon = Core::Resource::LoadImage("Icons/Application.png", true))
        Core::Windows::Native::SetIcon(icon->GetPixels(),
                                       {int32_t(icon->width), int32_t(icon->height)});
    auto translator = Translator::Create();
    if (!translator) {
        ReportStartupError(U"Could not initialize translation support");
        return false;
    }
    // From here on GetInstance finds the application, but its managers are only set in the steps
    // below. If one of those fails, the instance stays until Shutdown.
    application.reset(new Lumivex(std::move(translator), std::move(graphicsContext)));
    application->SetProgramDirectory(applicationDirectory);

    const String separator = Locale::GetInfo(Locale::Info::DecimalSeparator);
    // Only the first character counts if the locale has a longer separator; with none it is a
    // point.
    Units::DecimalSeparator = separator.IsEmpty() ? U'.' : separator[0];
    Units::Imperial = Locale::GetInfo(Locale::Info::MeasurementSystem) == U"1";
    application->Configuration.Load();
    // Has to follow Load. 0 keeps the choice of the locale; any other value overrules it, so a
    // metric setting wins even where the locale says "1".
    if (const int32_t wanted = application->Configuration.Measurements.GetValue())
        Units::Imperial = wanted == Configuration::Imperial;

    // Not a reason to stop: without it the program runs on, and the log tells what is missing.
    if (!WMFVideoFramework::Start())
        Core::Log::Write(Core::Log::warning, U"Application::Startup",
                         U"Cameras are not noticed when they are plugged in.");
    application->CommunicationManager =
        Communication::Base::Manager::Create(application->Configuration);
    application->ModelResources = Model::Base::ModelResources::Load();
    if (!application->ModelResources) {
        ReportStartupError(
            Translator::Translate(U"Application", U"StartupLoadResourcesErrorMessage"));
        return false;
    }
    // Takes a reference to the communication manager, so that one must have been created before.
    application->RealTimeManager =
        std::make_unique<Model::RealTime::RealTimeManager>(*application->CommunicationManager);
    application->LibraryManager = std::make_unique<Library::LibraryManager>(
        Core::IO::Path::Join(application->GetProgramDirectory(), U"Library.v9z"));
    application->LibraryManager->Load();
    return true;
}

void Shutdown() {
    // The application goes first, while the thread pool, the fonts and the resources that its
    // parts may use are still there. The log goes last, so that the other steps can still write to
    // it.
    application.reset();
    WMFVideoFramework::Stop();
    Core::Windows::Native::Shutdown();
    Core::FreeTypeFace::ReleaseLibrary();
    WorkerThread::StopPool();
    Core::Resource::Release();
    Core::Log::Shutdown();
}

Lumivex::Lumivex(std::unique_ptr<Application::Translator> translator,
                 std::future<GraphicsContext> graphicsContext)
    : Translator(std::move(translator)), graphicsContext(std::move(graphicsContext)) {}

// Stands here, where the includes make the managers complete types, as a unique_ptr needs that to
// delete what it owns.
Lumivex::~Lumivex() = default;

Lumivex* Lumivex::GetInstance() {
    // Null before Startup has created the instance and after Shutdown. It is already null while
    // the destructor runs, because reset clears the pointer before it deletes.
    return application.get();
}

const Core::Types::Ref<Core::FontList>& Lumivex::GetInterfaceFonts(bool bold) {
    // Loaded when first asked for, with bold as index 0 or 1. An empty result is not remembered as
    // a failure, so the next call tries again.
    if (!interfaceFonts[bold])
        interfaceFonts[bold] = LoadInterfaceFonts(bold);
    return interfaceFonts[bold];
}

bool Lumivex::InitializeGx() {
    // A future gives its result only once and is not valid afterwards, so a second call connects
    // anew. The first call waits here if the driver is still loading.
    auto adapter = Core::Windows::Direct3D11::Adapter::Create(
        graphicsContext.valid() ? graphicsContext.get() : Platform::Graphics::Device::Connect());
    if (!adapter)
        return false;
    Renderer = UI::Gx::D3D11Renderer::Create(std::move(adapter));
    if (!Renderer)
        return false;
    // The adapter has been moved into the renderer, so it has to be asked for there.
    const AdapterInformation information = Renderer->GetAdapter().GetDescription();
    Core::Log::Write(
        Core::Log::information, U"Application::Lumivex::InitializeGx",
        String::FormatWithString(U"Running on {0}, driver version {1}.", information.Description)
            .AddArgument(information.DriverVersion)
            .ToString());
    Configuration.StoreStartupGpu(information.Description, information.DriverVersion);
    // The lambda keeps a pointer to the application, so it must not be called after that is gone.
    // Through it, fonts are loaded only when they are needed.
    RenderResources = UI::Gx::RenderResources::Create(
        *Renderer, [this](bool bold) { return GetInterfaceFonts(bold); });
    return RenderResources != nullptr;
}

// Needs the renderer, so InitializeGx must have succeeded before. Without the page in the
// resources the result is null.
String Lumivex::BuildAboutHtml() const {
    const auto* entry = Core::Resource::Find("Texts/About.html");
    if (!entry)
        return nullptr;
    const AdapterInformation information = Renderer->GetAdapter().GetDescription();
    // Arguments are numbered in the order they are added: the size is {0}, the version {4} and the
    // graphics text {8}. The three nulls hold places, and without them the graphics text would
    // move to {5}. Names from the driver are escaped one by one, so that the line break between
    // them remains a tag.
    return String::Formatter(
               Core::IO::DecodeText(Core::IO::TextEncoding::Utf8, entry->data, entry->size))
        .AppendInt(10)  // points
        .AddArgument(U"white")
        .AddArgument(U"black")
        .AddArgument(Product::Title)
        .AddArgument(Product::Version)
        .AddArgument(nullptr)  // {5} to {7}, which the page does not show
        .AddArgument(nullptr)
        .AddArgument(nullptr)
        .AddArgument(String::FormatWithString(U"Running on {0}<br />Driver version: {1}",
                                              EscapeHtml(information.Description))
                         .AddArgument(EscapeHtml(information.DriverVersion))
                         .ToString())
        .ToString();
}

}  // namespace Application
