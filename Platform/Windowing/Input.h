#pragma once

#include <optional>

#include "Platform/Windowing/Types.h"

namespace Platform::Windowing {

WindowId GetFocus();  // none while another program is active
void SetFocus(WindowId window);

// Sends all mouse messages to one window until the release, wherever the cursor is.
void CaptureMouse(WindowId window);
void ReleaseMouse();

uint32_t GetModifierKeys();

std::optional<Point> GetCursorPosition();  // on the screen
void SetCursorPosition(Point point);
// From where it is by then, so that no movement of the hand is lost.
void MoveCursor(Point distance);
// The window under a point of the screen, none when it belongs to another program.
WindowId GetWindowAt(Point point);
// How far the mouse must be moved with a button held before it drags.
int32_t GetDragDistance();

enum class Cursor { Arrow, Busy, Cross, NoDrop, DropA, DropB };
// Holds for all windows until it is set to Arrow again.
void SetCursor(Cursor cursor);
Cursor GetCursor();
// Hidden as long as it was hidden more often than shown.
void ShowCursor(bool shown);

// Sends Timer with this number every so many milliseconds.
void StartTimer(WindowId window, int32_t number, int32_t milliseconds);
void StopTimer(WindowId window, int32_t number);

}  // namespace Platform::Windowing
