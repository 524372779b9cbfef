#pragma once

#include <cstdint>
#include <thread>

#include "Core/Types/String.h"

namespace Core {

// A named thread. Derived classes supply Run; whoever made the object starts it once, ends it in
// the class's own way, joins it and only then destroys it.
class Thread {
public:
    explicit Thread(Types::String name) : name(std::move(name)) {}
    virtual ~Thread();  // does not wait
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    // Returns once Initialize has run on the new thread. False when there is no thread: it could
    // not be made, or Initialize refused.
    bool Start();
    virtual void Join();  // does nothing when there is no thread

    // Cores that the program may use, each counted once however many threads it runs at a time.
    static uint32_t GetProcessorCoreCount();

protected:
    virtual bool Initialize() { return true; }
    virtual void Run() = 0;

private:
    Types::String name;
    std::thread thread;
};

}  // namespace Core
