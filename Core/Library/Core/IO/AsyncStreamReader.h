#pragma once

#include <array>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "Core/IO/BufferedStreamReader.h"
#include "Core/Thread.h"

namespace Core::IO {

// Reads a slow source ahead on a thread of its own, up to 2 MiB:
//
//   source -> worker -> [ 256 KiB | 256 KiB | ...  ring of 8 ] -> this reader
//
// From construction to destruction only the worker uses the source. What the source says about a
// failure is read after this reader is gone.
class AsyncStreamReader : public BufferedStreamReader {
public:
    explicit AsyncStreamReader(StreamReader& source);
    ~AsyncStreamReader() override;

    bool HasFailed() const override { return sourceFailed || failed; }

protected:
    uint32_t GetSourceRemaining() override;
    uint32_t ReadFromSource(void* data, uint32_t length) override;

private:
    struct AsyncBuffer {
        std::unique_ptr<uint8_t[]> data;
        uint32_t length = 0;  // 0 marks the end of the data, or a failure
        bool failed = false;
    };
    class AsyncWorkerThread : public Thread {
    public:
        explicit AsyncWorkerThread(AsyncStreamReader& reader)
            : Thread(U"AsyncWorkerThread"), reader(reader) {}

    private:
        void Run() override { reader.ReadAhead(); }

        AsyncStreamReader& reader;
    };

    static constexpr uint32_t bufferSize = 256 * 1024;

    void ReadAhead();
    void TakeNextBuffer();

    StreamReader& source;
    std::array<AsyncBuffer, 8> buffers;
    AsyncBuffer* current = nullptr;
    uint32_t currentIndex = 0;
    uint32_t readOffset = 0;
    bool sourceFailed = false;

    std::mutex mutex;  // guards what follows; a buffer belongs to the worker until it is filled
    std::condition_variable changed;
    uint32_t filled = 0;
    bool stop = false;

    AsyncWorkerThread worker;
};

}  // namespace Core::IO
