/*
 * Writes log lines to an installed sink or, without one, to a file. Write drops what is disabled
 * or too quiet, then either hands the line to the sink or takes the lock, asks the flood guard,
 * escapes the texts and prints.
 */
#include "Core/Log.h"

#include <atomic>
#include <mutex>
#include <string>

#include "Core/Clock.h"
#include "Core/Types/DateTime.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Log {

using Types::String;

// Atomic, so that Write can turn lines away without taking the lock.
static std::atomic<bool> enabled = false, quietMode = false;
static std::atomic<Sink*> installedSink = nullptr;

static std::mutex lock;  // of all below
static std::FILE* output = nullptr;
static FloodGuard flood;

void Initialize(std::FILE* newOutput, Sink* sink) {
    {
        std::lock_guard guard(lock);
        output = newOutput;
        flood = {};
    }
    installedSink = sink;
    // Comes last, when output and sink are in place.
    enabled = true;
    Write(information, U"Core::Log::Initialize", U"Log created");
}

void Shutdown() {
    enabled = false;
    installedSink = nullptr;
    // A Write that got past the enabled test earlier finds no output once it has the lock. The
    // file itself is not closed here.
    std::lock_guard guard(lock);
    output = nullptr;
}

void SetQuiet(bool quiet) {
    quietMode = quiet;
}

// In each window 30 lines pass, the 31st yields the notice and later ones are dropped. A window
// ends after 2000 ms or at a line of higher level, so an error still shows amid a flood of lesser
// lines. The unsigned difference stays right when the clock wraps.
FloodGuard::Verdict FloodGuard::Admit(int level, uint32_t now) {
    constexpr uint32_t maxLines = 30, windowLength = 2000;
    if (now - windowStart >= windowLength || level > windowLevel) {
        windowStart = now;
        windowLevel = level;
        lineCount = 0;
    }
    if (level == dump)
        return Verdict::pass;
    // Resource lines always pass but are counted, which leaves less room for others.
    if (level == resources || lineCount < maxLines) {
        ++lineCount;
        return Verdict::pass;
    }
    return lineCount++ == maxLines ? Verdict::notice : Verdict::drop;
}

// Texts of the network must not forge lines or steer a terminal.
static String EscapeControls(const String& text) {
    const auto isControl = [](char32_t c) { return c < 0x20 || (c >= 0x7F && c < 0xA0); };
    std::u32string escaped;
    for (const char32_t c : text.View()) {
        // Two digits are enough, as control characters lie below 0xA0: a line feed becomes \x0A.
        constexpr char32_t digits[] = U"0123456789ABCDEF";
        if (isControl(c))
            escaped.append({U'\\', U'x', digits[c >> 4], digits[c & 15]});
        else
            escaped += c;
    }
    return String::FromUtf32(escaped);
}

// The caller holds the lock and has checked output.
static void WriteLine(const String& line, bool flush) {
    uint32_t size;
    const auto bytes = line.ToUtf8(&size);
    std::fwrite(bytes.get(), 1, size - 1, output);
    if (flush)
        std::fflush(output);
}

void Write(int level, const String& category, const String& message) {
    if (!enabled || (quietMode && level < warning))
        return;
    // A sink gets the texts unescaped and unlimited, and without the lock, so calls may overlap.
    if (Sink* const sink = installedSink) {
        sink->OnLine(level, category, message);
        return;
    }
    std::lock_guard guard(lock);
    if (!output)
        return;
    const auto verdict = flood.Admit(level, static_cast<uint32_t>(Clock::GetMilliseconds()));
    if (verdict == FloodGuard::Verdict::notice)
        WriteLine(U"[>-< Log output prevented by flood protection]\r\n", true);
    if (verdict != FloodGuard::Verdict::pass)
        return;
    const char* const prefix = level == information ? "[i "
                               : level == warning   ? "[! "
                               : level == error     ? "[E "
                                                    : "[  ";
    // The prefix opens the bracket that the format closes. Resource lines are not flushed at once.
    WriteLine(String::Formatter(U"{0}{1}] {2} : {3}\r\n")
                  .AddAsciiArgument(prefix)
                  .AddArgument(Types::DateTime::GetLocal().ToString())
                  .AddArgument(EscapeControls(category))
                  .AddArgument(EscapeControls(message))
                  .ToString(),
              level != resources);
}

// Goes to standard output whatever the log's settings; puts adds the line end.
void WriteDebugOutput(const String& text) {
    if (const auto bytes = text.ToUtf8())
        std::puts(bytes.get());
}

}  // namespace Core::Log
