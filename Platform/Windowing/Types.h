#pragma once

#include <compare>
#include <cstdint>

namespace Platform::Windowing {

// Names a window or a control. Ids are never used again: with the id of a destroyed window every
// call does nothing and answers empty. Ids may be kept, and posted to, on any thread; everything
// else of this folder belongs to the thread that called Initialize.
struct WindowId {
    uint64_t value = 0;

    explicit operator bool() const { return value != 0; }
    friend auto operator<=>(const WindowId&, const WindowId&) = default;
};

// All lengths are pixels of the screen, whatever its density.
struct Point {
    int32_t x = 0;
    int32_t y = 0;

    friend bool operator==(const Point&, const Point&) = default;
};

struct Size {
    int32_t width = 0;
    int32_t height = 0;

    friend bool operator==(const Size&, const Size&) = default;
};

struct Rect {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;

    bool Contains(Point point) const {
        return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

using Colour = uint32_t;  // 0xAARRGGBB; the alpha of plain colours is ignored

// The typeface of the user interface at a size and weight.
struct Font {
    int32_t pixels = 12;
    bool bold = false;

    friend bool operator==(const Font&, const Font&) = default;
};

enum class Alignment { Left, Centre, Right };

// Bits of a set of modifier keys.
enum Modifiers : uint32_t { Shift = 1, Ctrl = 4, Alt = 8 };

// Keys by their place and label, not by the character they type. Letters are 'A' to 'Z' and the
// digit row '0' to '9', on every keyboard layout and with every modifier.
enum class Key : uint32_t {
    None = 0,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Shift = 16,
    Ctrl = 17,
    Escape = 27,
    Space = 32,
    PageUp = 33,
    PageDown = 34,
    End = 35,
    Home = 36,
    Left = 37,
    Up = 38,
    Right = 39,
    Down = 40,
    Insert = 45,
    Delete = 46,
    Digit0 = 48,
    LetterA = 65,
    F1 = 112,  // up to F24
    Plus = 187,
    Comma = 188,
    Minus = 189,
    Period = 190,
};

}  // namespace Platform::Windowing
