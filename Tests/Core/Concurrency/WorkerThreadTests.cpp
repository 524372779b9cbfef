/*
 * Checks the task pool and ParallelFor with real threads, using latches rather than sleeps to
 * bring the pool into a certain state. Tests on the fixture get a pool that is started before and
 * stopped after each of them; the two others begin without one. Tasks capture the locals of their
 * test by reference, so a test has to wait for its tasks before it returns.
 */
#include "Core/Concurrency/WorkerThread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cstdlib>
#include <latch>
#include <numeric>
#include <thread>
#include <vector>

namespace Core::Concurrency {

namespace {

class WorkerThreadTests : public testing::Test {
protected:
    WorkerThreadTests() { WorkerThread::StartPool(); }
    ~WorkerThreadTests() override { WorkerThread::StopPool(); }
};

}  // namespace

TEST_F(WorkerThreadTests, ParallelLoopsVisitEachIndexOnce) {
    for (const uint32_t count : {0, 1, 2, 7, 100, 10'000}) {
        for (const uint32_t width : {0, 1, 8, 60}) {
            // One counter for each index shows both an index left out and one visited twice.
            std::vector<std::atomic<int>> visits(count);
            ParallelFor(
                count, [&](uint32_t i) { ++visits[i]; }, width);
            EXPECT_EQ(std::count(visits.begin(), visits.end(), 1), count) << width;
        }
    }
}

TEST_F(WorkerThreadTests, ParallelLoopsOfWidthOneStayOnTheirThread) {
    std::vector<std::thread::id> threads(50);
    ParallelFor(
        50, [&](uint32_t i) { threads[i] = std::this_thread::get_id(); }, 1);
    EXPECT_EQ(threads, std::vector(50, std::this_thread::get_id()));
}

// Every pool thread comes to wait for tasks that only pool threads can take.
TEST_F(WorkerThreadTests, NestedParallelLoopsEnd) {
    const uint32_t threadCount = WorkerThread::GetPoolThreadCount();
    std::atomic<uint32_t> visits = 0;
    std::latch started(threadCount), ended(threadCount);
    for (uint32_t i = 0; i < threadCount; ++i) {
        WorkerThread::Enqueue(nullptr, [&] {
            // Nobody gets past this before all the tasks have arrived, so each of them occupies a
            // pool thread of its own when the inner loops start.
            started.arrive_and_wait();
            ParallelFor(
                2, [&](uint32_t) { ++visits; }, 2);
            ended.count_down();
        });
    }
    ended.wait();
    EXPECT_EQ(visits, threadCount * 2);
}

TEST_F(WorkerThreadTests, TasksMayEnqueueMoreThanTheRingHolds) {
    std::atomic<int> runs = 0;
    uint32_t pending = 0;
    for (uint32_t i = 0; i < 2 * WorkerThread::GetPoolThreadCount(); ++i) {
        // The inner tasks join the same counter while their outer task is still running, so one
        // wait covers both levels. With 8 pool threads, 16 outer tasks make 1600 runs.
        WorkerThread::Enqueue(&pending, [&] {
            for (int j = 0; j < 100; ++j)
                WorkerThread::Enqueue(&pending, [&] { ++runs; });
        });
    }
    WorkerThread::WaitForTasks(&pending);
    EXPECT_EQ(runs, 2 * WorkerThread::GetPoolThreadCount() * 100);
}

// All pool threads are held, so the ring fills up and its users have to wait for it.
TEST_F(WorkerThreadTests, AFullRingHoldsItsUsersUpAndLosesNothing) {
    const auto threadCount = static_cast<ptrdiff_t>(WorkerThread::GetPoolThreadCount());
    std::latch held(threadCount), released(1);
    for (ptrdiff_t i = 0; i < threadCount; ++i) {
        WorkerThread::Enqueue(nullptr, [&] {
            held.count_down();
            released.wait();
        });
    }
    // Without this wait a pool thread might still be free to take one of the counting tasks below,
    // and runs would not stay 0.
    held.wait();

    std::atomic<int> runs = 0;
    std::latch ringIsFull(48);
    std::vector<std::thread> users(3);
    for (std::thread& user : users) {
        user = std::thread([&] {
            uint32_t pending = 0;
            for (int i = 0; i < 100; ++i) {
                WorkerThread::Enqueue(&pending, [&] { ++runs; });
                if (!ringIsFull.try_wait())
                    ringIsFull.count_down();
            }
            WorkerThread::WaitForTasks(&pending);
        });
    }
    // By now Enqueue has returned 48 times among the three users, yet no task may have run,
    // neither on the pool nor on a user's thread.
    ringIsFull.wait();
    EXPECT_EQ(runs, 0);
    released.count_down();
    for (std::thread& user : users)
        user.join();
    EXPECT_EQ(runs, 300);
}

TEST(WorkerThreadWithoutPoolTests, TasksRunAtOnceOnTheCaller) {
    std::thread::id thread;
    uint32_t pending = 0;
    // The id is read right after this call without any lock, which is correct only if the task has
    // finished by then.
    WorkerThread::Enqueue(&pending, [&] { thread = std::this_thread::get_id(); });
    EXPECT_EQ(thread, std::this_thread::get_id());
    WorkerThread::WaitForTasks(&pending);
}

// A start-up that fails leaves the pool running.
TEST(WorkerThreadWithoutPoolTests, TheProgramCanExitWhileThePoolRuns) {
    // The block runs in a child process, so the pool it starts does not reach the tests in this
    // one.
    EXPECT_EXIT(
        {
            WorkerThread::StartPool();
            std::exit(0);
        },
        testing::ExitedWithCode(0), "");
}

}  // namespace Core::Concurrency
