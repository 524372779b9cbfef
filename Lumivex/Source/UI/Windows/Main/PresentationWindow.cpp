/*
 * Shows the first simulator view of a project, with an area for snapshots if it has any, and
 * renders from the application's idle handler. OnCreate builds in a fixed order: graphics, project
 * with its inputs, view, snapshot area, and only then the idle handler, which relies on the
 * inputs. WindowDestroy stops that handler first, then removes the windows, the users of the
 * project, the project and at last the renderer. Menu commands come in through HandleUserAction,
 * which serves its own and may pass others to the view.
 */
#include "UI/Windows/Main/PresentationWindow.h"

#include "Application/Lumivex.h"
#include "Application/Settings/Product.h"
#include "Core/IO/File.h"
#include "Core/IO/Path.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/ModalLoop.h"
#include "Model/Base/Media/MediaPlayer.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Dialogs/AboutDialog.h"
#include "UI/Dialogs/Notice.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Windows/Main/VisualisationSettingsWindow.h"
#include "UI/Windows/Panes/SnapshotPane.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"
#include "UI/Windows/Universes/UniversesToolPane.h"

namespace UI::Windows {

using Application::Lumivex;
using Application::Translator;
using Core::Types::String;
using Core::Windows::BoxLayout;
using Core::Windows::UserAction;
using Model::Base::Project;
namespace Native = Core::Windows::Native;
namespace WindowFlags = Core::Windows::WindowFlags;

namespace {

constexpr int32_t deviceTimer = 102;

String DescribeFailure(Project::LoadCode code) {
    switch (code) {
        case Project::LoadCode::Missing:
            return Translator::Translate(U"MainWindow", U"OpenProjectMissing");
        case Project::LoadCode::Locked:
            return Translator::Translate(U"MainWindow", U"OpenProjectLocked");
        case Project::LoadCode::TooNew:
            return Translator::Translate(U"MainWindow", U"OpenProjectTooNew");
        default:
            // Every code without a case of its own is reported as a damaged project.
            return Translator::Translate(U"MainWindow", U"OpenProjectDamaged");
    }
}

}  // namespace

bool PresentationWindow::Create(const String& projectPath) {
    auto* window = new PresentationWindow(projectPath);
    if (!window->Window::Create({}, Application::Product::Name, 0, -1, -1, 1920, 1080))
        return false;
    window->SetMenuBar(&window->menu);
    const Native::Rect room = Native::GetNearestMonitor({}).workArea;
    const Native::Rect wanted = Native::GetWindowRect(window->Handle);
    // On a work area of 1920 by 1040 at the origin, a window 1080 high does not fit, so it starts
    // maximised with a rectangle an eighth in from each side: 240 to 1680 across and 130 to 910
    // down. A height that just equals the work area counts as too large as well.
    if (wanted.width > room.width || wanted.height >= room.height)
        window->SetPlacement({{room.x + room.width / 8, room.y + room.height / 8,
                               room.x + room.width * 7 / 8, room.y + room.height * 7 / 8, true},
                              Placement::Maximised});
    // Until the first picture, which takes seconds
    Native::SetCursor(Native::Cursor::Busy);
    window->SetVisible(true);
    // The view needs no check, because OnCreate refuses the creation without one.
    window->view->SetFocus();
    const auto& adapter = Lumivex::GetInstance()->Renderer->GetAdapter();
    // Only a warning: the window stays open and Create still succeeds.
    if (adapter.Device->LacksGraphicsProcessor())
        Dialogs::Notice::Show(
            *window,
            String::FormatWithString(U"Using {0}. Performance will be extremely poor.",
                                     adapter.GetDescription().Description)
                .ToString(),
            Translator::Translate(U"Application", U"StartupWarningTitle"));
    return true;
}

PresentationWindow::PresentationWindow(String projectPath) : projectPath(std::move(projectPath)) {
    layout.Spacing = 0;
}

// A path that was given is the only one tried, even if it fails. Otherwise the file named like the
// program comes first, Show.bin for Show.exe, and if that is missing or does not open, the user is
// asked. Cancelling the dialog gives false without a message.
bool PresentationWindow::FindProject() {
    if (!projectPath.IsNull())
        return OpenProject(projectPath);
    const String beside = Core::IO::Path::ChangeExtension(Core::Process::GetProgramPath(), U"bin");
    if (Core::IO::File::Exists(beside) && OpenProject(beside))
        return true;
    String chosen;
    const String filter =
        String::FormatWithString(U"{0} (*.v9p;*.bin)#*.v9p;*.bin#",
                                 Translator::Translate(U"FileTypes", U"LumivexProjectFiles"))
            .ToString();
    return Core::Windows::Dialogs::FileRequest::ShowOpenDialog(
               *this, Translator::Translate(U"MainWindow", U"OpenProject"), filter, chosen) &&
           OpenProject(chosen);
}

// Tells the user when it fails.
bool PresentationWindow::OpenProject(const String& path) {
    Model::Base::ProjectDeserializationContext context;
    Project::LoadResult result;
    project = Project::Open(context, path, nullptr, result);
    // A project without a simulator view counts as a failure too, since CreateView takes the first
    // one unasked. The reset leaves no unusable project behind for the next attempt or for
    // WindowDestroy.
    if (!project || project->SimulatorViews.IsEmpty()) {
        project.reset();
        Application::ReportStartupError(
            String::FormatWithString(U"{0}\n{1}\n\n{2}",
                                     Translator::Translate(U"MainWindow", U"OpenProjectError"))
                .AddArgument(path)
                .AddArgument(DescribeFailure(result.Code))
                .ToString());
        return false;
    }
    SetTitle(project->ProjectName->IsEmpty() ? path : project->ProjectName.Get());
    // The link refers to dmxInput, so it must be made after it and go before it. All three refer
    // to the project and must not outlive it.
    dmxInput.emplace(*project, *Lumivex::GetInstance()->CommunicationManager);
    sourceInput.emplace(*project, *Lumivex::GetInstance()->CommunicationManager);
    consoleLink.emplace(*project, *Lumivex::GetInstance()->CommunicationManager, *dmxInput);
    StartMediaPlayers();
    return true;
}

void PresentationWindow::StartMediaPlayers() {
    for (Model::Base::MediaPlayer* player : project->MediaPlayers)
        player->Start();
}

bool PresentationWindow::CreateView() {
    Lumivex& application = *Lumivex::GetInstance();
    // The view gets references and a pointer into the consoleLink optional, so that must stay
    // filled until the view is destroyed.
    const SimulatorViewWindow::Services services{
        .resources = *application.RenderResources,
        .configuration = application.Configuration,
        .realTime = *application.RealTimeManager,
        .actions = actions,
        .coordinator = coordinator,
        .consoleLink = &*consoleLink,
        .communication = application.CommunicationManager.get()};
    auto* created =
        new SimulatorViewWindow(*project->SimulatorViews[0], services, InteractionState::Viewing);
    uint32_t flags = WindowFlags::Child | WindowFlags::Borderless | WindowFlags::NoEraseBackground;
    if (application.Configuration.DisableTrackpadPanoration.GetValue())
        flags |= WindowFlags::NoTrackpadPanning;
    if (!created->Create(*this, nullptr, flags))
        return false;
    // Set only after the creation has succeeded, so whoever tests `view` never meets one without a
    // native window.
    view = created;
    layout.AddWindow(*view, {}, {1, 1});
    return true;
}

void PresentationWindow::CreateSnapshotArea() {
    playback.emplace(*project, coordinator);
    auto* pane = new SnapshotPane(*project, *playback);
    // If this fails, the window goes on without the area: snapshotArea stays unset, which keeps
    // the Snapshots command disabled.
    if (!pane->Create(*this, nullptr,
                      WindowFlags::Child | WindowFlags::Borderless | WindowFlags::WhiteBackground))
        return;
    snapshotPane = *pane;
    snapshotArea = layout.AddBoxLayout(BoxLayout::Vertical);
    snapshotArea->Spacing = 0;
    snapshotArea->Stretch = {1, 0};
    snapshotArea->AddSpace({0, 7});
    snapshotArea->AddWindow(*pane, {0, SnapshotPane::height}, {1, 0});
    actions.Snapshots.SetChecked(true);
    pane->PlayFirst();
    playback->Start();
}

void PresentationWindow::UpdateSnapshotArea() {
    // Full screen hides the area but leaves the Snapshots action checked, so the area returns when
    // full screen ends.
    if (snapshotArea)
        snapshotArea->SetHidden(actions.Fullscreen.Checked || !actions.Snapshots.Checked);
    Relayout(GetClientSize());
}

void PresentationWindow::Relayout(Core::Windows::Size size) {
    const bool showsSnapshots = snapshotArea && !snapshotArea->Hidden;
    // The margin vanishes only when the view stands alone in a window that is not in its normal
    // placement, such as a maximised one, and can then fill it to the edge.
    layout.Margin = showsSnapshots || GetPlacement().State == Placement::Normal ? 12 : 0;
    layout.Arrange(*this, 0, 0, size.width, size.height);
}

void PresentationWindow::RenderFrame() {
    // The inputs are updated before the frame runs, so that it can show what has just arrived. The
    // optionals are used without a check: they are filled before the idle handler is set and
    // emptied after it is removed.
    dmxInput->Update();
    sourceInput->Update();
    consoleLink->Update(
        {.mayLink = bool(Lumivex::GetInstance()->Configuration.AutomaticConsoleLink.GetValue()),
         .isUserBusy = Core::Windows::ModalLoopDepth > 0 || coordinator.PreviewActive});
    Lumivex::GetInstance()->RealTimeManager->RunFrame();
    // True for the first frame only; this ends the busy cursor that Create has set.
    if (std::exchange(isStarting, false))
        Native::SetCursor(Native::Cursor::Arrow);
}

bool PresentationWindow::OnCreate(Message&) {
    Lumivex& application = *Lumivex::GetInstance();
    // Must come first, as CreateView hands the render resources to the view.
    if (!application.InitializeGx()) {
        Application::ReportStartupError(
            Translator::Translate(U"Application", U"StartupGraphicsErrorMessage"));
        return false;
    }
    if (!FindProject() || !CreateView())
        return false;
    if (!project->Snapshots.IsEmpty())
        CreateSnapshotArea();
    // Set last, because RenderFrame needs the project's inputs and the real-time manager from its
    // first call on.
    application.SetIdleHandler([this] { RenderFrame(); });
    StartTimer(deviceTimer, 500);
    return true;
}

void PresentationWindow::OnFocusChanged(Message&) {
    // Passes the focus on only if this window itself holds it, not when it has gone elsewhere.
    // During creation there is no view yet.
    if (view && Native::GetFocus() == Handle)
        view->SetFocus();
}

void PresentationWindow::OnSize(Message&, uint16_t width, uint16_t height) {
    Relayout({width, height});
}

// Tells the user once that the graphics device has failed, when no other message is in the way.
void PresentationWindow::OnTimer(Message&, uint32_t timer) {
    const auto& adapter = Lumivex::GetInstance()->Renderer->GetAdapter();
    if (timer != deviceTimer || adapter.IsHealthy || graphicsFailureReported ||
        Core::Windows::ModalLoopDepth > 0)
        return;
    // Set before the message box opens, because timer messages keep coming while it is up and
    // would report the failure again.
    graphicsFailureReported = true;
    // The actions learn of the failed adapter before the user can reach them again.
    RefreshUserActionStates();
    const String failure =
        coordinator.FailedWhileRendering
            ? String::FormatWithString(U"{0} (while rendering)", adapter.ErrorName).ToString()
            : adapter.ErrorName;
    ShowMessageBox(
        String::FormatWithString(Translator::Translate(U"VideoCardIssuesDialog", U"Text"), failure)
            .ToString(),
        Translator::Translate(U"VideoCardIssuesDialog", U"Title"), Core::Windows::MessageBox::Ok,
        Core::Windows::MessageBox::Error);
}

void PresentationWindow::RefreshUserActionStates() {
    actions.RefreshStates(project.get(), Lumivex::GetInstance()->Renderer->GetAdapter().IsHealthy);
}

// Then the view is not asked about its commands, which the user expects to work all the same.
bool PresentationWindow::IsFocusBesideView() const {
    // Also false without a view, so callers may use `view` once this is true.
    return view && HasFocus() && !view->HasFocus();
}

void PresentationWindow::UpdateUserActionStates(Message& message, Window& menuWindow) {
    // The base goes first, so that the states set below have the last word.
    Window::UpdateUserActionStates(message, menuWindow);
    RefreshUserActionStates();
    actions.Fullscreen.SetEnabled(true);
    actions.Snapshots.SetEnabled(snapshotArea);
    if (IsFocusBesideView())
        view->UpdateCommandStates();
}

bool PresentationWindow::HandleUserAction(UserAction& action) {
    // Actions are told apart by address, so only the very members of `actions` match. Anything
    // else goes to the view if the focus lies beside it; otherwise the answer is false, for not
    // handled.
    if (&action == &actions.Exit)
        DestroyHandle();
    else if (&action == &actions.Fullscreen)
        ToggleFullScreen();
    else if (&action == &actions.Snapshots)
        ToggleSnapshots();
    else if (&action == &actions.VisualisationSettings)
        VisualisationSettingsWindow::Open(*this, *project->RenderingSettings.Get(), registry,
                                          coordinator);
    else if (&action == &actions.Universes)
        UniversesToolPane::CreateFloating(
            universesPane, {*project, *dmxInput, coordinator, *consoleLink, registry, actions});
    else if (&action == &actions.About)
        Dialogs::AboutDialog::Show(*this);
    else
        return IsFocusBesideView() && view->HandleUserAction(action);
    return true;
}

void PresentationWindow::ToggleFullScreen() {
    const bool on = !FullScreen;
    SetMenuBar(on ? nullptr : &menu);
    SetFullScreen(on);
    // Must precede UpdateSnapshotArea, which reads this check mark to decide whether the area is
    // hidden.
    actions.Fullscreen.SetChecked(on);
    UpdateSnapshotArea();
}

void PresentationWindow::ToggleSnapshots() {
    actions.Snapshots.SetChecked(!actions.Snapshots.Checked);
    UpdateSnapshotArea();
}

void PresentationWindow::WindowDestroy(Message& message) {
    Lumivex& application = *Lumivex::GetInstance();
    // First of all, since a further RenderFrame would reach into the optionals emptied below.
    application.SetIdleHandler(nullptr);
    // Handlers are told twice: here while the project still exists, so that they can let go of it,
    // and with null once it is gone. There is no project if the start failed early.
    if (project)
        coordinator.Tell(&Support::ProjectCoordinatorHandler::HandleProjectClosing, project.get());
    universesPane.window.DestroyHandle();
    if (view)
        std::exchange(view, nullptr)->DestroyHandle();
    snapshotPane.DestroyHandle();
    // From here on the reverse of the order of making: playback, then the link before the dmxInput
    // it refers to, then the project they all use.
    playback.reset();
    consoleLink.reset();
    sourceInput.reset();
    dmxInput.reset();
    project.reset();
    coordinator.Tell(&Support::ProjectCoordinatorHandler::HandleProjectClosing, nullptr);
    // The resources go before the renderer, and both after the windows that draw with them.
    application.RenderResources.reset();
    application.Renderer.reset();
    Native::PostQuit();
    Window::WindowDestroy(message);
}

}  // namespace UI::Windows
