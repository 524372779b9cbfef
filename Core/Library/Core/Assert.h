#pragma once

namespace Core::Assert {

// Reports a broken invariant on the standard error stream and ends the process. Never for bad
// input: that is an expected failure and has a result.
[[noreturn]] void Fail(const char* source, unsigned line, const char* expression);

}  // namespace Core::Assert

// CORE_ASSERT("Core/Library/Core/IO/Buffer", dataSize < maxDataSize)
#define CORE_ASSERT(source, condition) \
    ((condition) ? void() : ::Core::Assert::Fail(source, __LINE__, #condition))
