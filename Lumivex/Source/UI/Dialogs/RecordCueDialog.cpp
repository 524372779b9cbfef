/*
 * Builds a form with one text field for each option of a cue recorder, then passes the typed
 * values to that recorder. It reads the entry before the form shows and afterwards finds the
 * recorder again by its identifier, so nothing is recorded if it has gone meanwhile.
 */
#include "UI/Dialogs/RecordCueDialog.h"

#include <vector>

#include "Application/Settings/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Core/Types/StringFormatter.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs::RecordCueDialog {

using Application::Translator;
using Communication::Base::CueRecorder;
using Core::Types::String;

void Show(Core::Windows::WindowHandle owner, Communication::Base::CommunicationManager& manager,
          const CueRecorder::Entry& recorder) {
    // The menu that holds the entry may be made anew while the dialog waits.
    const Core::Types::Uuid identifier = recorder.Identifier;
    std::vector<CueRecorder::RecordingValue> values;
    values.reserve(recorder.Options.size());  // the fields refer to them
    Form form(String::FormatWithString(Translator::Translate(U"SimulatorView", U"RecordIn"),
                                       recorder.Name)
                  .ToString());
    for (const CueRecorder::RecordingOption& option : recorder.Options) {
        // One element for each option stays within the reserved capacity, so no earlier value
        // moves away from its field.
        values.push_back({option.Name, U""});
        form.AddText(String::FormatWithString(U"{0}:", option.Name).ToString(),
                     values.back().Value);
        for (const String& hint : {option.Choices, option.Help}) {
            if (!hint.IsEmpty())
                form.AddNote(U" ", [hint] { return hint; });  // below the field, not its label
        }
    }
    if (!form.Show(owner))
        return;

    // Held through both the search and the recording, as the pointer found is good just while the
    // list stays unchanged.
    const auto list = manager.LockCueRecorders();
    if (CueRecorder* found = manager.FindCueRecorder(identifier))
        found->RecordCue(values);
}

}  // namespace UI::Dialogs::RecordCueDialog
