#pragma once

#include <cstdint>
#include <cstdio>

#include "Core/Types/String.h"

// Lines of text for developers, off until Initialize. Every function may be called on any thread.
//
//   [E 2024-03-07 14:05:09] Communication::Providers::SACN::Open : No socket
namespace Core::Log {

enum Level {
    information = 0,
    dump = 1,       // never suppressed, for output that is useless with gaps
    resources = 2,  // never suppressed, but counted, and written without a flush
    warning = 3,
    error = 5,
};

// Gets every line instead of the output, on the thread that writes it and under no lock.
class Sink {
public:
    virtual ~Sink() = default;
    virtual void OnLine(int level, const Types::String& category, const Types::String& message) = 0;
};

// Starts the log on an output that stays open, or on a sink, until Shutdown.
void Initialize(std::FILE* output, Sink* sink = nullptr);
void Shutdown();
void SetQuiet(bool quiet);  // drops everything below a warning

// The category is the qualified name of the writing function.
void Write(int level, const Types::String& category, const Types::String& message);

// Prints a line on the standard output, also while the log is off.
void WriteDebugOutput(const Types::String& text);

// Lets 30 lines pass in two seconds, then a notice, then nothing. A line more severe than the one
// that began the two seconds begins them anew, so that no error drowns in information.
class FloodGuard {
public:
    enum class Verdict { pass, notice, drop };
    Verdict Admit(int level, uint32_t now);  // in milliseconds

private:
    uint32_t windowStart = 0;
    int windowLevel = 0;
    uint32_t lineCount = 0;
};

}  // namespace Core::Log
