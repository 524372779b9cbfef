/*
 * Declares a window that shows the universes of a project in a table beside a preview and offers
 * actions on them. The constructor is private, so a pane comes from Create or CreateFloating. It
 * hears from its table, the project, a document trigger and the DMX input through handlers it
 * inherits privately, so outside code cannot treat it as one of them. The two column functions
 * belong to building the window, while RebuildRows and RefreshExternalUniverses serve a pane that
 * already exists.
 */
#pragma once

#include <vector>

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/UserAction.h"
#include "Model/Base/Dmx/DmxInput.h"
#include "UI/Support/Show/ProjectCoordinator.h"
#include "UI/Windows/Panes/ToolPaneWindow.h"
#include "UI/Windows/Universes/UniverseRow.h"
#include "UI/Windows/Universes/UniverseServices.h"

namespace Core::Windows::Controls {
// The pane holds only pointers to these, so their headers can stay out of here. PropertyTable
// needs its full header, because its handler is a base class.
class ImageBox;
class ListEditButtons;
class PushButton;
}  // namespace Core::Windows::Controls

namespace UI::Windows {

class UniverseView;

// The universes of the project, what each follows in the network, and the levels of the selected.
//
//   Universes                                    Preview
//   | a row for each                        |    | its view                      |
//   [Add..] [Delete] [More]   !  [Status..]      [Edit..]     Mode: []  Levels: []
class UniversesToolPane final : public Core::Windows::Window,
                                private Core::Windows::Controls::PropertyTableHandler,
                                private Support::ProjectCoordinatorHandler,
                                private Model::Base::DocumentTriggerHandler,
                                private Model::Base::DmxInputHandler {
public:
    // Shows it in a window over the main one, or brings that forward.
    static void CreateFloating(ToolPaneWindow::Entry& entry, const UniverseServices& services);
    // The project keeps its state under names that begin with the prefix. Null when it cannot be
    // created.
    static UniversesToolPane* Create(WindowHandle parent, const UniverseServices& services,
                                     Core::Types::String settingsPrefix);

    bool OnCreate(Message& message) override;
    void OnFocusChanged(Message& message) override;
    void OnTimer(Message& message, uint32_t timer) override;
    void WindowCommand(Message& message, WindowHandle control, uint16_t notification,
                       uint16_t command) override;
    bool HandleUserAction(Core::Windows::UserAction& action) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowDestroy(Message& message) override;

private:
    using BoxLayout = Core::Windows::BoxLayout;
    using PropertyTable = Core::Windows::Controls::PropertyTable;
    using String = Core::Types::String;

    UniversesToolPane(const UniverseServices& services, String settingsPrefix);

    BoxLayout* AddColumn(const String& title);
    bool CreateTableColumn();
    bool CreatePreviewColumn();
    String GetSettingName(const String& format) const;
    void RestoreTable();

    void SelectionChanged(PropertyTable&) override;
    void ShowContextMenu(PropertyTable&, WindowHandle) override;
    void StoreState(Model::Base::Project& project) override;
    void Fire(Model::Base::DocumentTrigger&, bool) override;
    void HandleSourcesChanged() override;

    // Takes ids instead of rows, so a selection can be named without pointing to row objects that
    // a rebuild may replace.
    void RebuildRows(std::span<const Core::Types::Uuid> selection);
    std::vector<UniverseRow::Cells*> GetSelection() const;
    void RefreshExternalUniverses();
    void UpdateConnectivityStatus();

    UniverseRow* ShowAdded(const Model::Base::DmxUniverse& universe);
    void Add();
    void AddMultiple();
    void Delete();
    void ResetExternalUniverses();
    void ResetLevels();

    // Members are initialized in the order they stand here, whatever the order in the
    // constructor's list. One that is built from another must stay below it.
    const UniverseServices services;
    // A reference cannot be reseated, so the manager has to outlive the pane.
    Communication::Base::CommunicationManager& manager;
    const String settingsPrefix;
    Core::Windows::UserAction add, addMultiple, remove, resetExternalUniverse, resetLevels,
        connectivityOptions, configureMANet2;

    BoxLayout layout{BoxLayout::Horizontal};
    // These five stay null until the window's parts are made, so code that can run before then has
    // to check them.
    PropertyTable* table = nullptr;
    Core::Windows::Controls::ListEditButtons* buttons = nullptr;
    Core::Windows::Controls::ImageBox* statusBox = nullptr;
    Core::Windows::Controls::PushButton* editButton = nullptr;
    UniverseView* view = nullptr;
    const Core::Types::Ref<Core::Imaging::Image> warningImage, errorImage;

    bool areRowsOutdated = false;
    bool isRefreshPending = false;
    // Declared last and therefore released first, while the other members still exist.
    const Core::Types::Ref<Model::Base::DocumentTrigger> listTrigger;
};

}  // namespace UI::Windows
