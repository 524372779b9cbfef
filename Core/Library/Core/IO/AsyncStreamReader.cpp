/*
 * Passes data from a worker thread to the reading thread through a ring of buffers. ReadAhead
 * fills them in turn and counts filled up; ReadFromSource empties them in the same order and
 * counts it down, so that neither side touches a buffer the other one holds. Both wait on one
 * condition variable, and an empty buffer ends the stream.
 */
#include "Core/IO/AsyncStreamReader.h"

#include <algorithm>

namespace Core::IO {

AsyncStreamReader::AsyncStreamReader(StreamReader& source)
    : BufferedStreamReader(8 * 1024), source(source), worker(*this) {
    failed = !worker.Start();
}

// A worker in the middle of ReadSome finishes that read first, so this can take as long as the
// source does.
AsyncStreamReader::~AsyncStreamReader() {
    {
        std::lock_guard lock(mutex);
        stop = true;
    }
    changed.notify_one();
    worker.Join();
}

void AsyncStreamReader::ReadAhead() {
    for (uint32_t index = 0;; index = (index + 1) % buffers.size()) {
        {
            std::unique_lock lock(mutex);
            changed.wait(lock, [&] { return filled < buffers.size() || stop; });
            if (stop)
                return;
        }
        AsyncBuffer& buffer = buffers[index];
        if (!buffer.data)
            buffer.data = std::make_unique_for_overwrite<uint8_t[]>(bufferSize);
        buffer.length = source.ReadSome(buffer.data.get(), bufferSize);
        buffer.failed = source.HasFailed();
        // Whatever came along with the failure is dropped, because only an empty buffer ends the
        // stream.
        if (buffer.failed)
            buffer.length = 0;
        const bool ended = buffer.length == 0;
        {
            std::lock_guard lock(mutex);
            ++filled;
        }
        changed.notify_one();
        if (ended)
            return;
    }
}

uint32_t AsyncStreamReader::GetSourceRemaining() {
    return current && current->length == 0 ? 0 : unknown;
}

uint32_t AsyncStreamReader::ReadFromSource(void* data, uint32_t length) {
    uint32_t sum = 0;
    // The next buffer is taken as soon as one is used up, even when nothing more is wanted: only
    // then is the end of the data known with its last byte.
    for (;;) {
        if (!current)
            TakeNextBuffer();
        // The empty buffer stays current, so later calls return 0 at once instead of waiting for a
        // worker that has ended.
        if (current->length == 0 || sum == length)
            return sum;
        const uint32_t count = std::min(current->length - readOffset, length - sum);
        std::memcpy(static_cast<uint8_t*>(data) + sum, current->data.get() + readOffset, count);
        readOffset += count;
        sum += count;
        if (readOffset == current->length) {
            current = nullptr;
            {
                std::lock_guard lock(mutex);
                --filled;
            }
            changed.notify_one();
        }
    }
}

void AsyncStreamReader::TakeNextBuffer() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [&] { return filled > 0; });
    current = &buffers[currentIndex];
    currentIndex = (currentIndex + 1) % buffers.size();
    readOffset = 0;
    sourceFailed = current->failed;
}

}  // namespace Core::IO
