#pragma once

#include <cstdint>

namespace Core::Windows {

// Bits of KeyBinding::Modifiers and of every event's modifier keys.
enum ModifierKeys : uint32_t { ShiftKey = 1, CtrlKey = 4, AltKey = 8 };

// The key that runs an action. The key-bindings file stores these numbers.
struct KeyBinding {
    enum Kinds : uint32_t { None, SpecialKey, CharacterKey };

    uint32_t Kind = None;
    uint32_t KeyCode = 0;    // of a special key, see SpecialKeys
    uint32_t Character = 0;  // "A" with Shift, else "a"
    uint32_t Modifiers = 0;

    // The field that the kind does not use may hold anything.
    friend bool operator==(const KeyBinding& a, const KeyBinding& b) {
        if (a.Kind != b.Kind || a.Kind == None)
            return a.Kind == b.Kind;
        return a.Modifiers == b.Modifiers &&
               (a.Kind == SpecialKey ? a.KeyCode == b.KeyCode : a.Character == b.Character);
    }
};

// Codes of the keys that type no character. Others have none, which is 0.
namespace SpecialKeys {
enum : uint32_t {
    ShiftOrCtrl = 1,
    Backspace = 8,
    Tab = 9,
    Enter = 13,
    Escape = 27,
    Up = 38,
    Down = 40,
    Home = 123,
    End = 124,
    Left = 125,
    Right = 126,
    Delete = 127,
    F1 = 128,  // up to F19
    F19 = 146,
};
}  // namespace SpecialKeys

}  // namespace Core::Windows
