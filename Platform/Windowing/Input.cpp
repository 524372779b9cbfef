/*
 * Remembers the focused window and the cursor's look, and carries out requests for focus, mouse
 * capture and timers through Qt. Windows are looked up by id on each call, and one that is gone is
 * passed over. SetFocus only asks Qt for a change; the remembered focus is written by TrackFocus
 * alone. The state is shared without a lock.
 */
#include "Platform/Windowing/Input.h"

#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

WindowId focus;
// Can fall below zero: after one extra ShowCursor(true) it is -1, and a single hide brings it to
// 0, which still shows the cursor.
int hides = 0;
Cursor shape = Cursor::Arrow;

void ApplyCursor() {
    if (!qApp)  // a view may work without a display
        return;
    // Qt stacks override cursors, so the last one is taken off first and there is at most one from
    // here. Arrow sets none, which lets the widgets' own cursors show.
    if (QApplication::overrideCursor())
        QApplication::restoreOverrideCursor();
    if (hides > 0)
        QApplication::setOverrideCursor(Qt::BlankCursor);
    else if (shape == Cursor::Busy)
        QApplication::setOverrideCursor(Qt::WaitCursor);
    else if (shape == Cursor::Cross)
        QApplication::setOverrideCursor(Qt::CrossCursor);
    else if (shape == Cursor::NoDrop)
        QApplication::setOverrideCursor(Qt::ForbiddenCursor);
    else if (shape == Cursor::DropA)
        QApplication::setOverrideCursor(Qt::DragMoveCursor);
    else if (shape == Cursor::DropB)
        QApplication::setOverrideCursor(Qt::DragCopyCursor);
}

}  // namespace

void TrackFocus(WindowId window, bool gained) {
    if (gained)
        focus = window;
    else if (focus == window)
        focus = {};
}

void ClearFocus() {
    if (Entry* entry = Find(focus))
        entry->GetFocusWidget()->clearFocus();
}

WindowId GetFocus() {
    return Exists(focus) ? focus : WindowId();
}

void SetFocus(WindowId window) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    QWidget* widget = entry->GetFocusWidget();
    if (!widget->isActiveWindow()) {
        // The window manager moves the focus later; who had it must know now.
        ClearFocus();
        // Losing the focus can run handlers that destroy this window, so it is looked up again.
        if (!(entry = Find(window)))
            return;
        widget->window()->activateWindow();
    }
    widget->setFocus(Qt::OtherFocusReason);
}

// True only when the menu bar had the keyboard and has given it up. With a menu open, or no window
// to return to, the bar keeps it.
bool LeaveMenuBar() {
    auto* bar = qobject_cast<QMenuBar*>(QApplication::focusWidget());
    if (!bar || QApplication::activePopupWidget())
        return false;
    SetFocus(GetFocus());
    return !bar->hasFocus();
}

void CaptureMouse(WindowId window) {
    if (Entry* entry = Find(window))
        entry->client->grabMouse();
}

void ReleaseMouse() {
    if (QWidget* grabber = QWidget::mouseGrabber())
        grabber->releaseMouse();
}

uint32_t GetModifiers(Qt::KeyboardModifiers held) {
    // A flag times true is itself and times false is 0, so Shift and Ctrl held together give Shift
    // | Ctrl.
    return held.testFlag(Qt::ShiftModifier) * Shift | held.testFlag(Qt::ControlModifier) * Ctrl |
           held.testFlag(Qt::AltModifier) * Alt;
}

uint32_t GetModifierKeys() {
    // Asks for the keys held now, not those held at the last event handled.
    return GetModifiers(QGuiApplication::queryKeyboardModifiers());
}

std::optional<Point> GetCursorPosition() {
    return FromQt(QCursor::pos());
}

void SetCursorPosition(Point point) {
    QCursor::setPos(point.x, point.y);
}

WindowId GetWindowAt(Point point) {
    Entry* entry = FindByWidget(QApplication::widgetAt(point.x, point.y));
    return entry ? entry->id : WindowId();
}

int32_t GetDragDistance() {
    return QApplication::startDragDistance();
}

void SetCursor(Cursor cursor) {
    shape = cursor;
    ApplyCursor();
}

Cursor GetCursor() {
    return shape;
}

void ShowCursor(bool shown) {
    hides += shown ? -1 : 1;
    ApplyCursor();
}

void StartTimer(WindowId window, int32_t number, int32_t milliseconds) {
    // A number stands for one timer per window, so starting it again replaces the interval.
    StopTimer(window, number);
    if (Entry* entry = Find(window))
        entry->timers[entry->client->startTimer(milliseconds, Qt::PreciseTimer)] = number;
}

void StopTimer(WindowId window, int32_t number) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    // The map's keys are Qt's timer ids, so the number has to be searched for among the values.
    std::erase_if(entry->timers, [&](auto& timer) {
        if (timer.second == number)
            entry->client->killTimer(timer.first);
        return timer.second == number;
    });
}

}  // namespace Platform::Windowing
