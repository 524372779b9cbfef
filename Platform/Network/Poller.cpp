/*
 * Waits for many descriptors with epoll. Watch registers a descriptor together with a serial, and
 * Wait hands both back with what is ready. An eventfd is watched like the others, so that Wake can
 * end a Wait from another thread; its events are consumed here and not passed on.
 */
#include "Platform/Network/Poller.h"

#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>

namespace Platform::Network {

namespace {

// A descriptor for each multicast group that is listened to soon passes the usual limit of 1,024.
bool RaiseDescriptorLimit() {
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0)
        return false;
    // A process may raise its soft limit as far as the hard one without privileges.
    limit.rlim_cur = limit.rlim_max;
    return setrlimit(RLIMIT_NOFILE, &limit) == 0;
}

}  // namespace

Poller::Poller() {
    [[maybe_unused]] static const bool raised = RaiseDescriptorLimit();
    poll = epoll_create1(EPOLL_CLOEXEC);
    wake = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    // This fails if either descriptor could not be created, so one result covers all three steps.
    valid = Watch(wake, 0, true, false);
}

Poller::~Poller() {
    close(wake);
    close(poll);
}

bool Poller::Watch(int descriptor, uint32_t serial, bool read, bool write) {
    epoll_event event{};
    event.events = (read ? EPOLLIN | EPOLLRDHUP : 0u) | (write ? EPOLLOUT : 0u);
    // The serial takes the upper half and the descriptor the lower: serial 3 and descriptor 7 make
    // 0x0000000300000007.
    event.data.u64 = uint64_t{serial} << 32 | static_cast<uint32_t>(descriptor);
    if (!event.events)
        return epoll_ctl(poll, EPOLL_CTL_DEL, descriptor, nullptr) == 0;
    // Tries to change an existing entry first; ENOENT says that the descriptor is new and has to
    // be added.
    return epoll_ctl(poll, EPOLL_CTL_MOD, descriptor, &event) == 0 ||
           (errno == ENOENT && epoll_ctl(poll, EPOLL_CTL_ADD, descriptor, &event) == 0);
}

void Poller::Wake() {
    // The counter keeps its value until it is read, so a Wake that comes before Wait is not lost.
    eventfd_write(wake, 1);
}

std::span<const Poller::Event> Poller::Wait(int64_t milliseconds) {
    // Takes at most 64 at a time; what is left over stays ready and is reported by a later call.
    std::array<epoll_event, 64> ready;
    const int count = epoll_wait(poll, ready.data(), ready.size(),
                                 static_cast<int>(std::min<int64_t>(milliseconds, INT_MAX)));
    events.clear();
    // When epoll_wait fails, as when a signal interrupts it, count is -1 and the result is empty.
    for (int i = 0; i < count; ++i) {
        const uint32_t state = ready[i].events;
        const int descriptor = static_cast<int>(ready[i].data.u64 & 0xFFFFFFFF);
        if (descriptor == wake) {
            eventfd_t ignored;
            // Sets the counter back to 0; otherwise the descriptor would stay readable and each
            // further Wait would return at once.
            eventfd_read(wake, &ignored);
            continue;
        }
        // An error is fetched by reading or writing, so it counts as both.
        events.push_back({.descriptor = descriptor,
                          .serial = static_cast<uint32_t>(ready[i].data.u64 >> 32),
                          .readable = (state & ~uint32_t{EPOLLOUT}) != 0,
                          .writable = (state & (EPOLLOUT | EPOLLERR | EPOLLHUP)) != 0,
                          .hungUp = (state & (EPOLLHUP | EPOLLRDHUP)) != 0});
    }
    return events;
}

}  // namespace Platform::Network
