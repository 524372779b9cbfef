/*
 * Edits one rendering settings object in place through four controls. OnCreate builds the rows and
 * ends in ShowSettings, which copies the settings into the controls; the handlers carry values the
 * other way with SetWithoutUndo. Turning adaptive quality off asks first and may also lower the
 * resolution limit, so that path ends in ShowSettings again. The address of the settings is the
 * key in the registry, by which Open finds a window that is already there. The window destroys
 * itself when the project of its settings closes, and WindowDestroy takes back what Open
 * registered.
 */
#include "UI/Windows/Main/VisualisationSettingsWindow.h"

#include <algorithm>
#include <cmath>

#include "Application/Settings/Translator.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/TableLayout.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/RenderingSettings.h"

namespace UI::Windows {

using Application::Translator;
using Core::Types::String;
using Core::Windows::BoxLayout;
using Core::Windows::LayoutWindowItem;
using Core::Windows::TableLayout;
using Model::Base::RenderingSettings;
using namespace Core::Windows::Controls;

namespace {

enum Command : uint16_t { AdaptiveQuality = 101, PerformanceInformation, Close };

// The entries of the resolution box in order: ShowSettings turns a limit into its place here and
// SelectionChanged turns the place back, so 900 is entry 3. The 0 means no limit and must stay
// first, because ShowSettings falls back to entry 0.
constexpr int32_t limits[] = {0, 1440, 1080, 900, 720, 540, 480};
constexpr int32_t safeLimit = 720;  // when adaptive quality goes

void Log(const String& text, uint32_t value = 0) {
    Core::Log::Write(Core::Log::information,
                     U"UI::Windows::VisualisationSettingsWindow::WindowCommand",
                     String::FormatWithUnsigned(text, value).ToString());
}

}  // namespace

VisualisationSettingsWindow* VisualisationSettingsWindow::Open(
    WindowHandle owner, RenderingSettings& settings, Support::ModelViewRegistry& registry,
    Support::ProjectCoordinator& coordinator) {
    // A second window on the same settings would go stale, as ShowSettings runs only at creation
    // and after the adaptive quality box of its own window is used.
    if (auto* open = registry.RenderingSettingsViews.Find(&settings)) {
        open->Raise();
        return open;
    }
    using namespace Core::Windows::WindowFlags;
    auto* window = new VisualisationSettingsWindow(settings, registry, coordinator);
    if (!window->Create(owner, Translator::Translate(U"VisualisationSettingsDialog", U"Title"),
                        TopMost | CentreOnCursor, -1, -1, 40, 40))
        return nullptr;
    // Registered only after Create has succeeded, so that Find cannot return a window that never
    // came to be.
    registry.RenderingSettingsViews.Add(&settings, window);
    coordinator.AddHandler(*window);
    window->SetVisible(true);
    window->priority->SetFocus();
    return window;
}

bool VisualisationSettingsWindow::OnCreate(Message&) {
    // The controls are made in the order in which Tab reaches them.
    TableLayout& table = *layout.AddTableLayout(2, 4);
    const auto addCheckBox = [&](const String& text, Command command, uint32_t row) {
        CheckBox* box = CheckBox::Create(*this, text, command);
        if (box)
            table.SetWindow(*box, box->GetPreferredSize(), {}, 0, row)->ColumnSpan = 2;
        return box;
    };
    // CreatePriorityRow fills row 0 and CreateResolutionRow row 2, while the check boxes take 1
    // and 3. A row put in between shifts the numbers in both methods too, and the 4 given to
    // AddTableLayout.
    if (!CreatePriorityRow(table))
        return false;
    adaptiveQuality =
        addCheckBox(Translator::Translate(U"VisualisationSettingsDialog", U"AdaptiveQuality"),
                    AdaptiveQuality, 1);
    if (!adaptiveQuality || !CreateResolutionRow(table))
        return false;
    performanceInformation = addCheckBox(
        Translator::Translate(U"VisualisationSettingsDialog", U"ShowPerformanceInformation"),
        PerformanceInformation, 3);
    auto* close = PushButton::Create(*this, Translator::Translate(U"Common", U"Close"), Close);
    if (!performanceInformation || !close)
        return false;
    BoxLayout& buttons = *layout.AddBoxLayout(BoxLayout::Horizontal);
    buttons.Stretch = {1, 0};
    buttons.AddSpace({}, {1, 0});
    buttons.AddWindow(*close, close->GetPreferredSize());
    // Comes after the last null check, since ShowSettings uses all four controls untested.
    ShowSettings();
    SetContentSizeCallback([this] { return layout.GetMinimumSize(*this); });
    return true;
}

bool VisualisationSettingsWindow::CreatePriorityRow(TableLayout& table) {
    auto* label =
        Static::Create(*this, Translator::Translate(U"VisualisationSettingsDialog", U"Prioritise"));
    auto* left =
        Static::Create(*this, Translator::Translate(U"VisualisationSettingsDialog", U"Framerate"));
    priority = Slider::Create(*this, *this);
    auto* right =
        Static::Create(*this, Translator::Translate(U"VisualisationSettingsDialog", U"Detail"));
    if (!label || !left || !priority || !right)
        return false;
    priority->Maximum = RenderingSettings::highestPriority;
    priority->SetSteps(RenderingSettings::highestPriority);
    table.SetWindow(*label, label->GetPreferredSize(), {}, 0, 0, LayoutWindowItem::NotTaller);
    BoxLayout& scale = *table.AddBoxLayout(1, 0);
    scale.AddWindow(*left, left->GetPreferredSize(), {}, LayoutWindowItem::NotTaller);
    // Only the slider has a stretch, so it takes the width that the two captions leave.
    scale.AddWindow(*priority, {140, 28}, {1, 0}, LayoutWindowItem::NotTaller);
    scale.AddWindow(*right, right->GetPreferredSize(), {}, LayoutWindowItem::NotTaller);
    return true;
}

bool VisualisationSettingsWindow::CreateResolutionRow(TableLayout& table) {
    auto* label = Static::Create(
        *this, Translator::Translate(U"VisualisationSettingsDialog", U"ResolutionLimit"));
    resolutionLimit = ComboBox::Create(*this, this);
    if (!label || !resolutionLimit)
        return false;
    // The items must follow the order of the array, because SelectionChanged uses the index of an
    // item to look up its limit.
    for (const int32_t limit : limits)
        resolutionLimit->AddItem(
            std::make_unique<ComboBoxItem>(limit ? String::FormatWithInt(U"{0}p", limit).ToString()
                                                 : Translator::Translate(U"Property", U"NoValue")));
    const Core::Windows::Size labelSize = label->GetPreferredSize();
    table.SetWindow(*label, labelSize, {}, 0, 2, LayoutWindowItem::NotTaller);
    // The height follows the label: one 16 high gives a box 24 high.
    table.SetWindow(*resolutionLimit, {80, labelSize.height + 8}, {}, 1, 2,
                    LayoutWindowItem::NotWider | LayoutWindowItem::NotTaller);
    return true;
}

void VisualisationSettingsWindow::ShowSettings() {
    priority->SetValue(float(settings.Priority));
    adaptiveQuality->SetChecked(settings.AdaptiveQuality);
    // For 720 the difference of the pointers is 4. A limit that is not in the list, such as 1000,
    // gives the end of the array; the box then shows entry 0 and the setting keeps its value.
    const int32_t* limit = std::ranges::find(limits, settings.ResolutionLimit.Get());
    resolutionLimit->SelectItem(limit == std::end(limits) ? 0 : int32_t(limit - limits));
    // A limit can be chosen by hand only while adaptive quality is off.
    resolutionLimit->SetEnabled(!settings.AdaptiveQuality);
    performanceInformation->SetChecked(settings.ShowPerformanceInformation);
}

void VisualisationSettingsWindow::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

void VisualisationSettingsWindow::ValueChanged(Slider&) {
    // Rounds to the nearest whole number, where a plain cast would cut 2.9 down to 2.
    settings.Priority.SetWithoutUndo(int32_t(std::lround(priority->GetValue())));
    Log(U"Priority set to {0}", settings.Priority);
}

void VisualisationSettingsWindow::SelectionChanged(ComboBox&) {
    // Without a selected item the setting stays as it is.
    if (const ComboBoxItem* item = resolutionLimit->GetSelectedItem()) {
        settings.ResolutionLimit.SetWithoutUndo(limits[item->Index]);
        LogResolutionLimit();
    }
}

void VisualisationSettingsWindow::WindowCommand(Message&, WindowHandle, uint16_t,
                                                uint16_t command) {
    if (command == AdaptiveQuality)
        SetAdaptiveQuality(adaptiveQuality->IsChecked());
    else if (command == PerformanceInformation)
        settings.ShowPerformanceInformation.SetWithoutUndo(performanceInformation->IsChecked());
    else if (command == Close)
        DestroyHandle();
}

void VisualisationSettingsWindow::SetAdaptiveQuality(bool on) {
    // Copied to the stack because messages still run while the question is open, and a closing
    // project can destroy this window meanwhile. The test after it must not depend on a member.
    const Core::Windows::Native::WindowId self = Handle;
    // Turning it on needs no consent, so the question is skipped.
    const bool isConfirmed = on || ConfirmFixedQuality();
    if (!Core::Windows::Native::Exists(self))
        return;
    if (isConfirmed) {
        settings.AdaptiveQuality.SetWithoutUndo(on);
        Log(on ? String(U"Adaptive quality enabled") : U"Adaptive quality disabled");
    }
    if (isConfirmed && !on) {
        // No limit counts as above the safe one: 0 and 1080 both become 720, while 540 stays.
        if (settings.ResolutionLimit == 0 || settings.ResolutionLimit > safeLimit)
            settings.ResolutionLimit.SetWithoutUndo(safeLimit);
        LogResolutionLimit();
    }
    // Needed after a No as well: the box has already lost its tick, and this sets it back to the
    // unchanged setting. After a Yes it enables the resolution box and shows the new limit.
    ShowSettings();
}

bool VisualisationSettingsWindow::ConfirmFixedQuality() {
    namespace MessageBox = Core::Windows::MessageBox;
    String text =
        Translator::Translate(U"VisualisationSettingsDialog", U"DisableAdaptiveQualityWarning");
    // Gives each sentence a paragraph of its own. Only a mark with a space behind it matches, so a
    // number such as 1.5 and the end of the text are left alone.
    text.Replace(U"? ", U"?\n\n");
    text.Replace(U". ", U".\n\n");
    return ShowMessageBox(
               text,
               Translator::Translate(U"VisualisationSettingsDialog", U"DisableAdaptiveQuality"),
               MessageBox::Yes | MessageBox::No, MessageBox::Warning,
               MessageBox::No) == MessageBox::Yes;
}

void VisualisationSettingsWindow::LogResolutionLimit() const {
    if (settings.ResolutionLimit == 0)
        Log(U"Resolution limit disabled");
    else
        Log(U"Resolution limit set to {0}p", settings.ResolutionLimit);
}

void VisualisationSettingsWindow::HandleProjectClosing(Model::Base::Project* project) {
    // The handler hears of other projects too, and those must not close this window.
    if (project == settings.GetProject())
        DestroyHandle();
}

void VisualisationSettingsWindow::WindowDestroy(Message& message) {
    // Undoes the two registrations of Open. An entry left behind would make Open raise a window
    // that is gone.
    registry.RenderingSettingsViews.Remove(&settings);
    coordinator.RemoveHandler(*this);
    Window::WindowDestroy(message);
}

}  // namespace UI::Windows
