#pragma once

#include <cstdint>
#include <optional>

#include "Core/ReferenceCounted.h"
#include "Core/Types/String.h"
#include "Platform/System/Files.h"

namespace Core::IO {

// A file named by its path, with one read and one write handle that open on demand. While it is
// open for writing no other instance of the program can open it.
//
// A file that is written replaces the one at its path only when Close has succeeded. A full disk or
// a crash half-way leaves the old content whole.
class File : public ReferenceCounted {
public:
    explicit File(Types::String path) : path(std::move(path)) {}
    ~File() override { Close(); }

    const Types::String& GetPath() const { return path; }

    bool OpenForReading();  // refused while this object writes the file
    // Creates or replaces the file. skipFlush: Close need not wait for the disk.
    bool OpenForWriting(std::optional<bool> skipFlush = {});
    // False when not everything that was written is in the file and on the disk, also because it
    // could not be opened for writing.
    bool Close();
    // Closes and, when that has succeeded, moves the file over another one in the same folder.
    // Nobody else can open or delete it before.
    bool CloseOver(const Types::String& destination);
    void Discard();  // what was written; the old file stays

    // On the open handles; false or short only at the end of the data or on failure.
    uint32_t Read(void* data, uint32_t length);
    bool Write(const void* data, uint64_t length);
    bool Rewrite(uint64_t position, const void* data, uint32_t length);  // what was written there
    bool SeekRead(uint64_t position);
    uint64_t GetSize() const { return input.GetSize(); }  // of the file open for reading

    static bool Exists(const Types::String& path);  // and is a regular file
    static bool Copy(const Types::String& source,
                     const Types::String& destination);  // never overwrites
    static bool Move(const Types::String& source,
                     const Types::String& destination);  // never overwrites
    // Moves the source over a file in the same folder, in one step that survives a power loss.
    static bool Replace(const Types::String& source, const Types::String& destination);
    static bool Delete(const Types::String& path);
    static bool DeleteUnused(const Types::String& path);  // not when somebody is writing it
    static uint64_t GetSize(const Types::String& path);   // 0 when it cannot be read

private:
    Types::String path;
    Platform::System::InputFile input;
    Platform::System::OutputFile output;
    bool skipFlush = false;
    bool openFailed = false;
};

}  // namespace Core::IO
