#pragma once

#include "Core/Windows/Window.h"

namespace Model::Base {
class Project;
}

// Each begins with the settings that the project remembers, and numbers the selection.
namespace UI::Dialogs {

namespace SequentialUnitDialog {
void Show(Core::Windows::WindowHandle owner, Model::Base::Project& project);
}

namespace SequentialCircuitDialog {
void Show(Core::Windows::WindowHandle owner, Model::Base::Project& project);
}

namespace SequentialChannelDialog {
void Show(Core::Windows::WindowHandle owner, Model::Base::Project& project);
}

}  // namespace UI::Dialogs
