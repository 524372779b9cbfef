#pragma once

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <vector>

#include "Core/IO/StreamWriter.h"

namespace Core::IO {

// Compresses large data on the worker pool into one ordinary zlib stream (RFC 1950). The data is
// cut into blocks of 1 MiB that go round a ring:
//
//   being filled -> queued, compressing -> compressed, waits for its turn -> written, free again
//
// Each block may refer back to the last 32 KiB of the one before. Only one thread at a time writes
// to the target, in order. Until Finish has returned, nobody else may use the target.
class MtDeflateStreamWriter : public StreamWriter {
public:
    MtDeflateStreamWriter(StreamWriter& target, int level);
    ~MtDeflateStreamWriter() override;  // waits for the pool

    uint32_t GetPosition() const override { return total; }
    bool HasFailed() const override { return failed; }
    bool Write(const void* data, uint32_t length) override;  // fails after Finish
    void Flush() override {}                                 // compressed blocks flow by themselves
    void Finish() override;

private:
    struct Block;

    void Submit();
    void Compress(Block& block);
    void WriteCompressed(std::unique_lock<std::mutex>& lock);
    void WaitFor(Block& block);
    void WaitForAll();

    StreamWriter& target;
    const int level;
    std::vector<std::unique_ptr<Block>> blocks;
    uint32_t current = 0;
    uint32_t total = 0;
    bool finished = false;
    std::atomic<bool> failed = false;

    std::mutex mutex;  // guards the states of the blocks and what follows
    std::condition_variable written;
    bool writing = false;      // a thread is at the target, and `adler` is its own
    uint32_t nextToWrite = 0;  // index in blocks
    uint32_t adler = 1;
};

}  // namespace Core::IO
