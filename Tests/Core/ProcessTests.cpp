/*
 * Checks the services that the one application object and its static helpers offer: the current
 * instance, the idle handler, broken pipes, and the folders and number of the machine. Several
 * tests change or depend on state of the whole process, such as environment variables and signal
 * handling. The folder test therefore sets each variable that it relies on before it asks.
 */
#include "Core/Process.h"

#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <memory>
#include <string>

#include "Core/IO/Directory.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Core {

using Types::String;

// A second object does not replace the first. Once both have gone, the pointer has to be null
// again and not point at a dead object.
TEST(ProcessTests, OnlyTheFirstOneIsTheInstance) {
    EXPECT_EQ(Process::GetInstance(), nullptr);
    {
        Process application;
        Process other;
        EXPECT_EQ(Process::GetInstance(), &application);
    }
    EXPECT_EQ(Process::GetInstance(), nullptr);
}

TEST(ProcessTests, IdleHandlerMayClearItself) {
    Process application;
    const auto calls = std::make_shared<int>(0);
    // Clearing the handler from inside replaces the function that is still running. The counter is
    // read through the capture after that, so the captures have to outlive the call.
    application.SetIdleHandler([&application, calls] {
        application.SetIdleHandler({});
        ++*calls;
    });
    application.CallIdleHandler();
    application.CallIdleHandler();
    EXPECT_EQ(*calls, 1);
}

TEST(ProcessTests, SurvivesAClosedConnection) {
    Process application;
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    close(ends[0]);
    // Writing to a pipe without a reader raises SIGPIPE, which by default ends the process. The
    // write can return -1 only if that signal is ignored or handled.
    EXPECT_EQ(write(ends[1], "x", 1), -1);
    close(ends[1]);
}

TEST(ProcessTests, ProgramDirectoryHoldsTheProgram) {
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    EXPECT_EQ(Process().GetProgramDirectory(), String::FromUtf8(program.parent_path().c_str()));
}

TEST(ProcessTests, TheNumberOfTheMachineStays) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // a program of its own
    const auto print = [] {
        std::cerr << Process::GetSystemVolumeSerialNumber();
        std::exit(0);
    };
    // The child starts from scratch and prints its number, so a value that is merely remembered
    // within one process would not match.
    EXPECT_EXIT(print(), testing::ExitedWithCode(0),
                std::to_string(Process::GetSystemVolumeSerialNumber()));
}

TEST(ProcessTests, UserFoldersFollowTheEnvironment) {
    const TemporaryFolder home;
    setenv("HOME", home.path.c_str(), 1);
    unsetenv("XDG_DATA_HOME");
    EXPECT_EQ(Process::GetUserProfileDirectory(), String::FromUtf8(home.path.c_str()));

    // Without XDG_DATA_HOME the base is ".local/share" under HOME.
    const String folder = home.Get(".local/share/Lumivex 2024");
    EXPECT_EQ(Process::GetLocalAppDataDirectory(U"Lumivex 2024", false), folder);
    EXPECT_FALSE(IO::Directory::Exists(folder));
    // Its parents are missing too; the second time it is there.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Process::GetLocalAppDataDirectory(U"Lumivex 2024", true), folder);
        EXPECT_TRUE(IO::Directory::Exists(folder));
    }

    home.Put("file", "");
    // A regular file stands where the parent folder should be, so nothing can be created below it
    // and the result is null.
    setenv("XDG_DATA_HOME", (home / "file").c_str(), 1);
    EXPECT_EQ(Process::GetLocalAppDataDirectory(U"Lumivex 2024", true), nullptr);
    // A relative path is not valid in this variable, so the default under HOME applies again.
    setenv("XDG_DATA_HOME", "not/absolute", 1);
    EXPECT_EQ(Process::GetLocalAppDataDirectory(U"Lumivex 2024", false), folder);
}

}  // namespace Core
