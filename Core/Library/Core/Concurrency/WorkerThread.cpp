#include "Core/Concurrency/WorkerThread.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <vector>

#include "Platform/System/Threads.h"

namespace Core::Concurrency {

namespace {

struct Task {
    uint32_t* counter = nullptr;
    std::function<void()> run;
};

struct Pool {
    static constexpr uint32_t slots = 48;
    static constexpr uint32_t maxThreads = 24;

    std::mutex mutex;  // guards all of this and every counter
    std::condition_variable taskQueued;
    std::condition_variable changed;  // a full ring has room again, or a counter has reached 0
    std::array<Task, slots> ring;
    uint32_t first = 0;  // the oldest task
    uint32_t queued = 0;
    bool stop = false;
    std::vector<std::unique_ptr<WorkerThread>> threads;
    std::atomic<uint32_t> threadCount = 0;
    uint32_t coreCount = 0;

    Task& At(uint32_t place) { return ring[(first + place) % slots]; }

    // Takes a task out of the ring, its place counted from the oldest one.
    Task Take(uint32_t place) {
        Task task = std::move(At(place));
        for (; place > 0; --place)
            At(place) = std::move(At(place - 1));
        first = (first + 1) % slots;
        if (queued-- == slots)
            changed.notify_all();
        return task;
    }

    // Runs the task outside the lock and counts it off.
    void Run(Task task, std::unique_lock<std::mutex>& lock) {
        lock.unlock();
        task.run();
        task.run = nullptr;  // what it holds may take a while to go, or enqueue in its turn
        lock.lock();
        if (task.counter && --*task.counter == 0)
            changed.notify_all();
    }
};

// Never destroyed: when the program ends early, pool threads still wait on it.
Pool& pool = *new Pool;
thread_local bool isPoolThread = false;

}  // namespace

void WorkerThread::StartPool() {
    pool.coreCount = GetProcessorCoreCount();
    const uint32_t count = std::min(Platform::System::GetLogicalProcessorCount(), pool.maxThreads);
    for (uint32_t i = 0; i < count; ++i) {
        auto thread = std::make_unique<WorkerThread>(U"Concurrency Worker Thread");
        if (thread->Start())
            pool.threads.push_back(std::move(thread));
    }
    pool.threadCount = static_cast<uint32_t>(pool.threads.size());
}

void WorkerThread::StopPool() {
    {
        std::lock_guard lock(pool.mutex);
        pool.stop = true;
        pool.taskQueued.notify_all();
    }
    for (auto& thread : pool.threads)
        thread->Join();
    pool.threads.clear();
    pool.threadCount = 0;
    pool.stop = false;
    // Tasks that nobody waited for are dropped.
    pool.ring = {};
    pool.queued = 0;
}

void WorkerThread::Run() {
    isPoolThread = true;
    std::unique_lock lock(pool.mutex);
    for (;;) {
        pool.taskQueued.wait(lock, [] { return pool.stop || pool.queued > 0; });
        if (pool.stop)
            return;
        pool.Run(pool.Take(0), lock);
    }
}

void WorkerThread::Enqueue(uint32_t* counter, std::function<void()> task) noexcept {
    if (pool.threadCount == 0)
        return task();
    std::unique_lock lock(pool.mutex);
    if (isPoolThread && pool.queued >= pool.threadCount) {
        lock.unlock();
        return task();
    }
    pool.changed.wait(lock, [] { return pool.queued < pool.slots; });
    pool.At(pool.queued++) = {counter, std::move(task)};
    if (counter)
        ++*counter;
    pool.taskQueued.notify_one();
}

void WorkerThread::WaitForTasks(uint32_t* counter) noexcept {
    if (pool.threadCount == 0)
        return;
    std::unique_lock lock(pool.mutex);
    while (*counter > 0) {
        // A task that waits holds a pool thread. Were it to leave its own tasks to the others, all
        // of them could end up waiting.
        uint32_t place = 0;
        while (place < pool.queued && pool.At(place).counter != counter)
            ++place;
        if (place < pool.queued)
            pool.Run(pool.Take(place), lock);
        else
            pool.changed.wait(lock);
    }
}

uint32_t WorkerThread::GetPoolThreadCount() {
    return pool.threadCount;
}

void ParallelFor(uint32_t count, const std::function<void(uint32_t)>& body,
                 uint32_t width) noexcept {
    std::atomic<uint32_t> next = 0;
    const auto work = [&] {
        for (uint32_t i; (i = next.fetch_add(1)) < count;)
            body(i);
    };
    uint32_t pending = 0;
    for (uint32_t i = 1; i < std::min(width ? width : pool.coreCount, count); ++i)
        WorkerThread::Enqueue(&pending, [&] { work(); });
    work();
    WorkerThread::WaitForTasks(&pending);
}

}  // namespace Core::Concurrency
