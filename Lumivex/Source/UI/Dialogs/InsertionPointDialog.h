#pragma once

#include "Core/Windows/Window.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs::InsertionPointDialog {

// Sets the point through which new objects are placed, and takes the selection along. A plan asks
// only for the coordinate along its line of sight. False when the user cancels.
bool Show(Core::Windows::WindowHandle owner, Model::Base::SimulatorView& view);

}  // namespace UI::Dialogs::InsertionPointDialog
