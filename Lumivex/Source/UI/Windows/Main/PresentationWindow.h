#pragma once

#include <memory>
#include <optional>

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"
#include "Model/Base/Dmx/DmxInput.h"
#include "Model/Base/Fixtures/SourceInput.h"
#include "Model/Base/Project/Project.h"
#include "UI/Support/Actions/MainMenu.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Support/Show/ConsoleLink.h"
#include "UI/Support/Show/ModelViewRegistry.h"
#include "UI/Support/Show/SnapshotPlayback.h"
#include "UI/Windows/Panes/ToolPaneWindow.h"

namespace UI::Windows {

class SimulatorViewWindow;

// The main window, which shows one project from its first moment to its last. Its end is the end of
// the program.
//
//   +----------------------------+
//   | File Edit View Window Help |   while not in full screen
//   | +------------------------+ |
//   | | view                   | |   the project's first, to look at and not to edit
//   | +------------------------+ |
//   | [ ] [ ] [ ] [External]     |   if the project has snapshots
//   +----------------------------+
class PresentationWindow : public Core::Windows::Window {
public:
    // Opens the project, makes the graphics device and shows the window. False after the user has
    // been told why there is none, or has chosen no project. A null path means the one beside the
    // program, else that which the user chooses.
    static bool Create(const Core::Types::String& projectPath);

    bool OnCreate(Message& message) override;
    void OnFocusChanged(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void OnTimer(Message& message, uint32_t timer) override;
    void UpdateUserActionStates(Message& message, Window& menuWindow) override;
    bool HandleUserAction(Core::Windows::UserAction& action) override;
    void WindowDestroy(Message& message) override;

private:
    explicit PresentationWindow(Core::Types::String projectPath);

    bool FindProject();
    void StartMediaPlayers();
    bool OpenProject(const Core::Types::String& path);
    bool CreateView();
    void CreateSnapshotArea();
    void UpdateSnapshotArea();
    void Relayout(Core::Windows::Size size);
    void RenderFrame();
    void RefreshUserActionStates();
    bool IsFocusBesideView() const;
    void ToggleFullScreen();
    void ToggleSnapshots();

    Support::ModelViewRegistry registry{*this};
    Support::UserActionTable actions;
    Support::MainMenu menu{actions};
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
    SimulatorViewWindow* view = nullptr;
    Core::Windows::BoxLayout* snapshotArea = nullptr;
    Core::Windows::WindowHandle snapshotPane;
    ToolPaneWindow::Entry universesPane;
    const Core::Types::String projectPath;
    std::unique_ptr<Model::Base::Project> project;
    std::optional<Model::Base::DmxInput> dmxInput;
    std::optional<Model::Base::SourceInput> sourceInput;
    std::optional<Support::ConsoleLink> consoleLink;
    Support::ProjectCoordinator coordinator;
    std::optional<Support::SnapshotPlayback> playback;
    bool isStarting = true;  // until the first frame has been drawn
    bool graphicsFailureReported = false;
};

}  // namespace UI::Windows
