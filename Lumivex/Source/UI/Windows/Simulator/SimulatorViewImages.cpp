/*
 * Makes pictures of the view, either as files the user names or as images in memory. SaveImage
 * writes the scene as the window shows it, while RenderImage hands the chosen path and the
 * window's viewport renderer to a dialog. Both get their path from AskForFile, which preselects
 * the format used last and stores a new choice with the project. TakeImage and RenderPreviewImage
 * prepare a shot under a read lock and leave the pixels to ReadBackView, whose null they pass on.
 */
#include "UI/Windows/Simulator/SimulatorViewImages.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Dialogs/RenderImageDialog.h"
#include "UI/Support/Show/ViewShot.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using Application::Translator;
using Core::Types::String;
using Model::Base::DocumentReadTransactionLock;
using Platform::Windowing::Size;
using Support::ViewShot;
using ImageRef = SimulatorViewImages::ImageRef;
namespace FileRequest = Core::Windows::Dialogs::FileRequest;

namespace {

constexpr String stateName = U"SimulatorViewWindow";
// Stored bytes with another number are ignored as a whole, so this must change whenever the order
// or the kind of the stored values does.
constexpr uint32_t stateVersion = 0;

}  // namespace

SimulatorViewImages::WindowState SimulatorViewImages::ReadWindowState() const {
    const auto* bytes = window.project.WindowSettings.Find(stateName);
    if (!bytes)
        return {};
    Core::IO::MemoryStreamReader reader(bytes->GetData(), bytes->GetCount());
    if (reader.ReadUInt32() != stateVersion)
        return {};
    // Inside braces the reads run from left to right, in the order in which WriteWindowState wrote
    // the strings. As function arguments their order would not be fixed.
    return {reader.ReadString(), reader.ReadString()};
}

void SimulatorViewImages::WriteWindowState(const WindowState& state) {
    Model::Base::UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.WriteUInt32(stateVersion);
    writer.WriteString(state.saveImagePattern);
    writer.WriteString(state.renderImagePattern);
    window.project.WindowSettings.Set(stateName, bytes);
}

// Null when the user has chosen none.
String SimulatorViewImages::AskForFile(const String& title, bool withHighRange,
                                       String WindowState::*pattern) {
    // The whole state is read, though one pattern is in question, so that writing it back keeps
    // the other.
    WindowState state = ReadWindowState();
    FileRequest::FileFormats formats;
    // Stays 0, the JPEG entry, when nothing is stored or the stored pattern is not on offer.
    uint32_t chosen = 0;
    const auto offer = [&](const String& description, const String& patterns) {
        // The count before Add is the index the new format will get. With "*.png" stored, one
        // format is already in the list when PNG is offered, so chosen becomes 1.
        if (patterns == state.*pattern)
            chosen = formats.GetCount();
        formats.Add(std::make_unique<FileRequest::FileFormat>(description, patterns));
    };
    offer(Translator::Translate(U"FileTypes", U"JPEGFiles"), U"*.jpg;*.jpeg");
    offer(Translator::Translate(U"FileTypes", U"PNGFiles"), U"*.png");
    if (withHighRange) {
        offer(Translator::Translate(U"FileTypes", U"EXRFiles"), U"*.exr");
        offer(Translator::Translate(U"FileTypes", U"AVIFFiles"), U"*.avif");
    }
    String path;
    // The dialog takes chosen as the preselection and gives back the user's choice in it.
    // Cancelling returns before the state is written.
    if (!FileRequest::ShowSaveDialog(window, title, Translator::Translate(U"FileTypes", U"Format"),
                                     formats, path, &chosen))
        return nullptr;
    // The project's settings are written only when the kind of file really changed, and the index
    // is checked before it is used.
    if (chosen < formats.GetCount() && formats[chosen]->Patterns != state.*pattern) {
        state.*pattern = formats[chosen]->Patterns;
        WriteWindowState(state);
    }
    return path;
}

void SimulatorViewImages::SaveImage() {
    const String title = Translator::Translate(U"SimulatorView", U"SaveImageDialogTitle");
    const String path = AskForFile(title, false, &WindowState::saveImagePattern);
    if (path.IsNull())
        return;
    // A picture that could not be made and a file that could not be written end in the same
    // message. The image is tested first, so a null one is never asked to save.
    if (const ImageRef image = TakeImage(); !image || !image->SaveToFile(path))
        Dialogs::RenderImageDialog::ReportUnsaved(window, title, path);
}

void SimulatorViewImages::RenderImage() {
    const String path =
        AskForFile(Translator::Translate(U"SimulatorView", U"RenderImageDialogTitle"), true,
                   &WindowState::renderImagePattern);
    // The device is checked after the file dialog has closed, as its state may change while the
    // user is choosing.
    if (path.IsNull() || !window.IsDeviceHealthy())
        return;
    const SimulatorViewWindow::Services& services = window.services;
    Dialogs::RenderImageDialog::Show(
        window,
        {window.view, window.frame.GetViewportRenderer(), services.resources,
         services.configuration, services.realTime},
        path);
    window.RequestRedraw();
}

ImageRef SimulatorViewImages::TakeImage() {
    const DocumentReadTransactionLock lock(&window.project);
    ViewShot shot = window.frame.MakeShot();
    // Uses the options for stills and not the live ones. The marks that Render adds for editing
    // are absent, since MakeShot leaves them out.
    return ReadBackView(shot, ViewShot::stillOptions);
}

ImageRef SimulatorViewImages::RenderPreviewImage(Size size, const Vector3f& eye,
                                                 const Vector3f& target) {
    const Size shown = window.camera.GetSize();
    // Each side of the limit is raised separately. A window of 800 x 600 gives a limit of 960 x
    // 600, and a request for 1920 x 1080 then comes down to 960 x 540.
    const auto [width, height] = Gx::FitSizeKeepingAspect(
        {size.width, size.height}, {std::max(shown.width, 960), std::max(shown.height, 540)});
    const DocumentReadTransactionLock lock(&window.project);
    ViewShot shot(window.view, {width, height}, window.services.configuration);
    shot.HideAids();
    shot.view.fixtureInformationShown = false;
    // When eye and target are those of the view, its camera stays as it is. Otherwise
    // transformation, position, target and up are all replaced together, since they must describe
    // the same pose.
    if (Gx::RenderCamera& camera = shot.camera; eye != camera.position || target != camera.target) {
        Model::Base::CameraPose pose;
        pose.SetLookAt(eye, target);
        camera.transformation = pose.Transformation;
        camera.position = eye;
        camera.target = pose.GetFocusPoint();
        camera.up = pose.Transformation.GetRow(1);
    }
    return ReadBackView(shot, window.frame.GetLiveOptions());
}

ImageRef SimulatorViewImages::ReadBackView(ViewShot& shot, const Gx::RenderOptions& options) {
    const auto [width, height] = shot.view.GetPixelSize();
    const ImageRef image =
        Core::Imaging::Image::Create(Core::Types::Uuid::CreateRandom(), width, height);
    // The image is tested before its pixels are handed out. The callers hold the project lock
    // while the view is read back.
    if (!image || !shot.ReadBack(window.frame.GetViewportRenderer(),
                                 window.services.resources.renderer, options, image->GetPixels()))
        return nullptr;
    return image;
}

}  // namespace UI::Windows
