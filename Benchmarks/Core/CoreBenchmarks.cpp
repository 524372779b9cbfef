/*
 * Times a parallel loop against waking threads by hand, and a resource lookup against
 * std::unordered_map. Both comparisons hand PrintRatio two lambdas with equal repeat counts, the
 * measured code first and the yardstick second, and main turns the two verdicts into the exit
 * code. The worker pool has to be running while its thread count is read and the loops are timed,
 * and the resources have to be parsed before they are looked up.
 */
#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Resource.h"
#include "Ratio.h"

using namespace Core;
using Concurrency::ParallelFor;
using Concurrency::WorkerThread;

namespace {

// Threads that do nothing but wake up together and report back.
class WakeUp {
public:
    explicit WakeUp(int count) {
        for (int i = 0; i < count; ++i)
            threads.emplace_back([this] { Run(); });
    }
    ~WakeUp() {
        {
            // Setting the flag under the mutex keeps a worker from testing it, finding it false
            // and then sleeping through the notification.
            std::lock_guard lock(mutex);
            stop = true;
            wake.notify_all();
        }
        for (std::thread& thread : threads)
            thread.join();
    }
    void Call() {
        std::unique_lock lock(mutex);
        // A worker that is not waiting yet misses the notification but still finds `round`
        // different from its `seen`, so it takes part anyway. Since the call returns at `awaited`
        // 0, no worker can owe an answer to an earlier round when the next begins.
        ++round;
        awaited = threads.size();
        wake.notify_all();
        done.wait(lock, [&] { return awaited == 0; });
    }

private:
    void Run() {
        std::unique_lock lock(mutex);
        for (int seen = 0;;) {
            wake.wait(lock, [&] { return stop || round != seen; });
            if (stop)
                return;
            seen = round;
            if (--awaited == 0)
                done.notify_all();
        }
    }

    std::mutex mutex;
    std::condition_variable wake, done;
    int round = 0;
    size_t awaited = 0;
    bool stop = false;
    std::vector<std::thread> threads;
};

bool CompareParallelLoops() {
    constexpr int repeats = 100;
    WorkerThread::StartPool();
    const uint32_t width = std::min<uint32_t>(8, WorkerThread::GetPoolThreadCount());
    WakeUp wakeUp(width - 1);
    const bool good = PrintRatio(
        "Empty loop over 8 items / waking its threads", 3,
        [&] {
            for (int i = 0; i < repeats; ++i)
                ParallelFor(
                    8, [](uint32_t item) { Use(item); }, width);
        },
        [&] {
            for (int i = 0; i < repeats; ++i)
                wakeUp.Call();
        });
    WorkerThread::StopPool();
    return good;
}

bool CompareResources() {
    std::vector<std::string> names;
    std::unordered_map<std::string, Resource::Entry> reference;
    std::string pack;
    for (int i = 0; i < 962; ++i) {
        names.push_back("Gx/Shaders/VolumetricBeamLightingFS_FSMain_ps_5_0_0x" + std::to_string(i));
        reference[names.back()] = {};
        // The names differ only in the one to three digits at their end.
        pack += names.back() + std::string(9, '\0');
    }
    // The size is taken before the trailer is appended, so it counts the records alone.
    const uint32_t trailer[] = {static_cast<uint32_t>(pack.size()), 0x1CEDB10B, 0};
    pack.append(reinterpret_cast<const char*>(trailer), sizeof trailer);
    if (!Resource::Parse(reinterpret_cast<const uint8_t*>(pack.data()), pack.size()))
        return false;
    const bool good = PrintRatio(
        "Finding a resource / std::unordered_map", 2,
        [&] {
            for (int repeat = 0; repeat < 100; ++repeat) {
                for (const std::string& name : names)
                    Use(Resource::Find(name.c_str()));
            }
        },
        [&] {
            for (int repeat = 0; repeat < 100; ++repeat) {
                for (const std::string& name : names)
                    Use(reference.find(name));
            }
        });
    Resource::Release();
    return good;
}

}  // namespace

int main() {
    const bool loops = CompareParallelLoops();
    const bool resources = CompareResources();
    return loops && resources ? 0 : 1;
}
