/*
 * Sends generated content through the compressing and checksumming streams and compares what comes
 * back. Where possible zlib itself does the opposite step, so that a mistake shared by writer and
 * reader cannot go unnoticed. Streams are stacked, each on a reference to the one below, so the
 * lower ones are declared first and live longer, and writers are finished from the top down.
 * Further tests use full targets, damaged blocks and readers that are dropped early, and the last
 * one damages a file that went through the whole stack.
 */
#include <gmock/gmock.h>
#include <zlib.h>

#include <cstring>
#include <random>
#include <vector>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/IO/AsyncStreamReader.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/IO/MtDeflateStreamWriter.h"
#include "Support/PrintString.h"

namespace Core::IO {
namespace {

using Bytes = std::vector<uint8_t>;

constexpr uint32_t mebibyte = 1 << 20;

// Compressible in places, with repeats that reach from one block of the writers into the next.
Bytes MakeContent(size_t size) {
    // The size is the seed, so each size has the same content in every run.
    std::mt19937 random(static_cast<uint32_t>(size));
    Bytes content;
    while (content.size() < size) {
        const size_t length = std::min<size_t>(random() % 20'000 + 1, size - content.size());
        if (random() % 2 && content.size() > length) {
            // Copies from at least length and at most 29,999 bytes back, within the 32 KiB that
            // deflate can look behind. With 50,000 bytes present and a length of 20,000, the start
            // lies between 20,001 and 30,000. The second remainder keeps it from falling below the
            // beginning.
            const size_t start =
                content.size() - length - random() % 10'000 % (content.size() - length);
            // Makes room for everything first, so that the insertion does not move the bytes it
            // copies from.
            content.reserve(size);
            content.insert(content.end(), content.begin() + start,
                           content.begin() + start + length);
        } else {
            for (size_t i = 0; i < length; ++i)
                content.push_back(static_cast<uint8_t>(random()));
        }
    }
    return content;
}

Bytes GetBytes(const Buffer& buffer) {
    return {buffer.data, buffer.data + buffer.length};
}

// Passes the content in pieces of up to 3,000,000 bytes, the same in every run, to a writer built
// on memory with the given arguments. Without content there is no Write at all, and Finish alone
// must produce a valid stream.
template <typename Writer, typename... Arguments>
Bytes WriteThrough(const Bytes& content, Arguments... arguments) {
    Buffer target;
    MemoryStreamWriter memory(target);
    Writer writer(memory, arguments...);
    std::mt19937 random;
    for (size_t done = 0; done < content.size();) {
        const size_t length = std::min<size_t>(random() % 3'000'000 + 1, content.size() - done);
        EXPECT_TRUE(writer.Write(content.data() + done, static_cast<uint32_t>(length)));
        done += length;
    }
    writer.Finish();
    // Asked only after Finish, which still writes and may fail itself.
    EXPECT_FALSE(writer.HasFailed());
    // The position counts the bytes taken in, not those that reach the target.
    EXPECT_EQ(writer.GetPosition(), content.size());
    return GetBytes(target);
}

Bytes ReadAll(StreamReader& reader) {
    Bytes content;
    uint8_t piece[10'000];
    // A count of 0 stands for the end as well as for a failure, so callers that care must ask
    // HasFailed.
    while (const uint32_t count = reader.ReadSome(piece, sizeof piece))
        content.insert(content.end(), piece, piece + count);
    return content;
}

Bytes Inflate(const Bytes& compressed, size_t size) {
    // The spare byte gives zlib a buffer even for size 0, and lets a result that is one byte too
    // long show up as different.
    Bytes content(size + 1);
    uLongf length = content.size();
    EXPECT_EQ(uncompress(content.data(), &length, compressed.data(), compressed.size()), Z_OK);
    content.resize(length);
    return content;
}

TEST(MtDeflateStreamWriter, WritesOneZlibStream) {
    // Without the pool the writer has to manage on the calling thread or by its own means, with
    // the same result.
    for (const bool pool : {false, true}) {
        if (pool)
            Concurrency::WorkerThread::StartPool();
        for (const uint32_t size : {0u, 1u, mebibyte, mebibyte + 1, 10 * mebibyte + 12'345}) {
            const Bytes content = MakeContent(size);
            const Bytes compressed =
                WriteThrough<MtDeflateStreamWriter>(content, size == 1 ? 9 : 3);
            // Compared inside EXPECT_TRUE, as a mismatch would otherwise print megabytes.
            EXPECT_TRUE(Inflate(compressed, size) == content) << size;
            if (size == 0) {
                // Two bytes of header, an empty last block and the Adler-32 checksum of no data,
                // which is 1, high byte first.
                EXPECT_THAT(compressed, testing::ElementsAre(0x78, 0x9C, 3, 0, 0, 0, 0, 1));
            }
        }
        if (pool)
            Concurrency::WorkerThread::StopPool();
    }
}

// Jobs of the pool that compress in their turn must not wait for each other for ever.
TEST(MtDeflateStreamWriter, WorksOnThreadsOfThePool) {
    Concurrency::WorkerThread::StartPool();
    const Bytes content = MakeContent(2 * mebibyte + 1);
    Concurrency::ParallelFor(
        20,
        [&](uint32_t) {
            EXPECT_TRUE(Inflate(WriteThrough<MtDeflateStreamWriter>(content, 1), content.size()) ==
                        content);
        },
        20);
    Concurrency::WorkerThread::StopPool();
}

TEST(CompressedStream, ReadsEveryLevelOfZlib) {
    const Bytes content = MakeContent(300'000);
    for (int level = 0; level <= 9; ++level) {
        Bytes compressed(compressBound(content.size()));
        // Goes in as the room available and comes back as the size used, which is all that the
        // source may show.
        uLongf length = compressed.size();
        compress2(compressed.data(), &length, content.data(), content.size(), level);
        MemoryStreamReader source(compressed.data(), static_cast<uint32_t>(length));
        InflateStreamReader reader(source);
        EXPECT_TRUE(ReadAll(reader) == content);
        EXPECT_EQ(reader.GetRemaining(), 0u);
        // Reading past the end gives 0 and is no failure here, unlike with AsyncStreamReader
        // below.
        EXPECT_EQ(reader.ReadUInt32(), 0u);
        EXPECT_FALSE(reader.HasFailed());
        EXPECT_TRUE(Inflate(WriteThrough<DeflateStreamWriter>(content, level), content.size()) ==
                    content);
    }
}

// A long run of one byte is still pending inside zlib when the last compressed byte is used up.
TEST(CompressedStream, DeliversWhatIsPendingAtTheEndOfTheSource) {
    const Bytes content(5'000'000, 'x');
    const Bytes compressed = WriteThrough<DeflateStreamWriter>(content, 9);
    MemoryStreamReader source(compressed.data(), static_cast<uint32_t>(compressed.size()));
    InflateStreamReader reader(source);
    // 5,000 steps of 1,000 bytes use up the content exactly, so something must remain before each
    // of them. Null as the target skips the bytes but still counts them.
    for (uint32_t i = 0; i < content.size(); i += 1000) {
        ASSERT_GT(reader.GetRemaining(), 0u);
        ASSERT_EQ(reader.Read(nullptr, 1000), 1000u);
    }
    EXPECT_EQ(reader.GetRemaining(), 0u);
}

// A target with limited room, to make the writers above it fail at a chosen point.
class FullWriter : public MemoryStreamWriter {
public:
    FullWriter(Buffer& target, uint32_t room) : MemoryStreamWriter(target), room(room) {}
    bool HasFailed() const override { return full; }
    bool Write(const void* data, uint32_t length) override {
        // Once a write was refused all later ones are, even if they would fit. With room for 100
        // and 90 written, 10 more bytes pass, while 11 are refused as a whole.
        full = full || GetPosition() + length > room;
        return !full && MemoryStreamWriter::Write(data, length);
    }

private:
    uint32_t room;
    bool full = false;
};

TEST(CompressedStream, ReportsAFullTargetAndWritingAfterTheEnd) {
    Concurrency::WorkerThread::StartPool();
    const Bytes content = MakeContent(4 * mebibyte);
    const auto fails = [&](auto make) {
        // Only the last is large enough. The smaller ones run out at the very start, a little
        // later and in the midst of the data.
        for (const uint32_t room : {1u, 100u, mebibyte, 100 * mebibyte}) {
            Buffer target;
            FullWriter sink(target, room);
            const auto writer = make(sink);
            writer->Write(content.data(), static_cast<uint32_t>(content.size()));
            writer->Finish();
            // Neither result above is checked, because the failure may come to light in either
            // call.
            EXPECT_EQ(writer->HasFailed(), room < 100 * mebibyte) << room;
            // Finish closes the writer for good, so this must fail even where all went well
            // before.
            EXPECT_FALSE(writer->Write("x", 1));
            EXPECT_TRUE(writer->HasFailed());
        }
    };
    fails([](StreamWriter& sink) { return std::make_unique<MtDeflateStreamWriter>(sink, 1); });
    fails([](StreamWriter& sink) { return std::make_unique<DeflateStreamWriter>(sink, 1); });
    Concurrency::WorkerThread::StopPool();
}

TEST(CrcStream, LaysOutBlocksWithTheirChecksums) {
    // An empty stream is just the closing length of zero.
    EXPECT_EQ(WriteThrough<CrcStreamWriter>({}), Bytes(4, 0));
    // A block is its length, its data and its checksum, with numbers low byte first.
    EXPECT_EQ(WriteThrough<CrcStreamWriter>({'a', 'b', 'c'}),
              (Bytes{3, 0, 0, 0, 'a', 'b', 'c', 0x27, 0x01, 0x4D, 0x02, 0, 0, 0, 0}));
    const Bytes content = MakeContent(40'000);
    const Bytes written = WriteThrough<CrcStreamWriter>(content);
    // 40,000 bytes make two blocks of 16,384 and one of 7,232. Each adds 8 bytes for length and
    // checksum, and the closing zero adds 4.
    EXPECT_EQ(written.size(), content.size() + 3 * 8 + 4);
    // A full block takes 16,384 + 8 = 16,392 bytes, so the length of the third is found after two
    // of these.
    EXPECT_EQ(written[2 * 16'392] | written[2 * 16'392 + 1] << 8, 7'232);
    MemoryStreamReader source(written.data(), static_cast<uint32_t>(written.size()));
    CrcStreamReader reader(source);
    EXPECT_EQ(ReadAll(reader), content);
    EXPECT_EQ(reader.GetRemaining(), 0u);
    EXPECT_FALSE(reader.HasFailed());
    // The reader must have consumed the closing zero too.
    EXPECT_EQ(source.GetRemaining(), 0u);
}

TEST(CrcStream, StopsAtTheFirstBadBlockAndSaysWhy) {
    const Bytes content = MakeContent(40'000);
    Bytes written = WriteThrough<CrcStreamWriter>(content);
    // Takes the bytes by reference, so each call sees the damage done up to then.
    const auto read = [&written](Types::String& message) {
        MemoryStreamReader source(written.data(), static_cast<uint32_t>(written.size()));
        CrcStreamReader reader(source);
        const Bytes result = ReadAll(reader);
        message = reader.GetMessage();
        EXPECT_EQ(reader.HasFailed(), !message.IsNull());
        return result;
    };
    Types::String message;
    // Skips the first block and the length of the second, and flips a bit in the data of the
    // second. None of that block may be handed out, only the 16,384 bytes before it.
    written[16'392 + 4 + 77] ^= 1;
    EXPECT_EQ(read(message), Bytes(content.begin(), content.begin() + 16'384));
    EXPECT_TRUE(message.StartsWith(U"CRC mismatch (")) << testing::PrintToString(message);
    const uint32_t length = 0x40000000;
    std::memcpy(written.data() + 16'392, &length, sizeof length);
    EXPECT_EQ(read(message).size(), 16'384u);
    EXPECT_EQ(message, U"Unsupported block size (1073741824)");
    // Cut exactly between two blocks this looks like an ordinary end, with no message. The layer
    // above has to notice that something is missing.
    written.resize(16'392);
    EXPECT_EQ(read(message).size(), 16'384u);
    EXPECT_EQ(message, nullptr);
}

TEST(AsyncStreamReader, ReadsAheadUntilTheEndOrUntilItGoes) {
    for (const uint32_t size : {0u, 1u, 262'144u, 262'145u, 5'000'000u}) {
        const Bytes content = MakeContent(size);
        MemoryStreamReader source(content.data(), size);
        AsyncStreamReader reader(source);
        EXPECT_TRUE(ReadAll(reader) == content);
        EXPECT_EQ(reader.GetRemaining(), 0u);
        EXPECT_FALSE(reader.HasFailed());
        EXPECT_EQ(reader.ReadUInt8(), 0);
        EXPECT_TRUE(reader.HasFailed());
    }
    const Bytes content = MakeContent(5'000'000);
    MemoryStreamReader source(content.data(), static_cast<uint32_t>(content.size()));
    // Goes out of scope after one byte, probably in the midst of reading ahead. Its destructor
    // must end that before the source is destroyed.
    AsyncStreamReader left(source);
    EXPECT_EQ(left.ReadUInt8(), content[0]);
}

// The layers of a saved project.
Bytes ReadLayered(const Bytes& file, bool& sound) {
    MemoryStreamReader source(file.data(), static_cast<uint32_t>(file.size()));
    CrcStreamReader checked(source);
    InflateStreamReader inflated(checked);
    Bytes content;
    {
        // Reads ahead through both layers below, so it has to be gone before one of them is asked
        // for its state.
        AsyncStreamReader reader(inflated);
        content = ReadAll(reader);
        sound = !reader.HasFailed();
    }
    sound = sound && !checked.HasFailed();
    return content;
}

TEST(CompressedStream, RefusesAFileCutOrDamagedAnywhere) {
    Buffer target;
    const Bytes content = MakeContent(40'000);
    {
        MemoryStreamWriter memory(target);
        CrcStreamWriter checked(memory);
        MtDeflateStreamWriter writer(checked, 3);
        writer.Write(content.data(), static_cast<uint32_t>(content.size()));
        // Finishing the compressor still writes into the checksummed stream, which may only be
        // closed after that.
        writer.Finish();
        checked.Finish();
    }
    const Bytes file = GetBytes(target);
    bool sound;
    EXPECT_EQ(ReadLayered(file, sound), content);
    EXPECT_TRUE(sound);
    // The closing zero carries nothing: all blocks before it have been verified by then.
    const size_t closing = file.size() - 4;
    // Tries every byte near both ends and every 497th between. As 497 is one more than a multiple
    // of 8, the flipped bit also moves on by one with each of these steps.
    for (size_t i = 0; i < closing; i += i < 100 || i + 100 > closing ? 1 : 497) {
        Bytes damaged = file;
        damaged[i] ^= 1 << i % 8;
        ReadLayered(damaged, sound);
        EXPECT_FALSE(sound) << "damaged at " << i;
        damaged = file;
        // Keeps the bytes before i, so the first round tries an empty file.
        damaged.resize(i);
        ReadLayered(damaged, sound);
        EXPECT_FALSE(sound) << "cut at " << i;
    }
}

}  // namespace
}  // namespace Core::IO
