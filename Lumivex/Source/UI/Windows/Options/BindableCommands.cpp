/*
 * Builds the lists of commands, menu by menu, from which KeyBindingsTab makes its rows. Each
 * Get...Menu function describes its menu as a series of runs, and MakeMenu flattens these into one
 * list, putting the title of a submenu before the text of its commands. What comes out points to
 * the actions in the table that was passed in, so the table must outlive the lists. A command
 * named in none of the runs gets no row in the tab, so a new action has to be added here as well.
 */
#include "UI/Windows/Options/BindableCommands.h"

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "UI/Support/Actions/UserActionTable.h"

namespace UI::Windows {

using Application::Translator;
using Core::Types::String;
using Support::ManagedUserAction;
using Support::UserActionTable;

namespace {

// Commands that follow each other in a menu, or in a submenu of that title.
struct Run {
    // Null for commands that stand in the menu itself, which MakeMenu tests with IsNull.
    String submenu;
    std::vector<ManagedUserAction*> actions;
    // Counts for the whole run, so a new run has to begin wherever fixed and free commands meet.
    bool isFixed = false;
};

Run Plain(std::vector<ManagedUserAction*> actions) {
    return {nullptr, std::move(actions)};
}

// For commands whose key the user cannot change: KeyBindingRow makes them read-only.
Run Fixed(std::vector<ManagedUserAction*> actions) {
    return {nullptr, std::move(actions), true};
}

std::vector<ManagedUserAction*> GetEach(std::span<ManagedUserAction> actions) {
    std::vector<ManagedUserAction*> each;
    // Taken by reference, since the address of a copy would be dead after each turn of the loop.
    for (ManagedUserAction& action : actions)
        each.push_back(&action);
    return each;
}

BindableCommands MakeMenu(String title, const std::vector<Run>& runs) {
    BindableCommands menu{std::move(title)};
    for (const Run& run : runs) {
        // The submenu is argument 0 and the command argument 1 in both formats, so one call serves
        // both. "Model" and "Scale" give "Model > Scale"; with a null submenu the short format
        // passes over argument 0 and gives "Scale".
        const String format = run.submenu.IsNull() ? String(U"{1}") : String(U"{0} > {1}");
        for (ManagedUserAction* action : run.actions) {
            const String text =
                String::FormatWithString(format, run.submenu).AddArgument(action->Text).ToString();
            // The text is fixed at this moment, whereas the action is reached by pointer and shows
            // its later changes of key.
            menu.commands.push_back({action, text, run.isFixed});
        }
    }
    return menu;
}

std::vector<Run> GetFileMenu(UserActionTable& a) {
    return {Plain({&a.NewProject, &a.OpenProject, &a.ClearRecentProjectsMenu, &a.SaveProject,
                   &a.SaveProjectAs, &a.ImportModel, &a.ImportFixtureData, &a.ImportProjectContent,
                   &a.ExportProject, &a.ExportModel, &a.ExportFixtureData, &a.ExportFocusSheets,
                   &a.ExportDocumentation, &a.ExportPresentation}),
            Fixed({&a.Exit})};
}

std::vector<Run> GetEditMenu(UserActionTable& a) {
    // The plain commands are split around the fixed ones so that the list keeps its order; joining
    // the plain runs would move commands.
    return {Plain({&a.Undo, &a.Redo}),
            Fixed({&a.Cut, &a.Copy, &a.Paste}),
            Plain({&a.DuplicateAction, &a.ReplaceAction, &a.SplitAction}),
            Fixed({&a.DeleteAction}),
            Plain({&a.GroupAction, &a.BreakOutOfGroupAction, &a.BreakGroupAction,
                   &a.TransformAction, &a.Align, &a.SpreadEven, &a.Mirror}),
            {Translator::Translate(U"SimulatorView", U"PlotAdjustments"),
             {&a.EnablePlotAdjustmentsAction, &a.ClearPlotAdjustmentsAction}},
            Plain({&a.MapMaterialAction}),
            {Translator::Translate(U"SimulatorView", U"Model"),
             {&a.HideDistractingEdgesAction, &a.ConvertLinesToPipesAction, &a.Edit,
              &a.ScaleDrawingUnitAction}},
            {Translator::Translate(U"SimulatorView", U"Sequential"),
             {&a.UnitAction, &a.CircuitAction, &a.PatchAction, &a.ChannelAction}},
            Plain({&a.FocusAction, &a.RemoveFiltersAction, &a.RemoveGobosAction, &a.UnpatchAction,
                   &a.MeasureAction}),
            {Translator::Translate(U"SimulatorView", U"SelectAllActionGroup"),
             {&a.SelectAllByLayerAction, &a.SelectAllByLocation, &a.SelectAllByModelAction,
              &a.SelectAllByDrawingBlockNameAction, &a.SelectAllMotionControlled,
              &a.SelectAllConnectedTruss, &a.SelectAllFixturesOnTruss, &a.SelectAllByFixtureType,
              &a.SelectAllByFixtureGroup, &a.SelectAllByCableType}},
            {Translator::Translate(U"SimulatorView", U"SelectOnlyActionGroup"),
             {&a.SelectOnlyFrontAnnotations, &a.SelectOnlyCentreAnnotations,
              &a.SelectOnlyTailAnnotations}},
            Fixed({&a.DeselectAction})};
}

std::vector<Run> GetViewMenu(UserActionTable& a) {
    // Used for two runs, so the recalled positions carry the same submenu title as the camera
    // movements before them. GetEach takes in as many positions as the table holds.
    const String camera = Translator::Translate(U"SimulatorView", U"Camera");
    return {Plain({&a.TypeWireframe, &a.TypePlot, &a.TypeLive, &a.TypeCustom}),
            {camera,
             {&a.SwingToTop, &a.SwingToFront, &a.SwingToSection, &a.SwingToSelection,
              &a.FocusSelection, &a.FocusAll}},
            {camera, GetEach(a.RecallPositions)},
            {Translator::Translate(U"SimulatorView", U"StoreCamera"), GetEach(a.StorePositions)},
            Plain({&a.Grid, &a.Widgets, &a.HiddenObjects, &a.ProjectInformation,
                   &a.FixtureInformation, &a.SelectionNavigator, &a.ViewNavigator, &a.DimBackground,
                   &a.Fullscreen, &a.SaveImage, &a.RenderImage})};
}

std::vector<Run> GetNavigateMenu(UserActionTable& a) {
    return {
        Plain({&a.AlphaName, &a.BetaName, &a.GammaName}), Fixed({&a.SelectionToolPane}),
        Plain({&a.ViewsToolPane, &a.LayersToolPane, &a.FiltersToolPane, &a.FixtureGroupsToolPane,
               &a.CameraPositionsToolPane, &a.MaterialsToolPane, &a.FixtureTab, &a.UniverseTab})};
}

std::vector<Run> GetWindowMenu(UserActionTable& a) {
    // A run written as a title with its actions leaves isFixed at false, so commands in a submenu
    // can be given keys.
    return {{Translator::Translate(U"Menus", U"Arrangements"), {&a.Quad, &a.Wide}},
            Plain({&a.Selection, &a.Layers, &a.Filters, &a.FixtureGroups, &a.CameraPositions,
                   &a.Materials, &a.Fixtures, &a.Universes})};
}

}  // namespace

// The order of the menus here becomes the order of the sections in KeyBindingsTab. Titles are
// translated anew at each call, so lists made earlier keep their old words.
std::vector<BindableCommands> BindableCommands::GetAll(UserActionTable& a) {
    return {MakeMenu(Translator::Translate(U"Menus", U"File"), GetFileMenu(a)),
            MakeMenu(Translator::Translate(U"Menus", U"Edit"), GetEditMenu(a)),
            MakeMenu(Translator::Translate(U"Menus", U"View"), GetViewMenu(a)),
            MakeMenu(Translator::Translate(U"Menus", U"Navigate"), GetNavigateMenu(a)),
            MakeMenu(Translator::Translate(U"Menus", U"Tools"),
                     {Plain({&a.EditTranslation, &a.OpenLogFolder, &a.Options})}),
            MakeMenu(Translator::Translate(U"Menus", U"Window"), GetWindowMenu(a)),
            MakeMenu(Translator::Translate(U"Menus", U"Help"),
                     {Plain({&a.Welcome, &a.WebSite, &a.Manual, &a.CheckForUpdates, &a.About})})};
}

}  // namespace UI::Windows
