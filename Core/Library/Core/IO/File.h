#pragma once

#include <cstdint>
#include <optional>

#include "Core/ReferenceCounted.h"
#include "Core/Types/String.h"

namespace Core::IO {

// A file named by its path, with one read and one write handle that open on demand. While it is
// open for writing no other instance of the program can open it.
class File : public ReferenceCounted {
public:
    explicit File(Types::String path);
    ~File() override;  // closes
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    const Types::String& GetPath() const { return path; }

    bool OpenForReading();
    // Creates or empties the file. skipFlush: Close need not wait for the disk.
    bool OpenForWriting(std::optional<bool> skipFlush = {});
    bool Close();  // false when what was written may not have reached the disk

    // On the open handles; false or short only at the end of the data or on failure.
    uint32_t Read(void* data, uint32_t length);
    bool Write(const void* data, uint64_t length);
    bool SeekRead(uint64_t position);

    static bool Exists(const Types::String& path);  // and is no directory
    static bool Copy(const Types::String& source,
                     const Types::String& destination);  // never overwrites
    static bool Move(const Types::String& source,
                     const Types::String& destination);  // never overwrites
    static bool Delete(const Types::String& path);
    static uint64_t GetSize(const Types::String& path);  // 0 when it cannot be read

private:
    Types::String path;
    int readHandle = -1;
    int writeHandle = -1;
    bool skipFlush = false;
};

}  // namespace Core::IO
