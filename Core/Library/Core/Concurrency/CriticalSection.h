#pragma once

#include <mutex>

namespace Core::Concurrency {

// A lock that its thread may take again while it holds it.
using CriticalSection = std::recursive_mutex;

// Holds a critical section for the rest of the scope.
using CriticalSectionLock = std::lock_guard<CriticalSection>;

}  // namespace Core::Concurrency
