#include "Core/Windows/Controls/PropertyCells.h"

#include <algorithm>
#include <utility>

#include "Core/Windows/ModalLoop.h"
#include "Platform/Windowing/Dialogs.h"

namespace Core::Windows::Controls {

using Types::Property;
using Types::String;

namespace {

constexpr int32_t swatchWidth = 50;  // at 96 dpi

class FieldFormatter : public EditBoxFormatter {
public:
    FieldFormatter(String allowed, std::function<bool(const String&)> isValid)
        : allowed(std::move(allowed)), isValid(std::move(isValid)) {}

    String GetAllowedCharacters() const override { return allowed; }
    bool Validate(const String& text) const override { return !isValid || isValid(text); }

private:
    String allowed;
    std::function<bool(const String&)> isValid;
};

}  // namespace

int32_t PropertyCells::MeasureValue(const DrawingContext& context, const Property& property) {
    return property.GetSwatch() ? swatchWidth * int32_t(context.Dpi) / 96
                                : context.MeasureText(property.GetText()).width;
}

void PropertyCells::DrawValue(DrawingContext& context, const Property& property, const Rect& cell) {
    if (property.DrawValue(context, cell))
        return;
    constexpr uint32_t black = 0xFF000000;
    if (const std::optional<uint32_t> colour = property.GetSwatch()) {
        const int32_t right = cell.Left + swatchWidth * int32_t(context.Dpi) / 96 - 1;
        context.FillFramedRect({cell.Left + 1, cell.Top + 1, right, cell.Bottom - 1, true},
                               *colour | black, black);
    } else {
        Rect area = cell;
        area.Right += 2;  // up to the very end, so that a column can fit its widest text
        context.DrawText(property.GetText(), area, DrawingContext::Left, DrawingContext::OneLine);
    }
}

void PropertyCells::OnFocusChanged(Message&) {
    if (Native::GetFocus() == Handle)
        list.SetFocus();
}

void PropertyCells::OnSize(Message&, uint16_t width, uint16_t height) {
    list.Move(0, 0, width, height);
}

void PropertyCells::WindowDestroy(Message& message) {
    CloseEditor();
    Window::WindowDestroy(message);
}

void PropertyCells::BeginEdit(Property& property, const Rect& cell) {
    const WindowHandle host = GetHostHandle();
    if (edited)
        host.SetFocus();
    if (!Native::Exists(host.Handle))
        return;
    CloseEditor();
    edited = &property;
    // The end of a text that is being typed must stay in sight.
    Rect visible = cell;
    visible.Right = std::min(cell.Right, host.GetClientSize().width - 1);
    if (!property.BeginEdit(*this, visible) && Native::Exists(host.Handle))
        edited = nullptr;
}

void PropertyCells::CloseEditor() {
    if (!edited)
        return;
    if (editBox || comboBox)
        Finish({}, false);
    else
        edited->EndEdit();
}

void PropertyCells::Finish(const std::function<void()>& commit, bool committed) {
    Property& property = *edited;
    const WindowHandle host = GetHostHandle();
    // First, as the change may open a message box, and the box would lose the focus to it.
    if (EditBox* box = std::exchange(editBox, nullptr)) {
        box->Closing = true;
        Native::DestroyWindow(box->Handle);
    }
    if (Window* box = std::exchange(comboBox, nullptr))
        box->DestroyHandle();
    if (commit)
        commit();
    if (Native::Exists(host.Handle))
        EditEnded(property, committed);
}

void PropertyCells::EditEnded(Property& property, bool committed) {
    if (edited != &property)
        return;
    edited = nullptr;
    OnEditEnded(committed);
}

bool PropertyCells::EditText(Property&, const Rect& cell, TextField field) {
    const WindowHandle host = GetHostHandle();
    const uint32_t style = EditBox::KeepDialogKeys;
    editBox =
        field.allowedCharacters.IsNull()
            ? EditBox::Create(host, this, style)
            : EditBox::CreateFormatted(
                  host, this, new FieldFormatter(field.allowedCharacters, field.isValid), style);
    if (!editBox)
        return false;
    textField = std::move(field);
    editBox->Move(cell.Left, cell.Top, cell.GetWidth(), cell.GetHeight());
    editBox->Raise();
    editBox->SetText(textField.text);
    editBox->SetFocus();
    return true;
}

void PropertyCells::OnEditCancel(EditBox&) {
    Finish({}, false);
}

void PropertyCells::OnEditLeave(EditBox&) {
    Finish({}, false);
}

// A text that nobody has changed stands for the old value, which it may show rounded. Enter still
// gives that value to all selected rows.
bool PropertyCells::OnEditCommit(EditBox& box, bool byEnter) {
    const String text = box.GetText();
    if (text.View() == textField.text.View())
        Finish({}, byEnter);
    else
        Finish([commit = std::move(textField.commit), text] { commit(text); }, true);
    return true;
}

bool PropertyCells::EditChoice(Property&, const Rect& cell, ChoiceField field) {
    if (field.texts.empty())
        return false;
    ComboBox* box = ComboBox::Create(GetHostHandle(), this);
    if (!box)
        return false;
    comboBox = box;
    for (const String& text : field.texts)
        box->AddItem(std::make_unique<ComboBoxItem>(text));
    box->SelectItem(field.selected);
    choiceField = std::move(field);

    // Higher than the cell when the text needs it, and centred on it.
    const uint32_t dpi = box->GetDpi();
    const int32_t height =
        std::max(Native::GetTextHeight(Window::DpiFont::Get(dpi, false)) + 8 * int32_t(dpi) / 96,
                 cell.GetHeight());
    box->Move(cell.Left, cell.Top - (height - cell.GetHeight()) / 2, cell.GetWidth(), height);
    box->Raise();
    box->SetFocus();
    box->OpenList();
    return true;
}

void PropertyCells::DropDownClosed(ComboBox& box, bool chosen) {
    const ComboBoxItem* item = box.GetSelectedItem();
    if (!chosen || !item)
        return Finish({}, false);
    if (item->Index == choiceField.selected)
        return Finish({}, true);
    Finish([commit = std::move(choiceField.commit), index = item->Index] { commit(index); }, true);
}

bool PropertyCells::EditColor(Property& property, uint32_t color,
                              std::function<void(uint32_t)> commit) {
    const WindowHandle host = GetHostHandle();
    const uint32_t before = color;
    bool chosen;
    {
        ModalLoop loop;
        chosen = Native::ShowColourDialog(host.Handle, color);
    }
    if (!Native::Exists(host.Handle))
        return true;
    if (chosen && (color ^ before) & 0xFFFFFF)
        commit(color);
    if (Native::Exists(host.Handle)) {
        host.SetFocus();
        EditEnded(property, chosen);
    }
    return true;
}

}  // namespace Core::Windows::Controls
