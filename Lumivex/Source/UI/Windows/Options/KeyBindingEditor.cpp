/*
 * Waits over a table cell for one key press and reports it through the finish callback, or reports
 * nothing if the user gives up. Open places the window, gives it the focus and starts the
 * blinking; OnKey, OnChar and OnFocusChanged each end in Close. Close is the single way out that
 * calls finish.
 */
#include "UI/Windows/Options/KeyBindingEditor.h"

#include "Core/Windows/LayoutItem.h"

namespace UI::Windows {

using namespace Core::Windows;

namespace {

constexpr int32_t blinkTimer = 100;
constexpr int32_t blinkPeriod = 700;  // milliseconds

bool CanBeBound(char32_t c) {
    // The first range is exactly + , - and the full stop, which are neighbours in Unicode; the
    // slash comes next and is left out.
    return (c >= U'+' && c <= U'.') || (c >= U'0' && c <= U'9') || (c >= U'A' && c <= U'Z') ||
           (c >= U'a' && c <= U'z');
}

}  // namespace

KeyBindingEditor* KeyBindingEditor::Open(WindowHandle table, const Rect& cell,
                                         std::function<void(const Result&)> finish) {
    using namespace WindowFlags;
    auto* editor = new KeyBindingEditor(table);
    if (!editor->Create(table, {}, Child | Borderless | WantAllKeys))
        return nullptr;
    editor->Move(cell.Left, cell.Top, cell.GetWidth(), cell.GetHeight());
    editor->Raise();
    editor->SetFocus();
    editor->StartTimer(blinkTimer, blinkPeriod);
    // Set last: until then Close does nothing, so finish cannot run before the caller has the
    // pointer.
    editor->finish = std::move(finish);
    return editor;
}

void KeyBindingEditor::Close(Result result) {
    // Emptied first, because giving the focus back to the table leads through OnFocusChanged into
    // Close again, which must then return at once. The local copy also lets the call come after
    // DestroyHandle without reading a member.
    const auto tell = std::exchange(finish, nullptr);
    if (!tell)
        return;
    if (HasFocus())
        table.SetFocus();
    DestroyHandle();
    tell(result);
}

void KeyBindingEditor::OnKey(Message& message, uint32_t key, bool down, uint32_t modifiers) {
    using namespace SpecialKeys;
    if (down && key == Escape)
        Close({});
    else if (down && key >= F1 && key <= F19)
        Close(KeyBinding{.Kind = KeyBinding::SpecialKey, .KeyCode = key, .Modifiers = modifiers});
    else  // the table must not move on under the editor
        message.Handled =
            down && (key == Enter || key == Up || key == Down || key == Left || key == Right);
}

void KeyBindingEditor::OnChar(Message&, uint16_t character, uint32_t modifiers) {
    if (modifiers & CtrlKey && CanBeBound(character))
        Close(KeyBinding{
            .Kind = KeyBinding::CharacterKey, .Character = character, .Modifiers = modifiers});
}

void KeyBindingEditor::OnFocusChanged(Message&) {
    if (!HasFocus())
        Close({});
}

void KeyBindingEditor::OnTimer(Message&, uint32_t) {
    // Starts as false, so the prompt first appears after 700 milliseconds and a full blink takes
    // 1400.
    isPromptShown = !isPromptShown;
    Invalidate();
}

void KeyBindingEditor::OnPaint(Message&, DrawingContext& context) {
    const Size size = GetClientSize();
    Rect area = Rect::FromNative({0, 0, size.width, size.height});
    context.FillFramedRect(area, Native::GetSystemColour(Native::SystemColour::Window),
                           Native::GetSystemColour(Native::SystemColour::Highlight));
    area.Right -= LayoutItem::ScaleForDpi(*this, 6);
    context.Painter.textColour = Native::GetSystemColour(Native::SystemColour::WindowText);
    if (isPromptShown)
        context.DrawText(U"Ctrl", area, DrawingContext::Right, DrawingContext::OneLine);
}

}  // namespace UI::Windows
