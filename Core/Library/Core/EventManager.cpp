/*
 * Runs a thread that waits in the poller for socket events, a wake-up or the next timer, and then
 * calls the handlers: for polled events first, then for triggered sockets, then for due timers.
 * Other threads change the lists under listLock and wake the poller when the thread has to take
 * notice. The critical section is held through a whole round of callbacks. Removal takes it too,
 * before listLock, and so waits for the round to end.
 */
#include "Core/EventManager.h"

#include <algorithm>
#include <limits>

#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Network/Socket.h"

namespace Core {

std::unique_ptr<EventManager> EventManager::Create(const Types::String& name) {
    std::unique_ptr<EventManager> manager(new EventManager(name));
    if (!manager->poller.IsValid() || !manager->Start())
        return nullptr;
    return manager;
}

EventManager::EventManager(const Types::String& name)
    : Thread(Types::String::FormatWithString(U"{0} EventManager", name).ToString()) {}

EventManager::~EventManager() {
    {
        const auto lock = Lock();
        const std::scoped_lock listGuard(listLock);
        if (!sockets.empty())
            Log::Write(Log::error, U"Core::EventManager::~EventManager",
                       U"Registered sockets left!");
        for (const auto& [descriptor, socket] : sockets)
            socket->removed = true;
        sockets.clear();
        timers.Clear();
        stopping = true;
    }
    // Both locks are free again here. The thread needs them to see `stopping` and return, or Join
    // would not end.
    poller.Wake();
    Join();
}

std::unique_lock<Concurrency::CriticalSection> EventManager::Lock() {
    // Counted before blocking, so that Run holds back between two rounds and lets this thread in.
    ++waiting;
    std::unique_lock lock(criticalSection);
    --waiting;
    waiting.notify_one();
    return lock;
}

bool EventManager::AddSocket(SocketHandler* handler, int descriptor) {
    {
        // Held from Watch until the socket is in the map, so that DispatchEvent finds it even if
        // an event comes at once.
        const std::scoped_lock listGuard(listLock);
        if (sockets.contains(descriptor) || !poller.Watch(descriptor, ++lastSerial, true, false))
            return false;
        const bool listening = Platform::Network::IsListening(descriptor);
        const Types::Ref<Socket> socket = new Socket(descriptor, lastSerial, handler, listening);
        sockets[descriptor] = socket;
        // `pending` starts out true, so this entry leads to the first OnWritable.
        triggered.push_back(socket);
    }
    poller.Wake();
    return true;
}

void EventManager::RemoveSocket(SocketHandler* handler, int descriptor) {
    const auto lock = Lock();
    const std::scoped_lock listGuard(listLock);
    const auto found = sockets.find(descriptor);
    if (found == sockets.end() || found->second->handler != handler)
        return;
    poller.Watch(descriptor, 0, false, false);
    // The dispatching code may still hold a reference to the socket. The flag tells it to leave
    // the handler alone.
    found->second->removed = true;
    sockets.erase(found);
}

void EventManager::TriggerSocket(SocketHandler* handler, int descriptor) {
    {
        const std::scoped_lock listGuard(listLock);
        const auto found = sockets.find(descriptor);
        // Where `pending` was already set, the socket is still queued and needs no second entry.
        if (found == sockets.end() || found->second->handler != handler ||
            found->second->pending.exchange(true))
            return;
        triggered.push_back(found->second);
    }
    poller.Wake();
}

void EventManager::AddTimer(TimerHandler* handler, int32_t id, uint32_t milliseconds) {
    {
        const std::scoped_lock listGuard(listLock);
        // A request for 3 ms becomes 10.
        const int64_t period = std::clamp<uint32_t>(milliseconds, 10, INT32_MAX);
        timers.Add(std::make_unique<Timer>(handler, id, period, Clock::GetMilliseconds() + period));
    }
    // A waiting thread knows only its old timeout and has to work out a new one.
    poller.Wake();
}

void EventManager::RemoveTimer(TimerHandler* handler, int32_t id) {
    const auto lock = Lock();
    const std::scoped_lock listGuard(listLock);
    for (auto* node = timers.GetHead(); node; node = node->next) {
        if (node->value->handler == handler && node->value->id == id) {
            // Only the first match goes. If the same handler and id were added twice, the other
            // timer stays.
            timers.RemoveNode(node);
            return;
        }
    }
}

void EventManager::Run() {
    int64_t timeout = -1;
    for (;;) {
        const auto events = poller.Wait(timeout);
        // A busy thread would take the critical section back before those who wait for it wake up.
        while (const int others = waiting)
            waiting.wait(others);
        const Concurrency::CriticalSectionLock lock(criticalSection);
        for (const auto& event : events)
            DispatchEvent(event);
        DispatchTriggered();
        timeout = DispatchTimers();
        const std::scoped_lock listGuard(listLock);
        if (stopping)
            return;
    }
}

void EventManager::DispatchEvent(const Platform::Network::Poller::Event& event) {
    Types::Ref<Socket> socket;
    {
        const std::scoped_lock listGuard(listLock);
        // The system reuses descriptor numbers. An event polled for serial 4 must not reach a
        // newer socket that has the same number and serial 5.
        const auto found = sockets.find(event.descriptor);
        if (found == sockets.end() || found->second->serial != event.serial)
            return;  // removed since
        // This reference keeps the Socket alive when a callback removes it.
        socket = found->second;
    }
    if (socket->listening)
        socket->handler->OnAccept(socket->descriptor);
    else if (event.readable && !socket->ended)
        socket->handler->OnReadable(socket->descriptor);
    // The callback before may have removed the socket and deleted its handler, so `removed` is
    // checked again before the next call.
    if (!socket->removed && (socket->pending || (event.writable && socket->full)))
        CallOnWritable(*socket);
    if (!socket->removed && event.hungUp && !socket->ended &&
        Platform::Network::HasEnded(socket->descriptor)) {
        // Set before Watch, which then no longer asks for input, and before OnClose, which thus
        // cannot come twice.
        socket->ended = true;
        Watch(*socket);
        socket->handler->OnClose(socket->descriptor);
    }
}

void EventManager::DispatchTriggered() {
    std::vector<Types::Ref<Socket>> batch;
    {
        const std::scoped_lock listGuard(listLock);
        // Swapped out, so that handlers may trigger sockets during the walk. Those are served in
        // the next round.
        batch.swap(triggered);
    }
    for (const auto& socket : batch) {
        // DispatchEvent may have served the request already, which leaves `pending` false.
        if (!socket->removed && socket->pending)
            CallOnWritable(*socket);
    }
}

void EventManager::CallOnWritable(Socket& socket) {
    // Cleared before the call, so that a TriggerSocket during OnWritable queues another call and
    // is not lost.
    socket.pending = false;
    const bool full = socket.handler->OnWritable(socket.descriptor);
    if (!socket.removed && full != socket.full) {
        socket.full = full;
        Watch(socket);
    }
}

void EventManager::Watch(const Socket& socket) {
    poller.Watch(socket.descriptor, socket.serial, !socket.ended, socket.full);
}

int64_t EventManager::DispatchTimers() {
    constexpr int64_t never = std::numeric_limits<int64_t>::max();
    const int64_t now = Clock::GetMilliseconds();
    int64_t next = never;
    std::unique_lock listGuard(listLock);
    for (Timer* timer : timers) {
        const bool fires = timer->due <= now;
        // Counted from now, so missed calls are not made up: with a period of 50, a timer due at
        // 1050 but seen at 1057 is next due at 1107.
        if (fires)
            timer->due = now + timer->period;
        next = std::min(next, timer->due);
        if (fires) {
            listGuard.unlock();
            timer->handler->OnTimer(timer->id);
            listGuard.lock();
        }
    }
    // The clock is read again because callbacks take time. If the next timer is due at 1107 and it
    // is now 1080, the wait is 27 ms.
    return next == never ? -1 : std::max<int64_t>(next - Clock::GetMilliseconds(), 0);
}

}  // namespace Core
