#pragma once

#include "Core/Windows/Window.h"

namespace Model::Base {
class Project;
}

namespace UI::Dialogs::MappingRegionsDialog {

// Edits the mapping regions of the project. Those that the user deletes are gone afterwards.
void Show(Core::Windows::WindowHandle owner, Model::Base::Project& project);

}  // namespace UI::Dialogs::MappingRegionsDialog
