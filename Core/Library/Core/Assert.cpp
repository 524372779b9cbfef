/*
 * Writes a failed condition and its place to stderr, then aborts without running destructors.
 */
#include "Core/Assert.h"

#include <cstdio>
#include <cstdlib>

namespace Core::Assert {

void Fail(const char* source, unsigned line, const char* expression) {
    std::fprintf(stderr, "%s:%u %s\n", source, line, expression);
    std::fflush(stderr);
    std::abort();
}

}  // namespace Core::Assert
