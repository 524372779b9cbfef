#pragma once

#include <functional>

#include "Platform/Windowing/Types.h"

namespace Platform::Windowing {

// Runs the call on the windows' thread once the current message has been handled, in the order of
// posting. Nothing happens when the window is gone by then. From any thread.
void Post(WindowId window, std::function<void()> call);

// The same, but returns only after the call has run. False when the window was gone.
bool Send(WindowId window, std::function<void()> call);

// Ends the main loop once everything posted before has been handled.
void PostQuit();

// Handles all that is waiting: input, timers, painting, posted calls. False once a quit has been
// reached; what was posted behind it stays.
bool Pump();

// The same for the loop of a modal window: posted calls run only for windows inside of it or
// owned by it, the others wait for the loop's end. Stops early when `ended` becomes true.
bool PumpModal(WindowId window, const bool& ended);

}  // namespace Platform::Windowing
