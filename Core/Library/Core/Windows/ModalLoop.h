#pragma once

#include <cstdint>

namespace Core::Windows {

// Loops that wait for the user inside a handler: modal windows, message boxes, popup menus and file
// dialogs. Main thread only.
inline int32_t ModalLoopDepth = 0;      // running now
inline int32_t FinishedModalLoops = 0;  // since the program's start

// Counts the loop around which it stands.
struct ModalLoop {
    ModalLoop() { ++ModalLoopDepth; }
    ~ModalLoop() {
        --ModalLoopDepth;
        ++FinishedModalLoops;
    }
    ModalLoop(const ModalLoop&) = delete;
    ModalLoop& operator=(const ModalLoop&) = delete;
};

}  // namespace Core::Windows
