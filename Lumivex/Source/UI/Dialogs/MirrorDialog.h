#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Windows/Window.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs::MirrorDialog {

// Mirrors the selection, or a copy of it, horizontally or vertically as the view shows it.
void Show(Core::Windows::WindowHandle owner, Model::Base::SimulatorView& view,
          const Core::Types::Composite::Vector3f& pivot, bool duplicateAllowed);

}  // namespace UI::Dialogs::MirrorDialog
