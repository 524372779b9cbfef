/*
 * Builds and runs the modal options window, and decides afterwards which message the user sees.
 * Create notes the values that matter at startup, blocks in ShowModal, saves, and then compares.
 * The pages edit the properties of the configuration and the providers directly through pointers,
 * so there is nothing to copy back on closing. Edits of provider settings come back through
 * OnPropertyEdited, for which the window registers as a handler while it is built and which it
 * must undo in WindowDestroy.
 */
#include "UI/Windows/Options/OptionsWindow.h"

#include "Application/Lumivex.h"
#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/Provider.h"
#include "Core/Windows/Controls/PropertyList.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Windows/Options/KeyBindingsTab.h"

namespace UI::Windows {

using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Application::Configuration;
using Application::Lumivex;
using Application::Translator;
using Core::Types::Property;
using Core::Types::String;

namespace {

constexpr uint16_t closeCommand = 2;  // as Esc
// Follows the order of the AddTab calls in CreateTabs, counted from zero: general is 0,
// connectivity 1, keys 2. Change both together.
constexpr int32_t connectivityTab = 1;

// Holds pointers to settings it does not own, so the configuration or provider behind them must
// outlive the lists made from it.
struct SettingsGroup {
    String caption;
    std::vector<Property*> settings;
};

std::vector<SettingsGroup> GetGeneralSettings(Configuration& c) {
    return {{Translator::Translate(U"OptionsWindow", U"GeneralGlobal"),
             {&c.Language, &c.Measurements, &c.IgnoreCDrive, &c.ValidateTDRSettings,
              &c.WarnOnOldVideoCardDrivers, &c.CheckForUpdates}},
            {Translator::Translate(U"OptionsWindow", U"GeneralColors"),
             {&c.DrawingInformationColor, &c.NavigatorColor, &c.SelectionColor, &c.HighlightColor,
              &c.PlotTransformationShadowStrength, &c.LabelColor}},
            {Translator::Translate(U"OptionsWindow", U"GeneralGrid"),
             {&c.GridColor, &c.GridHighlightColor, &c.GridPaperColor, &c.GridPaperHighlightColor}},
            {Translator::Translate(U"OptionsWindow", U"GeneralNavigator"),
             {&c.FreeFlightNavigation, &c.InvertZoom, &c.ZoomToCursor, &c.SlidingEdges,
              &c.ThreeDxNavigation, &c.LiveUpdateTransformations, &c.NavigatorOnExternalSelection,
              &c.RotationAnchorAngle, &c.RotationAnchorLength, &c.RotationSnapAngle}},
            {Translator::Translate(U"OptionsWindow", U"GeneralVisualisation"), {&c.UseHDR}}};
}

std::vector<SettingsGroup> GetConnectivitySettings(Configuration& c) {
    return {{Translator::Translate(U"OptionsWindow", U"ConnectivityGlobal"),
             {&c.SupportFTDIDevices, &c.AutomaticConsoleLink}}};
}

// The values of the settings that are read when the program starts.
std::vector<uint32_t> GetStartupValues(const Configuration& c) {
    // Turns each setting into one number, so that lists of settings of different types can be
    // compared with a plain !=. A setting added here must have a value that converts to uint32_t.
    const auto list = [](const auto&... settings) {
        return std::vector{uint32_t(settings.GetValue())...};
    };
    return list(c.Language, c.Measurements, c.IgnoreCDrive, c.DrawingInformationColor,
                c.NavigatorColor, c.FreeFlightNavigation, c.DisableTrackpadPanoration, c.UseHDR,
                c.SupportFTDIDevices, c.AutomaticConsoleLink);
}

void AddGroup(PropertyList& list, const SettingsGroup& group) {
    list.AddCaption(group.caption);
    for (Property* setting : group.settings)
        list.AddProperty(*setting);
}

// A page with one list of settings.
class GroupTab final : public Window {
public:
    // Window::Create has to run OnCreate before it returns, because List is used right after it. A
    // successful Create therefore means that List is not null, and callers rely on this.
    static GroupTab* Create(WindowHandle parent, const std::vector<SettingsGroup>& groups) {
        using namespace WindowFlags;
        auto* tab = new GroupTab;
        if (!tab->Window::Create(parent, {}, Child | Borderless | WhiteBackground))
            return nullptr;
        for (const SettingsGroup& group : groups)
            AddGroup(*tab->List, group);
        return tab;
    }

    bool OnCreate(Message&) override {
        List = PropertyList::Create(*this, nullptr);
        if (List)
            layout.AddWindow(*List, {}, {1, 1});
        // A null list becomes false here and makes the creation of the page fail.
        return List;
    }
    void OnSize(Message&, uint16_t width, uint16_t height) override {
        layout.Arrange(*this, 0, 0, width, height);
    }

    // Public because OptionsWindow adds the groups of the providers to it once the page exists.
    PropertyList* List = nullptr;

private:
    BoxLayout layout{BoxLayout::Vertical};
};

}  // namespace

void OptionsWindow::Create(WindowHandle owner, Support::UserActionTable& actions) {
    Configuration& configuration = Lumivex::GetInstance()->Configuration;
    const String title = Translator::Translate(U"OptionsWindow", U"Title");
    // Taken before the window opens. As values are compared and not edits counted, a language
    // changed from 0 to 1 and back to 0 asks for no restart.
    const std::vector<uint32_t> before = GetStartupValues(configuration);
    // Lives out here because it is read after the window has closed. The window holds a reference
    // to it and sets it at the first edit of a provider setting; setting the old value again does
    // not clear it.
    bool hasProviderChanged = false;
    (new OptionsWindow(actions, hasProviderChanged))
        ->ShowModal(owner, title, WindowFlags::CentreOnParent, 500, 700);
    // Both saves run before either result is tested. Joined with && in one condition, a failed
    // first save would skip the key bindings. A failure is reported in place of the restart
    // message, not along with it.
    const bool areSettingsSaved = configuration.Save(), areKeysSaved = actions.SaveKeyBindings();
    if (!areSettingsSaved || !areKeysSaved)
        owner.ShowMessageBox(Translator::Translate(U"OptionsWindow", U"SaveError"), title,
                             MessageBox::Ok, MessageBox::Error);
    else if (hasProviderChanged || GetStartupValues(configuration) != before)
        owner.ShowMessageBox(Translator::Translate(U"OptionsWindow", U"RestartChangesMade"), title,
                             MessageBox::Ok, MessageBox::Information);
}

bool OptionsWindow::OnCreate(Message&) {
    TabWindow* tabs = TabWindow::Create(*this);
    if (!tabs || !CreateTabs(*tabs))
        return false;
    PushButton* close =
        PushButton::Create(*this, Translator::Translate(U"Common", U"Close"), closeCommand);
    if (!close)
        return false;
    layout.AddWindow(*tabs, {400, 200}, {1, 1});
    layout.AddSpace({0, 6});
    BoxLayout& buttons = *layout.AddBoxLayout(BoxLayout::Horizontal);
    buttons.Stretch = {1, 0};
    // The empty space takes the spare width of the row, which pushes the button to the right edge.
    buttons.AddSpace({}, {1, 0});
    buttons.AddWindow(*close, close->GetPreferredSize());
    // The callback uses the layout member through this, so it may not be called once the window
    // object is gone.
    SetContentSizeCallback([this] { return layout.GetMinimumSize(*this); });
    tabs->SetFocus();
    return true;
}

bool OptionsWindow::CreateTabs(TabWindow& tabs) {
    Configuration& configuration = Lumivex::GetInstance()->Configuration;
    GroupTab* general = GroupTab::Create(tabs, GetGeneralSettings(configuration));
    GroupTab* connectivity = GroupTab::Create(tabs, GetConnectivitySettings(configuration));
    KeyBindingsTab* keys = KeyBindingsTab::Create(tabs, actions);
    // Tested before the provider settings are added, so that no handler is registered when a page
    // is missing and connectivity->List can be used.
    if (!general || !connectivity || !keys)
        return false;
    AddProviderSettings(*connectivity->List);
    tabs.AddTab(*general, Translator::Translate(U"OptionsWindow", U"General"));
    tabs.AddTab(*connectivity, Translator::Translate(U"OptionsWindow", U"Connectivity"));
    tabs.AddTab(*keys, Translator::Translate(U"OptionsWindow", U"KeyBindings"));
    tabs.SelectTab(connectivityTab);
    return true;
}

void OptionsWindow::AddProviderSettings(PropertyList& list) {
    for (const auto* provider : GetProvidersByName(*Lumivex::GetInstance()->CommunicationManager)) {
        const SettingsGroup group{provider->Name, provider->GetProperties()};
        // A provider without settings gets no caption, which would otherwise stand over nothing.
        if (!group.settings.empty())
            AddGroup(list, group);
        for (Property* setting : group.settings) {
            // Each registration is noted in providerSettings, the list from which WindowDestroy
            // takes them back.
            setting->Handlers.Append(this);
            providerSettings.push_back(setting);
        }
    }
}

void OptionsWindow::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

void OptionsWindow::WindowCommand(Message&, WindowHandle, uint16_t, uint16_t command) {
    if (command == closeCommand)
        EndModal();
}

// The provider settings live on after the window, so a handler left in them would point to a dead
// object. The handlers go before the base class has its turn. The cast yields the same base
// pointer that Append received, which may differ from the address of the window itself.
void OptionsWindow::WindowDestroy(Message& message) {
    for (Property* setting : providerSettings)
        setting->Handlers.Remove(static_cast<PropertyHandler*>(this));
    Window::WindowDestroy(message);
}

}  // namespace UI::Windows
