#pragma once

#include <cstdint>

#include "Platform/Windowing/Types.h"

namespace Platform::Windowing {

class Painter;

// What a window or control is told. The comment names the fields of Message that hold more.
enum class MessageType {
    Create,   // the window exists; -1 refuses it, and it is destroyed again
    Destroy,  // the last message; windows below it still exist
    Size,     // size: the client area, 0 x 0 while minimised. Hidden windows are told as well
    FocusGained,
    FocusLost,
    Paint,        // painter. The background has been drawn
    Close,        // the user closes the window; by default it is destroyed
    ContextMenu,  // point; by default the parent is asked
    ClaimKey,     // key: in a dialog, 1 keeps Tab, Enter or Esc from moving on or closing it
    KeyDown,      // key, modifiers, repeated
    KeyUp,        // key, modifiers
    Char,         // character, modifiers; follows the KeyDown that types it
    Mouse,        // mouse, point, modifiers, wheel, leftButton
    Timer,        // value: the timer's number
    Command,      // source, value: the command of a button, or of a dialog's Enter (1) or Esc (2)
    MenuChoice,   // item: what the chosen item of the menu bar stands for
    TextEdited,   // to fields: the user has changed the text, by whatever means
    Scroll,       // source (none for a bar of the window), scroll, value: the thumb's position
    Notice,       // source, notice, row, column
    DrawRow,      // source, painter, area, row, item, selected, focused
    DpiChanging,  // to controls, before their window is resized
    DpiChanged,   // to top-level windows; area: the suggested place on the screen
};

// A quick second press of another button than the left one is not told.
enum class MouseEvent {
    LeftDown,
    LeftDoubleClick,  // in place of the second LeftDown
    LeftUp,
    MiddleDown,
    MiddleUp,
    RightDown,
    RightUp,
    Move,
    Wheel = 9,
};

enum class ScrollAction { LineUp, LineDown, PageUp, PageDown, Track, End };

// What a control tells its parent.
enum class Notice {
    SelectionChanged,      // combo box, list box, tab bar
    ListOpened,            // combo box
    ListClosed,            // combo box, after any change; value: 1 when an item was chosen
    RowSelected,           // row view; row
    RowDeselected,         // row view; row
    RowDoubleClicked,      // row view; row, column
    RowDragged,            // row view; row: the left button pulls at it
    HeaderClicked,         // row view; column
    DividerDoubleClicked,  // row view; column to the left of the divider
};

struct Message {
    MessageType type{};
    WindowId window;  // who is told
    WindowId source;  // the control that a message to its parent speaks of

    Point point;  // in client coordinates; outside of them while the mouse is captured
    Size size;
    Rect area;
    Painter* painter = nullptr;

    MouseEvent mouse{};
    int32_t wheel = 0;        // 120 a notch, positive away from the user
    bool leftButton = false;  // is held
    Key key{};
    char32_t character = 0;
    uint32_t modifiers = 0;
    bool repeated = false;

    int32_t value = 0;
    ScrollAction scroll{};
    Notice notice{};
    int32_t row = -1;
    int32_t column = -1;
    void* item = nullptr;
    bool selected = false;
    bool focused = false;

    struct NativeEvent* native = nullptr;  // for HandleByDefault
};

// Receives the messages of one window or control, from its creation to its destruction.
class MessageHandler {
public:
    virtual int64_t HandleMessage(const Message& message) = 0;

protected:
    ~MessageHandler() = default;
};

// What the window or control does by itself with a message it was given. To be called at most
// once, while the message is being handled; afterwards the window may be gone.
int64_t HandleByDefault(const Message& message);

}  // namespace Platform::Windowing
