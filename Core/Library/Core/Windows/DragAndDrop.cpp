#include "Core/Windows/DragAndDrop.h"

namespace Core::Windows {

using Native::MessageType;

DragAndDropWindow* DragAndDropWindow::FromHandle(WindowHandle window) {
    return dynamic_cast<DragAndDropWindow*>(Native::GetHandler(window.Handle));
}

bool DragAndDrop::Begin(DragAndDropWindow& source, std::shared_ptr<DragAndDrop> drag) {
    if (source.ActiveDrag)
        return false;
    source.ActiveDrag = drag;
    drag->Source = drag->Target = source.GetHandle();
    drag->previousCursor = Native::GetCursor();
    drag->SetState(NotHere);
    if (Native::GetFocus() != drag->Source.Handle)
        drag->Source.SetFocus();
    drag->Source.CaptureMouse();
    return true;
}

bool DragAndDrop::HandleMessage(DragAndDropWindow& source, const Native::Message& message) {
    std::shared_ptr<DragAndDrop> drag = source.ActiveDrag;  // what follows may destroy the source
    if (!drag)
        return false;
    if (message.type == MessageType::KeyDown || message.type == MessageType::KeyUp) {
        if (!message.repeated)
            drag->UpdateHoverTarget();
        return true;
    }
    const bool destroyed = message.type == MessageType::Destroy;
    if (!destroyed && message.type != MessageType::Mouse)
        return false;
    const bool moved = !destroyed && message.mouse == Native::MouseEvent::Move;
    if (moved && message.leftButton) {
        drag->UpdateHoverTarget();
        return true;
    }
    if (destroyed || moved)
        drag->State = NoTarget;  // the release goes, or went, to somebody else
    else if (message.mouse != Native::MouseEvent::LeftUp)
        return false;
    drag->Drop();
    if (Native::Exists(message.window))
        source.ActiveDrag.reset();
    return true;
}

void DragAndDrop::SetState(int32_t state) {
    constexpr Cursor cursors[] = {Cursor::NoDrop, Cursor::NoDrop, Cursor::DropA,
                                  Cursor::DropB,  Cursor::DropA,  Cursor::DropB};
    State = state;
    SetCursor(state >= 0 && state <= CanDropHereB ? cursors[state] : Cursor::NoDrop);
}

void DragAndDrop::UpdateHoverTarget() {
    const std::optional<Point> cursor = GetCursorPosition();
    if (!cursor)
        return SetState(NoTarget);
    const WindowHandle hovered = Native::GetWindowAt(*cursor);
    if (hovered != Target) {
        if (DragAndDropWindow* left = DragAndDropWindow::FromHandle(Target))
            left->DragLeave();
        Target = hovered;
    } else if (State != NotHere && State != CanDropHereA && State != CanDropHereB) {
        return;  // the answer holds for all of the window
    }
    DragAndDropWindow* target = DragAndDropWindow::FromHandle(hovered);
    const int32_t state =
        target ? target->QueryDrop(*this, hovered.ToClient(*cursor), Native::GetModifierKeys())
               : NoTarget;
    if (state != State)
        SetState(state);
}

void DragAndDrop::Drop() {
    ReleaseMouse();
    if (State >= CanDropA && State <= CanDropHereB) {
        if (DragAndDropWindow* target = DragAndDropWindow::FromHandle(Target)) {
            Point cursor = GetCursorPosition().value_or(Point());
            target->Drop(*this, Target.ToClient(cursor), Native::GetModifierKeys());
        }
        Target.SetFocus();
        if (Handler)
            Handler->OnDropped(*this);
    }
    if (Handler)
        Handler->OnDragFinished(*this);
    if (DragAndDropWindow* target = DragAndDropWindow::FromHandle(Target))
        target->DragLeave();
    SetCursor(previousCursor);
}

}  // namespace Core::Windows
