#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Platform::System {

// File names are bytes to the system and UTF-32 text to the program. A byte that is no valid UTF-8
// becomes U+DC80 to U+DCFF and turns back into itself, so that every name can be opened.
std::string EncodePath(std::u32string_view path);
std::u32string DecodePath(std::string_view path);

// An open file for reading. Other readers may share it; whoever is writing it may not.
class InputFile {
public:
    InputFile() = default;
    InputFile(const InputFile&) = delete;
    InputFile& operator=(const InputFile&) = delete;
    ~InputFile() { Close(); }

    bool Open(std::u32string_view path);  // regular files only
    bool IsOpen() const { return handle != -1; }
    void Close();

    uint64_t GetSize() const;  // 0 when it cannot be told
    // Fewer bytes than asked for only at the end of the file or when reading fails.
    size_t Read(void* data, size_t length);
    bool Seek(uint64_t position);

private:
    int handle = -1;
};

// A file that is being written. Until Commit has succeeded, what stood at the path before stays as
// it was: an existing file is replaced in one step by a new one that grows beside it.
//
//   at the path       lock    held until all is written, so that no other instance reads or writes
//   beside the path   output  receives the bytes; the same file as lock where that was empty or new
class OutputFile {
public:
    OutputFile() = default;
    OutputFile(const OutputFile&) = delete;
    OutputFile& operator=(const OutputFile&) = delete;
    ~OutputFile() { Discard(); }

    // False when another instance uses the file, for a directory, or without the right to write.
    bool Open(std::u32string_view path);
    bool IsOpen() const { return output != -1; }
    bool Write(const void* data, size_t length);  // after a failure nothing more is written
    bool Rewrite(uint64_t position, const void* data, size_t length);  // what was written there
    bool Commit(bool flush);  // flush: return only when the disk has everything
    // Moves what was written over another file in the same folder instead, as ReplaceFile does,
    // and nobody can take it away before. When that fails it stays at its own path.
    bool CommitOver(std::u32string_view destination);
    void Discard();

private:
    bool Finish(bool flush);
    void Close();

    std::string path;       // without symbolic links
    std::string temporary;  // empty when written at the path itself
    int lock = -1;
    int output = -1;
    bool created = false;
    bool failed = false;
};

bool IsRegularFile(std::u32string_view path);
bool IsFolder(std::u32string_view path);
bool IsWritable(std::u32string_view path);       // for this user; a folder: files may be added
uint64_t GetFileSize(std::u32string_view path);  // 0 when it cannot be told
bool DeleteFile(std::u32string_view path);
bool DeleteUnusedFile(std::u32string_view path);  // not when somebody is writing it

// The first two never touch an existing destination. A failed copy leaves nothing behind.
bool CopyFile(std::u32string_view source, std::u32string_view destination);
bool MoveFile(std::u32string_view source, std::u32string_view destination);
// Moves a file over another one in the same folder, in one step that also survives a power loss. It
// takes over the group and permissions, and is refused when this user may not write the other one.
bool ReplaceFile(std::u32string_view source, std::u32string_view destination);

// With the folders above it that are missing, all for this user alone. True when it exists already.
bool CreateFolder(std::u32string_view path);

// The names in a folder, in no particular order; empty when it cannot be read.
std::vector<std::u32string> ListFolder(std::u32string_view path);

}  // namespace Platform::System
