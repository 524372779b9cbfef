/*
 * Compresses in parallel while the calling thread goes on filling blocks. Write copies data into
 * the current block and submits it when it is full and more data comes; pool threads compress the
 * blocks and write them to the target in ring order. Write waits for the oldest block before
 * reusing it, which bounds the memory. A block's contents change hands with its state, which the
 * mutex guards. Only Finish completes the stream, with the final block and the checksum.
 */
#include "Core/IO/MtDeflateStreamWriter.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>

#include "Core/Concurrency/WorkerThread.h"

namespace Core::IO {

using Concurrency::WorkerThread;

struct MtDeflateStreamWriter::Block {
    static constexpr uint32_t dictionarySize = 32 * 1024;
    static constexpr uint32_t maxLength = 1 << 20;

    ~Block() { deflateEnd(&stream); }
    void Start() {
        if (!bytes)
            bytes = std::make_unique_for_overwrite<uint8_t[]>(dictionarySize + maxLength);
        length = 0;
    }
    uint8_t* GetInput() { return bytes.get() + dictionarySize; }

    // The end of the previous block's input, then this block's own.
    std::unique_ptr<uint8_t[]> bytes;
    uint32_t length = 0;
    bool hasDictionary = false;
    bool final = false;

    z_stream stream = {};  // kept from one use to the next
    std::unique_ptr<uint8_t[]> output;
    uint32_t outputLength = 0;
    uint32_t adler = 1;

    uint32_t tasks = 0;  // counted by the pool
    enum { Free, Compressing, Compressed } state = Free;
};

// There are at least two blocks, since Write copies the dictionary from the previous block into
// the next.
MtDeflateStreamWriter::MtDeflateStreamWriter(StreamWriter& target, int level)
    : target(target), level(level), blocks(std::max(2u, WorkerThread::GetPoolThreadCount())) {
    for (auto& block : blocks)
        block = std::make_unique<Block>();
    blocks[0]->Start();
    const uint8_t header[] = {0x78, static_cast<uint8_t>(level < 6 ? 0x9C : 0x5E)};
    failed = !target.Write(header, sizeof header);
}

// A block still being filled was never submitted, so without Finish its data is dropped.
MtDeflateStreamWriter::~MtDeflateStreamWriter() {
    WaitForAll();
}

bool MtDeflateStreamWriter::Write(const void* data, uint32_t length) {
    if (finished)
        failed = true;
    auto* bytes = static_cast<const uint8_t*>(data);
    while (length > 0 && !failed) {
        // A full block stays until more data comes, so Finish has one to mark as final: exactly 1
        // MiB ends in the first block, one byte more starts the second.
        if (blocks[current]->length == Block::maxLength) {
            Submit();
            const Block& previous = *blocks[current];
            current = (current + 1) % blocks.size();
            Block& next = *blocks[current];
            WaitFor(next);
            next.Start();
            // The input starts 32 KiB into bytes, so its last 32 KiB start at maxLength. The pool
            // may be compressing the previous block meanwhile, but both sides only read it.
            std::memcpy(next.bytes.get(), previous.bytes.get() + Block::maxLength,
                        Block::dictionarySize);
            next.hasDictionary = true;
        }
        Block& block = *blocks[current];
        const uint32_t count = std::min(length, Block::maxLength - block.length);
        std::memcpy(block.GetInput() + block.length, bytes, count);
        block.length += count;
        total += count;
        bytes += count;
        length -= count;
    }
    return !failed;
}

void MtDeflateStreamWriter::Finish() {
    if (finished) {
        failed = true;
        return;
    }
    finished = true;
    blocks[current]->final = true;
    Submit();
    WaitForAll();
    if (failed)
        return;
    // The Adler-32 of the uncompressed data, highest byte first.
    const uint8_t trailer[] = {static_cast<uint8_t>(adler >> 24), static_cast<uint8_t>(adler >> 16),
                               static_cast<uint8_t>(adler >> 8), static_cast<uint8_t>(adler)};
    target.Write(trailer, sizeof trailer);
    target.Flush();
    failed = target.HasFailed();
}

void MtDeflateStreamWriter::Submit() {
    Block& block = *blocks[current];
    {
        // Set before the task is queued; later it could overwrite the Compressed that the task
        // stores.
        std::lock_guard lock(mutex);
        block.state = Block::Compressing;
    }
    WorkerThread::Enqueue(&block.tasks, [this, &block] {
        Compress(block);
        std::unique_lock lock(mutex);
        block.state = Block::Compressed;
        WriteCompressed(lock);
    });
}

void MtDeflateStreamWriter::Compress(Block& block) {
    z_stream& stream = block.stream;
    constexpr int rawWindow = -15;  // without a header and trailer of its own
    constexpr int memoryLevel = 8;
    // Set up on the block's first use and only reset after that. A reset forgets the dictionary,
    // so it is set again each time.
    int result = stream.state ? deflateReset(&stream)
                              : deflateInit2(&stream, level, Z_DEFLATED, rawWindow, memoryLevel,
                                             Z_DEFAULT_STRATEGY);
    if (result == Z_OK && block.hasDictionary)
        result = deflateSetDictionary(&stream, block.bytes.get(), Block::dictionarySize);
    // A failed block still becomes Compressed and is passed over without being written, so the
    // ring keeps moving and nobody waits forever.
    if (result != Z_OK) {
        failed = true;
        return;
    }
    const auto capacity = static_cast<uint32_t>(deflateBound(&stream, Block::maxLength) + 16);
    if (!block.output)
        block.output = std::make_unique_for_overwrite<uint8_t[]>(capacity);
    stream.next_in = block.GetInput();
    stream.avail_in = block.length;
    stream.next_out = block.output.get();
    stream.avail_out = capacity;
    // A sync flush ends the output on a byte boundary without closing the deflate stream, so the
    // pieces can be joined; only the final block closes it.
    result = deflate(&stream, block.final ? Z_FINISH : Z_SYNC_FLUSH);
    // A full output buffer may mean that more was to come, so it counts as a failure.
    if (result != (block.final ? Z_STREAM_END : Z_OK) || stream.avail_in > 0 ||
        stream.avail_out == 0)
        failed = true;
    block.outputLength = capacity - stream.avail_out;
    block.adler = static_cast<uint32_t>(adler32(1, block.GetInput(), block.length));
}

// Writes the blocks whose turn has come. A thread that finds another one at it leaves its block to
// that one rather than wait, so the pool never stands still for the target.
void MtDeflateStreamWriter::WriteCompressed(std::unique_lock<std::mutex>& lock) {
    if (writing)
        return;
    writing = true;
    while (blocks[nextToWrite]->state == Block::Compressed) {
        Block& block = *blocks[nextToWrite];
        lock.unlock();
        if (!failed && !target.Write(block.output.get(), block.outputLength))
            failed = true;
        // Done before the block becomes free, since the calling thread may then reset its length.
        adler = static_cast<uint32_t>(adler32_combine(adler, block.adler, block.length));
        lock.lock();
        block.state = Block::Free;
        nextToWrite = (nextToWrite + 1) % blocks.size();
        written.notify_all();
    }
    // Cleared under the same lock as the last look at the ring, so no block compressed in between
    // is left behind.
    writing = false;
}

// The block has to be the one that was submitted first: when it is compressed, so are all before
// it, and a thread is writing them.
void MtDeflateStreamWriter::WaitFor(Block& block) {
    // A finished task may have left its block to another writer, so the state is awaited as well.
    WorkerThread::WaitForTasks(&block.tasks);
    std::unique_lock lock(mutex);
    written.wait(lock, [&] { return block.state == Block::Free; });
}

// Oldest first, as WaitFor asks for.
void MtDeflateStreamWriter::WaitForAll() {
    for (uint32_t i = 1; i <= blocks.size(); ++i)
        WaitFor(*blocks[(current + i) % blocks.size()]);
}

}  // namespace Core::IO
