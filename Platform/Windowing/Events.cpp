/*
 * Turns Qt events for the program's windows into messages and lets a window's handler decide
 * whether Qt's own behaviour follows. Deliver finds the Entry of the widget and picks a branch or
 * helper by the type of the event, which builds a Message and mostly passes it to SendNative with
 * a callback. The callback runs when the handler gives the message to HandleByDefault; a handler
 * that keeps the message suppresses it. Handlers may destroy windows, which is why the WindowId is
 * copied early and looked up again later.
 */
#include "Platform/Windowing/Input.h"
#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

// Tells the handler; HandleByDefault does `act`. Without a handler that is done at once.
// True when it has been done.
bool SendNative(const Entry& entry, Message message, std::function<void()> act) {
    if (!entry.handler) {
        act();
        return true;
    }
    // Lives on the stack, so the handler can reach Qt's behaviour only until Send returns, not
    // from a call posted for later.
    NativeEvent native{std::move(act)};
    message.native = &native;
    Send(entry, message);
    // Still false if the handler kept the message; DeliverKey then sends a control no Char.
    return native.reached;
}

// From the window outwards, until one shows a menu.
void AskContextMenu(WindowId window, QPoint screenPoint) {
    // The walk outwards ends at the first id without an entry. The point is mapped anew for each
    // window, since each handler expects its own client coordinates.
    if (Entry* entry = Find(window)) {
        Message message{.type = MessageType::ContextMenu,
                        .point = FromQt(entry->client->mapFromGlobal(screenPoint))};
        SendNative(*entry, message, [&] { AskContextMenu(GetParent(window), screenPoint); });
    }
}

bool DeliverMouse(const Entry& entry, QMouseEvent* event, const std::function<void()>& act) {
    Message message{.type = MessageType::Mouse,
                    .point = FromQt(event->position().toPoint()),
                    .leftButton = event->buttons().testFlag(Qt::LeftButton),
                    .modifiers = GetModifiers(event->modifiers())};
    Qt::MouseButton button = event->button();
    switch (event->type()) {
        case QEvent::MouseMove:
            message.mouse = MouseEvent::Move;
            break;
        case QEvent::MouseButtonPress:
            message.mouse = button == Qt::LeftButton     ? MouseEvent::LeftDown
                            : button == Qt::MiddleButton ? MouseEvent::MiddleDown
                                                         : MouseEvent::RightDown;
            break;
        case QEvent::MouseButtonRelease:
            message.mouse = button == Qt::LeftButton     ? MouseEvent::LeftUp
                            : button == Qt::MiddleButton ? MouseEvent::MiddleUp
                                                         : MouseEvent::RightUp;
            break;
        default:
            message.mouse = MouseEvent::LeftDoubleClick;
    }
    // The choices above end in catch-alls: a press of a fourth button would come out as RightDown,
    // a double click of the middle one as LeftDoubleClick. This test keeps such events from the
    // handler; a control still gets them from Qt.
    bool known = event->type() == QEvent::MouseMove || button == Qt::LeftButton ||
                 ((button == Qt::MiddleButton || button == Qt::RightButton) &&
                  event->type() != QEvent::MouseButtonDblClick);
    WindowId window = entry.id;
    bool control = entry.control.has_value();
    if (!known) {
        if (control)
            act();
    } else {
        SendNative(entry, message, [&] {
            if (control)
                act();
            else if (message.mouse == MouseEvent::RightUp)
                AskContextMenu(window, event->globalPosition().toPoint());
        });
    }
    // Accepted even if nobody reacted, as Qt would offer an ignored press to the parent widget
    // too.
    event->accept();
    return true;
}

bool DeliverWheel(const Entry& entry, QWheelEvent* event, const std::function<void()>& act) {
    // Passing over a list or slider while scrolling must not change it.
    if ((entry.control == ControlKind::ComboBox || entry.control == ControlKind::Slider) &&
        GetFocus() != entry.id) {
        // Ignored, so that Qt offers the turn to the parent widget, which may scroll instead.
        event->ignore();
        return true;
    }
    // With Alt Qt turns the wheel sideways.
    QPoint turned = event->angleDelta();
    bool control = entry.control.has_value();
    // A turn of (0, 120) gives 120. With Alt it arrives as (120, 0), and x gives the same 120.
    int32_t wheel = event->modifiers().testFlag(Qt::AltModifier) ? turned.x() : turned.y();
    // A purely sideways turn means nothing to the program's own windows, but a control still gets
    // it, with wheel 0 in the message, and can scroll sideways.
    if (!wheel && !control) {
        event->ignore();
        return true;
    }
    Message message{.type = MessageType::Mouse,
                    .point = FromQt(event->position().toPoint()),
                    .mouse = MouseEvent::Wheel,
                    .wheel = wheel,
                    .modifiers = GetModifiers(event->modifiers())};
    // Must come before sending: the callback may revoke it, by ignoring the event here or inside
    // the control. If the handler keeps the message, the turn ends at this window.
    event->accept();
    SendNative(entry, message, [&] {
        if (control)
            act();
        else
            event->ignore();  // and Qt asks the widget around this one
    });
    return true;
}

// Dialog keys come first, then the pairing of Escape, then KeyDown or KeyUp, and last a Char for
// each character. Takes base instead of a finished callback because the control may have to get a
// substitute event.
bool DeliverKey(const Entry& entry, QKeyEvent* event, const std::function<bool(QEvent*)>& base) {
    bool down = event->type() == QEvent::KeyPress;
    bool control = entry.control.has_value();
    WindowId window = entry.id;
    Qt::KeyboardModifiers held = event->modifiers();
    // Qt reports a held key as pairs of release and press. Without the releases the handler sees
    // repeated KeyDowns and one KeyUp at the end.
    if (!down && event->isAutoRepeat()) {
        event->accept();
        return true;
    }
    // Alt belongs to the menus and the window manager, with Ctrl it is AltGr.
    if (held.testFlag(Qt::AltModifier) && !held.testFlag(Qt::ControlModifier))
        return base(event);
    Key key = GetKey(*event);
    auto act = [&] {
        // Ctrl+C is a key, whatever alphabet it types.
        bool letter = key >= Key::LetterA && key <= Key('Z');
        // On a Cyrillic layout event->key() is a Cyrillic letter where key is 'C'. The control
        // then gets an event made with the Latin code, which its shortcuts know.
        if (letter && held.testFlag(Qt::ControlModifier) && event->key() != int(key)) {
            QKeyEvent latin(event->type(), int(key), held);
            base(&latin);
        } else {
            base(event);
        }
    };
    Message message{.type = down ? MessageType::KeyDown : MessageType::KeyUp,
                    .key = key,
                    .modifiers = GetModifiers(held),
                    .repeated = event->isAutoRepeat()};
    // Asked before the handler sees a KeyDown; a focused window that wants such a key for itself
    // must answer ClaimKey.
    if (down && HandleDialogKey(window, message.key, message.modifiers, message.repeated)) {
        event->accept();
        return true;
    }
    // Views act on the release of Escape. One whose press has closed a menu or a dialog is used up.
    static WindowId escaping;
    // A press noted here lets one release through, in the same window. If HandleDialogKey took the
    // press, or it went to another window, the ids differ and the release is dropped.
    if (key == Key::Escape && !event->isAutoRepeat()) {
        if (down) {
            escaping = window;
        } else if (std::exchange(escaping, WindowId()) != window) {
            event->accept();
            return true;
        }
    }
    // Delete comes with a character that it does not type.
    std::u32string text = message.key == Key::Delete ? U"" : FromQt(event->text());
    bool types = down && !text.empty();
    // A key that types acts on a control only with its Char. For "a" in a field, KeyDown changes
    // nothing yet; the Char that follows hands the press to Qt, which inserts the letter.
    bool passed = SendNative(entry, message, [&] {
        if (control && !types)
            act();
    });
    // Keeping the KeyDown of a control also stops its text, while the program's own windows get
    // their Char either way.
    if (types && (passed || !control) && Exists(window)) {
        message.type = MessageType::Char;
        for (char32_t character : text) {
            message.character = character;
            // The handler may have destroyed the window at the previous character.
            if (Entry* still = Find(window)) {
                SendNative(*still, message, [&] {
                    if (control)
                        act();
                });
            }
        }
    }
    event->accept();
    return true;
}

// An open menu or list and the menu bar borrow the keyboard, which is no change of the focus.
bool IsBorrowing(WindowId window, const QFocusEvent& event) {
    if (event.reason() == Qt::PopupFocusReason || event.reason() == Qt::MenuBarFocusReason)
        return true;
    // A gain by the window that GetFocus still names is only a return from the menu; a loss while
    // a popup is open is only a loan.
    return event.gotFocus() ? GetFocus() == window : QApplication::activePopupWidget() != nullptr;
}

// Text from an input method or of composed keys.
bool DeliverText(const Entry& entry, QInputMethodEvent* event,
                 const std::function<bool(QEvent*)>& base) {
    QString accepted;
    WindowId window = entry.id;
    for (char32_t character : FromQt(event->commitString())) {
        Message message{.type = MessageType::Char, .character = character};
        if (Entry* still = Find(window)) {
            // Collects what the handler lets through: of "ab" with "b" kept back, only "a" reaches
            // the control.
            SendNative(*still, message, [&] { accepted += QString::fromUcs4(&character, 1); });
        }
    }
    Entry* still = Find(window);
    // Sent even when nothing was accepted, because the control must still show the unfinished text
    // and drop it when it ends.
    if (still && still->control) {
        QInputMethodEvent rest(event->preeditString(), event->attributes());
        rest.setCommitString(accepted, event->replacementStart(), event->replacementLength());
        base(&rest);
    }
    event->accept();
    return true;
}

}  // namespace

int64_t HandleByDefault(const Message& message) {
    // The true answer makes HandleDialogKey leave Enter to a field of many lines, where it breaks
    // the line instead of pressing OK.
    if (message.type == MessageType::ClaimKey) {
        Entry* entry = Find(message.window);
        return entry && entry->control == ControlKind::TextEdit && message.key == Key::Enter;
    }
    // The mark is set before the callback runs, so a second or nested call for the same message
    // does nothing.
    if (NativeEvent* native = message.native; native && !std::exchange(native->reached, true)) {
        if (native->act && Exists(message.window))
            native->act();
    }
    return 0;
}

void CloseAsUser(WindowId window) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    // An open field keeps its text first: the program may ask whether to save.
    WindowId field = GetFocus();
    // Read now, because a field that is destroyed on losing the focus can no longer be asked for
    // its parent.
    WindowId around = GetParent(field);
    if (!entry->modal && IsInside(field, window))
        SetFocus(window);
    // Looked up again, as handlers told of the lost focus may have destroyed the window. Only a
    // Close that reaches HandleByDefault destroys it here.
    if ((entry = Find(window)))
        SendNative(*entry, {.type = MessageType::Close}, [&] { DestroyWindow(window); });
    // The window has stayed open, so the focus goes back to the field, or to its parent if the
    // field is gone. A focus that was moved elsewhere meanwhile is left there.
    if (GetFocus() == window)
        SetFocus(Exists(field) ? field : around);
}

// Returns what Qt expects of an event handler. Widgets inside a control that are neither its outer
// nor its client widget go straight to base.
bool Deliver(QWidget* widget, QEvent* event, const std::function<bool(QEvent*)>& base) {
    Entry* entry = FindByWidget(widget);
    if (!entry || (widget != entry->outer && widget != entry->client))
        return base(event);
    WindowId window = entry->id;
    auto act = [&] { base(event); };
    switch (event->type()) {
        case QEvent::Close:
            // Otherwise Qt would close the widget itself, whatever the handler decides.
            event->ignore();
            CloseAsUser(window);
            return true;
        case QEvent::Resize:
        case QEvent::WindowStateChange: {
            bool used = base(event);
            ReportSize(window);
            return used;
        }
        case QEvent::WindowActivate: {
            bool used = base(event);
            entry = Find(window);  // which the change of the focus may have destroyed
            // A top-level window without a focused widget would get no keys, so its client area
            // takes the focus.
            if (entry && !entry->child && !entry->outer->focusWidget())
                entry->client->setFocus(Qt::ActiveWindowFocusReason);
            return used;
        }
        default:
            break;
    }
    if (widget != entry->client && !entry->control)
        return base(event);  // the frame around the client area
    if (event->isInputEvent() && !widget->isEnabled())
        return base(event);  // which lets the mouse through
    if (event->isInputEvent() && IsModalEnded()) {
        event->accept();  // the second click on a button that has ended the dialog
        return true;
    }

    switch (event->type()) {
        case QEvent::FocusIn:
        case QEvent::FocusOut: {
            // Must be asked before TrackFocus, as it compares with the focus known so far.
            if (IsBorrowing(window, *static_cast<QFocusEvent*>(event)))
                return base(event);
            bool gained = event->type() == QEvent::FocusIn;
            TrackFocus(window, gained);
            SendNative(*entry, {.type = gained ? MessageType::FocusGained : MessageType::FocusLost},
                       act);
            return true;
        }
        case QEvent::MouseButtonPress:
            LeaveMenuBar();
            [[fallthrough]];
        case QEvent::MouseButtonRelease:
        case QEvent::MouseButtonDblClick:
        case QEvent::MouseMove:
            return DeliverMouse(*entry, static_cast<QMouseEvent*>(event), act);
        case QEvent::Enter: {
            // Qt tells no movement to the place where the cursor came in.
            bool used = base(event);
            if (Find(window) && !entry->control) {
                // Plain Send, since Qt has already handled the event and no behaviour is left to
                // hold back.
                Send(*entry,
                     {.type = MessageType::Mouse,
                      .point = FromQt(static_cast<QEnterEvent*>(event)->position().toPoint()),
                      .mouse = MouseEvent::Move,
                      .leftButton = QGuiApplication::mouseButtons().testFlag(Qt::LeftButton),
                      .modifiers = GetModifierKeys()});
            }
            return used;
        }
        case QEvent::Wheel:
            return DeliverWheel(*entry, static_cast<QWheelEvent*>(event), act);
        case QEvent::KeyPress:
        case QEvent::KeyRelease:
            return DeliverKey(*entry, static_cast<QKeyEvent*>(event), base);
        case QEvent::InputMethod:
            return DeliverText(*entry, static_cast<QInputMethodEvent*>(event), base);
        case QEvent::ContextMenu: {
            auto* request = static_cast<QContextMenuEvent*>(event);
            event->accept();
            if (entry->control) {
                Message message{.type = MessageType::ContextMenu, .point = FromQt(request->pos())};
                SendNative(*entry, message, [&] {
                    base(event);
                    // A control without a menu of its own ignores the event, and the windows
                    // around it are asked. Accepting it again afterwards keeps Qt from asking them
                    // a second time.
                    if (!event->isAccepted())
                        AskContextMenu(GetParent(window), request->globalPos());
                    event->accept();
                });
            } else if (request->reason() != QContextMenuEvent::Mouse) {
                AskContextMenu(window, QCursor::pos());  // the mouse asks on the button's release
            }
            return true;
        }
        case QEvent::Timer: {
            auto timer = entry->timers.find(static_cast<QTimerEvent*>(event)->timerId());
            // Timers not in the map were not started for the program, such as those a control runs
            // for itself, and belong to Qt.
            if (timer == entry->timers.end())
                return base(event);
            Send(*entry, {.type = MessageType::Timer, .value = timer->second});
            return true;
        }
        default:
            return base(event);
    }
}

}  // namespace Platform::Windowing
