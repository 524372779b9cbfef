#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "UI/Windows/Universes/UniverseView.h"

namespace UI::Windows {

// The bar below the view of a universe, which chooses its display and the unit of its levels.
class UniverseViewSettingsWindow final : public Core::Windows::Window,
                                         private Core::Windows::Controls::ComboBoxHandler {
public:
    // Null when it cannot be created.
    static UniverseViewSettingsWindow* Create(WindowHandle parent, UniverseView& view);

    void SetViewMode(UniverseView::Options options);  // of the view, and shows it
    Core::Windows::Size GetPreferredSize() const { return layout.GetMinimumSize({}); }  // at 96 dpi

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;

private:
    using ComboBox = Core::Windows::Controls::ComboBox;
    using String = Core::Types::String;

    explicit UniverseViewSettingsWindow(UniverseView& view) : view(view) {}

    ComboBox* AddChoice(const String& label, std::initializer_list<String> choices, int32_t width);
    void SelectionChanged(ComboBox& box) override;

    UniverseView& view;
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Horizontal};
    ComboBox* modeBox = nullptr;
    ComboBox* levelsBox = nullptr;
};

}  // namespace UI::Windows
