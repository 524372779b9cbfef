#include "Platform/System/Files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <utility>

namespace Platform::System {

namespace {

constexpr char32_t firstEscape = 0xDC80;  // byte 0x80
constexpr char32_t lastEscape = 0xDCFF;   // byte 0xFF

// The character that starts at the front of `bytes` and its length; length 0 for invalid UTF-8.
struct Decoded {
    char32_t character;
    size_t length;
};

Decoded DecodeFront(std::string_view bytes) {
    const auto byte = [&](size_t index) { return static_cast<unsigned char>(bytes[index]); };
    const unsigned lead = byte(0);
    if (lead < 0x80)
        return {lead, 1};
    const size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    if (lead < 0xC2 || lead > 0xF4 || bytes.size() < length)
        return {0, 0};
    char32_t character = lead & (0x7Fu >> length);
    for (size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80)
            return {0, 0};
        character = character << 6 | (byte(i) & 0x3F);
    }
    const bool overlong = character < (length == 4 ? 0x10000u : length == 3 ? 0x800u : 0x80u);
    if (overlong || character > 0x10FFFF || (character >= 0xD800 && character <= 0xDFFF))
        return {0, 0};
    return {character, length};
}

// File systems without locks (some network shares) serve files all the same.
bool Lock(int handle, int kind) {
    return flock(handle, kind | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

// Others lock a file for an instant to move it, or to see whether anybody uses it.
bool LockSoon(int handle, int kind) {
    int attemptsLeft = 100;
    while (!Lock(handle, kind)) {
        if (--attemptsLeft == 0)
            return false;
        usleep(1000);
    }
    return true;
}

bool WriteAll(int handle, const void* data, size_t length) {
    auto* bytes = static_cast<const char*>(data);
    while (length > 0) {
        const ssize_t count = write(handle, bytes, length);
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            return false;
        bytes += count;
        length -= static_cast<size_t>(count);
    }
    return true;
}

std::string GetFolder(const std::string& path) {
    const size_t slash = path.rfind('/');
    return slash == std::string::npos ? "." : path.substr(0, slash + 1);
}

// Makes a name that was added or replaced in the file's folder last. Some file systems cannot and
// need not.
bool SyncFolder(const std::string& path) {
    const int folder = open(GetFolder(path).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder == -1)
        return true;
    const bool synced = fsync(folder) == 0 || errno == EINVAL;
    close(folder);
    return synced;
}

std::string FollowLinks(const std::string& path) {
    const std::unique_ptr<char, decltype(&free)> target(realpath(path.c_str(), nullptr), &free);
    return target ? target.get() : path;
}

// Gives a file the owner, group and permissions of the one that it replaces, as far as this user
// may: whoever shares the old file can use the new one.
void TakeOverRights(const std::string& path, const struct stat& replaced) {
    // Only root gives files away. Permissions come last, for a new group may take some of them. A
    // file system without all that refuses; there is nothing to keep then.
    [[maybe_unused]] int result = chown(path.c_str(), replaced.st_uid, replaced.st_gid);
    if (result != 0)
        result = chown(path.c_str(), uid_t(-1), replaced.st_gid);
    result = chmod(path.c_str(), replaced.st_mode & 07777);
}

bool IsSameFile(const struct stat& a, const struct stat& b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

// Gives where the file went; empty when it has stayed.
std::string MoveOver(const std::string& from, const std::string& destination) {
    const std::string to = FollowLinks(destination);
    struct stat replaced;
    if (stat(to.c_str(), &replaced) == 0) {
        if (access(to.c_str(), W_OK) != 0)
            return {};
        TakeOverRights(from, replaced);
    }
    if (rename(from.c_str(), to.c_str()) == 0)
        return to;
    // What a link means may lie on another file system. Then the file takes the link's place.
    if (errno == EXDEV && rename(from.c_str(), destination.c_str()) == 0)
        return destination;
    return {};
}

}  // namespace

std::string EncodePath(std::u32string_view path) {
    std::string bytes;
    bytes.reserve(path.size());
    for (const char32_t character : path) {
        const auto continuation = [&](int shift) {
            bytes += static_cast<char>(0x80 | (character >> shift & 0x3F));
        };
        if (character < 0x80) {
            bytes += static_cast<char>(character);
        } else if (character >= firstEscape && character <= lastEscape) {
            bytes += static_cast<char>(character - firstEscape + 0x80);
        } else if (character < 0x800) {
            bytes += static_cast<char>(0xC0 | character >> 6);
            continuation(0);
        } else if (character < 0x10000) {
            bytes += static_cast<char>(0xE0 | character >> 12);
            continuation(6);
            continuation(0);
        } else {
            bytes += static_cast<char>(0xF0 | (character >> 18 & 7));
            continuation(12);
            continuation(6);
            continuation(0);
        }
    }
    return bytes;
}

std::u32string DecodePath(std::string_view path) {
    std::u32string text;
    text.reserve(path.size());
    while (!path.empty()) {
        const Decoded front = DecodeFront(path);
        text += front.length ? front.character
                             : firstEscape + static_cast<unsigned char>(path[0]) - 0x80;
        path.remove_prefix(std::max<size_t>(front.length, 1));
    }
    return text;
}

bool InputFile::Open(std::u32string_view path) {
    Close();
    // Without O_NONBLOCK a pipe would wait for its writer.
    handle = open(EncodePath(path).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    struct stat status;
    if (handle != -1 &&
        (fstat(handle, &status) != 0 || !S_ISREG(status.st_mode) || !LockSoon(handle, LOCK_SH)))
        Close();
    if (handle != -1)
        posix_fadvise(handle, 0, 0, POSIX_FADV_SEQUENTIAL);
    return handle != -1;
}

void InputFile::Close() {
    if (handle != -1)
        close(handle);
    handle = -1;
}

uint64_t InputFile::GetSize() const {
    struct stat status;
    return fstat(handle, &status) == 0 ? static_cast<uint64_t>(status.st_size) : 0;
}

size_t InputFile::Read(void* data, size_t length) {
    size_t done = 0;
    while (done < length) {
        const ssize_t count = read(handle, static_cast<char*>(data) + done, length - done);
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            break;
        done += static_cast<size_t>(count);
    }
    return done;
}

bool InputFile::Seek(uint64_t position) {
    return lseek(handle, static_cast<off_t>(position), SEEK_SET) != -1;
}

bool OutputFile::Open(std::u32string_view name) {
    Discard();
    const std::string given = EncodePath(name);
    struct stat locked;
    struct stat current;
    int attempts = 0;
    do {
        Close();
        constexpr int flags = O_WRONLY | O_NONBLOCK | O_CLOEXEC;
        lock = open(given.c_str(), flags);
        created = lock == -1 && errno == ENOENT;
        if (created)
            lock = open(given.c_str(), flags | O_CREAT, 0666);
        if (lock == -1 || fstat(lock, &locked) != 0 || !S_ISREG(locked.st_mode) ||
            !LockSoon(lock, LOCK_EX)) {
            Close();
            return false;
        }
        // Another instance may have replaced the file between the opening and the lock. Some file
        // systems tell another identity each time, hence the limit.
    } while (++attempts < 10 &&
             (stat(given.c_str(), &current) != 0 || !IsSameFile(locked, current)));

    path = FollowLinks(given);
    failed = false;
    if (locked.st_size == 0) {
        output = lock;
        return true;
    }
    temporary = GetFolder(path) + ".~XXXXXX";
    output = mkostemp(temporary.data(), O_CLOEXEC);
    if (output == -1) {
        temporary.clear();
        Close();
        return false;
    }
    TakeOverRights(temporary, locked);
    return true;
}

bool OutputFile::Write(const void* data, size_t length) {
    failed = failed || !IsOpen() || !WriteAll(output, data, length);
    return !failed;
}

bool OutputFile::Rewrite(uint64_t position, const void* data, size_t length) {
    failed =
        failed || !IsOpen() || pwrite(output, data, length, off_t(position)) != ssize_t(length);
    return !failed;
}

bool OutputFile::Finish(bool flush) {
    // A network share may only tell when a handle is closed that it is full.
    const bool isWhole =
        !failed && IsOpen() && (!flush || fsync(output) == 0) && close(dup(output)) == 0;
    if (!isWhole)
        Discard();
    return isWhole;
}

bool OutputFile::Commit(bool flush) {
    if (!Finish(flush))
        return false;
    // Some network shares refuse to replace a file that is open, and then lose the old one as well.
    Close();
    const std::string written = std::exchange(temporary, {});
    if (!written.empty() && rename(written.c_str(), path.c_str()) != 0) {
        unlink(written.c_str());
        return false;
    }
    return !flush || SyncFolder(path);
}

bool OutputFile::CommitOver(std::u32string_view destination) {
    if (!Finish(true))
        return false;
    const std::string written = temporary.empty() ? path : std::exchange(temporary, {});
    const std::string target = EncodePath(destination);
    std::string moved = MoveOver(written, target);
    if (moved.empty()) {
        // Some network shares refuse to move a file that is open.
        Close();
        moved = MoveOver(written, target);
    }
    if (written != path) {  // an older file stands there
        if (moved.empty())
            rename(written.c_str(), path.c_str());
        else
            unlink(path.c_str());
    }
    Close();
    return !moved.empty() && SyncFolder(moved);
}

void OutputFile::Discard() {
    if (!IsOpen())
        return;
    if (!temporary.empty())
        unlink(temporary.c_str());
    else if (created)
        unlink(path.c_str());
    else if (ftruncate(output, 0) != 0)
        failed = true;
    temporary.clear();
    Close();
}

void OutputFile::Close() {
    if (output != -1 && output != lock)
        close(output);
    if (lock != -1)
        close(lock);
    output = lock = -1;
}

bool IsRegularFile(std::u32string_view path) {
    struct stat status;
    return stat(EncodePath(path).c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

bool IsFolder(std::u32string_view path) {
    struct stat status;
    return stat(EncodePath(path).c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

bool IsWritable(std::u32string_view path) {
    return access(EncodePath(path).c_str(), W_OK) == 0;
}

uint64_t GetFileSize(std::u32string_view path) {
    struct stat status;
    return stat(EncodePath(path).c_str(), &status) == 0 ? static_cast<uint64_t>(status.st_size) : 0;
}

bool DeleteFile(std::u32string_view path) {
    return unlink(EncodePath(path).c_str()) == 0;
}

bool DeleteUnusedFile(std::u32string_view path) {
    const std::string name = EncodePath(path);
    const int handle = open(name.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (handle == -1)
        return false;
    struct stat locked, current;
    const bool deleted = Lock(handle, LOCK_SH) && fstat(handle, &locked) == 0 &&
                         stat(name.c_str(), &current) == 0 && IsSameFile(locked, current) &&
                         unlink(name.c_str()) == 0;
    close(handle);
    return deleted;
}

bool CopyFile(std::u32string_view source, std::u32string_view destination) {
    InputFile input;
    struct stat status;
    if (!input.Open(source) || stat(EncodePath(source).c_str(), &status) != 0)
        return false;
    const std::string path = EncodePath(destination);
    const int output =
        open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, status.st_mode & 0777);
    if (output == -1)
        return false;
    constexpr size_t blockSize = 256 * 1024;
    const auto block = std::make_unique_for_overwrite<char[]>(blockSize);
    uint64_t left = input.GetSize();
    bool copied = true;
    while (copied && left > 0) {
        const size_t wanted = std::min<uint64_t>(left, blockSize);
        copied = input.Read(block.get(), wanted) == wanted && WriteAll(output, block.get(), wanted);
        left -= wanted;
    }
    copied = copied && fsync(output) == 0;
    copied = close(output) == 0 && copied;
    if (!copied)
        unlink(path.c_str());
    return copied;
}

bool MoveFile(std::u32string_view source, std::u32string_view destination) {
    const std::string from = EncodePath(source);
    const std::string to = EncodePath(destination);
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0)
        return true;
    // Network file systems know no such rename (EINVAL), but a link does not overwrite either.
    const bool copied = errno == EXDEV ? CopyFile(source, destination)
                                       : errno == EINVAL && link(from.c_str(), to.c_str()) == 0;
    if (!copied)
        return false;
    if (unlink(from.c_str()) == 0)
        return true;
    unlink(to.c_str());
    return false;
}

bool ReplaceFile(std::u32string_view source, std::u32string_view destination) {
    const std::string moved = MoveOver(EncodePath(source), EncodePath(destination));
    return !moved.empty() && SyncFolder(moved);
}

bool CreateFolder(std::u32string_view path) {
    const std::string folder = EncodePath(path);
    if (mkdir(folder.c_str(), 0700) == 0)
        return true;
    const size_t slash = path.rfind(U'/');
    if (errno == ENOENT && slash != path.npos && CreateFolder(path.substr(0, slash)))
        mkdir(folder.c_str(), 0700);
    // Another instance may have been quicker.
    return IsFolder(path);
}

std::vector<std::u32string> ListFolder(std::u32string_view path) {
    std::vector<std::u32string> names;
    DIR* folder = opendir(EncodePath(path).c_str());
    if (!folder)
        return names;
    while (const dirent* entry = readdir(folder)) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..")
            names.push_back(DecodePath(name));
    }
    closedir(folder);
    return names;
}

}  // namespace Platform::System
