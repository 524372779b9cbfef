/*
 * Measures reading small fields from a file against plain memcpy, and deflating on the worker pool
 * against zlib. Generated content feeds both: ReadFields and ReadRecords walk over it in a fixed
 * pattern and leave the copying to a callable, so the stream reader and memcpy go through
 * identical sequences. Deflating is compared twice with the same lambda, first with a single
 * stream and then with one independent stream per thread, and needs the pool started before.
 */
#include <zlib.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <random>
#include <type_traits>
#include <vector>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/IO/MtDeflateStreamWriter.h"
#include "Ratio.h"
#include "Support/TemporaryFolder.h"

using namespace Core;

namespace {

using Bytes = std::vector<uint8_t>;

// What a project mostly consists of: short texts, flags, numbers and vectors in no order.
Bytes MakeContent(size_t size) {
    // The default seed gives the same content in every run. Each 16-byte cell holds either a text
    // or four floats. The longest text, such as "Universe 999", takes 13 bytes with its
    // terminator, and what follows it in the cell stays zero.
    std::mt19937 random;
    Bytes content(size);
    const char* words[] = {"Fixture", "Layer", "Truss", "Gobo", "Scene", "Universe"};
    for (size_t i = 0; i + 16 <= size; i += 16) {
        if (random() % 2) {
            std::snprintf(reinterpret_cast<char*>(&content[i]), 16, "%s %u", words[random() % 6],
                          static_cast<unsigned>(random() % 1000));
        } else {
            const float values[] = {static_cast<float>(random() % 4000) / 100, 0, 1,
                                    static_cast<float>(random())};
            std::memcpy(&content[i], values, sizeof values);
        }
    }
    return content;
}

// Copies small fields of all sizes, one after the other, through `read`.
template <typename Read>
void ReadFields(size_t size, Read read) {
    static const uint32_t sizes[] = {4, 1, 2, 4, 4, 8, 1, 16, 4, 2, 4, 4, 4, 1, 1, 8};
    uint8_t field[16];
    size_t next = 0;
    // `next` moves on before the read, so the first field is sizes[1], one byte, and `done` grows
    // by the size just read. A cycle of 16 fields takes 68 bytes. Stopping with fewer than 16
    // bytes left keeps even the largest field inside the content.
    for (size_t done = 0; done + sizeof field <= size; done += sizes[next]) {
        next = (next + 1) % std::size(sizes);
        read(field, sizes[next]);
        Use(field);
    }
}

// The same with types that the compiler knows, so that it can make one copy out of several.
template <typename Read>
void ReadRecords(size_t size, Read read) {
    // This sum must match the reads below: the fields start at offsets 0, 4, 5, 7, 11, 15 and 23,
    // which makes 24 bytes without padding. Most of them are therefore unaligned.
    constexpr size_t recordSize = 4 + 1 + 2 + 4 + 4 + 8 + 1;
    for (size_t done = 0; done + recordSize <= size; done += recordSize) {
        uint32_t number, count;
        uint16_t channel;
        uint8_t flag, kind;
        float level;
        double time;
        // The comma operator guarantees the order from left to right, which the callables rely on
        // because they advance their position with every call.
        read(number), read(flag), read(channel), read(level), read(count), read(time), read(kind);
        Use(number), Use(flag), Use(channel), Use(level), Use(count), Use(time), Use(kind);
    }
}

bool MeasureReading() {
    const Bytes content = MakeContent(16 << 20);
    const TemporaryFolder folder;
    IO::File file(folder.Get("fields"));
    if (!file.OpenForWriting(true) || !file.Write(content.data(), content.size()) || !file.Close())
        return false;
    bool fast = PrintRatio(
        "fields of a cached file / memcpy", 3.0,
        [&] {
            IO::FileStreamReader reader(file);
            ReadFields(content.size(),
                       [&](void* field, uint32_t size) { reader.Read(field, size); });
        },
        [&] {
            const uint8_t* at = content.data();
            ReadFields(content.size(), [&](void* field, uint32_t size) {
                std::memcpy(field, at, size);
                at += size;
            });
        });
    // `&=` does not short-circuit, so the second comparison runs even if the first one failed.
    fast &= PrintRatio(
        "typed fields of a cached file / unrolled memcpy", 4.5,
        [&] {
            IO::FileStreamReader reader(file);
            ReadRecords(content.size(), [&](auto& field) {
                // decltype(field) is a reference such as uint32_t&, while ReadValue is to be given
                // the plain type.
                field = reader.ReadValue<std::remove_reference_t<decltype(field)>>();
            });
        },
        [&] {
            const uint8_t* at = content.data();
            ReadRecords(content.size(), [&](auto& field) {
                std::memcpy(&field, at, sizeof field);
                at += sizeof field;
            });
        });
    return fast;
}

void Deflate(const uint8_t* data, size_t size, int level) {
    // compressBound is the worst case for this size, so compress2 cannot run out of room. `length`
    // goes in as the capacity and comes back as the compressed size. The allocation is part of the
    // measured time.
    Bytes compressed(compressBound(size));
    uLongf length = compressed.size();
    compress2(compressed.data(), &length, data, size, level);
}

bool MeasureDeflating() {
    const Bytes content = MakeContent(32 << 20);
    constexpr int level = 3;
    Concurrency::WorkerThread::StartPool();
    // At least 1, because the content is divided by this number below.
    const uint32_t threads = std::max(1u, Concurrency::WorkerThread::GetPoolThreadCount());
    const auto ours = [&] {
        IO::Buffer target;
        IO::MemoryStreamWriter memory(target);
        IO::MtDeflateStreamWriter writer(memory, level);
        writer.Write(content.data(), static_cast<uint32_t>(content.size()));
        writer.Finish();
    };
    // A fifth on 8 cores of our own. What other programs leave of them shows in the second ratio:
    // streams that have nothing to do with each other are the best that can be had.
    bool fast = PrintRatio(
        "deflating on the worker pool / one zlib stream", 1.0, ours,
        [&] { Deflate(content.data(), content.size(), level); }, 5);
    fast &= PrintRatio(
        "deflating on the worker pool / separate streams", 1.6, ours,
        [&] {
            // The division drops a remainder smaller than the number of threads: with 6 threads a
            // part has 5,592,405 bytes and 2 of the 33,554,432 are left out.
            const size_t part = content.size() / threads;
            Concurrency::ParallelFor(
                threads, [&](uint32_t i) { Deflate(&content[i * part], part, level); }, threads);
        },
        20);
    Concurrency::WorkerThread::StopPool();
    return fast;
}

}  // namespace

int main() {
    const bool reading = MeasureReading();
    const bool deflating = MeasureDeflating();
    return reading && deflating ? 0 : 1;
}
