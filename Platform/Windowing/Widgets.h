#pragma once

#include <QtWidgets>
#include <functional>
#include <map>
#include <vector>

#include "Platform/Windowing/Controls.h"
#include "Platform/Windowing/Message.h"
#include "Platform/Windowing/Painter.h"
#include "Platform/Windowing/Window.h"

// How windows and controls are made of Qt's widgets. Only the sources of this folder include it.
namespace Platform::Windowing {

// One window or control, from its creation until its destruction; the widgets live on, hidden and
// without a way to the program, until no handler is on the stack.
struct Entry {
    WindowId id;
    WindowId parent;  // the owner of a top-level window
    bool child = false;
    bool modal = false;
    bool tabStop = false;
    bool destroying = false;
    std::optional<ControlKind> control;  // none for program windows
    int32_t command = 0;
    MessageHandler* handler = nullptr;
    QWidget* outer = nullptr;       // what is placed and shown
    QWidget* client = nullptr;      // what is painted and holds the children; often the same
    std::vector<WindowId> below;    // children and owned windows, in the order of creation
    std::map<int, int32_t> timers;  // by Qt's number
    Size reported{-1, -1};

    QWidget* GetFocusWidget() const { return control ? outer : client; }  // which gets the keys
};

Entry* Find(WindowId window);
// The window or control that a widget belongs to, which may be an unnamed part of it.
Entry* FindByWidget(const QWidget* widget);
Entry& Register(WindowId parent, MessageHandler* handler, QWidget* outer, QWidget* client);

std::vector<WindowId> GetWindows();  // in the order of creation

int64_t Send(const Entry& entry, Message message);
// Tells the window its client size if it is another than last time.
void ReportSize(WindowId window);

bool IsInside(WindowId window, WindowId ancestor);  // or owned by it, or the same
bool IsMainWindow(WindowId window);                 // stands by itself and is no dialog

// What HandleByDefault does for the message that is being handled.
struct NativeEvent {
    std::function<void()> act;
    bool reached = false;
};

// Turns Qt's event into messages. False when the widget must handle the event itself, which the
// function `base` does as well.
bool Deliver(QWidget* widget, QEvent* event, const std::function<bool(QEvent*)>& base);

// One of Qt's widgets as a control of ours.
template <typename Base>
class Control : public Base {
public:
    using Base::Base;

protected:
    bool event(QEvent* event) override {
        return Deliver(this, event, [this](QEvent* event) { return Base::event(event); });
    }
    // Tab is ours, and does nothing outside of dialogs.
    bool focusNextPrevChild(bool) override { return false; }
};

// The same for those with a viewport, which the mouse meets and the children lie in.
template <typename Base>
class ScrollingControl : public Control<Base> {
public:
    using Control<Base>::Control;

protected:
    bool viewportEvent(QEvent* event) override {
        return Deliver(this->viewport(), event,
                       [this](QEvent* event) { return Base::viewportEvent(event); });
    }
};

void TrackFocus(WindowId window, bool gained);
void ClearFocus();  // tells the window that has it at once
// Gives the keyboard back to the window that has the focus. False when no menu bar had it.
bool LeaveMenuBar();

Key GetKey(const QKeyEvent& event);
uint32_t GetModifiers(Qt::KeyboardModifiers modifiers);
// Tab, Enter and Esc in modal windows. True when the key has been used.
bool HandleDialogKey(WindowId focused, Key key, uint32_t modifiers, bool repeated);

void CloseAsUser(WindowId window);  // its handler may refuse
// The same at any moment: first, all that waits for the user inside a handler is given up.
void PostClose(WindowId window);
void WatchCloseRequests();  // of the window manager and the system; calls PostClose

void OpenQueue();
void CloseQueue();    // drops what waits
bool IsModalEnded();  // the run of the innermost modal window

// Deletes the widgets of a destroyed window once no handler is on the stack, as it may be its own.
void DeleteLater(QWidget* widget);
void DeleteDestroyed();

// Runs a loop of its own until `isDone`, handling everything but frames.
void RunNested(const std::function<bool()>& isDone);

QString GetWidgetText(const Entry& entry);
void SetWidgetText(const Entry& entry, const QString& text);
void WaitForServer();  // to have done all that was asked of it
bool CanConnect();     // to the display
QMargins AskFrameMargins(WId hiddenWindow);

QString ToQt(std::u32string_view text);
std::u32string FromQt(const QString& text);
// For buttons, tabs and menus, where Qt takes an ampersand for a key's mark.
inline QString ToPlainLabel(QString text) {
    return text.replace('&', "&&");
}
inline QRect ToQt(Rect area) {
    return {area.x, area.y, area.width, area.height};
}
inline Rect FromQt(QRect area) {
    return {area.x(), area.y(), area.width(), area.height()};
}
inline Point FromQt(QPoint point) {
    return {point.x(), point.y()};
}
QFont ToQt(Font font);
QImage ToQt(const uint8_t* pixels, Size size);

}  // namespace Platform::Windowing
