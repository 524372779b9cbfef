#pragma once

#include "Core/Windows/Window.h"

namespace Model::Base {
class SimulatorView;
class TextMetrics;
}  // namespace Model::Base

// These two measure the selected objects as the view shows them. With `plotAdjustments` they move
// them only in the plot that it shows.
namespace UI::Dialogs {

namespace AlignDialog {
void Show(Core::Windows::WindowHandle owner, Model::Base::SimulatorView& view,
          const Model::Base::TextMetrics* textMetrics, bool plotAdjustments);
}

namespace SpreadEvenDialog {
void Show(Core::Windows::WindowHandle owner, Model::Base::SimulatorView& view,
          const Model::Base::TextMetrics* textMetrics, bool plotAdjustments);
}

}  // namespace UI::Dialogs
