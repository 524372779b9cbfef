/*
 * Lets the user set how units, circuits or channels are numbered, then numbers them. Each Show
 * copies the project's remembered settings into a SequentialNumbering and hands it to Ask, which
 * edits it in a form and reports whether the user confirmed. Only then does the matching operation
 * run on the project, so giving up starts no numbering.
 */
#include "UI/Dialogs/SequentialDialogs.h"

#include <algorithm>
#include <cstdint>

#include "Application/Settings/Translator.h"
#include "Model/Base/Project/Project.h"
#include "Model/Operations/SequentialNumbering.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs {

using namespace Model::Operations;
using Application::Translator;
using Core::Types::String;
using Core::Windows::WindowHandle;
using Model::Base::Project;

namespace {

// Decides two things in Ask: whether the form has text fields, and how large the numbers may be.
enum class Numbers { InTexts, Channels };

// Returns false when the form is dismissed, and the caller must then drop the numbering.
bool Ask(WindowHandle owner, const String& title, Numbers numbers, SequentialNumbering& numbering) {
    Form form(title);
    if (numbers == Numbers::InTexts) {
        form.AddText(Translator::Translate(U"Sequential", U"Prefix"), numbering.Prefix);
        form.AddText(Translator::Translate(U"Sequential", U"Postfix"), numbering.Postfix);
    }
    // Channels stop at 65535. The other numbers stop at the largest int32_t, because the form
    // edits signed integers while the settings are unsigned.
    const int32_t largest = numbers == Numbers::Channels ? UINT16_MAX : INT32_MAX;
    // Remembered values are brought into the field's range first: a channel start of 70000 opens
    // as 65535, and an overlap of 0 as 1.
    auto start = static_cast<int32_t>(std::min<uint32_t>(numbering.Start, largest));
    auto overlap = static_cast<int32_t>(std::clamp<uint32_t>(numbering.Overlap, 1, largest));
    auto gap = static_cast<int32_t>(std::min<uint32_t>(numbering.Gap, largest));
    form.AddInteger(Translator::Translate(U"Sequential", U"Start"), start, 0, largest);
    form.AddInteger(Translator::Translate(U"Sequential", U"Overlap"), overlap, 1, largest);
    form.AddInteger(Translator::Translate(U"Sequential", U"Gap"), gap, 0, largest);
    if (!form.Show(owner))
        return false;
    // The form worked on the local integers, so the numbers reach the caller only here, after it
    // was confirmed.
    numbering.Start = start;
    numbering.Overlap = overlap;
    numbering.Gap = gap;
    return true;
}

}  // namespace

void SequentialUnitDialog::Show(WindowHandle owner, Project& project) {
    SequentialNumbering numbering{project.SequentialUnitPrefix, project.SequentialUnitPostfix,
                                  project.SequentialUnitStart, project.SequentialUnitOverlap,
                                  project.SequentialUnitGap};
    if (Ask(owner, Translator::Translate(U"SequentialUnit", U"Title"), Numbers::InTexts, numbering))
        NumberUnitsSequentially(project, numbering);
}

void SequentialCircuitDialog::Show(WindowHandle owner, Project& project) {
    SequentialNumbering numbering{project.SequentialCircuitPrefix, project.SequentialCircuitPostfix,
                                  project.SequentialCircuitStart, project.SequentialCircuitOverlap,
                                  project.SequentialCircuitGap};
    if (Ask(owner, Translator::Translate(U"SequentialCircuit", U"Title"), Numbers::InTexts,
            numbering))
        NumberCircuitsSequentially(project, numbering);
}

void SequentialChannelDialog::Show(WindowHandle owner, Project& project) {
    // Prefix and postfix keep their defaults, as the form for channels doesn't ask for them.
    SequentialNumbering numbering{.Start = project.SequentialChannelStart,
                                  .Overlap = project.SequentialChannelOverlap,
                                  .Gap = project.SequentialChannelGap};
    if (Ask(owner, Translator::Translate(U"SequentialChannel", U"Title"), Numbers::Channels,
            numbering))
        NumberChannelsSequentially(project, numbering);
}

}  // namespace UI::Dialogs
