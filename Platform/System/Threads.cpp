/*
 * Names the calling thread and counts processors, from the affinity mask and the topology that
 * Linux shows under /sys.
 */
#include "Platform/System/Threads.h"

#include <pthread.h>
#include <sched.h>

#include <fstream>
#include <set>
#include <string>
#include <thread>

namespace Platform::System {

void SetThreadName(const char* utf8) {
    // A longer name is refused altogether; cut it, but not inside a character.
    std::string name = utf8;
    // name[end] is the first byte to go. While it continues a character, the cut moves back: after
    // 14 letters, a two-byte character is dropped whole and 14 bytes stay.
    if (size_t end = 15; name.size() > end) {
        while (end > 0 && (name[end] & 0xC0) == 0x80)
            --end;
        name.resize(end);
    }
    pthread_setname_np(pthread_self(), name.c_str());
}

uint32_t GetLogicalProcessorCount() {
    return std::thread::hardware_concurrency();
}

uint32_t GetProcessorCoreCount() {
    cpu_set_t allowed;
    if (sched_getaffinity(0, sizeof allowed, &allowed) != 0)
        return GetLogicalProcessorCount();
    // Processors of one core read the same list, such as "0,4", so the set keeps it once: eight
    // processors in pairs give 4.
    std::set<std::string> cores;  // each named by the list of its processors
    for (int processor = 0; processor < CPU_SETSIZE; ++processor) {
        if (!CPU_ISSET(processor, &allowed))
            continue;
        std::ifstream file("/sys/devices/system/cpu/cpu" + std::to_string(processor) +
                           "/topology/thread_siblings_list");
        std::string siblings;
        // Without the topology a partial count would mislead, so all logical processors are
        // counted instead.
        if (!std::getline(file, siblings))
            return GetLogicalProcessorCount();
        cores.insert(siblings);
    }
    return static_cast<uint32_t>(cores.size());
}

}  // namespace Platform::System
