/*
 * Checks what the log writes to a file or hands to a sink, and which lines the flood guard lets
 * pass. The log is global, so a test that initializes it must shut it down before its file or sink
 * goes away. The guard is also tested by itself, with times passed in as numbers, so that nothing
 * has to wait.
 */
#include "Core/Log.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cctype>
#include <sstream>
#include <vector>

#include "Core/Assert.h"

namespace Core::Log {
namespace {

using testing::ElementsAre;
using Verdict = FloodGuard::Verdict;

// The log writes to a file of its own while this lives.
class LogFile {
public:
    LogFile() { Initialize(file); }
    ~LogFile() {
        // The log may use the file until Shutdown, so closing comes last. Quiet mode is global and
        // would carry over into later tests.
        Shutdown();
        SetQuiet(false);
        std::fclose(file);
    }

    std::vector<std::string> GetLines() const {
        // The position is the end of what was written and so gives the size. tmpfile opens in
        // binary mode, which keeps the \r that getline then leaves at the end of each line.
        std::string content(std::ftell(file), 0);
        std::rewind(file);
        EXPECT_EQ(std::fread(content.data(), 1, content.size(), file), content.size());
        std::vector<std::string> lines;
        std::istringstream stream(content);
        for (std::string line; std::getline(stream, line);)
            lines.push_back(line);
        return lines;
    }

private:
    std::FILE* const file = std::tmpfile();
};

TEST(Log, WritesPrefixTimeCategoryAndMessage) {
    const LogFile file;
    // A raw line break would let the message start a line that looks like an entry of its own.
    Write(error, U"Here::There", U"No b\u00FChne\r\n[E forged\x1B[2J\u009B");
    Write(4, U"Here", nullptr);
    SetQuiet(true);
    Write(resources, U"Here", U"Dropped");
    Write(warning, U"Here", U"Kept");
    auto lines = file.GetLines();
    // The time takes characters 3 to 21, behind a prefix such as "[i ". Its digits differ in each
    // run and become 0.
    for (std::string& line : lines)
        for (size_t i = 3; i < std::min<size_t>(line.size(), 22); ++i)
            if (std::isdigit(static_cast<unsigned char>(line[i])))
                line[i] = '0';
    EXPECT_THAT(lines, ElementsAre("[i 0000-00-00 00:00:00] Core::Log::Initialize : Log created\r",
                                   "[E 0000-00-00 00:00:00] Here::There : No bühne\\x0D\\x0A"
                                   "[E forged\\x1B[2J\\x9B\r",
                                   "[  0000-00-00 00:00:00] Here : \r",
                                   "[! 0000-00-00 00:00:00] Here : Kept\r"));
}

TEST(Log, AnnouncesThatAFloodIsCutOff) {
    const LogFile file;
    // The line "Log created" counts too: with 29 of these it makes 30, the next one turns into the
    // notice and the last five are dropped.
    for (int i = 0; i < 35; ++i)
        Write(information, U"Here", U"Again");
    const auto lines = file.GetLines();
    ASSERT_EQ(lines.size(), 31u);
    EXPECT_EQ(lines.back(), "[>-< Log output prevented by flood protection]\r");
}

TEST(Log, GivesLinesToASink) {
    struct : Sink {
        void OnLine(int level, const Types::String&, const Types::String& message) override {
            lines.push_back(std::to_string(level) + message.ToUtf8().get());
        }
        std::vector<std::string> lines;
    } sink;
    Initialize(nullptr, &sink);
    Write(dump, U"Here", U"Heard");
    Shutdown();
    Write(error, U"Here", U"Unheard");
    EXPECT_THAT(sink.lines, ElementsAre("0Log created", "1Heard"));
}

TEST(FloodGuard, CountsWithinTwoSecondsAndBySeverity) {
    FloodGuard guard;
    // Returns the verdict on the last line only.
    const auto admit = [&guard](int count, int level, uint32_t now) {
        Verdict last{};
        for (int i = 0; i < count; ++i)
            last = guard.Admit(level, now);
        return last;
    };
    // The clock reaches 0 after 256 ms, and start + 1999 is 1743, but the unsigned difference is
    // still 1999.
    const uint32_t start = 0xFFFFFF00;  // the clock wraps within the two seconds
    EXPECT_EQ(admit(30, information, start), Verdict::pass);
    EXPECT_EQ(admit(1, information, start + 1999), Verdict::notice);
    EXPECT_EQ(admit(1, information, start + 1999), Verdict::drop);
    EXPECT_EQ(admit(1, error, start + 1999), Verdict::pass) << "opens a window at once";
    // This is 1999 ms after the error and still in its window. The error and 1, 27 and 1 lines
    // make 30 at most; the 100 resources then run past the one place where a notice is given.
    EXPECT_EQ(admit(1, information, start + 3998), Verdict::pass);
    EXPECT_EQ(admit(27, information, start + 3998), Verdict::pass);
    EXPECT_EQ(admit(100, dump, start + 3998), Verdict::pass) << "dumps do not count";
    EXPECT_EQ(admit(1, information, start + 3998), Verdict::pass);
    EXPECT_EQ(admit(100, resources, start + 3998), Verdict::pass) << "these pass and count";
    EXPECT_EQ(admit(1, information, start + 3998), Verdict::drop) << "too late for the notice";
}

TEST(AssertDeathTest, NamesTheBrokenInvariant) {
    // The call runs in a child process, and the anchors allow no other error output around the
    // message.
    EXPECT_DEATH(Assert::Fail("Core/Library/Core/Types/String", 1083, "asciiString"),
                 "^Core/Library/Core/Types/String:1083 asciiString\n$");
}

}  // namespace
}  // namespace Core::Log
