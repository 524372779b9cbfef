#pragma once

#include <cstdint>

#include "Core/Windows/Rect.h"

namespace Core::IO {
class StreamReader;
class StreamWriter;
class StreamingContext;
}  // namespace Core::IO

namespace Core::Windows {

// Where the user has left a window, as projects keep it.
struct Placement {
    enum States : int32_t { Normal, Maximised, FullScreen };

    Rect Rectangle;  // right and bottom lie one pixel outside, unlike elsewhere
    int32_t State = Normal;
};

// Reads one from a project. It is invalid after an error, and without a rectangle that a window can
// have.
//
//   u8 version, 1 or 2
//   u8 whether a rectangle follows
//   i32 left, top, right, bottom
//   u8 state
Placement ReadUserState(IO::StreamingContext& context, IO::StreamReader& reader);
void WriteUserState(IO::StreamWriter& writer, const Placement& placement);

}  // namespace Core::Windows
