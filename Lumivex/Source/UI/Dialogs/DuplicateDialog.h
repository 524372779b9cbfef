#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Windows/Window.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs::DuplicateDialog {

// Makes a row or a ring of copies of the selection. In a plan they turn only about the line of
// sight.
void Show(Core::Windows::WindowHandle owner, Model::Base::SimulatorView& view,
          const Core::Types::Composite::Vector3f& pivot);

}  // namespace UI::Dialogs::DuplicateDialog
