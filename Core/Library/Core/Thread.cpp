/*
 * Runs a derived class's Initialize and Run on a std::thread, with Initialize's result handed back
 * to the waiting starter through a promise.
 */
#include "Core/Thread.h"

#include <future>
#include <system_error>

#include "Platform/System/Threads.h"

namespace Core {

Thread::~Thread() {
    // Destroying a std::thread that is still joinable would call std::terminate.
    if (thread.joinable())
        thread.detach();
}

bool Thread::Start() {
    std::promise<bool> initialized;
    auto result = initialized.get_future();
    try {
        thread = std::thread([this, initialized = std::move(initialized)]() mutable {
            if (!name.IsEmpty())
                Platform::System::SetThreadName(name.ToUtf8().get());
            const bool ready = Initialize();
            initialized.set_value(ready);
            if (ready)
                Run();
        });
    } catch (const std::system_error&) {
        return false;
    }
    if (result.get())
        return true;
    // The new thread ends without Run here; joining it leaves `thread` not joinable, so a later
    // Join does nothing.
    thread.join();
    return false;
}

void Thread::Join() {
    if (thread.joinable())
        thread.join();
}

uint32_t Thread::GetProcessorCoreCount() {
    return Platform::System::GetProcessorCoreCount();
}

}  // namespace Core
