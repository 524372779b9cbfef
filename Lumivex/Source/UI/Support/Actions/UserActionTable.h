/*
 * Declares the commands as plain members of one table, each with an id, a text and a default key.
 * Every initialiser hands the table to the action, which appends itself to Registry, so the order
 * of declaration is also the order in which the rest of the code walks the commands. After that
 * the constructor replaces default keys by stored ones. To add a command, declare a member here
 * with an unused id and decide whether RefreshStates or the window that handles it sets its state.
 */
#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Windows/UserAction.h"

namespace Model::Base {
class Document;
}

namespace UI::Support {

class UserActionTable;

// A command of the main window.
class ManagedUserAction : public Core::Windows::UserAction {
public:
    using KeyBinding = Core::Windows::KeyBinding;
    // Both parts go to the Translator as they are: the section groups phrases, and the key picks
    // one of them. The same phrase may serve several actions, as PositionNr does.
    struct Phrase {
        Core::Types::String Section, Key;
    };

    // Phrases with a "{0}" show the position there.
    ManagedUserAction(UserActionTable& table, int32_t id, const Phrase& phrase,
                      KeyBinding defaultBinding = {}, uint32_t position = 0);
    // For developers, in English only.
    ManagedUserAction(UserActionTable& table, int32_t id, Core::Types::String text,
                      KeyBinding defaultBinding = {});

    // Stored bindings find their action by this number alone, so it has to stay the same from one
    // release to the next and be unique in the table. Two actions with one id would both take the
    // binding stored for it.
    const int32_t Id;  // in the key-bindings file
    // What Binding is compared with when the table is saved. It stays as built while Binding
    // changes, so the default can still be told from the user's choice.
    const KeyBinding DefaultBinding;
};

// All commands of the main window. Its menu bar shows a part of them, and only those listen to
// their keys. The windows that handle a command set its state; those of the main window itself are
// set here.
class UserActionTable {
    using Action = ManagedUserAction;
    using KeyBinding = Core::Windows::KeyBinding;

public:
    // With the keys that the user has given them. A damaged file counts up to the damage.
    UserActionTable();

    // Takes a snapshot and watches nothing, so it has to be called again after the project, its
    // undo history or the device has changed. The project may be null.
    void RefreshStates(Model::Base::Document* project, bool isDeviceHealthy);

    // Keys that several actions have: one entry for each action after the first.
    std::vector<KeyBinding> FindDuplicateKeyBindings() const;

    // Stores the keys that differ from the default, unless the file has them already. False when
    // they are not saved.
    bool SaveKeyBindings() const;

    // In the order below; first, as the actions enter themselves.
    Core::Types::Collections::PtrArrayList<Action> Registry;

    // The table is still under construction when it is passed here. That works because the
    // action's constructor uses nothing of it but Registry, which is declared above and therefore
    // exists already.
    Action NewProject{*this, 0x1000001, {U"Actions", U"NewProject"}, Ctrl(U'n')};
    Action OpenProject{*this, 0x1000002, {U"Actions", U"OpenProject"}, Ctrl(U'o')};
    Action ClearRecentProjectsMenu{*this, 0x1000003, {U"Actions", U"ClearRecentProjectsMenu"}};
    Action SaveProject{*this, 0x1000004, {U"Actions", U"SaveProject"}, Ctrl(U's')};
    // A Shift binding names the capital letter. SaveProject has 's' with Ctrl and this has 'S'
    // with Shift and Ctrl, so the two differ in both character and modifiers and do not count as
    // duplicates.
    Action SaveProjectAs{*this, 0x1000005, {U"Actions", U"SaveProjectAs"}, ShiftCtrl(U'S')};
    Action ImportModel{*this, 0x1000006, {U"Actions", U"ImportModel"}};
    Action ImportFixtureData{*this, 0x1000007, {U"Actions", U"ImportFixtureData"}};
    Action ImportProjectContent{*this, 0x1000008, {U"Actions", U"ImportProjectContent"}};
    Action ExportProject{*this, 0x1000009, {U"Actions", U"ExportProject"}};
    Action ExportModel{*this, 0x100000a, {U"Actions", U"ExportModel"}};
    Action ExportFixtureData{*this, 0x100000b, {U"Actions", U"ExportFixtureData"}};
    Action ExportFocusSheets{*this, 0x100000c, {U"Actions", U"ExportFocusSheets"}};
    Action ExportDocumentation{*this, 0x100000d, {U"Actions", U"ExportDocumentation"}};
    Action ExportPresentation{*this, 0x100000e, {U"Actions", U"ExportPresentation"}};
    Action Exit{*this, 0x100000f, {U"Actions", U"Exit"}};

    // Undo and Redo are the two actions whose state comes from the document's undo counts and not
    // just from whether a project is open.
    Action Undo{*this, 0x2000001, {U"Actions", U"Undo"}, Ctrl(U'z')};
    Action Redo{*this, 0x2000002, {U"Actions", U"Redo"}, Ctrl(U'y')};
    // The text comes from the SystemCommands section. RefreshStates leaves Cut, Copy and Paste
    // alone, as it does the editing actions below them.
    Action Cut{*this, 0x2000003, {U"SystemCommands", U"Cut"}, Ctrl(U'x')};
    Action Copy{*this, 0x2000004, {U"SystemCommands", U"Copy"}, Ctrl(U'c')};
    Action Paste{*this, 0x2000005, {U"SystemCommands", U"Paste"}, Ctrl(U'v')};
    Action DuplicateAction{*this, 0x2000006, {U"SimulatorView", U"DuplicateAction"}, Ctrl(U'd')};
    Action ReplaceAction{*this, 0x2000007, {U"SimulatorView", U"ReplaceAction"}, ShiftCtrl(U'R')};
    Action SplitAction{*this, 0x2000008, {U"SimulatorView", U"SplitAction"}, Ctrl(U'-')};
    // Delete types no character, so it is bound by key code, and here without a modifier.
    Action DeleteAction{*this,
                        0x2000009,
                        {U"SimulatorView", U"DeleteAction"},
                        Key(Core::Windows::SpecialKeys::Delete)};
    Action GroupAction{*this, 0x200000a, {U"SimulatorView", U"GroupAction"}, Ctrl(U'g')};
    Action BreakGroupAction{*this, 0x200000b, {U"SimulatorView", U"BreakGroupAction"}, Ctrl(U'b')};
    Action BreakOutOfGroupAction{*this, 0x200000c, {U"SimulatorView", U"BreakOutOfGroupAction"}};
    Action TransformAction{*this, 0x200000d, {U"SimulatorView", U"TransformAction"}, Ctrl(U't')};
    Action Align{*this, 0x200000e, {U"SimulatorView", U"Align"}, Ctrl(U'a')};
    Action SpreadEven{*this, 0x200000f, {U"SimulatorView", U"SpreadEven"}, ShiftCtrl(U'V')};
    Action Mirror{*this, 0x2000010, {U"SimulatorView", U"Mirror"}, Ctrl(U'k')};
    // The ids do not follow the order of declaration: 0x2000031 stands between 0x2000010 and
    // 0x2000011. Moving an action changes its place in Registry but must not change its id. The
    // highest id of this group is 0x2000033, further down, so the last line of the group does not
    // tell which number is free.
    Action EnablePlotAdjustmentsAction{
        *this, 0x2000031, {U"SimulatorView", U"EnablePlotAdjustmentsAction"}};
    Action ClearPlotAdjustmentsAction{
        *this, 0x2000011, {U"SimulatorView", U"ClearPlotAdjustmentsAction"}};
    Action MapMaterialAction{
        *this, 0x2000012, {U"SimulatorView", U"MapMaterialAction"}, Ctrl(U'p')};
    Action MapMappingToExtentsAction{
        *this, 0x200002b, {U"SimulatorView", U"MapMappingToExtentsAction"}};
    Action ResetMappingAction{*this, 0x200002c, {U"SimulatorView", U"ResetMappingAction"}};
    Action ClearMappingRegionAction{
        *this, 0x200002d, {U"SimulatorView", U"ClearMappingRegionAction"}};
    Action EditMappingRegionsAction{
        *this, 0x200002e, {U"SimulatorView", U"EditMappingRegionsAction"}};
    Action HideDistractingEdgesAction{
        *this, 0x2000013, {U"SimulatorView", U"HideDistractingEdgesAction"}};
    Action ConvertLinesToPipesAction{
        *this, 0x2000014, {U"SimulatorView", U"ConvertLinesToPipesAction"}};
    Action Edit{*this, 0x2000015, {U"Common", U"Edit"}};
    Action ScaleDrawingUnitAction{*this, 0x2000033, {U"SimulatorView", U"ScaleDrawingUnitAction"}};
    Action UnitAction{*this, 0x2000016, {U"SimulatorView", U"UnitAction"}, CtrlAlt(U'u')};
    Action CircuitAction{*this, 0x2000017, {U"SimulatorView", U"CircuitAction"}, CtrlAlt(U'i')};
    Action PatchAction{*this, 0x2000018, {U"SimulatorView", U"PatchAction"}, CtrlAlt(U'p')};
    Action ChannelAction{*this, 0x2000019, {U"SimulatorView", U"ChannelAction"}, CtrlAlt(U'a')};
    Action FocusAction{*this, 0x200001a, {U"SimulatorView", U"FocusAction"}, Ctrl(U'u')};
    Action RemoveFiltersAction{*this, 0x200001b, {U"SimulatorView", U"RemoveFiltersAction"}};
    Action RemoveGobosAction{*this, 0x200001c, {U"SimulatorView", U"RemoveGobosAction"}};
    // PatchAction has Ctrl+Alt+P, and Shift is added here for its counterpart. Shift+Ctrl+P
    // without Alt belongs to ProjectInformation.
    Action UnpatchAction{
        *this, 0x200001d, {U"SimulatorView", U"UnpatchAction"}, ShiftCtrlAlt(U'P')};
    Action MeasureAction{*this, 0x200001e, {U"SimulatorView", U"MeasureAction"}, Ctrl(U'.')};
    Action SelectAllByLayerAction{
        *this, 0x200001f, {U"SimulatorView", U"SelectAllByLayerAction"}, ShiftCtrl(U'L')};
    // Shares its letter with SelectAllByLayerAction; Shift alone tells the two apart.
    Action SelectAllByLocation{
        *this, 0x2000021, {U"SimulatorView", U"SelectAllByLocation"}, Ctrl(U'l')};
    Action SelectAllByModelAction{*this, 0x200002f, {U"SimulatorView", U"SelectAllByModelAction"}};
    Action SelectAllByDrawingBlockNameAction{
        *this,
        0x2000022,
        {U"SimulatorView", U"SelectAllByDrawingBlockNameAction"},
        ShiftCtrl(U'D')};
    Action SelectAllMotionControlled{
        *this, 0x2000023, {U"SimulatorView", U"SelectAllMotionControlled"}, ShiftCtrl(U'M')};
    Action SelectAllConnectedTruss{
        *this, 0x2000024, {U"SimulatorView", U"SelectAllConnectedTruss"}, ShiftCtrl(U'J')};
    Action SelectAllFixturesOnTruss{
        *this, 0x2000025, {U"SimulatorView", U"SelectAllFixturesOnTruss"}, ShiftCtrl(U'U')};
    Action SelectAllByFixtureType{
        *this, 0x2000026, {U"SimulatorView", U"SelectAllByFixtureType"}, ShiftCtrl(U'T')};
    Action SelectAllByFixtureGroup{
        *this, 0x2000020, {U"SimulatorView", U"SelectAllByFixtureGroup"}, ShiftCtrl(U'O')};
    Action SelectAllByCableType{*this, 0x2000027, {U"SimulatorView", U"SelectAllByCableType"}};
    Action SelectOnlyFrontAnnotations{
        *this, 0x2000030, {U"SimulatorView", U"SelectOnlyFrontAnnotations"}};
    Action SelectOnlyCentreAnnotations{
        *this, 0x2000028, {U"SimulatorView", U"SelectOnlyCentreAnnotations"}, ShiftCtrl(U'A')};
    Action SelectOnlyTailAnnotations{
        *this, 0x2000032, {U"SimulatorView", U"SelectOnlyTailAnnotations"}};
    // Escape has no modifier here, so a window that listens to this key takes every plain Escape
    // that reaches it.
    Action DeselectAction{*this,
                          0x2000029,
                          {U"SimulatorView", U"DeselectAction"},
                          Key(Core::Windows::SpecialKeys::Escape)};

    Action TypeWireframe{*this, 0x3000001, {U"SimulatorView", U"TypeWireframe"}, Ctrl(U'w')};
    Action TypePlot{*this, 0x3000002, {U"SimulatorView", U"TypePlot"}, Ctrl(U'e')};
    Action TypeLive{*this, 0x3000003, {U"SimulatorView", U"TypeLive"}, Ctrl(U'r')};
    Action TypeCustom{*this, 0x3000004, {U"SimulatorView", U"TypeCustom"}, ShiftCtrl(U'X')};
    // Ctrl with a digit is shared out between this group and RecallPositions: 1 to 4 swing the
    // view, 5 to 9 recall a position.
    Action SwingToTop{*this, 0x3000005, {U"SimulatorView", U"SwingToTop"}, Ctrl(U'1')};
    Action SwingToFront{*this, 0x3000006, {U"SimulatorView", U"SwingToFront"}, Ctrl(U'2')};
    Action SwingToSection{*this, 0x3000007, {U"SimulatorView", U"SwingToSection"}, Ctrl(U'3')};
    Action SwingToSelection{*this, 0x3000008, {U"SimulatorView", U"SwingToSelection"}, Ctrl(U'4')};
    Action FocusSelection{*this, 0x3000009, {U"SimulatorView", U"FocusSelection"}, Ctrl(U'f')};
    Action FocusAll{*this, 0x300000a, {U"SimulatorView", U"FocusAll"}, ShiftCtrl(U'F')};
    // Id, key and position rise together. RecallPositions[2] has the id 0x300000d, the key Ctrl+7
    // and the position 3, so the number shown is the index plus one. The five elements enter
    // Registry one by one, like single members.
    Action RecallPositions[5]{
        {*this, 0x300000b, {U"SimulatorView", U"PositionNr"}, Ctrl(U'5'), 1},
        {*this, 0x300000c, {U"SimulatorView", U"PositionNr"}, Ctrl(U'6'), 2},
        {*this, 0x300000d, {U"SimulatorView", U"PositionNr"}, Ctrl(U'7'), 3},
        {*this, 0x300000e, {U"SimulatorView", U"PositionNr"}, Ctrl(U'8'), 4},
        {*this, 0x300000f, {U"SimulatorView", U"PositionNr"}, Ctrl(U'9'), 5},
    };
    // These have the same phrases and positions as RecallPositions, so the text alone does not
    // tell storing from recalling. StorePositions[2] has Shift+Ctrl+7 and also shows 3. With Shift
    // the character stays the digit, unlike the letters, which turn into capitals.
    Action StorePositions[5]{
        {*this, 0x3000010, {U"SimulatorView", U"PositionNr"}, ShiftCtrl(U'5'), 1},
        {*this, 0x3000011, {U"SimulatorView", U"PositionNr"}, ShiftCtrl(U'6'), 2},
        {*this, 0x3000012, {U"SimulatorView", U"PositionNr"}, ShiftCtrl(U'7'), 3},
        {*this, 0x3000013, {U"SimulatorView", U"PositionNr"}, ShiftCtrl(U'8'), 4},
        {*this, 0x3000014, {U"SimulatorView", U"PositionNr"}, ShiftCtrl(U'9'), 5},
    };
    Action Grid{*this, 0x3000015, {U"Common", U"Grid"}, ShiftCtrl(U'G')};
    Action Widgets{*this, 0x3000016, {U"SimulatorView", U"Widgets"}, ShiftCtrl(U'W')};
    Action HiddenObjects{*this, 0x3000017, {U"SimulatorView", U"HiddenObjects"}, ShiftCtrl(U'H')};
    Action ProjectInformation{
        *this, 0x3000019, {U"SimulatorView", U"ProjectInformation"}, ShiftCtrl(U'P')};
    Action FixtureInformation{
        *this, 0x300001a, {U"SimulatorView", U"FixtureInformation"}, ShiftCtrl(U'I')};
    Action SelectionNavigator{
        *this, 0x300001b, {U"SimulatorView", U"SelectionNavigator"}, ShiftCtrl(U'N')};
    Action ViewNavigator{*this, 0x300001c, {U"SimulatorView", U"ViewNavigator"}, ShiftCtrl(U'E')};
    // Its id, 0x3000018, falls between those of HiddenObjects and ProjectInformation, although it
    // is declared after ViewNavigator.
    Action DimBackground{*this, 0x3000018, {U"SimulatorView", U"DimBackground"}, ShiftCtrl(U'B')};
    Action Fullscreen{*this, 0x300001d, {U"SimulatorView", U"Fullscreen"}};
    Action SaveImage{*this, 0x300001e, {U"SimulatorView", U"SaveImage"}};
    Action RenderImage{*this, 0x300001f, {U"SimulatorView", U"RenderImage"}, Ctrl(U'i')};

    // Ctrl+Alt with 1 to 3, beside plain Ctrl with the same digits for SwingToTop, SwingToFront
    // and SwingToSection. All actions of this group need an open project.
    Action AlphaName{*this, 0x7000001, {U"SimulatorView", U"AlphaName"}, CtrlAlt(U'1')};
    Action BetaName{*this, 0x7000002, {U"SimulatorView", U"BetaName"}, CtrlAlt(U'2')};
    Action GammaName{*this, 0x7000003, {U"SimulatorView", U"GammaName"}, CtrlAlt(U'3')};
    // From here to UniverseTab the text is the Title phrase of the section named after the pane or
    // tab, so a change to that phrase changes the command as well.
    Action SelectionToolPane{*this,
                             0x7000004,
                             {U"SelectionToolPane", U"Title"},
                             Key(Core::Windows::SpecialKeys::Enter, Core::Windows::CtrlKey)};
    Action ViewsToolPane{*this, 0x7000005, {U"ViewsToolPane", U"Title"}};
    Action LayersToolPane{*this, 0x7000006, {U"LayersToolPane", U"Title"}};
    Action FiltersToolPane{*this, 0x7000007, {U"FiltersToolPane", U"Title"}};
    Action FixtureGroupsToolPane{*this, 0x7000008, {U"FixtureGroupsToolPane", U"Title"}};
    Action CameraPositionsToolPane{*this, 0x7000009, {U"CameraPositionsToolPane", U"Title"}};
    Action MaterialsToolPane{*this, 0x700000a, {U"MaterialsToolPane", U"Title"}};
    Action FixtureTab{*this, 0x700000b, {U"FixtureTab", U"Title"}};
    Action UniverseTab{*this, 0x700000c, {U"UniverseTab", U"Title"}};

    Action EditTranslation{*this, 0x4000001, {U"Actions", U"EditTranslation"}};
    // Borrows its phrase from ConnectivityStatusDialog, so a change to the wording there shows
    // here too.
    Action OpenLogFolder{*this, 0x400000f, {U"ConnectivityStatusDialog", U"OpenLogFolder"}};
    // A plain string picks the constructor that goes past the Translator, while a section and key
    // in braces pick the one with a Phrase.
    Action ResizeToFullHD{*this, 0x4000002, U"Resize to Full HD"};
    Action ToggleDebugRenderingMode{*this, 0x4000003, U"Toggle Debug Rendering Mode",
                                    Key(Core::Windows::SpecialKeys::F1)};
    // Counts on the codes of the function keys being consecutive: F1 + 1 is F2, and further down +
    // 4 is F5, + 7 is F8 and + 8 is F9.
    Action ToggleDebugRenderingSubMode{*this, 0x4000004, U"Toggle Debug Rendering Sub Mode",
                                       Key(Core::Windows::SpecialKeys::F1 + 1)};
    Action ReloadShaders{*this, 0x4000006, U"Reload Shaders",
                         Key(Core::Windows::SpecialKeys::F1 + 4)};
    Action SaveFrameCapture{*this, 0x4000005, U"Save Frame Capture",
                            Key(Core::Windows::SpecialKeys::F1 + 7)};
    Action SaveStaticAsBodyResource{*this, 0x4000007, U"Save Static as Body Resource.."};
    // The one action among these developer commands that RefreshStates ties to an open project,
    // since it needs a model to write.
    Action WriteModelToLog{*this, 0x4000008, U"Write Model to Log"};
    Action AnalyseLibrary{*this, 0x4000009, U"Analyse Library"};
    Action DebugPane{*this, 0x400000c, U"Debug Pane", Key(Core::Windows::SpecialKeys::F1 + 8)};
    Action Options{*this, 0x400000e, {U"Actions", U"Options"}};

    Action Minimize{*this, 0x5000001, {U"SystemCommands", U"Minimize"}, Ctrl(U'm')};
    Action Zoom{*this, 0x5000002, {U"SystemCommands", U"Zoom"}};
    Action Quad{*this, 0x5000003, {U"Actions", U"Quad"}};
    Action Wide{*this, 0x5000004, {U"Actions", U"Wide"}};
    // RefreshStates does not touch this one, although it enables Quad and Wide in any case and
    // ties VisualisationSettings and those after it to a project.
    Action Snapshots{*this, 0x5000005, {U"Actions", U"Snapshots"}};
    Action VisualisationSettings{*this, 0x5000006, {U"Actions", U"VisualisationSettings"}};
    // A separate command from SelectionToolPane, with its own id and phrase. The same goes for
    // Layers, Filters and the others that have a namesake among the tool panes.
    Action Selection{*this, 0x5000007, {U"Actions", U"Selection"}};
    Action Layers{*this, 0x5000008, {U"Actions", U"Layers"}};
    Action Filters{*this, 0x5000009, {U"Actions", U"Filters"}};
    Action FixtureGroups{*this, 0x500000a, {U"Actions", U"FixtureGroups"}};
    Action CameraPositions{*this, 0x500000b, {U"Actions", U"CameraPositions"}};
    Action Materials{*this, 0x500000c, {U"Actions", U"Materials"}};
    Action Fixtures{*this, 0x500000d, {U"Actions", U"Fixtures"}};
    Action Universes{*this, 0x500000e, {U"Actions", U"Universes"}};

    // This group is enabled with or without a project. It has no default keys, so its ids get into
    // the file only once the user assigns some.
    Action Welcome{*this, 0x6000001, {U"Actions", U"Welcome"}};
    Action WebSite{*this, 0x6000002, {U"Actions", U"WebSite"}};
    Action Manual{*this, 0x6000003, {U"Actions", U"Manual"}};
    Action CheckForUpdates{*this, 0x6000004, {U"Actions", U"CheckForUpdates"}};
    Action About{*this, 0x6000005, {U"Actions", U"About"}};

private:
    // Keys that type a character, which is a capital letter with Shift
    static KeyBinding Bind(char32_t character, uint32_t modifiers) {
        // These helpers are static and may stand below their use, because initialisers of members
        // see the whole class. KeyCode keeps its default, as the kind says that Character counts.
        return {.Kind = KeyBinding::CharacterKey, .Character = character, .Modifiers = modifiers};
    }
    static KeyBinding Ctrl(char32_t c) { return Bind(c, Core::Windows::CtrlKey); }
    // The letter is not converted, so the caller has to pass the capital: ShiftCtrl(U'S'), not
    // U's'.
    static KeyBinding ShiftCtrl(char32_t c) {
        return Bind(c, Core::Windows::ShiftKey | Core::Windows::CtrlKey);
    }
    static KeyBinding CtrlAlt(char32_t c) {
        return Bind(c, Core::Windows::CtrlKey | Core::Windows::AltKey);
    }
    static KeyBinding ShiftCtrlAlt(char32_t c) {
        return Bind(c, Core::Windows::ShiftKey | Core::Windows::CtrlKey | Core::Windows::AltKey);
    }
    // For keys without a character. The modifiers default to none, as for Delete;
    // SelectionToolPane passes CtrlKey to get Ctrl+Enter.
    static KeyBinding Key(uint32_t key, uint32_t modifiers = 0) {
        return {.Kind = KeyBinding::SpecialKey, .KeyCode = key, .Modifiers = modifiers};
    }
};

}  // namespace UI::Support
