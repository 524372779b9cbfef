#include "UI/Support/Actions/MainMenu.h"

#include <initializer_list>

#include "Application/Settings/Translator.h"
#include "UI/Support/Actions/UserActionTable.h"

namespace UI::Support {

using Application::Translator;
using Core::Windows::Menu;

namespace {

constexpr ManagedUserAction* separator = nullptr;

void Append(Menu& menu, std::initializer_list<ManagedUserAction*> items) {
    for (ManagedUserAction* item : items) {
        if (item == separator)
            menu.AppendSeparator();
        else
            menu.AppendAction(*item);
    }
}

}  // namespace

MainMenu::MainMenu(UserActionTable& actions) : Menu(false) {
    Menu& file = *AppendSubMenu(Translator::Translate(U"Menus", U"File"));
    Append(file, {&actions.Exit});

    Menu& edit = *AppendSubMenu(Translator::Translate(U"Menus", U"Edit"));
    Append(edit, {&actions.MeasureAction, separator});
    Append(*edit.AppendSubMenu(Translator::Translate(U"SimulatorView", U"SelectAllActionGroup")),
           {&actions.SelectAllByLayerAction, &actions.SelectAllByLocation,
            &actions.SelectAllByModelAction, &actions.SelectAllByDrawingBlockNameAction,
            &actions.SelectAllMotionControlled, separator, &actions.SelectAllConnectedTruss,
            &actions.SelectAllFixturesOnTruss, separator, &actions.SelectAllByFixtureType,
            &actions.SelectAllByFixtureGroup, separator, &actions.SelectAllByCableType});
    Append(*edit.AppendSubMenu(Translator::Translate(U"SimulatorView", U"SelectOnlyActionGroup")),
           {&actions.SelectOnlyFrontAnnotations, &actions.SelectOnlyCentreAnnotations,
            &actions.SelectOnlyTailAnnotations});
    Append(edit, {&actions.DeselectAction});

    Menu& view = *AppendSubMenu(Translator::Translate(U"Menus", U"View"));
    Append(view, {&actions.TypeWireframe, &actions.TypePlot, &actions.TypeLive, &actions.TypeCustom,
                  separator});
    Menu& camera = *view.AppendSubMenu(Translator::Translate(U"SimulatorView", U"Camera"));
    Append(camera, {&actions.SwingToTop, &actions.SwingToFront, &actions.SwingToSection,
                    &actions.SwingToSelection, separator, &actions.FocusSelection,
                    &actions.FocusAll, separator});
    for (ManagedUserAction& position : actions.RecallPositions)
        camera.AppendAction(position);
    Menu& storeCamera =
        *view.AppendSubMenu(Translator::Translate(U"SimulatorView", U"StoreCamera"));
    for (ManagedUserAction& position : actions.StorePositions)
        storeCamera.AppendAction(position);
    Append(view,
           {separator, &actions.Grid, &actions.Widgets, &actions.HiddenObjects,
            &actions.ProjectInformation, &actions.FixtureInformation, &actions.SelectionNavigator,
            &actions.ViewNavigator, separator, &actions.DimBackground, separator,
            &actions.Fullscreen, &actions.SaveImage, &actions.RenderImage});

    Menu& window = *AppendSubMenu(Translator::Translate(U"Menus", U"Window"));
    Append(window, {&actions.Snapshots, &actions.VisualisationSettings, &actions.Universes});

    Menu& help = *AppendSubMenu(Translator::Translate(U"Menus", U"Help"));
    Append(help, {&actions.About});
}

}  // namespace UI::Support
