#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Platform::Network {

// Lets one thread wait for many descriptors: sockets, and anything else that can be polled, such as
// a serial port.
//
// Reading is reported for as long as there is something to read, writing for as long as there is
// room, so one watches for writing only after a send that did not take everything.
class Poller {
public:
    struct Event {
        int descriptor;
        uint32_t serial;  // as given to Watch; numbers of closed descriptors are used again at once
        bool readable;
        bool writable;
        bool hungUp;  // the other end has closed; there may still be data to read
    };

    Poller();
    ~Poller();
    Poller(const Poller&) = delete;
    Poller& operator=(const Poller&) = delete;
    bool IsValid() const { return valid; }  // false when the system has no descriptors left

    // Starts to watch a descriptor or changes what is watched for; with neither it is watched no
    // more, which must come before it is closed. From any thread.
    bool Watch(int descriptor, uint32_t serial, bool read, bool write);
    void Wake();  // ends the current or the next Wait; from any thread

    // Waits until something is ready or the time has passed; -1 waits for ever. On one thread only,
    // and the events are valid until its next call.
    std::span<const Event> Wait(int64_t milliseconds);

private:
    int poll;
    int wake;
    bool valid;
    std::vector<Event> events;
};

}  // namespace Platform::Network
