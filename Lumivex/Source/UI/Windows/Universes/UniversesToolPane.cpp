/*
 * Lists the universes of a project in a table beside a preview of the selected one, with actions
 * to add, delete, reset and open them. A change of the project's list posts one rebuild of the
 * rows, and each rebuild ends in SelectionChanged, which sets the buttons and the universe of the
 * preview. Changes of the network sources and the state of the providers arrive through two
 * timers. The state of the table and the view options are kept in the project's window settings
 * under names that start with the prefix of the pane.
 */
#include "UI/Windows/Universes/UniversesToolPane.h"

#include <algorithm>

#include "Application/Lumivex.h"
#include "Communication/Base/Provider.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/ListEditButtons.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/AddUniversesOperation.h"
#include "UI/Dialogs/AddUniversesDialog.h"
#include "UI/Dialogs/ConnectivityStatusDialog.h"
#include "UI/Support/Properties/TableState.h"
#include "UI/Support/Show/ModelViewRegistry.h"
#include "UI/Windows/Options/OptionsWindow.h"
#include "UI/Windows/Universes/UniverseViewSettingsWindow.h"
#include "UI/Windows/Universes/UniverseWindow.h"

namespace UI::Windows {

using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Application::Translator;
using Core::Types::String;
using Model::Base::DmxUniverse;
using Model::Base::DocumentWriteTransactionLock;
using Model::Base::UISettings;
namespace AddUniversesOperation = Model::Operations::AddUniversesOperation;

namespace {

enum Commands : uint16_t { StatusCommand = 101, EditCommand = 102 };
// The numbers are the same as those of the commands but do not clash: timers arrive in OnTimer,
// commands in WindowCommand.
enum Timers : int32_t { RefreshTimer = 101, StatusTimer = 102 };

// GetSettingName puts the prefix of the pane in place of {0}, as in
// "FloatingUniversesToolPaneTableState". So panes with different prefixes don't overwrite each
// other's state.
constexpr String tableStateName = U"{0}TableState";
constexpr String viewOptionsName = U"{0}UniverseViewOptions";

// u32 version, u32 display mode, u8 whether levels are in DMX
constexpr uint32_t viewOptionsVersion = 1;

// Missing bytes or another version give the defaults, channels and per cent. The mode is cast
// unchecked, since SetDisplayMode ignores values it doesn't know.
UniverseView::Options ReadViewOptions(const UISettings::Bytes* bytes) {
    if (!bytes)
        return {};
    Core::IO::MemoryStreamReader reader(bytes->GetData(), bytes->GetCount());
    if (reader.ReadUInt32() != viewOptionsVersion)
        return {};
    return {UniverseView::DisplayMode(reader.ReadUInt32()), reader.ReadUInt8() != 0};
}

// Has to write what ReadViewOptions reads, in the same order: 4 + 4 + 1 = 9 bytes. Another layout
// needs another version number, or old projects would be misread.
UISettings::Bytes WriteViewOptions(UniverseView::Options options) {
    UISettings::Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.WriteUInt32(viewOptionsVersion);
    writer.WriteUInt32(uint32_t(options.displayMode));
    writer.WriteUInt8(options.levelsInDmx);
    return bytes;
}

BoxLayout& AddButtonRow(BoxLayout& column) {
    column.AddSpace({0, 7});
    BoxLayout& row = *column.AddBoxLayout(BoxLayout::Horizontal);
    row.Stretch = {1, 0};
    return row;
}

}  // namespace

void UniversesToolPane::CreateFloating(ToolPaneWindow::Entry& entry,
                                       const UniverseServices& services) {
    ToolPaneWindow::Open(
        entry, services.registry.Owner, Translator::Translate(U"UniverseTab", U"Title"),
        [&](WindowHandle parent) -> ToolPaneWindow::Pane {
            UniversesToolPane* pane = Create(parent, services, U"FloatingUniversesToolPane");
            // An empty pane reports the failure to ToolPaneWindow::Open.
            if (!pane)
                return {};
            return {*pane, &pane->layout};
        });
}

UniversesToolPane* UniversesToolPane::Create(WindowHandle parent, const UniverseServices& services,
                                             String settingsPrefix) {
    auto* pane = new UniversesToolPane(services, std::move(settingsPrefix));
    if (!pane->Window::Create(parent, Translator::Translate(U"UniversesToolPane", U"Title"),
                              WindowFlags::Child | WindowFlags::Borderless))
        return nullptr;
    // From here on the pane can be called back, so its controls have to exist, which
    // Window::Create has seen to through OnCreate.
    pane->listTrigger->Attach(services.project);
    services.coordinator.AddHandler(*pane);
    services.input.Handlers.Append(pane);
    // Shows the status at once instead of after the first second of the timer.
    pane->UpdateConnectivityStatus();
    pane->StartTimer(StatusTimer, 1000);
    return pane;
}

// The actions are members because they are known by address: the buttons and menus are given
// pointers to them, and HandleUserAction compares with these.
UniversesToolPane::UniversesToolPane(const UniverseServices& services, String settingsPrefix)
    : services(services),
      manager(*Application::Lumivex::GetInstance()->CommunicationManager),
      settingsPrefix(std::move(settingsPrefix)),
      add(Translator::Translate(U"Common", U"Add")),
      addMultiple(Translator::Translate(U"UniversesToolPane", U"AddMultiple")),
      remove(Translator::Translate(U"Common", U"Delete")),
      resetExternalUniverse(Translator::Translate(U"UniversesToolPane", U"ResetExternalUniverse")),
      resetLevels(Translator::Translate(U"UniversesToolPane", U"ResetLevels")),
      connectivityOptions(Translator::Translate(U"UniversesToolPane", U"ConnectivityOptions")),
      // No provider speaks that protocol.
      configureMANet2(Translator::Translate(U"UniversesToolPane", U"ConfigureMANet2"), false),
      warningImage(Core::Resource::LoadImage("Images/Warning.png", true)),
      errorImage(Core::Resource::LoadImage("Images/Error.png", true)),
      listTrigger(new Model::Base::DocumentNodePropertiesTrigger(
          *this, {services.project.DmxUniverses.GetId()})) {}

bool UniversesToolPane::OnCreate(Message&) {
    if (!CreateTableColumn())
        return false;
    layout.AddSpace({6, 0});
    if (!CreatePreviewColumn())
        return false;
    // Comes last, since it ends in SelectionChanged, which needs the edit button and the view of
    // the second column.
    RestoreTable();
    return true;
}

// Starts a column with its heading. The caller still has to test for null, which means that the
// heading could not be created.
BoxLayout* UniversesToolPane::AddColumn(const String& title) {
    Static* heading = Static::Create(*this, title);
    if (!heading)
        return nullptr;
    BoxLayout* column = layout.AddBoxLayout(BoxLayout::Vertical);
    column->Spacing = 0;
    column->AddWindow(*heading, heading->GetPreferredSize());
    column->AddSpace({0, 2});
    return column;
}

bool UniversesToolPane::CreateTableColumn() {
    BoxLayout* column = AddColumn(Translator::Translate(U"UniversesToolPane", U"Title"));
    table = PropertyTable::Create(*this, this);
    buttons = ListEditButtons::Create(
        *this, {Translator::Translate(U"Common", U"AddWithOptions"), {&add, &addMultiple}}, remove,
        {Translator::Translate(U"Common", U"More"),
         {&resetExternalUniverse, &resetLevels, nullptr, &connectivityOptions, &configureMANet2}});
    statusBox = ImageBox::Create(*this, nullptr, nullptr, 0.25f, false);
    PushButton* statusButton = PushButton::Create(
        *this, Translator::Translate(U"UniversesToolPane", U"ConnectivityStatus"), StatusCommand);
    // One test for all controls, before any of them goes into the column.
    if (!column || !table || !buttons || !statusBox || !statusButton)
        return false;
    column->AddWindow(*table, {0, 100}, {1, 1});
    BoxLayout& row = AddButtonRow(*column);
    const Size size = buttons->GetPreferredSize();
    row.AddWindow(*buttons, size, {1, 0});
    // Square, with the height of the buttons beside it.
    row.AddWindow(*statusBox, {size.height, size.height});
    row.AddWindow(*statusButton, statusButton->GetPreferredSize());
    return true;
}

bool UniversesToolPane::CreatePreviewColumn() {
    BoxLayout* column = AddColumn(Translator::Translate(U"Common", U"Preview"));
    ScrollWindow* scrollWindow = ScrollWindow::Create(*this, ScrollWindow::Vertical, true);
    view = scrollWindow ? UniverseView::Create(*scrollWindow, services) : nullptr;
    editButton = PushButton::Create(*this, Translator::Translate(U"Common", U"Edit"), EditCommand);
    auto* settings = view ? UniverseViewSettingsWindow::Create(*this, *view) : nullptr;
    if (!column || !editButton || !settings)
        return false;
    column->AddWindow(*scrollWindow, {}, {1, 1});
    BoxLayout& row = AddButtonRow(*column);
    row.AddWindow(*editButton, editButton->GetPreferredSize());
    row.AddSpace({}, {1, 0});
    row.AddWindow(*settings, settings->GetPreferredSize());
    // The options are set before the rows are built, so the first universe to be previewed appears
    // in the stored mode right away.
    settings->SetViewMode(
        ReadViewOptions(services.project.WindowSettings.Find(GetSettingName(viewOptionsName))));
    return true;
}

String UniversesToolPane::GetSettingName(const String& format) const {
    return String::FormatWithString(format, settingsPrefix).ToString();
}

void UniversesToolPane::RestoreTable() {
    std::vector<PropertyTableColumn> columns = UniverseRow::GetColumns();
    // Holds the defaults first: sorted by column 0, the columns' own widths and the first universe
    // selected. Load then puts the stored state over them.
    Support::TableState state{.SortColumn = 0};
    for (const PropertyTableColumn& column : columns)
        state.Widths.push_back(column.Width);
    // A project without universes has no element 0 to select.
    if (!services.project.DmxUniverses.IsEmpty())
        state.Selection = {services.project.DmxUniverses[0]->Identifier};
    state.Load(services.project.WindowSettings, GetSettingName(tableStateName));

    // Relies on one width for each column, in the same order.
    for (size_t index = 0; index < columns.size(); ++index)
        columns[index].Width = state.Widths[index];
    table->SetColumns(columns, true);
    // -1 stands for a table that is not sorted.
    if (state.SortColumn != -1)
        table->SortByColumn(state.SortColumn);
    RebuildRows(state.Selection);
}

void UniversesToolPane::StoreState(Model::Base::Project& project) {
    // Called by the coordinator with the project that is being stored, and by WindowDestroy with
    // the pane's own.
    if (&project != &services.project)
        return;
    Support::TableState state;
    state.ReadFromTable(*table);
    state.Save(project.WindowSettings, GetSettingName(tableStateName));
    project.WindowSettings.Set(GetSettingName(viewOptionsName),
                               WriteViewOptions(view->GetOptions()));
}

void UniversesToolPane::WindowDestroy(Message& message) {
    // If OnCreate has failed, the table or the view may be null, and StoreState uses both.
    if (Created)
        StoreState(services.project);
    services.coordinator.RemoveHandler(*this);
    // The cast picks the base class that the list holds. With several bases its address can differ
    // from that of the pane.
    services.input.Handlers.Remove(static_cast<DmxInputHandler*>(this));
    Window::WindowDestroy(message);
}

void UniversesToolPane::OnFocusChanged(Message&) {
    if (table && Native::GetFocus() == Handle)
        table->SetFocus();
}

void UniversesToolPane::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

void UniversesToolPane::Fire(Model::Base::DocumentTrigger&, bool) {
    // Several changes in a row post several calls, but the first call that runs clears the flag
    // and the others do nothing. The flag also protects a selection: ShowAdded rebuilds directly
    // and clears it, so the call that is still waiting doesn't rebuild again with nothing
    // selected.
    areRowsOutdated = true;
    PostCall([this] {
        if (areRowsOutdated)
            RebuildRows({});
    });
}

// Replaces all rows and selects those with the given identifiers. An empty span selects nothing,
// which also empties the preview. Pointers to rows or cells from before are invalid afterwards.
void UniversesToolPane::RebuildRows(std::span<const Core::Types::Uuid> selection) {
    areRowsOutdated = false;
    table->RemoveAllRows();
    table->BeginUpdate();
    for (DmxUniverse* universe : services.project.DmxUniverses)
        table->AddRow(std::make_unique<UniverseRow>(*universe, services.input, manager));
    table->EndUpdate();
    table->SelectRowsById(selection);
    if (table->GetSelectedRowCount() == 1)
        table->SelectRow(*table->GetFirstSelectedRow());  // in sight, and where the keys begin
    // Called here directly, so that the buttons and the preview fit the new rows in any case, also
    // when nothing is selected.
    SelectionChanged(*table);
}

std::vector<UniverseRow::Cells*> UniversesToolPane::GetSelection() const {
    std::vector<UniverseRow::Cells*> selection;
    for (PropertyTableRow* row : table->GetSelectedRows()) {
        // Rows without cells are left out, so the result can be shorter than the table's own
        // selection.
        if (UniverseRow::Cells* cells = static_cast<UniverseRow*>(row)->GetCells())
            selection.push_back(cells);
    }
    return selection;
}

void UniversesToolPane::SelectionChanged(PropertyTable&) {
    const std::vector<UniverseRow::Cells*> selection = GetSelection();
    for (UserAction* action : {&remove, &resetExternalUniverse, &resetLevels})
        action->SetEnabled(!selection.empty());
    // Edit stays enabled for several rows, though WindowCommand opens only the first.
    editButton->SetEnabled(!selection.empty());
    // The preview shows a universe only when exactly one is selected. With none or several it is
    // empty.
    view->SetUniverse(selection.size() == 1 ? &selection.front()->universe : nullptr);
}

void UniversesToolPane::ShowContextMenu(PropertyTable&, WindowHandle) {
    // The menu acts on the selection, so without one there is nothing to show.
    if (table->GetSelectedRowCount() > 0)
        buttons->ShowTrailingMenuAtCursor();
}

// A console that comes up brings its universes one by one.
void UniversesToolPane::HandleSourcesChanged() {
    // The first change starts the timer, and those that follow while it runs don't restart it.
    // However many sources keep arriving, the refresh is due 250 ms after the first.
    if (!std::exchange(isRefreshPending, true))
        StartTimer(RefreshTimer, 250);
}

void UniversesToolPane::OnTimer(Message&, uint32_t timer) {
    if (timer == RefreshTimer)
        RefreshExternalUniverses();
    else
        UpdateConnectivityStatus();
}

void UniversesToolPane::RefreshExternalUniverses() {
    // The timer would go on firing, but one refresh is enough. With the flag cleared, the next
    // change starts it anew.
    StopTimer(RefreshTimer);
    isRefreshPending = false;
    // Goes through all rows, selected or not, because a change of sources doesn't say which
    // universe it concerns.
    for (PropertyTableRow* row : table->Rows) {
        if (UniverseRow::Cells* cells = static_cast<UniverseRow*>(row)->GetCells())
            row->OnPropertyEdited(cells->externalUniverse);
    }
}

// A provider that has not started for another reason is one that has not been set up.
void UniversesToolPane::UpdateConnectivityStatus() {
    using Communication::Base::Provider;
    const auto isAny = [this](Provider::Status status) {
        return std::ranges::any_of(manager.GetProviders(), [&](const Provider* provider) {
            return provider->GetStatus() == status;
        });
    };
    // The worse state wins: with one provider that failed and another that may be blocked, the
    // error is shown. Without either, the image is removed.
    if (isAny(Provider::Status::NetworkInitFailed))
        statusBox->SetImage(errorImage, nullptr);
    else if (isAny(Provider::Status::PotentiallyBlocked))
        statusBox->SetImage(warningImage, nullptr);
    else
        statusBox->SetImage(nullptr, nullptr);
}

void UniversesToolPane::WindowCommand(Message& message, WindowHandle, uint16_t, uint16_t command) {
    const std::vector<UniverseRow::Cells*> selection = GetSelection();
    if (command == StatusCommand)
        Dialogs::ConnectivityStatusDialog::Show(*this, manager);
    else if (command == EditCommand && !selection.empty())
        UniverseWindow::Open(services, selection.front()->universe, view->GetOptions());
    else
        message.Handled = false;
}

// False for an action that has no branch here, such as `configureMANet2`, which is created
// disabled.
bool UniversesToolPane::HandleUserAction(UserAction& action) {
    if (&action == &add)
        Add();
    else if (&action == &addMultiple)
        AddMultiple();
    else if (&action == &remove)
        Delete();
    else if (&action == &resetExternalUniverse)
        ResetExternalUniverses();
    else if (&action == &resetLevels)
        ResetLevels();
    else if (&action == &connectivityOptions)
        OptionsWindow::Create(services.registry.Owner, services.actions);
    else
        return false;
    return true;
}

UniverseRow* UniversesToolPane::ShowAdded(const DmxUniverse& universe) {
    // The span covers just this one identifier. Rebuilding now, not in the posted call, gives the
    // caller a row to work with.
    RebuildRows({&universe.Identifier, 1});
    table->SetFocus();
    // The row belongs to the table and is gone with the next rebuild, so it must not be kept.
    return static_cast<UniverseRow*>(table->GetFirstSelectedRow());
}

void UniversesToolPane::Add() {
    UniverseRow* row = ShowAdded(*AddUniversesOperation::Execute(services.project, 1).back());
    // Has to come before the edit that it applies to, which EditFocusedRow begins.
    row->GetCells()->name.SkipUndoOfNextEdit();
    table->CurrentColumn = 0;
    table->EditFocusedRow();
}

void UniversesToolPane::AddMultiple() {
    // The dialog starts with the next number as its proposal. If it is cancelled, nothing is
    // added.
    Dialogs::AddUniversesDialog::Parameters wish{
        .firstNumber = AddUniversesOperation::GetNextNumber(services.project)};
    if (Dialogs::AddUniversesDialog::Show(*this, wish))
        ShowAdded(
            *AddUniversesOperation::Execute(services.project, wish.count, wish.firstNumber).back());
}

void UniversesToolPane::Delete() {
    table->SetFocus();
    auto& universes = services.project.DmxUniverses;
    // One transaction spans all removals.
    const DocumentWriteTransactionLock lock(&services.project);
    // The selection is collected once, before the loop. Its cells stay valid while universes are
    // removed, because Fire only posts the rebuild of the rows.
    for (const UniverseRow::Cells* cells : GetSelection())
        universes.RemoveAt(universes.IndexOf(&cells->universe));
}

void UniversesToolPane::ResetExternalUniverses() {
    // Covers the whole selection with one transaction, as in Delete.
    const DocumentWriteTransactionLock lock(&services.project);
    for (UniverseRow::Cells* cells : GetSelection())
        cells->externalUniverse.SetValue({}, true);
}

void UniversesToolPane::ResetLevels() {
    // set() without arguments turns on every bit, so the mask names all channels of the universe,
    // and the levels passed for them are empty.
    for (UniverseRow::Cells* cells : GetSelection())
        cells->universe.ApplyFeedbackLevels({}, std::bitset<DmxUniverse::channelCount>().set());
}

}  // namespace UI::Windows
