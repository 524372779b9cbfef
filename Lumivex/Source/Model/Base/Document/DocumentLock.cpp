/*
 * Admits one writing thread or up to 32 reading threads. The mutex itself is the write hold, kept
 * from AcquireWrite to ReleaseWrite, so a newcomer blocks on it for as long as the writer works. A
 * reader takes it just for its first and last hold and counts those between in its slot. All
 * waiting goes through Wait on one condition, so a release wakes readers and writers alike.
 */
#include "Model/Base/Document/DocumentLock.h"

#include <utility>

#include "Core/Assert.h"

namespace Model::Base {

void DocumentLock::AcquireRead() {
    if (IsWriter()) {
        ++writerReads;
        return;
    }
    // A nested read must not wait: with a writer already queued, each would wait for the other.
    if (Slot* slot = FindSlot(std::this_thread::get_id())) {
        ++slot->reads;
        return;
    }
    std::unique_lock lock(mutex);
    Wait(lock, [this] { return waitingWriters == 0 && AddReader(1); });
}

void DocumentLock::ReleaseRead() {
    if (IsWriter()) {
        if (writerReads > 0)
            --writerReads;
        return;
    }
    Slot* slot = FindSlot(std::this_thread::get_id());
    if (!slot || --slot->reads > 0)
        return;
    const std::lock_guard lock(mutex);
    slot->thread.store({}, std::memory_order_relaxed);
    --readers;
    if (sleepers > 0)
        changed.notify_all();
}

bool DocumentLock::HoldsRead() {
    return IsWriter() ? writerReads > 0 : FindSlot(std::this_thread::get_id()) != nullptr;
}

bool DocumentLock::AcquireWrite(bool tryOnly) {
    std::unique_lock lock(mutex, std::try_to_lock);
    if (tryOnly && (!lock || readers > 0))
        return false;
    if (!lock || readers > 0) {
        // Counted before the blocking lock, hence atomic, so that new readers already give way.
        ++waitingWriters;
        if (!lock)
            lock.lock();
        // It would wait for itself.
        CORE_ASSERT("Lumivex/Source/Model/Base/Document/DocumentLock",
                    !FindSlot(std::this_thread::get_id()));
        Wait(lock, [this] { return readers == 0; });
        --waitingWriters;
    }
    writer.store(std::this_thread::get_id(), std::memory_order_relaxed);
    lock.release();  // until ReleaseWrite
    return true;
}

void DocumentLock::ReleaseWrite() {
    std::unique_lock lock(mutex, std::adopt_lock);
    // No reader holds a slot while a writer is in, so AddReader finds a free one.
    if (writerReads > 0)  // the thread goes on reading
        AddReader(std::exchange(writerReads, 0));
    writer.store({}, std::memory_order_relaxed);
    if (sleepers > 0)
        changed.notify_all();
}

DocumentLock::Slot* DocumentLock::FindSlot(std::thread::id thread) {
    const uint32_t count = usedSlots.load(std::memory_order_relaxed);
    for (uint32_t index = 0; index < count; ++index) {
        if (slots[index].thread.load(std::memory_order_relaxed) == thread)
            return &slots[index];
    }
    return nullptr;
}

bool DocumentLock::AddReader(uint32_t reads) {
    Slot* slot = FindSlot(std::thread::id());
    if (!slot) {
        if (usedSlots == slots.size())
            return false;
        slot = &slots[usedSlots++];
    }
    slot->thread.store(std::this_thread::get_id(), std::memory_order_relaxed);
    slot->reads = reads;
    ++readers;
    return true;
}

template <typename Condition>
void DocumentLock::Wait(std::unique_lock<std::mutex>& lock, Condition condition) {
    // The condition runs under the mutex and may act, as AddReader does when it succeeds.
    while (!condition()) {
        ++sleepers;
        changed.wait(lock);
        --sleepers;
    }
}

}  // namespace Model::Base
