/*
 * Ties a settings window to objects that it borrows: the settings, the registry and the
 * coordinator are held by reference and must outlive it. The constructor is private, so Open is
 * the way in. The handler bases are private as well, so outside code cannot treat the window as a
 * handler; its own members hand it to the slider, the combo box and the coordinator.
 */
#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/Slider.h"
#include "UI/Support/Show/ModelViewRegistry.h"
#include "UI/Support/Show/ProjectCoordinator.h"

namespace UI::Windows {

// Lets the user trade detail for speed while the show goes on. Every change counts at once.
class VisualisationSettingsWindow final : public Core::Windows::Window,
                                          Support::ProjectCoordinatorHandler,
                                          Core::Windows::Controls::SliderHandler,
                                          Core::Windows::Controls::ComboBoxHandler {
public:
    // Brings the window of these settings forward, or opens one. Null when that fails.
    static VisualisationSettingsWindow* Open(WindowHandle owner,
                                             Model::Base::RenderingSettings& settings,
                                             Support::ModelViewRegistry& registry,
                                             Support::ProjectCoordinator& coordinator);

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowCommand(Message& message, WindowHandle control, uint16_t notification,
                       uint16_t command) override;
    void WindowDestroy(Message& message) override;

private:
    VisualisationSettingsWindow(Model::Base::RenderingSettings& settings,
                                Support::ModelViewRegistry& registry,
                                Support::ProjectCoordinator& coordinator)
        : settings(settings), registry(registry), coordinator(coordinator) {}

    void ValueChanged(Core::Windows::Controls::Slider& slider) override;
    void SelectionChanged(Core::Windows::Controls::ComboBox& box) override;
    void HandleProjectClosing(Model::Base::Project* project) override;

    // These two return false if a control of their row cannot be made, which makes OnCreate fail
    // in turn.
    bool CreatePriorityRow(Core::Windows::TableLayout& table);
    bool CreateResolutionRow(Core::Windows::TableLayout& table);
    void ShowSettings();
    // The window may be gone when this returns, so a caller must not touch a member afterwards.
    void SetAdaptiveQuality(bool on);
    bool ConfirmFixedQuality();
    void LogResolutionLimit() const;

    // Its address must stay the same while the window is open, as WindowDestroy removes the
    // registry entry by it.
    Model::Base::RenderingSettings& settings;
    Support::ModelViewRegistry& registry;
    Support::ProjectCoordinator& coordinator;
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
    // The controls are null until OnCreate has made them, and the handlers use them without a
    // test.
    Core::Windows::Controls::Slider* priority = nullptr;
    Core::Windows::Controls::CheckBox* adaptiveQuality = nullptr;
    Core::Windows::Controls::ComboBox* resolutionLimit = nullptr;
    Core::Windows::Controls::CheckBox* performanceInformation = nullptr;
};

}  // namespace UI::Windows
