/*
 * Builds modal dialogs from fields and buttons that are described before any window exists. The
 * Add methods store functions: create makes the control, read copies its content into the caller's
 * variable, and restore puts back the first value. Show opens a Dialog, which creates the
 * controls; after that, changes and timer ticks run Update, which reads the fields, enables or
 * disables OK and refreshes the notes. The caller's variables thus change while the dialog is
 * open, and Show restores them unless it was accepted.
 */
#include "UI/Dialogs/Form.h"

#include <algorithm>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/IntEditBoxFormatter.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/TableLayout.h"

namespace UI::Dialogs {

using namespace Core::Windows::Controls;
using Application::Translator;
using Core::Types::Ref;
using Core::Windows::BoxLayout;
using Core::Windows::LayoutWindowItem;
using Core::Windows::Size;
using Core::Windows::SubClassWindow;
using Core::Windows::TableLayout;
using Core::Windows::WindowHandle;

namespace {

// The form's own buttons count up from FirstButton, so it must stay the highest: the third button
// sends 6, and 6 - 4 gives index 2.
enum Command : int32_t { Ok = 1, Cancel = 2, Changed = 3, FirstButton = 4 };

constexpr Size lineSize{170, 24};
constexpr int32_t noteTimer = 1;

template <typename Control>
WindowHandle GetHandle(const Control* control) {
    return control ? WindowHandle(*control) : WindowHandle();
}

// Null once the control has gone.
template <typename Control>
Control* GetControl(WindowHandle handle) {
    // The cast is unchecked: the caller must name the class that the field's create function made.
    return static_cast<Control*>(SubClassWindow::FromHandle(handle));
}

// With room for the text to wrap, in pixels at 96 dpi.
Size MeasureNote(WindowHandle note) {
    // At 120 dpi a text 150 wide and 20 high gives 150 * 96 / 120 + 4 = 124 and 20 * 96 / 120 + 2
    // = 18.
    const Size size = note.MeasureWrappedText(note.GetText());
    const int32_t dpi = int32_t(note.GetDpi());
    return {size.width * 96 / dpi + 4, size.height * 96 / dpi + 2};
}

}  // namespace

class Form::Dialog final : public Core::Windows::Window,
                           public EditBoxHandler,
                           public ComboBoxHandler {
public:
    explicit Dialog(Form& form) : form(form) {}

    // Called again when a note's text changes, since the least size of the content may then
    // differ.
    void FitContent() {
        SetContentSizeCallback([this] { return layout.GetMinimumSize(*this); });
        const auto [width, height] = GetClientSize();
        layout.Arrange(*this, 0, 0, width, height);
    }

private:
    bool OnCreate(Message&) override {
        form.window = *this;
        // Fields come before buttons, and Update does nothing until okButton exists, so a change
        // event during creation reads no missing control.
        if (!CreateFields() || !CreateButtons())
            return false;
        // This first read also lets number fields note their initial text before the user can edit
        // it.
        form.Update();
        FitContent();
        StartTimer(noteTimer, 1000);
        return true;
    }

    void OnModalShow(Message&) override {
        // Focus goes to the first enabled field that can be read or is an area; headings and notes
        // have no read function and are passed over.
        const auto first = std::ranges::find_if(form.fields, [](const Field& field) {
            return (field.read || field.shape == Field::Shape::Area) &&
                   (!field.isEnabled || field.isEnabled());
        });
        (first != form.fields.end() ? first->control : form.okButton).SetFocus();
    }

    void OnSize(Message&, uint16_t width, uint16_t height) override {
        layout.Arrange(*this, 0, 0, width, height);
    }

    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t command) override {
        // A form with only Close skips this, so isAccepted stays false and Show restores the
        // variables.
        if (command == Ok && !form.hasCloseOnly) {
            // A list tells of its choice a moment later than Enter may come.
            if (!form.ReadFields() || (form.onAccept && !form.onAccept()))
                return;
            form.isAccepted = true;
        } else if (command >= FirstButton) {
            form.buttons[command - FirstButton].onClick();
        }
        if (command == Ok || command == Cancel)
            EndModal();
        else
            form.Update();
    }

    // Notes may depend on things that no control reports, so they are polled.
    void OnTimer(Message&, uint32_t) override { form.Update(); }
    void OnEditChange(EditBox&) override { form.Update(); }
    void SelectionChanged(ComboBox&) override { form.Update(); }
    void WindowDestroy(Message& message) override {
        // Later events then find no dialog, and Update returns at once.
        form.dialog = nullptr;
        Window::WindowDestroy(message);
    }

    bool CreateFields() {
        if (form.fields.empty())
            return true;
        TableLayout& table = *layout.AddTableLayout(2, uint32_t(form.fields.size()));
        uint32_t row = 0;
        // Stops at the first field that fails, which makes OnCreate fail too.
        return std::ranges::all_of(form.fields,
                                   [&](Field& field) { return CreateField(field, table, row++); });
    }

    bool CreateField(Field& field, TableLayout& table, uint32_t row) {
        const bool hasLabel = !field.label.View().empty();
        if (hasLabel) {
            Static* label = Static::Create(*this, field.label);
            if (!label)
                return false;
            // Kept so that Update can enable or disable the label together with its control.
            field.labelWindow = *label;
            const Size size = label->GetPreferredSize();
            table.SetWindow(*label, {size.width + 8, size.height}, {}, 0, row,
                            LayoutWindowItem::NotTaller);
        }
        Size size = lineSize;
        field.control = field.create(*this, size);
        const bool isArea = field.shape == Field::Shape::Area;
        // The width stretches for each field, the height only for an area. Without a label the
        // control starts in column 0 and spans both.
        LayoutWindowItem* item = table.SetWindow(field.control, size, {1, isArea}, hasLabel ? 1 : 0,
                                                 row, isArea ? 0u : LayoutWindowItem::NotTaller);
        item->ColumnSpan = hasLabel ? 1 : 2;
        // A callback, because the text is still empty when the control is made and may change
        // later.
        if (field.shape == Field::Shape::Text)
            item->SizeCallback = [note = field.control] { return MeasureNote(note); };
        return bool(field.control);
    }

    bool CreateButtons() {
        layout.AddSpace({0, 2});
        BoxLayout& line = *layout.AddBoxLayout(BoxLayout::Horizontal);
        line.Stretch = {1, 0};
        const auto add = [&](const String& text, int32_t command) {
            PushButton* button = PushButton::Create(*this, text, command);
            if (button)
                line.AddWindow(*button, button->GetPreferredSize());
            return Dialogs::GetHandle(button);
        };
        int32_t command = FirstButton;
        for (Button& button : form.buttons)
            button.field.control = add(button.field.label, command++);
        // The stretching space keeps the form's own buttons at the left and the closing ones at
        // the right.
        line.AddSpace({}, {1, 0});
        if (form.hasCloseOnly)
            return bool(form.okButton = add(Translator::Translate(U"Common", U"Close"), Ok));
        form.okButton = add(
            form.acceptText.IsNull() ? Translator::Translate(U"Common", U"OK") : form.acceptText,
            Ok);
        return form.okButton && add(Translator::Translate(U"Common", U"Cancel"), Cancel);
    }

    Form& form;
    BoxLayout layout{BoxLayout::Vertical};
};

// Read functions hold a reference to the returned field, so the container must not move its
// elements when more are added.
Form::Field& Form::AddField(String label, Field::Shape shape) {
    Field& field = fields.emplace_back();
    field.label = std::move(label);
    field.shape = shape;
    return field;
}

// Copies the variable as it is when the field is added, for Show to put back after a cancel. The
// variable itself is held by reference and must live as long as the form is in use.
template <typename Value>
Form::Field& Form::AddVariable(String label, Value& variable) {
    Field& field = AddField(std::move(label), Field::Shape::Line);
    field.restore = [&variable, first = variable] { variable = first; };
    return field;
}

Form::Field& Form::AddNumber(String label, float& value, Core::Types::Units::Kind kind) {
    Field& field = AddVariable(std::move(label), value);
    field.create = [this, &value, kind](WindowHandle parent, Size&) {
        EditBox* box = EditBox::CreateNumberInput(parent, dialog, kind, EditBox::SunkenEdge);
        if (box)
            box->SetNumber(value);
        return GetHandle(box);
    };
    // The text is rounded; as long as it stays, the variable keeps all its digits.
    field.read = [&field, &value, first = value, firstText = String()]() mutable {
        if (firstText.IsNull())
            firstText = field.control.GetText();
        float typed;
        if (!GetControl<EditBox>(field.control)->TryGetNumber(typed))
            return false;
        // If 1.23456 is shown as 1.23, the unchanged text gives back 1.23456, while a typed 1.24
        // gives 1.24.
        value = field.control.GetText() == firstText ? first : typed;
        return true;
    };
    return field;
}

Form::Field& Form::AddInteger(String label, int32_t& value, int32_t minimum, int32_t maximum) {
    const Ref<EditBoxFormatter> formatter = new IntEditBoxFormatter(minimum, maximum);
    Field& field = AddVariable(std::move(label), value);
    field.create = [this, &value, formatter](WindowHandle parent, Size&) {
        EditBox* box = EditBox::CreateFormatted(parent, dialog, formatter, EditBox::SunkenEdge);
        if (box)
            box->SetText(String::FormatWithInt(U"{0}", value).ToString());
        return GetHandle(box);
    };
    field.read = [this, &field, &value, formatter, minimum, maximum] {
        EditBox& box = *GetControl<EditBox>(field.control);
        const bool isInRange = formatter->Validate(box.GetText());
        // With limits 1 and 10, a typed 12 makes the field invalid; with clampsIntegers it becomes
        // 10 in both the variable and the box.
        if (!isInRange && !clampsIntegers)
            return false;
        value = std::clamp(box.GetTextAsInteger(), minimum, maximum);
        if (!isInRange)
            box.SetText(String::FormatWithInt(U"{0}", value).ToString());
        return true;
    };
    return field;
}

Form::Field& Form::AddText(String label, String& text, Ref<EditBoxFormatter> formatter) {
    Field& field = AddVariable(std::move(label), text);
    field.create = [this, &text, formatter](WindowHandle parent, Size&) {
        EditBox* box =
            formatter ? EditBox::CreateFormatted(parent, dialog, formatter, EditBox::SunkenEdge)
                      : EditBox::Create(parent, dialog, EditBox::SunkenEdge);
        if (box)
            box->SetText(text);
        return GetHandle(box);
    };
    field.read = [&field, &text, formatter] {
        String typed = field.control.GetText();
        // Text that the formatter refuses leaves the variable at its last valid content.
        if (formatter && !formatter->Validate(typed))
            return false;
        text = std::move(typed);
        return true;
    };
    return field;
}

Form::Field& Form::AddChoice(String label, int32_t& index, std::vector<String> choices) {
    Field& field = AddVariable(std::move(label), index);
    field.create = [this, &index, choices = std::move(choices)](WindowHandle parent, Size& size) {
        ComboBox* box = ComboBox::Create(parent, dialog);
        if (!box)
            return WindowHandle();
        constexpr int32_t arrowWidth = 36;
        for (const String& choice : choices) {
            box->AddItem(std::make_unique<ComboBoxItem>(choice));
            // A choice 200 pixels wide at 120 dpi needs 200 * 96 / 120 + 36 = 196, more than the
            // 170 that the field starts with.
            const int32_t width = parent.MeasureWrappedText(choice).width * 96;
            size.width = std::max(size.width, width / int32_t(parent.GetDpi()) + arrowWidth);
        }
        // An index out of range goes to the nearest choice: 7 among three choices selects 2. With
        // no choices at all it is -1.
        box->SelectItem(std::min(std::max(index, 0), int32_t(choices.size()) - 1));
        return GetHandle(box);
    };
    field.read = [&field, &index] {
        const ComboBoxItem* item =
            static_cast<ComboBox*>(Core::Windows::Window::FromHandle(field.control))
                ->GetSelectedItem();
        // With nothing selected the variable keeps its value and the field counts as invalid.
        if (item)
            index = item->Index;
        return item != nullptr;
    };
    return field;
}

Form::Field& Form::AddCheck(String text, bool& isChecked) {
    // The text belongs to the box itself, so the label stays empty and the box takes both columns.
    Field& field = AddVariable({}, isChecked);
    field.create = [text = std::move(text), &isChecked](WindowHandle parent, Size& size) {
        CheckBox* box = CheckBox::Create(parent, text, Changed);
        if (box) {
            box->SetChecked(isChecked);
            size = box->GetPreferredSize();
        }
        return GetHandle(box);
    };
    field.read = [&field, &isChecked] {
        isChecked = GetControl<CheckBox>(field.control)->IsChecked();
        return true;
    };
    return field;
}

void Form::AddHeading(String text) {
    AddField({}, Field::Shape::Line).create = [text](WindowHandle parent, Size& size) {
        Static* heading = Static::Create(parent, text, Static::Bold);
        if (heading)
            size.width = heading->GetPreferredSize().width;
        return GetHandle(heading);
    };
}

// Update calls getText at each change and each timer tick, on the dialog's thread, so a slow one
// would hold up typing.
Form::Field& Form::AddNote(String label, std::function<String()> getText) {
    Field& field = AddField(std::move(label), Field::Shape::Text);
    field.create = [](WindowHandle parent, Size&) { return GetHandle(Static::Create(parent, {})); };
    field.getText = std::move(getText);
    return field;
}

// Sets no read or restore function, so Show does not undo what the control changes unless the
// caller adds one.
Form::Field& Form::AddArea(Size least, std::function<WindowHandle(WindowHandle)> create) {
    Field& field = AddField({}, Field::Shape::Area);
    field.create = [least, create = std::move(create)](WindowHandle parent, Size& size) {
        size = least;
        return create(parent);
    };
    return field;
}

// The button's field is kept apart from the others, so it is neither read nor restored; Update
// still sets its enabled state and text.
Form::Field& Form::AddButton(String text, std::function<void()> onClick) {
    Button& button = buttons.emplace_back();
    button.field.label = std::move(text);
    button.onClick = std::move(onClick);
    return button.field;
}

bool Form::Show(WindowHandle owner) {
    using namespace Core::Windows::WindowFlags;
    isAccepted = false;
    dialog = new Dialog(*this);
    dialog->ShowModal(owner, title, CentreOnParent, 1, 1);
    dialog = nullptr;
    // Cleared so that Update stays idle until another Show has made its controls.
    window = okButton = {};
    for (Field& field : fields) {
        if (!isAccepted && field.restore)
            field.restore();
    }
    return isAccepted;
}

bool Form::ReadFields() {
    std::vector<const Field*> invalid;
    // Reads all fields before judging any, since whether one is enabled may depend on a variable
    // that a later field sets. A disabled field may hold invalid input without blocking OK.
    for (const Field& field : fields) {
        if (field.read && !field.read())
            invalid.push_back(&field);
    }
    const auto isDisabled = [](const Field* field) {
        return field->isEnabled && !field->isEnabled();
    };
    return std::ranges::all_of(invalid, isDisabled) && (!isValid || isValid());
}

void Form::Update() {
    if (!dialog || !okButton)
        return;
    okButton.SetEnabled(ReadFields());
    bool hasNewText = false;
    const auto update = [&](const Field& field) {
        if (field.isEnabled) {
            field.control.SetEnabled(field.isEnabled());
            field.labelWindow.SetEnabled(field.isEnabled());
        }
        if (!field.getText)
            return;
        // Text is set only when it differs, which spares a new layout at every tick.
        if (const String text = field.getText(); text.View() != field.control.GetText().View()) {
            field.control.SetText(text);
            hasNewText = true;
        }
    };
    std::ranges::for_each(fields, update);
    std::ranges::for_each(buttons, update, &Button::field);
    if (hasNewText)
        dialog->FitContent();
}

}  // namespace UI::Dialogs
