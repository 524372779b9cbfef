// The menus behind the navigator's buttons.

#include <deque>

#include "Application/Settings/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Menu.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Project/Project.h"
#include "UI/Dialogs/RecordCueDialog.h"
#include "UI/Support/Actions/MenuItems.h"
#include "UI/Windows/Simulator/SimulatorViewCommands.h"
#include "UI/Windows/Simulator/SimulatorViewNavigatorHandler.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using Application::Translator;
using Communication::Base::CommunicationManager;
using Communication::Base::CueRecorder;
using Core::Types::String;
using Core::Windows::UserAction;
namespace MenuItems = Support::MenuItems;

namespace {

// Actions that last as long as one menu.
class Choices {
public:
    // Stores the choice first and then builds the menu item from the stored object, so that the
    // item and Run refer to the same address.
    void Add(const String& text, std::function<void()> run, bool enabled = true) {
        items.emplace_back(choices.emplace_back(text, enabled, std::move(run)));
    }
    // False for none of them.
    bool Run(const UserAction* chosen) const {
        // Finds the chosen action by address, not by text, so two recorders of the same name stay
        // apart. Null matches no choice and gives false.
        for (const Choice& choice : choices) {
            if (&choice == chosen) {
                choice.run();
                return true;
            }
        }
        return false;
    }

    MenuItems::List items;

private:
    struct Choice final : UserAction {
        Choice(const String& text, bool enabled, std::function<void()> run)
            : UserAction(text, enabled), run(std::move(run)) {}
        const std::function<void()> run;
    };
    // A deque leaves its elements in place when it grows at the end. In a vector, a later Add
    // could move the choices away from the addresses that the items were built from.
    std::deque<Choice> choices;
};

// The console may have gone while the menu was open.
template <typename Request>
void Ask(CommunicationManager& manager, const CueRecorder::Entry& entry, Request request) {
    // Held until the function returns, so it covers the request as well as the lookup.
    const auto list = manager.LockCueRecorders();
    if (CueRecorder* recorder = manager.FindCueRecorder(entry.Identifier))
        request(*recorder);
}

String Mention(const CueRecorder::Entry& entry, const String& phrase) {
    return String::FormatWithString(phrase, entry.Name).ToString();
}

// Adds up to two items: one to record and one to clear. The callbacks capture by reference, so the
// window and the entry must outlive the last use of the choices.
void AddRecorder(Choices& choices, SimulatorViewWindow& window, const CueRecorder::Entry& entry) {
    CommunicationManager& manager = *window.services.communication;
    const String record = Mention(entry, Translator::Translate(U"SimulatorView", U"RecordIn"));
    // Without options there is nothing to ask, and the cue is recorded at once. With options the
    // label gets two dots, and the dialog opens instead.
    if (entry.RecordingAvailable && entry.Options.empty()) {
        choices.Add(record, [&] {
            Ask(manager, entry, [](CueRecorder& recorder) { recorder.RecordCue({}); });
        });
    } else if (entry.RecordingAvailable) {
        choices.Add(String::FormatWithString(U"{0}..", record).ToString(),
                    [&] { Dialogs::RecordCueDialog::Show(window, manager, entry); });
    }
    // A recorder that supports clearing keeps the item even when it cannot clear now; the item is
    // then disabled.
    if (entry.SupportsClearing) {
        choices.Add(
            Mention(entry, Translator::Translate(U"SimulatorView", U"ClearIn")),
            [&] { Ask(manager, entry, std::mem_fn(&CueRecorder::ClearRecorder)); },
            entry.CanClearNow);
    }
}

}  // namespace

// Returns the action and leaves running it to the caller. The menu is destroyed by then, so the
// action must belong to something that lives longer, such as the caller's Choices.
UserAction* SimulatorViewNavigatorHandler::ShowMenu(const MenuItems::List& items) {
    if (items.empty())
        return nullptr;
    Core::Windows::Menu menu(true);
    MenuItems::Append(menu, items);
    return window.ShowPopupMenu(menu);
}

// For menus made up of registered actions. Items from Choices have to go through Choices::Run,
// which calls their function.
void SimulatorViewNavigatorHandler::RunMenu(const MenuItems::List& items) {
    if (UserAction* chosen = ShowMenu(items))
        DispatchUserAction(window, *chosen);
}

void SimulatorViewNavigatorHandler::ShowSelectionMenu() {
    // Comes before the filtering, which would otherwise go by old command states.
    window.UpdateCommandStates();
    RunMenu(MenuItems::KeepAvailable(MenuItems::GetSelecting(window.services.actions)));
}

// Modes other than Normal and MaterialMapping open no menu here.
void SimulatorViewNavigatorHandler::ShowEditMenu() {
    window.UpdateCommandStates();
    if (window.selection.GetEditMode() == EditMode::Normal)
        RunMenu(MenuItems::KeepAvailable(MenuItems::GetEditing(window.services.actions)));
    else if (window.selection.GetEditMode() == EditMode::MaterialMapping)
        ShowMappingMenu();
}

void SimulatorViewNavigatorHandler::ShowMappingMenu() {
    Choices regions;
    for (const Model::Base::MappingRegion* region : window.project.MappingRegions) {
        // Captures the identifier rather than the pointer, and looks the region up again when the
        // item is chosen.
        regions.Add(region->Name, [this, identifier = region->Identifier] {
            window.commands->SelectMappingRegion(
                window.project.MappingRegions.FindByIdentifier(identifier));
        });
    }
    UserAction* chosen = ShowMenu(MenuItems::GetMapping(window.services.actions, regions.items));
    // Run also gives false for null, so null is ruled out first. What is then left unclaimed is a
    // registered action and gets dispatched.
    if (chosen && !regions.Run(chosen))
        DispatchUserAction(window, *chosen);
}

void SimulatorViewNavigatorHandler::ShowViewMenu() {
    window.UpdateCommandStates();
    RunMenu(MenuItems::GetViewing(window.services.actions, false));
}

void SimulatorViewNavigatorHandler::ShowRecordCueMenu() {
    if (!window.services.communication)
        return;
    // Declared before the choices and not changed afterwards, because their callbacks refer to
    // these elements.
    const std::vector<CueRecorder::Entry> entries =
        window.services.communication->GetCueRecorderEntries();
    Choices choices;
    for (const CueRecorder::Entry& entry : entries)
        AddRecorder(choices, window, entry);
    // Every item here is a Choice, so a result of false can only mean that nothing was chosen.
    // Without recorders the list is empty and no menu opens.
    choices.Run(ShowMenu(choices.items));
}

}  // namespace UI::Windows
