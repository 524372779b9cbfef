/*
 * Checks that a thread carries its name in the system, cut to the room there, and that Run is left
 * out when Initialize returns false.
 */
#include "Core/Thread.h"

#include <gtest/gtest.h>

#include <fstream>
#include <string>

namespace Core {

namespace {

class NamedThread : public Thread {
public:
    NamedThread(Types::String name, bool initialize)
        : Thread(std::move(name)), initialize(initialize) {}

    std::string systemName;
    bool hasRun = false;

private:
    bool Initialize() override {
        // The path stands for the thread that opens it, so this gives the right name only when
        // read on the new thread.
        std::getline(std::ifstream("/proc/thread-self/comm"), systemName);
        return initialize;
    }
    void Run() override { hasRun = true; }

    bool initialize;
};

}  // namespace

TEST(ThreadTests, TakesAsMuchOfItsNameAsTheSystemHolds) {
    // Linux keeps 15 bytes of a name. In the last case the two bytes of the accented letter would
    // be the 15th and 16th, so it is dropped whole instead of being cut in half.
    const struct {
        Types::String name;
        const char* systemName;
    } cases[] = {
        {U"Short", "Short"},
        {U"Exactly 15 long", "Exactly 15 long"},
        {U"Concurrency Worker Thread", "Concurrency Wor"},
        {U"Fourteen bytes\u00E9", "Fourteen bytes"},
    };
    for (const auto& [name, systemName] : cases) {
        NamedThread thread(name, true);
        ASSERT_TRUE(thread.Start());
        thread.Join();
        EXPECT_TRUE(thread.hasRun);
        EXPECT_EQ(thread.systemName, systemName);
    }
}

TEST(ThreadTests, DoesNotRunWhenItsInitializationFails) {
    NamedThread thread(U"Refuses", false);
    EXPECT_FALSE(thread.Start());
    EXPECT_FALSE(thread.hasRun);
}

}  // namespace Core
