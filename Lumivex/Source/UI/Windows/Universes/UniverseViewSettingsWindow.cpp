/*
 * Lays out two labelled combo boxes in a row and carries their choices to the view. SetViewMode
 * goes the other way as well: it sets the view and then selects the items that match what the view
 * has taken. The index of an item is its value, so the order in which OnCreate adds the choices is
 * part of the logic. The view is held by reference and has to outlive the bar.
 */
#include "UI/Windows/Universes/UniverseViewSettingsWindow.h"

#include "Application/Settings/Translator.h"
#include "Core/Windows/Controls/Static.h"

namespace UI::Windows {

using namespace Core::Windows;
using Application::Translator;

UniverseViewSettingsWindow* UniverseViewSettingsWindow::Create(WindowHandle parent,
                                                               UniverseView& view) {
    auto* bar = new UniverseViewSettingsWindow(view);
    return bar->Window::Create(parent, {}, WindowFlags::Child | WindowFlags::Borderless) ? bar
                                                                                         : nullptr;
}

bool UniverseViewSettingsWindow::OnCreate(Message&) {
    layout.Margin = 0;
    layout.Spacing = 0;
    // In the order of DisplayMode, since SelectionChanged casts the index: 0 is Channels, 1 is
    // Fixtures.
    modeBox = AddChoice(Translator::Translate(U"DMXUniverseView", U"Mode"),
                        {Translator::Translate(U"DMXUniverseView", U"ChannelMode"),
                         Translator::Translate(U"DMXUniverseView", U"FixtureMode")},
                        90);
    layout.AddSpace({6, 0});
    // Index 1 has to be DMX, as SelectionChanged compares with it and SetViewMode selects by the
    // bool.
    levelsBox = AddChoice(Translator::Translate(U"DMXUniverseView", U"Levels"),
                          {Translator::Translate(U"DMXUniverseView", U"PercentageLevels"),
                           Translator::Translate(U"DMXUniverseView", U"DMXLevels")},
                          60);
    // SetViewMode uses both boxes without a check.
    if (!modeBox || !levelsBox)
        return false;
    SetViewMode(view.GetOptions());
    return true;
}

Controls::ComboBox* UniverseViewSettingsWindow::AddChoice(const String& label,
                                                          std::initializer_list<String> choices,
                                                          int32_t width) {
    auto* text = Controls::Static::Create(*this, label);
    ComboBox* box = ComboBox::Create(*this, this);
    // Nothing has been added to the layout yet when this fails.
    if (!text || !box)
        return nullptr;
    for (const String& choice : choices)
        box->AddItem(std::make_unique<Controls::ComboBoxItem>(choice));
    layout.AddWindow(*text, text->GetPreferredSize(), {}, LayoutWindowItem::NotTaller);
    layout.AddSpace({6, 0});
    layout.AddWindow(*box, {width, Native::GetTextHeight(DpiFont::Get(96, false)) + 8}, {},
                     LayoutWindowItem::NotTaller);
    return box;
}

void UniverseViewSettingsWindow::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

void UniverseViewSettingsWindow::SetViewMode(UniverseView::Options options) {
    view.SetDisplayMode(options.displayMode);
    view.SetLevelsInDmx(options.levelsInDmx);
    // Read back from the view, which ignores a mode it doesn't know. The box then shows the mode
    // that is still in use.
    modeBox->SelectItem(int32_t(view.GetOptions().displayMode));
    levelsBox->SelectItem(options.levelsInDmx);
}

void UniverseViewSettingsWindow::SelectionChanged(ComboBox& box) {
    const Controls::ComboBoxItem* item = box.GetSelectedItem();
    // Without a selected item the view stays as it is.
    if (item && &box == modeBox)
        view.SetDisplayMode(UniverseView::DisplayMode(item->Index));
    else if (item)
        view.SetLevelsInDmx(item->Index == 1);
}

}  // namespace UI::Windows
