#pragma once

#include <cstdint>
#include <functional>

#include "Core/Destructable.h"
#include "Core/Types/String.h"

namespace Core {

// Base of the one application object, which the main thread makes before any window and keeps to
// the end.
class Process : public Destructable {
public:
    // Passes a second of the main loop and of the loops of modal windows.
    static constexpr uint32_t frameRate = 60;

    Process();
    ~Process() override;
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;
    static Process* GetInstance();  // null before and after

    // What every pass of those loops does once no message is left. Main thread only; the handler
    // may replace or clear itself.
    void SetIdleHandler(std::function<void()> handler) { idleHandler = std::move(handler); }
    void CallIdleHandler();

    // One pass of the main loop: handles all waiting messages, then calls the idle handler. False
    // at the end of the program. Belongs to the windows and needs their library.
    bool PumpMessages();

    // The folder of the program file, unless start-up was told another one. Null changes nothing.
    const Types::String& GetProgramDirectory() const { return programDirectory; }
    void SetProgramDirectory(const Types::String& directory) {
        if (!directory.IsNull())
            programDirectory = directory;
    }

    // The rest is null when the system cannot tell.
    static Types::String GetProgramPath();
    static Types::String GetUserProfileDirectory();
    // A folder of this name for what the program stores for the user. `create` makes it when it is
    // missing, and gives null when that fails.
    static Types::String GetLocalAppDataDirectory(const Types::String& subFolder, bool create);

    // Tells this machine from others, for settings in shared files that hold for one machine alone.
    // Never 0. A machine without an identity of its own gets another number in each run.
    static uint32_t GetSystemVolumeSerialNumber();

private:
    Types::String programDirectory;
    std::function<void()> idleHandler;
};

}  // namespace Core
