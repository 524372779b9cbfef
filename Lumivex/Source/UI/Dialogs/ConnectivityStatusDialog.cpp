/*
 * Lists the providers in a Form with one note each, whose text comes from Describe. The Form asks
 * for the texts again every second, so a change shows while the dialog is open. Nothing can be
 * entered, so the result of the form is ignored.
 */
#include "UI/Dialogs/ConnectivityStatusDialog.h"

#include "Application/Settings/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/Provider.h"
#include "UI/Dialogs/Form.h"

namespace UI::Dialogs::ConnectivityStatusDialog {

using Application::Translator;
using Communication::Base::Provider;

namespace {

Core::Types::String Describe(const Provider& provider) {
    switch (provider.GetStatus()) {
        case Provider::Status::InitFailed:
            return Translator::Translate(U"ConnectivityStatusDialog", U"InitFailed");
        case Provider::Status::NetworkInitFailed:
            return Translator::Translate(U"ConnectivityStatusDialog", U"NetworkInitFailed");
        case Provider::Status::PotentiallyBlocked:
            return Translator::Translate(U"ConnectivityStatusDialog", U"PotentiallyBlocked");
        // A running provider has no obstacle to name, so it goes on to whether it is receiving.
        case Provider::Status::Running:
            break;
    }
    return provider.IsReceiving()
               ? Translator::Translate(U"ConnectivityStatusDialog", U"Receiving")
               : Translator::Translate(U"ConnectivityStatusDialog", U"NotReceiving");
}

}  // namespace

void Show(Core::Windows::WindowHandle owner,
          const Communication::Base::CommunicationManager& manager) {
    Form form(Translator::Translate(U"ConnectivityStatusDialog", U"Title"));
    form.hasCloseOnly = true;
    // Each note keeps a bare pointer, so the providers must live until the dialog has closed.
    for (const Provider* provider : GetProvidersByName(manager))
        form.AddNote(provider->Name, [provider] { return Describe(*provider); });
    form.Show(owner);
}

}  // namespace UI::Dialogs::ConnectivityStatusDialog
