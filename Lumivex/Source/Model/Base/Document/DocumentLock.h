#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

namespace Model::Base {

// Lets one thread write or several threads read. A thread may take again what it holds, and a
// writer may read; a reader must let go before it writes.
//
//   mutex    held by the writer for as long as it writes, by readers only while they come and go
//   slots    | thread, reads | thread, reads | free | ...    one for each thread that reads
//
// Waiting writers go before new readers. DocumentLock.pml, beside the tests, models this class.
class DocumentLock {
public:
    void AcquireRead();
    void ReleaseRead();
    bool HoldsRead();  // the calling thread

    // With `tryOnly` false at once when another thread is in the way, be it only a reader.
    bool AcquireWrite(bool tryOnly);
    void ReleaseWrite();
    bool IsWriter() const {  // the calling thread
        return writer.load(std::memory_order_relaxed) == std::this_thread::get_id();
    }

private:
    // Both change under the mutex, but each thread finds and counts in its own slot without it.
    struct Slot {
        std::atomic<std::thread::id> thread;
        uint32_t reads = 0;
    };

    Slot* FindSlot(std::thread::id thread);
    bool AddReader(uint32_t reads);  // false when all slots are taken
    template <typename Condition>
    void Wait(std::unique_lock<std::mutex>& lock, Condition condition);

    std::mutex mutex;
    std::condition_variable changed;
    uint32_t sleepers = 0;
    uint32_t readers = 0;
    std::atomic<uint32_t> waitingWriters{0};
    std::atomic<std::thread::id> writer;
    uint32_t writerReads = 0;
    std::array<Slot, 32> slots;
    std::atomic<uint32_t> usedSlots{0};  // those behind have never been taken
};

}  // namespace Model::Base
