/*
 * Shows the commands of BindableCommands in a table and lets the user change, clear or reset their
 * keys. A KeyBindingProperty writes straight to its action and tells the hosts of that action, so
 * a new key counts without a further step. After a change, HandleBindingsChanged finds the
 * duplicates again, redraws the table and updates the buttons. An edit in a cell runs through
 * KeyBindingEditor and comes back in the callback of BeginEdit, while the two buttons work on all
 * selected rows.
 */
#include "UI/Windows/Options/KeyBindingsTab.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Core/Resource.h"
#include "Core/Windows/Controls/PushButton.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Windows/Options/BindableCommands.h"
#include "UI/Windows/Options/KeyBindingEditor.h"

namespace UI::Windows {

using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Application::Translator;
using Core::Types::String;
using Support::ManagedUserAction;

namespace {

enum Commands : uint16_t { ClearCommand = 101, ResetCommand = 102 };

}  // namespace

class KeyBindingsTab::KeyBindingProperty final : public Core::Types::Property {
public:
    KeyBindingProperty(KeyBindingsTab& tab, ManagedUserAction& action)
        : Property(action.Text, nullptr), tab(tab), action(action) {}

    // A fixed command cannot be cleared even though it has a key.
    bool CanClear() const { return !ReadOnly && action.Binding.Kind != KeyBinding::None; }
    bool CanReset() const { return action.Binding != action.DefaultBinding; }
    void Reset() { SetBinding(action.DefaultBinding); }
    void SetBinding(const KeyBinding& binding) {
        // Spares the hosts a call when nothing changes, which also lets Reset run on a command
        // that already has its default.
        if (binding == action.Binding)
            return;
        action.Binding = binding;
        action.TellHosts();
    }

    String GetText() const override { return UserAction::FormatKeyBinding(action.Binding); }

    bool DrawValue(DrawingContext& context, const Rect& cell) const override {
        // Grows with the screen: 2 pixels at 96 dpi, 3 at 144.
        const int32_t inset = int32_t(context.Dpi) / 48;
        Rect textArea = cell;
        textArea.Right -= inset;
        const Core::Imaging::Image* icon = tab.errorImage.Get();
        // Marks a key that more than one command has. In a cell 20 high with an inset of 2, the
        // icon is 16 wide and the text area begins 18 further right. Without the image the text
        // keeps the whole width.
        if (icon && std::ranges::count(tab.duplicates, action.Binding) > 0) {
            const int32_t side = cell.GetHeight() - 2 * inset;
            context.DrawImage(icon->GetPixels(), icon->hasAlpha, icon->width, icon->height,
                              Rect::FromNative({cell.Left + inset, cell.Top + inset, side, side}));
            textArea.Left += side + inset;
        }
        context.DrawText(GetText(), textArea, DrawingContext::Right, DrawingContext::OneLine);
        return true;
    }

    bool BeginEdit(InlineEditingHost& host, const Rect& cell) override {
        const auto finish = [this, &host](const std::optional<KeyBinding>& pressed) {
            // Forgotten first, so that an EndEdit from here on does not reach for an editor that
            // has closed.
            editor = nullptr;
            if (pressed) {
                // The action needs its new key before the duplicates are looked for.
                SetBinding(*pressed);
                tab.HandleBindingsChanged();
            }
            host.EditEnded(*this, pressed.has_value());
        };
        // The callback cannot run before Open returns, so this does not overwrite the null that it
        // sets. A null editor makes BeginEdit return false.
        editor = KeyBindingEditor::Open(host.GetHostHandle(), cell, finish);
        return editor;
    }
    void EndEdit() override {
        // The callback sets the pointer to null within this call, and the binding stays as it was.
        if (editor)
            editor->Close({});
    }

private:
    KeyBindingsTab& tab;
    ManagedUserAction& action;
    KeyBindingEditor* editor = nullptr;
};

class KeyBindingsTab::KeyBindingRow final : public PropertyTableRow {
public:
    KeyBindingRow(KeyBindingsTab& tab, const BindableCommands::Command& command)
        : Binding(tab, *command.action), text(command.text) {
        Binding.ReadOnly = command.isFixed;
        text.ReadOnly = command.isFixed;
    }

    Core::Types::Property* GetProperty(int32_t column) override {
        if (column == 0)
            return &text;
        return column == 1 ? &Binding : nullptr;
    }

    KeyBindingProperty Binding;

private:
    // Only shown, but not grey as what is read-only.
    struct CommandText final : Core::Types::Property {
        // The whole text, submenu included, serves as the name of the property and as its value.
        explicit CommandText(String text) : Property(std::move(text), nullptr) {}
        String GetText() const override { return Name; }
    } text;
};

KeyBindingsTab* KeyBindingsTab::Create(WindowHandle parent, Support::UserActionTable& actions) {
    using namespace WindowFlags;
    auto* tab = new KeyBindingsTab(actions);
    // Named with its class, because the static Create of the tab hides the one it inherits.
    return tab->Window::Create(parent, {}, Child | Borderless | WhiteBackground) ? tab : nullptr;
}

KeyBindingsTab::KeyBindingsTab(Support::UserActionTable& actions)
    : actions(actions), errorImage(Core::Resource::LoadImage("Images/Error.png", true)) {}

bool KeyBindingsTab::OnCreate(Message&) {
    table = PropertyTable::Create(*this, this);
    PushButton* clear =
        PushButton::Create(*this, Translator::Translate(U"OptionsWindow", U"Clear"), ClearCommand);
    PushButton* reset =
        PushButton::Create(*this, Translator::Translate(U"OptionsWindow", U"Reset"), ResetCommand);
    if (!table || !clear || !reset)
        return false;
    clearButton = *clear;
    resetButton = *reset;
    layout.AddWindow(*table, {}, {1, 1});
    layout.AddSpace({0, 7});
    BoxLayout& buttons = *layout.AddBoxLayout(BoxLayout::Horizontal);
    buttons.Stretch = {1, 0};
    buttons.AddButtonPair(*clear, *reset);
    buttons.AddSpace({}, {1, 0});
    AddRows();
    // Needs the table and both button members to be set, so it comes last.
    HandleBindingsChanged();
    return true;
}

void KeyBindingsTab::AddRows() {
    const PropertyTableColumn columns[] = {
        {Translator::Translate(U"OptionsWindow", U"Command"), 290},
        {Translator::Translate(U"OptionsWindow", U"Binding"), 130}};
    table->SetColumns(columns, false);
    table->CurrentColumn = 1;  // so that Enter asks for a key
    // The lists last only for this loop. The rows copy the text and refer to the actions in the
    // table of actions, which must outlive the tab.
    for (const BindableCommands& menu : BindableCommands::GetAll(actions)) {
        table->AddRow(std::make_unique<PropertyTableSectionRow>(menu.title));
        for (const BindableCommands::Command& command : menu.commands)
            table->AddRow(std::make_unique<KeyBindingRow>(*this, command));
    }
}

void KeyBindingsTab::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

std::vector<KeyBindingsTab::KeyBindingProperty*> KeyBindingsTab::GetSelection() const {
    std::vector<KeyBindingProperty*> selection;
    for (PropertyTableRow* row : table->GetSelectedRows()) {
        // Section titles can be selected too, but have no binding and are passed over.
        if (auto* command = dynamic_cast<KeyBindingRow*>(row))
            selection.push_back(&command->Binding);
    }
    return selection;
}

void KeyBindingsTab::UpdateButtons() {
    const std::vector<KeyBindingProperty*> selection = GetSelection();
    // One suitable row is enough to enable a button; an empty selection disables both.
    clearButton.SetEnabled(std::ranges::any_of(selection, &KeyBindingProperty::CanClear));
    resetButton.SetEnabled(std::ranges::any_of(selection, &KeyBindingProperty::CanReset));
}

void KeyBindingsTab::HandleBindingsChanged() {
    // Comes before the redraw, since DrawValue reads this list to place the icons.
    duplicates = actions.FindDuplicateKeyBindings();
    table->GetHostHandle().Invalidate();
    UpdateButtons();
}

void KeyBindingsTab::WindowCommand(Message&, WindowHandle, uint16_t, uint16_t command) {
    for (KeyBindingProperty* binding : GetSelection()) {
        // A mixed selection is allowed: fixed and empty rows are skipped, the others cleared.
        if (command == ClearCommand && binding->CanClear())
            binding->SetBinding({});
        else if (command == ResetCommand)
            binding->Reset();
    }
    // The click has moved the focus to the button; this returns it, so the keyboard works in the
    // table again. The duplicates are then found once for the whole selection, not once for each
    // row.
    table->SetFocus();
    HandleBindingsChanged();
}

}  // namespace UI::Windows
