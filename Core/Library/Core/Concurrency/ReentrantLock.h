#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

namespace Core::Concurrency {

// A lock with an exclusive side, which its owner may take again, and a shared side. Waiting for the
// exclusive side goes before waiting for the shared one. Who holds one side must not ask for the
// other.
class ReentrantLock {
public:
    void Lock();
    void Unlock();
    void LockShared();
    void UnlockShared();

private:
    std::mutex mutex;
    std::condition_variable changed;
    uint32_t sharedHolders = 0;
    uint32_t exclusiveDepth = 0;
    uint32_t exclusiveWaiting = 0;
    std::thread::id owner;
};

}  // namespace Core::Concurrency
