#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "Core/Concurrency/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/ReferenceCounted.h"
#include "Core/Thread.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Platform/Network/Poller.h"

namespace Core {

// A thread that tells the owners of sockets and timers when there is something to do.
//
// Every callback runs on that thread, inside one critical section. Callbacks may add and remove
// sockets and timers, their own too, and delete their handlers.
class EventManager : public Thread {
public:
    // A socket is a descriptor that can be polled: any kind of network socket or serial port.
    class SocketHandler {
    public:
        // A connection waits on a listening socket. Called again until it is accepted.
        virtual void OnAccept(int /*socket*/) {}
        // There is something to receive. Called again until it is received.
        virtual void OnReadable(int socket) = 0;
        // Called once when the socket has been added, and for each TriggerSocket. Returns true when
        // the system did not take everything, to be called again once it has room.
        virtual bool OnWritable(int socket) = 0;
        // The other end has closed and all it sent has been received. Called once.
        virtual void OnClose(int /*socket*/) {}

    protected:
        ~SocketHandler() = default;
    };

    class TimerHandler {
    public:
        virtual void OnTimer(int32_t id) = 0;

    protected:
        ~TimerHandler() = default;
    };

    // Null when the thread cannot be started.
    static std::unique_ptr<EventManager> Create(const Types::String& name);
    // All sockets should have been removed. Not to be called from a callback.
    ~EventManager() override;

    // All of these may be called from any thread, and under any lock but for the two that remove:
    // they wait for a running callback, so that a removed handler is not and will not be called.
    // Whoever holds a lock that a callback may want takes this one first:
    //
    //   const auto callbacks = eventManager->Lock();
    //   const std::scoped_lock own(sessionLock);
    //   eventManager->RemoveSocket(this, socket);
    [[nodiscard]] std::unique_lock<Concurrency::CriticalSection> Lock();

    bool AddSocket(SocketHandler* handler, int descriptor);
    void RemoveSocket(SocketHandler* handler, int descriptor);  // comes before closing it
    // Asks for a call of OnWritable; several requests before it merge into one.
    void TriggerSocket(SocketHandler* handler, int descriptor);

    // Periodic, at least 10 ms. A handler may have several timers, told apart by their ids.
    void AddTimer(TimerHandler* handler, int32_t id, uint32_t milliseconds);
    void RemoveTimer(TimerHandler* handler, int32_t id);

private:
    struct Socket : ReferenceCounted {
        Socket(int descriptor, uint32_t serial, SocketHandler* handler, bool listening)
            : descriptor(descriptor), serial(serial), handler(handler), listening(listening) {}

        int descriptor;
        uint32_t serial;
        SocketHandler* handler;
        bool listening;
        bool removed = false;
        bool full = false;                 // OnWritable waits for room
        bool ended = false;                // OnClose has been called
        std::atomic<bool> pending = true;  // OnWritable is to be called
    };
    struct Timer : Destructable {
        Timer(TimerHandler* handler, int32_t id, int64_t period, int64_t due)
            : handler(handler), id(id), period(period), due(due) {}

        TimerHandler* handler;
        int32_t id;
        int64_t period;
        int64_t due;
    };

    explicit EventManager(const Types::String& name);

    void Run() override;
    void DispatchEvent(const Platform::Network::Poller::Event& event);
    void DispatchTriggered();
    int64_t DispatchTimers();  // milliseconds until the next is due, -1 without timers
    void CallOnWritable(Socket& socket);
    void Watch(const Socket& socket);

    Concurrency::CriticalSection criticalSection;  // held during every callback
    std::atomic<int> waiting = 0;                  // threads that want it
    Platform::Network::Poller poller;

    // Guards what follows and is never held during a call. Only who holds the critical section too
    // removes anything.
    std::mutex listLock;
    std::unordered_map<int, Types::Ref<Socket>> sockets;
    std::vector<Types::Ref<Socket>> triggered;
    Types::Collections::PtrList<Timer> timers;
    uint32_t lastSerial = 0;
    bool stopping = false;
};

}  // namespace Core
