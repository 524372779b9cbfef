#pragma once

#include "Core/Windows/WindowHandle.h"

namespace Communication::Base {
class CommunicationManager;
}

// Tells of each provider what keeps it from working, or else whether anything arrives.
namespace UI::Dialogs::ConnectivityStatusDialog {

void Show(Core::Windows::WindowHandle owner,
          const Communication::Base::CommunicationManager& manager);

}  // namespace UI::Dialogs::ConnectivityStatusDialog
