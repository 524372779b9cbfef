/*
 * One mutex guards the counters and the owner, and one condition variable wakes waiters when a
 * side becomes free.
 */
#include "Core/Concurrency/ReentrantLock.h"

namespace Core::Concurrency {

void ReentrantLock::Lock() {
    std::unique_lock lock(mutex);
    const auto self = std::this_thread::get_id();
    // Counted before the wait, so that new LockShared calls hold back while the present shared
    // holders finish.
    ++exclusiveWaiting;
    // Unlock leaves the last owner in place, so it means something only while exclusiveDepth is
    // above 0.
    changed.wait(lock, [&] { return !sharedHolders && (!exclusiveDepth || owner == self); });
    --exclusiveWaiting;
    ++exclusiveDepth;
    owner = self;
}

void ReentrantLock::Unlock() {
    const std::scoped_lock lock(mutex);
    if (--exclusiveDepth == 0)
        changed.notify_all();
}

void ReentrantLock::LockShared() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [&] { return !exclusiveDepth && !exclusiveWaiting; });
    ++sharedHolders;
}

void ReentrantLock::UnlockShared() {
    const std::scoped_lock lock(mutex);
    if (--sharedHolders == 0)
        changed.notify_all();
}

}  // namespace Core::Concurrency
