/*
 * Forks a child for each call number, lets it die at that one of its write, fsync and rename
 * calls, and checks in the parent that the settings file holds the whole old or the whole new
 * text. The three functions are replaced for the entire test program, so they go on to the kernel
 * as usual while callsLeft is 0, as it stays in the parent. The counters are plain globals, of
 * which a forked child changes its own copy.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <string>

#include "Core/IO/File.h"
#include "Core/PreferencesFile.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace {

int callsLeft = 0;      // 0: live on
bool unsynced = false;  // something was written and might not outlive a power failure
int renames = 0;
bool renamedWhileOpen = false;

// Counts down to the fatal call: with callsLeft at 3, two calls give false and the third gives
// true.
bool IsLastCall() {
    return callsLeft > 0 && --callsLeft == 0;
}

bool IsOpen(const char* path) {
    // The links are compared as text and hold absolute paths, so a relative path would not be
    // found.
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
        std::error_code error;
        if (std::filesystem::read_symlink(entry, error) == path)
            return true;
    }
    return false;
}

}  // namespace

// These stand in for the system's own and end the process at one of them.

extern "C" ssize_t write(int file, const void* data, size_t length) {
    const bool last = IsLastCall();
    // Half of the last write reaches the file and leaves it torn. Calling write here instead of
    // the raw system call would recurse.
    const ssize_t written = syscall(SYS_write, file, data, last ? length / 2 : length);
    if (last)
        kill(getpid(), SIGKILL);
    unsynced = true;
    return written;
}

extern "C" int fsync(int file) {
    if (IsLastCall())
        kill(getpid(), SIGKILL);
    unsynced = false;
    return static_cast<int>(syscall(SYS_fsync, file));
}

extern "C" int rename(const char* from, const char* to) noexcept {
    // Ends in SIGABRT, which the parent can tell from the planned SIGKILL.
    if (callsLeft > 0 && unsynced)
        abort();
    if (IsLastCall())
        kill(getpid(), SIGKILL);
    ++renames;
    renamedWhileOpen = renamedWhileOpen || IsOpen(from) || IsOpen(to);
    return static_cast<int>(syscall(SYS_rename, from, to));
}

namespace Core {

using Types::Ref;
using Types::String;

namespace {

constexpr char32_t name[] = U"Text";

bool Save(const String& path, const String& text) {
    Ref<PreferencesFile> file(new PreferencesFile);
    PreferencesFile::FilePreferences(file, nullptr).SetString(name, text);
    return file->Save(path);
}

String Load(const String& path) {
    Ref<PreferencesFile> file(new PreferencesFile);
    file->Load(path);
    String text;
    PreferencesFile::FilePreferences(file, nullptr).GetString(name, text);
    return text;
}

}  // namespace

TEST(InterruptedSavesTests, LeaveAllOldOrAllNewSettings) {
    const TemporaryFolder folder;
    const String path = folder.Get("Settings.cfg");
    const String oldText = String::FromUtf32(std::u32string(50'000, U'o'));
    const String newText = String::FromUtf32(std::u32string(50'000, U'n'));
    int interrupted = 0;
    for (int call = 1;; ++call) {
        // Brings back the old text, which the round before may have replaced.
        ASSERT_TRUE(Save(path, oldText));
        const pid_t child = fork();
        if (child == 0) {
            callsLeft = call;
            // _exit skips the exit handlers and the unflushed streams that the child inherited
            // from the parent.
            _exit(Save(path, newText) ? 0 : 1);
        }
        int status;
        ASSERT_EQ(waitpid(child, &status, 0), child);
        const String text = Load(path);
        // A child that exits had fewer calls to make than its number, so each call has had its
        // turn.
        if (WIFEXITED(status)) {
            EXPECT_EQ(WEXITSTATUS(status), 0);
            EXPECT_TRUE(text == newText);
            break;
        }
        ++interrupted;
        EXPECT_EQ(WTERMSIG(status), SIGKILL) << "renamed before it was on the disk";
        EXPECT_TRUE(text == oldText || text == newText) << "interrupted at call " << call;
    }
    // Several writes, their sync, the rename and its sync.
    EXPECT_GE(interrupted, 6);
}

// Network shares may refuse to replace an open file, and some then lose the old one as well.
TEST(InterruptedSavesTests, ReplaceFilesThatAreClosed) {
    const TemporaryFolder folder;
    folder.Put("file", "old");
    IO::File file(folder.Get("file"));
    EXPECT_TRUE(file.OpenForWriting() && file.Write("new", 3));
    // Counting from here shows that it is Close that replaces the file.
    renames = 0;
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(renames, 1);
    EXPECT_FALSE(renamedWhileOpen);
    EXPECT_EQ(folder.Take("file"), "new");
}

}  // namespace Core
