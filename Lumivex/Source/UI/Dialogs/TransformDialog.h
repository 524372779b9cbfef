#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Windows/Window.h"

namespace Model::Base {
class SimulatorView;
}

namespace UI::Dialogs::TransformDialog {

// Turns the selection about the pivot and moves it: with `plotAdjustments` only in the plot that
// the view shows.
void Show(Core::Windows::WindowHandle owner, Model::Base::SimulatorView& view,
          const Core::Types::Composite::Vector3f& pivot, bool plotAdjustments);

}  // namespace UI::Dialogs::TransformDialog
