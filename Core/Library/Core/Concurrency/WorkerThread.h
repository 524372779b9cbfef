#pragma once

#include <cstdint>
#include <functional>

#include "Core/Thread.h"

namespace Core::Concurrency {

// A thread of the worker pool, which is one for the whole program:
//
//   Enqueue -> [ task | task | ...   48 slots ] -> up to 24 WorkerThreads
//
// Whoever wants to know when its tasks are done gives them a counter, 0 at first, and waits for it
// with WaitForTasks. The counter must outlive the wait and belongs to the pool until then.
//
//   uint32_t pending = 0;
//   WorkerThread::Enqueue(&pending, [&] { Compress(first); });
//   WorkerThread::Enqueue(&pending, [&] { Compress(second); });
//   WorkerThread::WaitForTasks(&pending);
//
// A task may itself enqueue, wait and loop in parallel. One that throws ends the program.
class WorkerThread : public Thread {
public:
    // Called once each: before any use of the pool, and when all users have finished. Without a
    // pool everything below still works, on the calling thread.
    static void StartPool();
    static void StopPool();

    // Queues the task, or runs it at once: without a pool, and on a pool thread that finds as many
    // tasks waiting as there are threads. Other threads wait while all slots are taken. `counter`
    // may be null.
    static void Enqueue(uint32_t* counter, std::function<void()> task) noexcept;
    // Returns when all tasks of this counter have run. Runs those that no thread has taken yet.
    static void WaitForTasks(uint32_t* counter) noexcept;

    static uint32_t GetPoolThreadCount();  // 0 without a pool

    using Thread::Thread;

private:
    void Run() override;
};

// Calls `body` once with every index below `count`, on this thread and up to width - 1 threads of
// the pool at the same time, and returns when all calls have. A width of 0 means one for each core.
void ParallelFor(uint32_t count, const std::function<void(uint32_t)>& body,
                 uint32_t width = 0) noexcept;

}  // namespace Core::Concurrency
