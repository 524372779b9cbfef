#pragma once

#include <cstdint>

namespace Platform::System {

// Names the calling thread in debuggers and process lists. The system shows the first 15 bytes.
void SetThreadName(const char* utf8);

// Processors that this process may run on.
uint32_t GetLogicalProcessorCount();
// The same, with the processors that share one core counted once.
uint32_t GetProcessorCoreCount();

}  // namespace Platform::System
