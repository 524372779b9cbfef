/*
 * Drives an event manager with real socket pairs and timers and checks which callbacks come, how
 * often and in what order. The callbacks run on another thread, and each test plugs lambdas into a
 * Handler to record them. A test gets back in step through Settle or a semaphore, and reads what
 * it shares with callbacks under Lock or once the handlers are removed. Handlers are passed as
 * bare pointers to locals, so they must be removed before they go out of scope.
 */
#include "Core/EventManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <semaphore>
#include <string>
#include <thread>

namespace Core {

namespace {

using testing::ElementsAre;

// Both ends are non-blocking: the loops below that fill or drain a socket end because the call
// fails instead of waiting.
struct Connection {
    Connection() { EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, ends), 0); }
    ~Connection() {
        close(ends[0]);
        close(ends[1]);
    }
    // A copy would still refer to the array of its source and close the same descriptors again, so
    // vectors of connections are created at full size and never grow.
    int& own = ends[0];
    int& peer = ends[1];
    int ends[2];
};

struct Handler : EventManager::SocketHandler, EventManager::TimerHandler {
    void OnReadable(int socket) override { onReadable(socket); }
    bool OnWritable(int socket) override { return onWritable(socket); }
    void OnClose(int socket) override { onClose(socket); }
    void OnTimer(int32_t id) override { onTimer(id); }

    std::function<void(int)> onReadable = [](int) {};
    // False means that nothing is left to send. True asks for another call once there is room
    // again.
    std::function<bool(int)> onWritable = [](int) { return false; };
    std::function<void(int)> onClose = [](int) {};
    std::function<void(int)> onTimer = [](int) {};
};

class EventManagerTests : public testing::Test {
protected:
    // Returns when the thread has served everything that was ready before.
    void Settle() {
        // A new socket has room to write, so it is called without further ado. That call might
        // come ahead of others that are ready in the same round, but the second socket is only
        // added after the first was served.
        for (int pass = 0; pass < 2; ++pass) {
            Connection connection;
            std::binary_semaphore served(0);
            Handler handler;
            handler.onWritable = [&](int) {
                served.release();
                return false;
            };
            manager->AddSocket(&handler, connection.own);
            served.acquire();
            // The semaphore is released inside the callback, which may still be running here. The
            // removal must come before the locals that it uses are gone.
            manager->RemoveSocket(&handler, connection.own);
        }
    }

    std::unique_ptr<EventManager> manager = EventManager::Create(U"Test");
};

TEST_F(EventManagerTests, ReportsTheEndOnceAndAfterAllWasRead) {
    Connection connection;
    Handler handler;
    std::vector<std::string> calls;
    handler.onReadable = [&](int socket) {
        // Five bytes take only half of the ten that wait, so the handler has to be called again
        // for "words" before the end may be reported.
        char bytes[5];
        if (const ssize_t count = read(socket, bytes, sizeof bytes); count > 0)
            calls.emplace_back(bytes, static_cast<size_t>(count));
    };
    handler.onClose = [&](int) { calls.push_back("closed"); };
    EXPECT_EQ(write(connection.peer, "last words", 10), 10);
    shutdown(connection.peer, SHUT_RDWR);

    EXPECT_TRUE(manager->AddSocket(&handler, connection.own));
    Settle();
    // Further rounds would reveal an end that is reported twice.
    Settle();
    manager->RemoveSocket(&handler, connection.own);
    EXPECT_THAT(calls, ElementsAre("last ", "words", "closed"));
}

TEST_F(EventManagerTests, ReportsRoomToWriteOnlyWhenAskedOrAfterAFullSend) {
    Connection connection;
    Handler handler;
    int calls = 0;
    bool fill = false;
    handler.onWritable = [&](int socket) {
        ++calls;
        if (!fill)
            return false;
        const std::string block(1 << 20, 'x');
        while (write(socket, block.data(), block.size()) > 0) {
        }
        // The next call finds this cleared and returns false, which ends the requests.
        fill = false;
        return true;
    };
    const auto settledCalls = [&] {
        // Settle needs callbacks to run, so the lock may only be taken after it. Exchanging the
        // count for 0 makes each check start afresh.
        Settle();
        const auto callbacks = manager->Lock();
        return std::exchange(calls, 0);
    };

    manager->AddSocket(&handler, connection.own);
    EXPECT_EQ(settledCalls(), 1);
    {
        const auto callbacks = manager->Lock();
        fill = true;
        // Two requests before the thread can serve either make one call. It fills the socket, so
        // although it returns true, no other follows until the peer has read.
        manager->TriggerSocket(&handler, connection.own);
        manager->TriggerSocket(&handler, connection.own);
    }
    EXPECT_EQ(settledCalls(), 1);

    std::string received(1 << 20, 0);
    while (read(connection.peer, received.data(), received.size()) > 0) {
    }
    EXPECT_EQ(settledCalls(), 1);
    manager->RemoveSocket(&handler, connection.own);
}

// Each handler removes all of them, so only one may be called, whichever comes first.
TEST_F(EventManagerTests, CallsNobodyWhoWasRemovedByAnEarlierCallback) {
    std::vector<Connection> connections(10);
    std::vector<Handler> handlers(10);
    int calls = 0;
    const auto removeAll = [&](int) {
        ++calls;
        for (size_t i = 0; i < handlers.size(); ++i) {
            manager->RemoveSocket(&handlers[i], connections[i].own);
            manager->RemoveTimer(&handlers[i], 1);
        }
        // This also destroys the function that is running, so nothing captured may be used after
        // it.
        handlers.clear();
    };
    {
        // Under the lock all ten sockets and ten timers become ready before the first callback,
        // which leaves nineteen others to be dropped.
        const auto callbacks = manager->Lock();
        for (size_t i = 0; i < handlers.size(); ++i) {
            handlers[i].onReadable = removeAll;
            handlers[i].onTimer = removeAll;
            EXPECT_EQ(write(connections[i].peer, "x", 1), 1);
            manager->AddSocket(&handlers[i], connections[i].own);
            manager->AddTimer(&handlers[i], 1, 0);
        }
    }
    Settle();
    EXPECT_EQ(calls, 1);
}

// Both are ready. Whoever is called first closes the other's socket, and a new one gets its number.
TEST_F(EventManagerTests, TellsNobodyWhatWasMeantForAnEarlierSocketOfThatNumber) {
    Connection connections[2], fresh;
    Handler handlers[2], newcomer;
    bool called = false;
    newcomer.onReadable = [&](int) { called = true; };
    {
        const auto callbacks = manager->Lock();
        for (int i = 0; i < 2; ++i) {
            handlers[i].onReadable = [&, i](int socket) {
                int& other = connections[1 - i].own;
                manager->RemoveSocket(&handlers[i], socket);
                manager->RemoveSocket(&handlers[1 - i], other);
                // Closes the other's socket and puts the fresh one under its number in one step.
                // Nobody writes to the fresh one, so a call to the newcomer could only stem from
                // the old socket.
                dup2(fresh.own, other);
                manager->AddSocket(&newcomer, other);
            };
            EXPECT_EQ(write(connections[i].peer, "x", 1), 1);
            manager->AddSocket(&handlers[i], connections[i].own);
        }
    }
    Settle();
    // Which number the newcomer got depends on who was called first.
    for (const Connection& connection : connections)
        manager->RemoveSocket(&newcomer, connection.own);
    EXPECT_FALSE(called);
}

TEST_F(EventManagerTests, RepeatsTimersUntilTheyAreRemoved) {
    Handler handler;
    std::vector<int> ids;
    std::binary_semaphore done(0);
    handler.onTimer = [&](int id) {
        ids.push_back(id);
        if (ids.size() == 3) {
            manager->RemoveTimer(&handler, 7);
            done.release();
        }
    };
    // The longest interval must neither wrap around to an early call nor hold up the other timer.
    manager->AddTimer(&handler, 8, 0xFFFFFFFF);
    manager->AddTimer(&handler, 7, 0);
    done.acquire();
    manager->RemoveTimer(&handler, 8);
    EXPECT_THAT(ids, ElementsAre(7, 7, 7));
}

// The caller may hold a lock that the callback waits for.
TEST_F(EventManagerTests, AddsAndTriggersWhileACallbackRuns) {
    Connection first, second;
    Handler handler;
    std::binary_semaphore running(0), own(0);
    handler.onWritable = [&](int) {
        running.release();
        // The callback is stuck until the test releases it below. Adding or triggering that waited
        // for it would never return.
        own.acquire();
        return false;
    };
    manager->AddSocket(&handler, first.own);
    running.acquire();
    Handler other;
    manager->AddSocket(&other, second.own);
    manager->TriggerSocket(&other, second.own);
    manager->AddTimer(&other, 1, 10);
    own.release();
    manager->RemoveTimer(&other, 1);
    manager->RemoveSocket(&other, second.own);
    manager->RemoveSocket(&handler, first.own);
}

// A removed handler is gone at once, whatever the thread is doing. One socket keeps it busy.
TEST_F(EventManagerTests, TakesChangesFromManyThreadsAtOnce) {
    Connection busy;
    Handler busyHandler;
    // Nobody reads this byte, so the socket stays readable throughout.
    EXPECT_EQ(write(busy.peer, "x", 1), 1);
    manager->AddSocket(&busyHandler, busy.own);

    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int round = 0; round < 300; ++round) {
                Connection connection;
                auto handler = std::make_unique<Handler>();
                // A plain int will do only if callbacks never overlap and none is left after the
                // two removals that end the round.
                int calls = 0;
                handler->onWritable = [&](int socket) {
                    manager->TriggerSocket(handler.get(), socket);
                    return ++calls % 2 == 0;
                };
                handler->onTimer = [&](int) { ++calls; };
                manager->AddSocket(handler.get(), connection.own);
                manager->AddTimer(handler.get(), round, 10);
                manager->TriggerSocket(handler.get(), connection.own);
                manager->TriggerSocket(&busyHandler, busy.own);
                manager->RemoveTimer(handler.get(), round);
                manager->RemoveSocket(handler.get(), connection.own);
            }
        });
    }
    // Joins the threads, which still trigger the busy socket, before it is removed.
    threads.clear();
    manager->RemoveSocket(&busyHandler, busy.own);
}

}  // namespace

}  // namespace Core
