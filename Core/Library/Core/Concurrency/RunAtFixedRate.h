#pragma once

#include <cstdint>
#include <functional>

namespace Core::Concurrency {

// Calls `pass` on this thread `rate` times a second until it returns false, the first time at once.
// Passes are spaced from start to start; after one that takes too long the next follows at once,
// and missed ones are not made up.
void RunAtFixedRate(uint32_t rate, std::function<bool()> pass);

}  // namespace Core::Concurrency
