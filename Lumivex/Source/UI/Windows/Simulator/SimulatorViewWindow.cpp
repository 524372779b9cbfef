/*
 * Sets the view up in two steps: the constructor stores references and makes the handlers, and
 * InitializeGx makes the space, its widgets and the triggers. Key, character and most mouse
 * messages ask for a redraw and go to the space first, then to the base class if the space has no
 * use for them. The real-time loop first calls BeginRealTimeFrame, which follows the changes
 * posted to the triggers, and then RenderRealTimeFrame, which draws on request or continuously.
 * While drafter is set, it takes over commands, Escape and the popup states, and it is resized
 * along with the window.
 */
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

#include "Core/Clock.h"
#include "Core/Windows/Menu.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Dialogs/InsertionPointDialog.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Support/Control/ControlPane.h"
#include "UI/Support/Editing/Drafter.h"
#include "UI/Support/Editing/PatchEntry.h"
#include "UI/Support/Navigation/DebugPane.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Windows/Simulator/SimulatorViewCommands.h"
#include "UI/Windows/Simulator/SimulatorViewImages.h"
#include "UI/Windows/Simulator/SimulatorViewNavigatorHandler.h"
#include "UI/Windows/Simulator/SimulatorViewTriggers.h"

namespace UI::Windows {

using Core::Windows::MouseEvent;
using Core::Windows::Point;
using Core::Windows::UserAction;
using Model::Base::ModelSpace;

// Members are initialised in the order of their declaration in the header, not in the order of
// this list. There services stands before textMetrics, whose initialiser reads services.resources.
SimulatorViewWindow::SimulatorViewWindow(Model::Base::SimulatorView& view, const Services& services,
                                         InteractionState interactionState)
    : GxWindow(services.resources.renderer.GetAdapter(), false),
      project(*view.GetProject()),
      view(view),
      services(services),
      interactionState(interactionState),
      commands(std::make_unique<SimulatorViewCommands>(*this)),
      navigatorHandler(std::make_unique<SimulatorViewNavigatorHandler>(*this)) {}

// Both registrations end here, before any member is destroyed, so that no callback meets a window
// whose parts are already gone.
SimulatorViewWindow::~SimulatorViewWindow() {
    services.realTime.RemoveRenderer(this);
    services.coordinator.RemoveHandler(*this);
}

// Each step needs the one before: the widgets are built on the space, and ApplyViewSettings uses
// the space, the navigator and the control pane. When the space cannot be made, the method returns
// before anything is registered.
bool SimulatorViewWindow::InitializeGx() {
    space = Support::GxUiSpace::Create(host, services.resources);
    if (!space)
        return false;
    navigator = Support::Navigator::Create(*space, *navigatorHandler, services.configuration);
    controlPane = std::make_unique<Support::ControlPane>(*space, project, services.coordinator,
                                                         services.consoleLink);
    debugPane = new Support::DebugPane(*space, frame.GetViewportRenderer());

    // The triggers must exist before the two registrations below, because HandlePreviewEnded and
    // BeginRealTimeFrame use them without a null check.
    triggers = std::make_unique<SimulatorViewTriggers>(*this);
    ApplyViewSettings();
    selection.RefreshSelectionState(true, false);
    services.coordinator.AddHandler(*this);
    services.realTime.AddRenderer(this);
    return true;
}

// Needs the space, the navigator and the control pane, so it cannot run before InitializeGx has
// made them.
void SimulatorViewWindow::ApplyViewSettings() {
    const bool isPlot = view.GetModelSpace() == ModelSpace::Plot;
    Core::Windows::Native::SetSurfaceBackground(Handle, isPlot ? 0xFFFFFFFF : 0xFF000000);
    Support::GxUiSpace::SetStyle(space->style, isPlot);
    navigator->ShowViewNavigator(view.ViewNavigator);
    // This only hides the pane. When the view goes back to Live, the pane stays as it is until
    // something else shows it.
    if (view.GetModelSpace() != ModelSpace::Live)
        controlPane->SetShown(false);
}

// The query points to textMetrics, a member of this window, so it must not be kept longer than the
// window.
Model::Base::ExtentQuery SimulatorViewWindow::GetExtentQuery() const {
    return {.View = Gx::ClassifySimulatorView(view),
            .ViewMatrix = {},
            .Space = view.GetModelSpace(),
            .Style = view.PlotStyle.Get(),
            .TextMetrics = &textMetrics};
}

// If the cursor position cannot be read, the menu opens at the window's own origin.
UserAction* SimulatorViewWindow::ShowPopupMenu(Core::Windows::Menu& menu) {
    return menu.TrackPopup(*this, Core::Windows::GetCursorPosition().value_or(ToScreen({})));
}

bool SimulatorViewWindow::ShowInsertionPointDialog() {
    selection.planFlag = false;
    return Dialogs::InsertionPointDialog::Show(*this, view);
}

void SimulatorViewWindow::StartMeasuring() {
    // Ends a mouse capture still held by a widget, so that no drag begun with the navigator goes
    // on under the drafter.
    space->EndCapture(space->GetMousePosition());
    navigator->SetVisible(false);
    SetFocus();  // for Escape
    // The drafter gets this window as its EditorHandler and reports back through ShowEditorMenu
    // and EditorClosed.
    drafter = new Support::Drafter(*space, services.configuration, services.actions, *this,
                                   snapping, view);
    // No size message need follow, so the new drafter takes the present size from the camera.
    // Later sizes reach it through OnSize.
    drafter->Resize(camera.GetSize());
    selection.SetEditMode(EditMode::Measuring);
    RequestRedraw();
}

// Undoes StartMeasuring. Clearing drafter is what sends commands, Escape and resizing back to
// their normal course.
void SimulatorViewWindow::EditorClosed() {
    drafter = nullptr;
    navigator->SetVisible(true);
    selection.SetEditMode(EditMode::Normal);
    selection.RefreshSelectionState(true, false);
}

// Branches on drafter just as HandleUserAction does, so the states shown and the actions run come
// from the same owner.
void SimulatorViewWindow::UpdateCommandStates() {
    if (drafter)
        drafter->UpdateActionStates();
    else
        commands->ApplyStates(selection.Summarize());
}

// Asks the top-level window, not this one, so that focus in a neighbouring pane counts too. The
// answer is false when the root handle belongs to no known Window.
bool SimulatorViewWindow::ServesMenuBar() const {
    const Window* top = FromHandle(Core::Windows::Native::GetRoot(Handle));
    return top && top->HasFocus();
}

void SimulatorViewWindow::UpdateUserActionStates(Message& message, Window& menuWindow) {
    // The base goes first, so the view has the last word on any action that both set.
    Window::UpdateUserActionStates(message, menuWindow);
    UpdateCommandStates();
}

bool SimulatorViewWindow::HandleUserAction(UserAction& action) {
    return drafter ? drafter->HandleUserAction(action) : commands->Run(action);
}

void SimulatorViewWindow::OnFocusChanged(Message& message) {
    // The focus can change before InitializeGx has made the space, hence the null check.
    if (space && !HasFocus())
        space->HandleHostFocusLost();
    RequestRedraw();
    Window::OnFocusChanged(message);
}

void SimulatorViewWindow::OnMouse(Message& message, MouseEvent event, Point point,
                                  std::pair<float, float> wheel, uint32_t modifiers) {
    const bool isPress = event == MouseEvent::LeftDown || event == MouseEvent::MiddleDown ||
                         event == MouseEvent::RightDown;
    if (isPress && !HasFocus())
        SetFocus();
    // While something is dragged over the view, the widgets get no mouse events. The focus has
    // been taken by then, but no redraw is asked for here.
    if (dropTarget.IsHovered())
        return Window::OnMouse(message, event, point, wheel, modifiers);
    RequestRedraw();
    message.Handled = space->DispatchMouse({event, point, {wheel.first, wheel.second}, modifiers});
    // Notes whether this press belongs to the navigator's Focus mode; OnContextMenu reads it. The
    // mode is read after the dispatch, so a press that changes it counts with the new mode. Each
    // right press overwrites the flag, so an old value cannot linger.
    if (event == MouseEvent::RightDown)
        isRightClickTaken = navigator->GetMode() == Support::Navigator::Mode::Focus;
}

// In full screen the menu bar is gone, and with it all keys: this is the way back.
void SimulatorViewWindow::OnContextMenu(Message& message, Point cursor) {
    // The exchange below stands first in its condition, so the flag is cleared whatever the other
    // tests say, and a taken right click holds back one menu only.
    UserAction& fullScreen = services.actions.Fullscreen;
    // In the midst of a drag the menu would take the release that ends it.
    if (std::exchange(isRightClickTaken, false) || !fullScreen.Checked || space->IsButtonHeld())
        return Window::OnContextMenu(message, cursor);
    Core::Windows::Menu menu(true);
    menu.AppendAction(fullScreen);
    // The menu has a single entry, so any choice means the full screen action.
    if (menu.TrackPopup(*this, ToScreen(cursor)))
        DispatchUserAction(*this, fullScreen);
}

void SimulatorViewWindow::OnKey(Message& message, uint32_t key, bool down, uint32_t modifiers) {
    RequestRedraw();
    if (space->DispatchKey(key, down, modifiers))
        return;
    // Escape counts on release: a held key repeats its press but not its release, so one stroke
    // closes one thing.
    const bool escapes = key == Core::Windows::SpecialKeys::Escape && !down;
    // The drafter comes before the edit modes, as it is what the user sees. The comparison with
    // Replace relies on the order of the EditMode values: modes below it leave Escape to the base
    // class.
    if (escapes && drafter)
        drafter->Close();
    else if (escapes && selection.GetEditMode() >= EditMode::Replace)
        navigatorHandler->ExitEditMode();
    else
        Window::OnKey(message, key, down, modifiers);
}

void SimulatorViewWindow::OnChar(Message& message, uint16_t character, uint32_t modifiers) {
    RequestRedraw();
    if (!space->DispatchChar(character))
        Window::OnChar(message, character, modifiers);
}

void SimulatorViewWindow::OnSize(Message& message, uint16_t width, uint16_t height) {
    GxWindow::OnSize(message, width, height);
    // The camera learns the size even before there is a space; StartMeasuring later reads it from
    // there.
    camera.SetSize({width, height});
    if (!space)
        return;
    navigator->SetSize(width, height);
    // It leaves the right edge to the view cube and its buttons.
    const int32_t right = space->ToPixels(150), top = space->ToPixels(80);
    // With a window of 1000 by 700, and ToPixels giving 150 and 80, the pane starts at (0, 80) and
    // is 850 wide and 620 high.
    controlPane->Layout(Support::MakeRect({0, top}, {width - right, height - top}));
    debugPane->Place({width, height});
    if (drafter)
        drafter->Resize({width, height});
    RequestRedraw();
}

int32_t SimulatorViewWindow::QueryDrop(Core::Windows::DragAndDrop& drag, Point cursor,
                                       uint32_t modifiers) {
    return dropTarget.QueryDrop(drag, cursor, modifiers);
}

void SimulatorViewWindow::Drop(Core::Windows::DragAndDrop& drag, Point cursor, uint32_t) {
    dropTarget.Drop(drag, cursor);
}

void SimulatorViewWindow::BeginRealTimeFrame(bool) {
    // Comes first, so that the navigator and the pane prepare the frame from the state the project
    // has now.
    triggers->Flush();
    navigator->PrepareFrame();
    controlPane->Update(Core::Clock::GetMilliseconds());
}

void SimulatorViewWindow::RenderRealTimeFrame() {
    // Returns before the redraw request is taken, so a request made while the view is hidden or
    // suspended still waits when it can draw again.
    if (!IsVisible() || renderingSuspended)
        return;
    // Light and levels change without a word from the project.
    const bool continuous = view.GetModelSpace() == ModelSpace::Live ||
                            (view.FixtureInformation && view.GetModelSpace() != ModelSpace::Plot);
    // The request is taken first, even if the view is continuous, so that it does not stay behind.
    // It is also taken before drawing, so one made during the frame counts for the next. A Plot
    // view draws on request only.
    if (host.TakeRedrawRequest() || continuous)
        RenderFrame(continuous);
}

void SimulatorViewWindow::Render(bool) {
    if (!IsDeviceHealthy())
        return;
    if (frame.Render(Gx::Renderer::CreateWindowTarget(*SwapChain))) {
        Gx::CommandBuffer& present = services.resources.renderer.AcquireCommandBuffer();
        present.SetPresentTarget(SwapChain.get());
        present.Submit();
    }
    // The device was healthy on entry, so a failure seen here arose during this frame, and the
    // coordinator is told.
    if (!IsDeviceHealthy())
        services.coordinator.FailedWhileRendering = true;
}

// Only posts: the work is done by the Flush in the next BeginRealTimeFrame.
void SimulatorViewWindow::HandlePreviewEnded() {
    triggers->Post(SimulatorViewTriggers::Objects);
    triggers->Post(SimulatorViewTriggers::Camera);
}

bool SimulatorViewWindow::HandlePatchEntries(const std::vector<Support::PatchEntry>& entries) {
    dropTarget.AddPatchEntries(entries, std::nullopt);
    return true;
}

// Compares addresses: only the very node this window shows yields its renderer, any other gives
// null.
Gx::ViewportRenderer* SimulatorViewWindow::FindViewportRenderer(
    const Model::Base::SimulatorView& node) {
    return &node == &view ? &frame.GetViewportRenderer() : nullptr;
}

Core::Types::Ref<Core::Imaging::Image> SimulatorViewWindow::RenderCameraImage(uint16_t width,
                                                                              uint16_t height) {
    if (view.GetModelSpace() != ModelSpace::Live)
        return nullptr;
    // The pose comes from the view's Camera property, not from the window's camera member.
    const Model::Base::CameraPose pose = view.Camera->GetPose();
    return SimulatorViewImages(*this).RenderPreviewImage(
        {width, height}, pose.Transformation.GetTranslation(), pose.GetFocusPoint());
}

}  // namespace UI::Windows
