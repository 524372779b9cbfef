/*
 * Puts two whole-number fields in a Form that writes straight into the caller's parameters; on
 * cancel the Form puts the old values back.
 */
#include "UI/Dialogs/AddUniversesDialog.h"

#include "Application/Settings/Translator.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs::AddUniversesDialog {

using Application::Translator;

bool Show(Core::Windows::WindowHandle owner, Parameters& parameters) {
    constexpr int32_t mostAtOnce = 8192;
    Form form(Translator::Translate(U"AddUniversesDialog", U"Title"));
    form.acceptText = Translator::Translate(U"Common", U"Add");
    // A number out of range is corrected instead of blocking Add: 9000 universes become 8192.
    form.clampsIntegers = true;
    form.AddInteger(Translator::Translate(U"AddUniversesDialog", U"NumberOfUniverses"),
                    parameters.count, 1, mostAtOnce);
    form.AddInteger(Translator::Translate(U"AddUniversesDialog", U"FirstUniverseName"),
                    parameters.firstNumber, 1, INT32_MAX);
    return form.Show(owner);
}

}  // namespace UI::Dialogs::AddUniversesDialog
