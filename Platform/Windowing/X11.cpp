/*
 * Talks to the X server through Xlib, mostly over the connection that the running Qt application
 * holds; CanConnect opens and closes one of its own and needs no application. A key event passes
 * up to three stages: GetKey picks out the named keys by Qt's code, GetTypingKey goes by place,
 * letter and keyboard symbols, and GetKeyByPlace serves alphabets other than Latin. The other
 * functions deal with the pointer, a window's background, the request queue and the frame sizes
 * that the window manager reports.
 */
#include "Platform/Windowing/Input.h"
#include "Platform/Windowing/MouseButtons.h"
#include "Platform/Windowing/Widgets.h"

// Last, because it defines common words as macros.
#include <X11/Xatom.h>
#include <X11/Xutil.h>
#undef None

namespace Platform::Windowing {
namespace {

Display* GetDisplay() {
    auto* application = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return application ? application->display() : nullptr;
}

// What an American keyboard has at this place.
Key GetKeyByPlace(uint32_t scanCode) {
    constexpr std::u32string_view rows[] = {U"QWERTYUIOP", U"ASDFGHJKL", U"ZXCVBNM"};
    constexpr uint32_t starts[] = {24, 38, 52};
    for (int row = 0; row < 3; ++row) {
        // Code 40 misses the first row and gives rows[1][40 - 38], which is D. Codes between the
        // rows match none.
        if (scanCode >= starts[row] && scanCode < starts[row] + rows[row].size())
            return Key(rows[row][scanCode - starts[row]]);
    }
    return scanCode == 20   ? Key::Minus
           : scanCode == 21 ? Key::Plus
           : scanCode == 59 ? Key::Comma
           : scanCode == 60 ? Key::Period
                            : Key::None;
}

// A key that types a character, whatever the modifiers make of it.
Key GetTypingKey(const QKeyEvent& event) {
    // Digits go by place, because some layouts, such as the French one, type them only with Shift.
    uint32_t scanCode = event.nativeScanCode();
    if (scanCode >= 10 && scanCode <= 18)
        return Key('1' + scanCode - 10);
    if (scanCode == 19)
        return Key::Digit0;
    if (event.key() >= Qt::Key_A && event.key() <= Qt::Key_Z)
        return Key(event.key());
    // X key codes run from 8 to 255. KeyCode is one byte and would turn a larger number into
    // another key.
    if (scanCode < 8 || scanCode > 255)
        return Key::None;

    // Without and with Shift, for the first and the second layout. Asked anew each time, because
    // Xlib is not told here that the user has chosen other layouts.
    int count = 0;
    KeySym* symbols = XGetKeyboardMapping(GetDisplay(), KeyCode(scanCode), 1, &count);
    // Bits 13 and 14 hold the active layout. With 0x2000 set and four symbols, first is 2, so the
    // second pair is read.
    int first = event.nativeModifiers() >> 13 & 3 && count >= 4 ? 2 : 0;
    KeySym plain = count > first ? symbols[first] : 0;
    KeySym shifted = count > first + 1 ? symbols[first + 1] : 0;
    if (symbols)
        XFree(symbols);
    // The = key of an American keyboard becomes Plus through its shifted symbol, the + key of a
    // German one through its plain symbol.
    for (KeySym symbol : {plain, shifted}) {
        if (symbol == '+')
            return Key::Plus;
        if (symbol == '-')
            return Key::Minus;
        if (symbol == ',')
            return Key::Comma;
        if (symbol == '.')
            return Key::Period;
    }
    // Another alphabet: its keys keep the names of the Latin letters they share a place with.
    bool latin = plain < 0x500 || (plain >= 0xFE00 && plain < 0x1000000);
    // Cyrillic ef is symbol 0x6C6, so on key 38 it becomes A. Dead keys and function keys lie from
    // 0xFE00 on and give None, as does a key without symbols, where plain is 0.
    return latin ? Key::None : GetKeyByPlace(scanCode);
}

}  // namespace

bool CanConnect() {
    Display* display = XOpenDisplay(nullptr);
    if (display)
        XCloseDisplay(display);
    return display;
}

void MoveCursor(Point distance) {
    // Without a source and a target window the distance counts from the pointer's present
    // position.
    XWarpPointer(GetDisplay(), 0, 0, 0, 0, 0, 0, distance.x, distance.y);
    XFlush(GetDisplay());
}

void SetSurfaceBackground(WindowId window, Colour colour) {
    Entry* entry = Find(window);
    if (!entry)
        return;
    const QColor wanted(colour);
    XColor color{};
    // Times 257 spreads 8 bits over 16: 255 becomes 65535 and 128 becomes 0x8080.
    color.red = uint16_t(wanted.red() * 257);
    color.green = uint16_t(wanted.green() * 257);
    color.blue = uint16_t(wanted.blue() * 257);
    Display* display = GetDisplay();
    XAllocColor(display, DefaultColormap(display, DefaultScreen(display)), &color);
    // This repaints nothing by itself; the server uses the colour when it next clears or exposes
    // the window.
    XSetWindowBackground(display, entry->client->winId(), color.pixel);
}

bool IsMouseButtonDown() {
    if (!qApp)
        return false;
    ::Window window;
    int coordinate;
    unsigned held = 0;
    // Asks the server itself, so the answer does not depend on which events Qt has handled. Only
    // held is used afterwards.
    XQueryPointer(GetDisplay(), DefaultRootWindow(GetDisplay()), &window, &window, &coordinate,
                  &coordinate, &coordinate, &coordinate, &held);
    return held & (Button1Mask | Button2Mask | Button3Mask);
}

void WaitForServer() {
    XSync(GetDisplay(), False);
}

// Blocks the caller until the answer is there, for about a tenth of a second or somewhat longer at
// worst, and then returns zero margins.
QMargins AskFrameMargins(WId window) {
    Display* display = GetDisplay();
    Atom answer = XInternAtom(display, "_NET_FRAME_EXTENTS", False);
    XEvent request{};
    request.xclient.type = ClientMessage;
    request.xclient.window = window;
    request.xclient.message_type = XInternAtom(display, "_NET_REQUEST_FRAME_EXTENTS", False);
    request.xclient.format = 32;
    XSendEvent(display, DefaultRootWindow(display), False,
               SubstructureNotifyMask | SubstructureRedirectMask, &request);
    // Some window managers never answer.
    for (int tries = 0; tries < 100; ++tries, QThread::msleep(1)) {
        Atom type = 0;
        int format = 0;
        unsigned long count = 0;
        unsigned long rest = 0;
        unsigned char* data = nullptr;
        XGetWindowProperty(display, window, answer, 0, 4, False, XA_CARDINAL, &type, &format,
                           &count, &rest, &data);
        std::unique_ptr<unsigned char, int (*)(void*)> owner(data, XFree);
        if (format == 32 && count == 4) {
            // Xlib hands out 32-bit items as long, even where a long has 64 bits.
            auto* sides = reinterpret_cast<long*>(data);  // left, right, top, bottom
            // QMargins takes left, top, right, bottom: an answer of 1, 2, 30, 4 becomes 1, 30, 2,
            // 4.
            return QMargins(sides[0], sides[2], sides[1], sides[3]);
        }
    }
    return {};
}

Key GetKey(const QKeyEvent& event) {
    switch (event.key()) {
        case Qt::Key_Backspace:
            return Key::Backspace;
        case Qt::Key_Tab:
        case Qt::Key_Backtab:
            return Key::Tab;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return Key::Enter;
        case Qt::Key_Shift:
            return Key::Shift;
        case Qt::Key_Control:
            return Key::Ctrl;
        case Qt::Key_Escape:
            return Key::Escape;
        case Qt::Key_Space:
            return Key::Space;
        case Qt::Key_PageUp:
            return Key::PageUp;
        case Qt::Key_PageDown:
            return Key::PageDown;
        case Qt::Key_End:
            return Key::End;
        case Qt::Key_Home:
            return Key::Home;
        case Qt::Key_Left:
            return Key::Left;
        case Qt::Key_Up:
            return Key::Up;
        case Qt::Key_Right:
            return Key::Right;
        case Qt::Key_Down:
            return Key::Down;
        case Qt::Key_Insert:
            return Key::Insert;
        case Qt::Key_Delete:
            return Key::Delete;
        default:
            break;
    }
    if (event.key() >= Qt::Key_F1 && event.key() <= Qt::Key_F24)
        return Key(uint32_t(Key::F1) + event.key() - Qt::Key_F1);
    // Comes after the switch, so that Enter and the arrows of the keypad still count, and before
    // the symbols are read, which would make its plus key Plus.
    if (event.modifiers().testFlag(Qt::KeypadModifier))
        return Key::None;
    return GetTypingKey(event);
}

}  // namespace Platform::Windowing
