#include "Core/Concurrency/ReentrantLock.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

namespace Core::Concurrency {

namespace {

// The readers overlap all the time, so the writers would wait for ever if they had no precedence.
TEST(ReentrantLockTests, KeepsReadersOutWhileAWriterHoldsItAnyNumberOfTimes) {
    ReentrantLock lock;
    int value = 0;  // odd only while a writer is at it
    std::atomic<bool> done = false;
    std::vector<std::jthread> readers;
    for (int i = 0; i < 3; ++i) {
        readers.emplace_back([&] {
            while (!done) {
                lock.LockShared();
                EXPECT_EQ(value % 2, 0);
                lock.UnlockShared();
            }
        });
    }
    {
        std::vector<std::jthread> writers;
        for (int i = 0; i < 2; ++i) {
            writers.emplace_back([&] {
                for (int round = 0; round < 500; ++round) {
                    lock.Lock();
                    ++value;
                    lock.Lock();
                    ++value;
                    lock.Unlock();
                    lock.Unlock();
                }
            });
        }
    }
    done = true;
    readers.clear();
    EXPECT_EQ(value, 2000);
}

}  // namespace

}  // namespace Core::Concurrency
