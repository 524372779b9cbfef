#pragma once

#include "Communication/Base/CueRecorder.h"
#include "Core/Windows/Window.h"

namespace Communication::Base {
class CommunicationManager;
}

namespace UI::Dialogs::RecordCueDialog {

// Asks for the options of the recorder, and has it record if it is still there.
void Show(Core::Windows::WindowHandle owner, Communication::Base::CommunicationManager& manager,
          const Communication::Base::CueRecorder::Entry& recorder);

}  // namespace UI::Dialogs::RecordCueDialog
