/*
 * Composes the item lists for the menus, and turns such lists into real menus. The Get functions
 * only gather pointers to the table's actions, so the table has to outlive the lists.
 * KeepAvailable can then thin a list, and Append walks it recursively to fill a menu; neither
 * changes the list it is given.
 */
#include "UI/Support/Actions/MenuItems.h"

#include <iterator>

#include "Application/Settings/Translator.h"
#include "Core/Windows/Menu.h"
#include "UI/Support/Actions/UserActionTable.h"

namespace UI::Support::MenuItems {

using Application::Translator;

namespace {

const MenuItem separator;

}  // namespace

List GetSelecting(UserActionTable& actions) {
    return {
        {Translator::Translate(U"SimulatorView", U"SelectAllActionGroup"),
         {actions.SelectAllByLayerAction, actions.SelectAllByLocation,
          actions.SelectAllByModelAction, actions.SelectAllByDrawingBlockNameAction,
          actions.SelectAllMotionControlled, separator, actions.SelectAllConnectedTruss,
          actions.SelectAllFixturesOnTruss, separator, actions.SelectAllByFixtureType,
          actions.SelectAllByFixtureGroup, separator, actions.SelectAllByCableType}},
        {Translator::Translate(U"SimulatorView", U"SelectOnlyActionGroup"),
         {actions.SelectOnlyFrontAnnotations, actions.SelectOnlyCentreAnnotations,
          actions.SelectOnlyTailAnnotations}},
        actions.DeselectAction,
    };
}

List GetEditing(UserActionTable& actions) {
    return {
        actions.DuplicateAction,
        actions.ReplaceAction,
        actions.SplitAction,
        actions.DeleteAction,
        separator,
        actions.GroupAction,
        actions.BreakOutOfGroupAction,
        actions.BreakGroupAction,
        separator,
        actions.TransformAction,
        actions.Align,
        actions.SpreadEven,
        actions.Mirror,
        {Translator::Translate(U"SimulatorView", U"PlotAdjustments"),
         {actions.EnablePlotAdjustmentsAction, actions.ClearPlotAdjustmentsAction}},
        separator,
        actions.MapMaterialAction,
        {Translator::Translate(U"SimulatorView", U"Model"),
         {actions.HideDistractingEdgesAction, actions.ConvertLinesToPipesAction, actions.Edit,
          actions.ScaleDrawingUnitAction}},
        {Translator::Translate(U"SimulatorView", U"Sequential"),
         {actions.UnitAction, actions.CircuitAction, actions.PatchAction, actions.ChannelAction}},
        actions.FocusAction,
        actions.RemoveFiltersAction,
        actions.RemoveGobosAction,
        actions.UnpatchAction,
        actions.MeasureAction,
    };
}

List GetMapping(UserActionTable& actions, List regions) {
    List items{actions.MapMappingToExtentsAction, actions.ResetMappingAction, separator};
    // A sub-menu without items would count as a separator, since IsSeparator looks only at the
    // action and the items. So the region entries are added only when there are regions.
    if (!regions.empty()) {
        items.emplace_back(Translator::Translate(U"SimulatorView", U"SelectMappingRegion"),
                           std::move(regions));
        items.emplace_back(actions.ClearMappingRegionAction);
    }
    items.emplace_back(actions.EditMappingRegionsAction);
    return items;
}

// The camera sub-menu ends its fixed part with a separator, after which the recall positions
// follow; the store positions get a sub-menu of their own.
List GetViewing(UserActionTable& actions, bool withDimBackground) {
    List camera{actions.SwingToTop,
                actions.SwingToFront,
                actions.SwingToSection,
                actions.SwingToSelection,
                separator,
                actions.FocusSelection,
                actions.FocusAll,
                separator};
    camera.insert(camera.end(), std::begin(actions.RecallPositions),
                  std::end(actions.RecallPositions));
    const List storing(std::begin(actions.StorePositions), std::end(actions.StorePositions));
    List items{
        actions.TypeWireframe,
        actions.TypePlot,
        actions.TypeLive,
        actions.TypeCustom,
        separator,
        {Translator::Translate(U"SimulatorView", U"Camera"), camera},
        {Translator::Translate(U"SimulatorView", U"StoreCamera"), storing},
        separator,
        actions.Grid,
        actions.Widgets,
        actions.HiddenObjects,
        actions.ProjectInformation,
        actions.FixtureInformation,
        actions.SelectionNavigator,
        actions.ViewNavigator,
        separator,
    };
    // The separator comes along with the action, so leaving both out does not put two separators
    // in a row.
    if (withDimBackground)
        items.insert(items.end(), {actions.DimBackground, separator});
    items.insert(items.end(), {actions.Fullscreen, actions.SaveImage, actions.RenderImage});
    return items;
}

// Builds a new list in one pass, judging each separator by what has been kept so far. If A is
// unavailable, then separator, A, separator, B, separator, separator, C, separator becomes B,
// separator, C. Availability is read at the time of the call, so a list kept for later can be out
// of date.
List KeepAvailable(const List& items) {
    List kept;
    for (const MenuItem& item : items) {
        if (item.IsSeparator()) {
            // Drops separators at the start and those that follow another, also where the items
            // between them were left out.
            if (!kept.empty() && !kept.back().IsSeparator())
                kept.push_back(separator);
        } else if (item.action) {
            if (item.action->Available)
                kept.push_back(item);
        } else if (List inner = KeepAvailable(item.items); !inner.empty()) {
            kept.emplace_back(item.title, std::move(inner));
        }
    }
    // One removal is enough, as two separators never stand next to each other in the kept list.
    if (!kept.empty() && kept.back().IsSeparator())
        kept.pop_back();
    return kept;
}

// Adds the items in order and fills each sub-menu by calling itself on the menu that AppendSubMenu
// returns. It tests for a separator first, so a titled item with an empty list appears as a
// separator and its title is lost.
void Append(Core::Windows::Menu& menu, const List& items) {
    for (const MenuItem& item : items) {
        if (item.IsSeparator())
            menu.AppendSeparator();
        else if (item.action)
            menu.AppendAction(*item.action);
        else
            Append(*menu.AppendSubMenu(item.title), item.items);
    }
}

}  // namespace UI::Support::MenuItems
