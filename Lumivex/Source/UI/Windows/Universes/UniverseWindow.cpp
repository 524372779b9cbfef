/*
 * Opens a universe in its own top-level window, at most one for each universe as long as the
 * registry knows it. Open creates the window, restores its placement and then registers it with
 * the coordinator, the registry and two triggers. OnCreate builds the scroll window, the view and
 * the settings bar. A change of name renews the title, while the removal of the universe or the
 * closing of the project destroys the window, and WindowDestroy stores the placement on the way
 * out.
 */
#include "UI/Windows/Universes/UniverseWindow.h"

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "UI/Support/Properties/WindowPlacement.h"
#include "UI/Support/Show/ModelViewRegistry.h"
#include "UI/Windows/Universes/UniverseViewSettingsWindow.h"

namespace UI::Windows {

using namespace Core::Windows;
using Controls::ScrollWindow;
using Core::Types::String;
using Model::Base::DmxUniverse;
using Model::Base::DocumentNodePropertiesTrigger;
using Model::Base::Project;

namespace {

constexpr String placementName = U"UniverseWindow";

}  // namespace

UniverseWindow* UniverseWindow::Open(const UniverseServices& services, DmxUniverse& universe,
                                     UniverseView::Options options) {
    // A window that is open already keeps its own display options, and `options` is not used.
    if (UniverseWindow* open = services.registry.UniverseViews.Find(&universe)) {
        open->Raise();
        return open;
    }
    auto* window = new UniverseWindow(services, universe, options);
    if (!window->Create(services.registry.Owner, nullptr,
                        WindowFlags::StatusBar | WindowFlags::CentreOnCursor, -1, -1, 800, 500))
        return nullptr;
    window->UpdateTitle();
    // The identifier of the universe is part of the key, so each universe has a placement of its
    // own.
    Support::RestorePlacement(*window, services.project.WindowSettings, placementName,
                              universe.Identifier);
    window->SetVisible(true);
    window->view->SetFocus();
    services.coordinator.AddHandler(*window);
    services.registry.UniverseViews.Add(&universe, window);
    window->nameTrigger->Attach(universe);
    window->removalTrigger->Attach(universe);
    return window;
}

UniverseWindow::UniverseWindow(const UniverseServices& services, DmxUniverse& universe,
                               UniverseView::Options options)
    : services(services),
      universe(universe),
      firstOptions(options),
      nameTrigger(new DocumentNodePropertiesTrigger(*this, {universe.Name.GetId()})),
      removalTrigger(new DocumentNodePropertiesTrigger(*this, {DmxUniverse::attachmentChanged})) {}

bool UniverseWindow::OnCreate(Message&) {
    ScrollWindow* scrollWindow = ScrollWindow::Create(*this, ScrollWindow::Vertical, true);
    view = scrollWindow ? UniverseView::Create(*scrollWindow, services) : nullptr;
    auto* settings = view ? UniverseViewSettingsWindow::Create(*this, *view) : nullptr;
    if (!settings)
        return false;
    // The options come before the universe. Without a universe there is no display to build, so
    // the first one is built just once and in the right mode.
    settings->SetViewMode(firstOptions);
    view->SetUniverse(&universe);
    layout.AddWindow(*scrollWindow, {0, 100}, {1, 1});
    BoxLayout& bar = *layout.AddBoxLayout(BoxLayout::Horizontal);
    bar.Stretch = {1, 0};
    // An empty space that takes all spare width, which pushes the settings to the right.
    bar.AddSpace({}, {1, 0});
    bar.AddWindow(*settings, settings->GetPreferredSize());
    SetContentSizeCallback([this] { return layout.GetMinimumSize(*this); });
    return true;
}

void UniverseWindow::OnFocusChanged(Message&) {
    // Keys that scroll are handled by the view, so it takes over the focus that the window itself
    // receives.
    if (view && Native::GetFocus() == Handle)
        view->SetFocus();
}

void UniverseWindow::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

void UniverseWindow::WindowDestroy(Message& message) {
    // A window whose creation failed has no placement worth keeping.
    if (Created)
        StoreState(services.project);
    services.coordinator.RemoveHandler(*this);
    services.registry.UniverseViews.Remove(&universe);
    // OnFocusChanged tests this, and must not reach a view that is being destroyed.
    view = nullptr;
    Window::WindowDestroy(message);
}

void UniverseWindow::UpdateTitle() {
    const String kind = Application::Translator::Translate(U"DMXUniverse", U"Universe");
    SetTitle(String::FormatWithString(U"{0} - {1}", kind).AddArgument(universe.Name).ToString());
}

void UniverseWindow::StoreState(Project& project) {
    // The coordinator names the project that is being stored, which need not be the one of this
    // window.
    if (&project == &services.project)
        Support::StorePlacement(*this, project.WindowSettings, placementName, universe.Identifier);
}

void UniverseWindow::HandleProjectClosing(Project* project) {
    if (project == &services.project)
        DestroyHandle();
}

void UniverseWindow::Fire(Model::Base::DocumentTrigger& trigger, bool) {
    if (nameTrigger == &trigger)
        UpdateTitle();
    else
        DestroyHandle();
}

}  // namespace UI::Windows
