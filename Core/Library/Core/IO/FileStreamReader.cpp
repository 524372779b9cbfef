#include "Core/IO/FileStreamReader.h"

#include <algorithm>

#include "Core/IO/File.h"

namespace Core::IO {

bool FileStreamReader::EnsureOpen() {
    if (!opened && !sourceFailed) {
        opened = file.OpenForReading() && file.SeekRead(0);
        sourceFailed = !opened;
        fileSize = opened ? file.GetSize() : 0;
    }
    return opened;
}

uint32_t FileStreamReader::GetSourceRemaining() {
    return EnsureOpen() ? static_cast<uint32_t>(std::min<uint64_t>(fileSize - endPosition, unknown))
                        : 0;
}

uint32_t FileStreamReader::ReadFromSource(void* data, uint32_t length) {
    length = std::min(length, GetSourceRemaining());
    if (length == 0 || sourceFailed)
        return 0;
    sourceFailed = file.Read(data, length) != length;
    return sourceFailed ? 0 : length;
}

void FileStreamReader::Seek(int32_t offset, bool absolute) {
    if (!EnsureOpen() || HasFailed())
        return;
    const auto position = static_cast<int64_t>(endPosition - (end - next));
    const int64_t target = absolute ? offset : position + offset;
    // A small gap in a sequential scan is cheaper to read over, and keeps the buffer.
    const ptrdiff_t near = std::max<ptrdiff_t>(end - next, 16 * 1024);
    if (target >= position && target <= position + near) {
        BufferedStreamReader::Seek(offset, absolute);
    } else if (target < 0 || static_cast<uint64_t>(target) > fileSize) {
        Fail();
    } else {
        DropBuffered(static_cast<uint64_t>(target));
        sourceFailed = !file.SeekRead(static_cast<uint64_t>(target));
    }
}

}  // namespace Core::IO
