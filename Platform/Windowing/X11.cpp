#include "Platform/Windowing/Widgets.h"

// Last, because it defines common words as macros.
#include <X11/XKBlib.h>
#undef None

namespace Platform::Windowing {
namespace {

Display* GetDisplay() {
    auto* application = qApp->nativeInterface<QNativeInterface::QX11Application>();
    return application ? application->display() : nullptr;
}

// Letters of the keys as an American keyboard has them, for alphabets without Latin letters.
char32_t GetLetterByPlace(uint32_t scanCode) {
    constexpr std::u32string_view rows[] = {U"QWERTYUIOP", U"ASDFGHJKL", U"ZXCVBNM"};
    constexpr uint32_t starts[] = {24, 38, 52};
    for (int row = 0; row < 3; ++row) {
        if (scanCode >= starts[row] && scanCode < starts[row] + rows[row].size())
            return rows[row][scanCode - starts[row]];
    }
    return 0;
}

// A key that types a character, whatever the modifiers make of it.
Key GetTypingKey(const QKeyEvent& event) {
    uint32_t scanCode = event.nativeScanCode();
    if (scanCode >= 10 && scanCode <= 18)
        return Key('1' + scanCode - 10);
    if (scanCode == 19)
        return Key::Digit0;
    int group = event.nativeModifiers() >> 13 & 3;
    auto types = [&](KeySym symbol) {
        return XkbKeycodeToKeysym(GetDisplay(), scanCode, group, 0) == symbol ||
               XkbKeycodeToKeysym(GetDisplay(), scanCode, group, 1) == symbol;
    };
    for (char letter = 'a'; letter <= 'z'; ++letter) {
        if (types(letter))
            return Key(letter - 'a' + 'A');
    }
    for (auto [symbol, key] :
         {std::pair('+', Key::Plus), {'-', Key::Minus}, {',', Key::Comma}, {'.', Key::Period}}) {
        if (types(symbol))
            return key;
    }
    return Key(GetLetterByPlace(scanCode));
}

}  // namespace

bool CanConnect() {
    Display* display = XOpenDisplay(nullptr);
    if (display)
        XCloseDisplay(display);
    return display;
}

NativeSurface DescribeSurface(WId window) {
    XWindowAttributes attributes{};
    // Waits for the server, so that the graphics device finds the window on its own connection.
    if (!XGetWindowAttributes(GetDisplay(), window, &attributes))
        return {};
    return {GetDisplay(), window, XVisualIDFromVisual(attributes.visual)};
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
    if (event.modifiers().testFlag(Qt::KeypadModifier))
        return Key::None;
    return GetTypingKey(event);
}

}  // namespace Platform::Windowing
