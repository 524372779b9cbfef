#include "Platform/System/Process.h"

#include <malloc.h>
#include <pwd.h>
#include <sys/mman.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string_view>
#include <system_error>

#include "Platform/System/Files.h"

namespace Platform::System {

namespace {

// Relative paths in these variables mean nothing.
std::string_view GetPathVariable(const char* name) {
    const char* value = std::getenv(name);
    return value && value[0] == '/' ? value : "";
}

}  // namespace

void IgnoreBrokenPipes() {
    std::signal(SIGPIPE, SIG_IGN);
}

void PreferLargePages() {
    constexpr int pageSize = 2 << 20;
    constexpr int reserve = 512 << 20;  // addresses only, until they are written to
    const auto getEnd = [] { return reinterpret_cast<uintptr_t>(sbrk(0)); };
    // Blocks up to this size, the largest that malloc accepts, come from the reserve.
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 1 << 30);  // else the next free would give it back
    mallopt(M_TOP_PAD, reserve);
    const uintptr_t start = (getEnd() + pageSize - 1) / pageSize * pageSize;
    void* volatile block = std::malloc(pageSize);  // more than is at hand, so that malloc grows
    std::free(block);
    mallopt(M_TOP_PAD, pageSize);
    if (getEnd() > start)
        madvise(reinterpret_cast<void*>(start), getEnd() - start, MADV_HUGEPAGE);
}

std::u32string GetProgramPath() {
    std::error_code error;
    return DecodePath(std::filesystem::read_symlink("/proc/self/exe", error).native());
}

std::u32string GetHomeFolder() {
    if (const std::string_view home = GetPathVariable("HOME"); !home.empty())
        return DecodePath(home);
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? DecodePath(user->pw_dir) : U"";
}

std::u32string GetDataFolder() {
    if (const std::string_view folder = GetPathVariable("XDG_DATA_HOME"); !folder.empty())
        return DecodePath(folder);
    const std::u32string home = GetHomeFolder();
    return home.empty() ? home : home + U"/.local/share";
}

std::string GetMachineIdentifier() {
    std::string identifier;
    std::getline(std::ifstream("/etc/machine-id"), identifier);
    if (!identifier.empty())
        return identifier;
    // As in containers and minimal installations. The file system of the program stays too.
    struct statvfs system;
    return statvfs("/proc/self/exe", &system) == 0 && system.f_fsid != 0
               ? std::to_string(system.f_fsid)
               : std::string();
}

}  // namespace Platform::System
