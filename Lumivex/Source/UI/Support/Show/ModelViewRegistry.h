#pragma once

#include "Core/Types/Collections/ValPtrMap.h"

namespace Core::Windows {
class Window;
}

namespace Model::Base {
class DmxUniverse;
class RenderingSettings;
}  // namespace Model::Base

namespace UI::Windows {
class UniverseWindow;
class VisualisationSettingsWindow;
}  // namespace UI::Windows

namespace UI::Support {

// Which object of the project is shown in which window of its own, so that asking for it again
// brings that window forward. A window enters itself when it has been created and leaves when it is
// destroyed; the registry owns neither the objects nor the windows.
class ModelViewRegistry {
public:
    template <typename Object, typename Window>
    using Views = Core::Types::Collections::ValPtrMap<Object*, Window>;

    explicit ModelViewRegistry(Core::Windows::Window& owner) : Owner(owner) {}

    Core::Windows::Window& Owner;  // of the windows that those with the registry open
    Views<Model::Base::RenderingSettings, Windows::VisualisationSettingsWindow>
        RenderingSettingsViews;
    Views<Model::Base::DmxUniverse, Windows::UniverseWindow> UniverseViews;
};

}  // namespace UI::Support
