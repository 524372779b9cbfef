#pragma once

#include <vector>

#include "Core/Types/Property.h"
#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {
class PropertyList;
class TabWindow;
}  // namespace Core::Windows::Controls

namespace UI::Support {
class UserActionTable;
}

namespace UI::Windows {

// The settings of the program, those of the providers, and the keys of the commands. Changes count
// at once and are saved when the window closes.
class OptionsWindow final : public Core::Windows::Window, private Core::Types::PropertyHandler {
public:
    // Waits until the user has closed it, and then tells of changes that need a new start or could
    // not be saved.
    static void Create(WindowHandle owner, Support::UserActionTable& actions);

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowCommand(Message& message, WindowHandle control, uint16_t notification,
                       uint16_t command) override;
    void WindowDestroy(Message& message) override;

private:
    using PropertyList = Core::Windows::Controls::PropertyList;

    OptionsWindow(Support::UserActionTable& actions, bool& hasProviderChanged)
        : actions(actions), hasProviderChanged(hasProviderChanged) {}

    bool CreateTabs(Core::Windows::Controls::TabWindow& tabs);
    void AddProviderSettings(PropertyList& list);
    void OnPropertyEdited(Core::Types::Property&) override { hasProviderChanged = true; }

    Support::UserActionTable& actions;
    bool& hasProviderChanged;
    std::vector<Core::Types::Property*> providerSettings;
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
};

}  // namespace UI::Windows
