#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::Windows {
class Window;
}
namespace Model::Base {
class UISettings;
}

namespace UI::Support {

// Where a window stands is kept with the project, under the name of its kind and the identifier of
// what it shows. It counts on this computer only.
void StorePlacement(const Core::Windows::Window& window, Model::Base::UISettings& settings,
                    const Core::Types::String& name, const Core::Types::Uuid& identifier);
// Leaves the window where it is when nothing sound is stored.
void RestorePlacement(Core::Windows::Window& window, const Model::Base::UISettings& settings,
                      const Core::Types::String& name, const Core::Types::Uuid& identifier);

}  // namespace UI::Support
