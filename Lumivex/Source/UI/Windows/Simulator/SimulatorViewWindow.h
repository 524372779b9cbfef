#pragma once

#include <atomic>
#include <memory>

#include "Core/Windows/GxWindow.h"
#include "Model/Base/Objects/Object.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "UI/Gx/Scene/LabelTextMetrics.h"
#include "UI/Support/Editing/EditorHandler.h"
#include "UI/Support/Show/ProjectCoordinator.h"
#include "UI/Support/Snapping/SnapOrchestrator.h"
#include "UI/Support/Widgets/GxUiSpace.h"
#include "UI/Windows/Panes/GxUiWindowHost.h"
#include "UI/Windows/Simulator/SimulatorViewCamera.h"
#include "UI/Windows/Simulator/SimulatorViewDropTarget.h"
#include "UI/Windows/Simulator/SimulatorViewFrame.h"
#include "UI/Windows/Simulator/SimulatorViewSelection.h"

namespace Application {
class Configuration;
}
namespace Communication::Base {
class CommunicationManager;
}
namespace Model::RealTime {
class RealTimeManager;
}
namespace UI::Support {
class ConsoleLink;
class ControlPane;
class DebugPane;
class Drafter;
class Navigator;
class UserActionTable;
}  // namespace UI::Support

namespace UI::Windows {

class SimulatorViewCommands;
class SimulatorViewNavigatorHandler;
class SimulatorViewTriggers;

// How much a view lets the user do.
enum class InteractionState {
    Editing = 0,
    PickingAll = 1,  // also what cannot be selected; nothing is edited
    Viewing = 2,     // no handles, no drops, no editing commands
};

// The 3-D view of a project. The window takes the messages and owns the parts that do the work;
// they reach each other through it.
//
//   mouse, keys   -> space: the navigator and the other widgets over the stage
//   menus         -> commands
//   drags         -> dropTarget
//   the project   -> triggers -> selection: what the navigator shows and the commands offer
//   the main loop -> frame, when something has changed or the view is live
//
// Main thread only, but for RequestRedraw. Tests without a display call InitializeGx and OnSize in
// place of Create.
class SimulatorViewWindow final : public Core::Windows::GxWindow,
                                  public Model::RealTime::RealTimeRenderer,
                                  public Support::ProjectCoordinatorHandler,
                                  private Support::EditorHandler {
public:
    // They all outlive the window.
    struct Services {
        Gx::RenderResources& resources;
        const Application::Configuration& configuration;
        Model::RealTime::RealTimeManager& realTime;
        Support::UserActionTable& actions;
        Support::ProjectCoordinator& coordinator;
        Support::ConsoleLink* consoleLink = nullptr;
        Communication::Base::CommunicationManager* communication = nullptr;  // for cue recorders
    };

    SimulatorViewWindow(Model::Base::SimulatorView& view, const Services& services,
                        InteractionState interactionState);
    ~SimulatorViewWindow() override;

    void RequestRedraw() { host.RequestRedraw(); }
    bool IsDeviceHealthy() const { return Adapter.IsHealthy; }
    // To measure objects as the view shows them, in the coordinates of the stage.
    Model::Base::ExtentQuery GetExtentQuery() const;

    // At the cursor; null when nothing was chosen. The project must not be held.
    Core::Windows::UserAction* ShowPopupMenu(Core::Windows::Menu& menu);
    bool ShowInsertionPointDialog();
    void StartMeasuring();  // the drafter takes the place of the navigator until it is closed
    // Of the actions that the view handles, whatever has the focus: before a menu of them is built.
    void UpdateCommandStates();
    // The focus is in the view or in a pane beside it: the menu bar shows the view's commands.
    bool ServesMenuBar() const;

    bool InitializeGx() override;
    void OnFocusChanged(Message& message) override;
    void UpdateUserActionStates(Message& message, Window& menuWindow) override;
    bool HandleUserAction(Core::Windows::UserAction& action) override;
    void OnMouse(Message& message, Core::Windows::MouseEvent event, Core::Windows::Point point,
                 std::pair<float, float> wheel, uint32_t modifiers) override;
    void OnContextMenu(Message& message, Core::Windows::Point cursor) override;
    void OnKey(Message& message, uint32_t key, bool down, uint32_t modifiers) override;
    void OnChar(Message& message, uint16_t character, uint32_t modifiers) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    int32_t QueryDrop(Core::Windows::DragAndDrop& drag, Core::Windows::Point cursor,
                      uint32_t modifiers) override;
    void Drop(Core::Windows::DragAndDrop& drag, Core::Windows::Point cursor,
              uint32_t modifiers) override;
    void DragLeave() override { dropTarget.DragLeave(); }

    void BeginRealTimeFrame(bool live) override;  // catches up with the project
    void RenderRealTimeFrame() override;

    void SetRenderingSuspended(bool suspended) override { renderingSuspended = suspended; }
    void HandlePreviewEnded() override;
    bool HandlePatchEntries(const std::vector<Support::PatchEntry>& entries) override;
    Gx::ViewportRenderer* FindViewportRenderer(const Model::Base::SimulatorView& node) override;
    Core::Types::Ref<Core::Imaging::Image> RenderCameraImage(uint16_t width,
                                                             uint16_t height) override;

    Model::Base::Project& project;
    Model::Base::SimulatorView& view;
    const Services services;
    const InteractionState interactionState;
    const Gx::LabelTextMetrics textMetrics{services.resources};

    SimulatorViewCamera camera{view};
    SimulatorViewSelection selection{*this};
    SimulatorViewFrame frame{*this};
    Support::SnapOrchestrator snapping{view, &textMetrics};
    SimulatorViewDropTarget dropTarget{*this};
    const std::unique_ptr<SimulatorViewCommands> commands;
    const std::unique_ptr<SimulatorViewNavigatorHandler> navigatorHandler;

    GxUiWindowHost host{*this};
    // From InitializeGx on. Widgets stand behind the space, so that they go before it.
    Core::Types::Ref<Support::GxUiSpace> space;
    Core::Types::Ref<Support::Navigator> navigator;
    std::unique_ptr<Support::ControlPane> controlPane;
    Core::Types::Ref<Support::DebugPane> debugPane;
    Core::Types::Ref<Support::Drafter> drafter;  // only while the user measures

private:
    friend SimulatorViewTriggers;

    void Render(bool continuous) override;
    void ApplyViewSettings();
    Core::Windows::UserAction* ShowEditorMenu(Core::Windows::Menu& menu) override {
        return ShowPopupMenu(menu);
    }
    void EditorClosed() override;

    std::atomic<bool> renderingSuspended = false;
    bool isRightClickTaken = false;                   // to aim fixtures
    std::unique_ptr<SimulatorViewTriggers> triggers;  // last: they reach all of the above
};

}  // namespace UI::Windows
