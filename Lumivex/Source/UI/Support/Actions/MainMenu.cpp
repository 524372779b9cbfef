/*
 * Builds the menu bar as one nested list, from shared item lists and a few of its own, and appends
 * it to itself in one go; unavailable actions are not filtered out.
 */
#include "UI/Support/Actions/MainMenu.h"

#include "Application/Settings/Translator.h"
#include "UI/Support/Actions/MenuItems.h"
#include "UI/Support/Actions/UserActionTable.h"

namespace UI::Support {

using Application::Translator;

MainMenu::MainMenu(UserActionTable& actions) : Menu(false) {
    MenuItems::List edit = MenuItems::GetSelecting(actions);
    // The default MenuItem is a separator, which sets measuring apart from the selection items
    // that follow.
    edit.insert(edit.begin(), {actions.MeasureAction, MenuItem()});
    const MenuItems::List menus{
        {Translator::Translate(U"Menus", U"File"), {actions.Exit}},
        {Translator::Translate(U"Menus", U"Edit"), edit},
        {Translator::Translate(U"Menus", U"View"), MenuItems::GetViewing(actions, true)},
        {Translator::Translate(U"Menus", U"Window"),
         {actions.Snapshots, actions.VisualisationSettings, actions.Universes}},
        {Translator::Translate(U"Menus", U"Help"), {actions.About}},
    };
    MenuItems::Append(*this, menus);
}

}  // namespace UI::Support
