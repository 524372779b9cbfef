/*
 * Checks the stream classes from two sides: that writers lay out bytes as expected, and that
 * readers return the same values whether the bytes lie in memory, in a file or arrive in small
 * pieces. PiecewiseReader stands for the hard case, a source of unknown length, and is mostly run
 * beside MemoryStreamReader on the same bytes. The readers share one failure flag rule: a reader
 * that has failed stays failed and hands out zeros or nulls. Tests on files, encoding detection,
 * Buffer and ReadBuffer follow.
 */
#include <gmock/gmock.h>

#include <cstring>
#include <functional>
#include <memory>

#include "Core/IO/Buffer.h"
#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"
#include "Core/IO/FileStreamWriter.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/IO/ReadBuffer.h"
#include "Core/IO/TextFileReader.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Core::IO {
namespace {

using testing::ElementsAre;
using Types::String;
using Types::Collections::ValBuffer;

// Hands out its bytes a few at a time and does not say how many there are, as a layered stream
// does.
class PiecewiseReader : public BufferedStreamReader {
public:
    // The capacity is that of the base class's buffer, the piece the most that one read from the
    // source yields. Inside the initializers, content means the parameter, which is moved into the
    // member of that name.
    PiecewiseReader(std::string content, uint32_t capacity, uint32_t piece)
        : BufferedStreamReader(capacity), content(std::move(content)), piece(piece) {}

protected:
    // The end is known only after a read has brought nothing, not when the last byte has gone out.
    uint32_t GetSourceRemaining() override { return ended ? 0 : unknown; }
    uint32_t ReadFromSource(void* data, uint32_t length) override {
        // The smallest of what is asked, the piece and the rest. Ten bytes in pieces of 3 arrive
        // as 3, 3, 3, 1 and then 0, and that last read sets the end. The template argument brings
        // the mixed types to size_t.
        const auto count =
            static_cast<uint32_t>(std::min<size_t>({length, piece, content.size() - offset}));
        std::memcpy(data, content.data() + offset, count);
        offset += count;
        ended = count == 0;
        return count;
    }

private:
    std::string content;
    uint32_t piece;
    // Never exceeds the size of the content, so the subtraction above cannot wrap.
    size_t offset = 0;
    bool ended = false;
};

// Collects what the callback writes and returns it as a copy, since the buffer ends with this
// function. The length is passed along because the bytes may contain zeros.
std::string GetWritten(const std::function<void(StreamWriter&)>& write) {
    Buffer target;
    MemoryStreamWriter writer(target);
    write(writer);
    EXPECT_FALSE(writer.HasFailed());
    EXPECT_EQ(writer.GetPosition(), target.length);
    return {reinterpret_cast<char*>(target.data), target.length};
}

// Takes int so that values such as 0xFF need no cast, which a list of char would demand where char
// is signed. Two pointers in the braces select the range constructor, and zeros are kept.
std::string Bytes(std::initializer_list<int> values) {
    return {values.begin(), values.end()};
}

TEST(Stream, LaysOutValuesAsFilesHoldThem) {
    const Types::Uuid uuid{{0x00, 0x11, 0x22, 0x33, 0x44, 0x55, 0x66, 0x77, 0x88, 0x99, 0xAA, 0xBB,
                            0xCC, 0xDD, 0xEE, 0xFF}};
    // A string is stored as a 32-bit number and its UTF-8 bytes. The number is 0 for null and
    // otherwise the byte count plus one: 1 for the empty string, 2 for "A", and 7 for the last
    // text with its 2 + 4 bytes. This keeps null and empty apart.
    const String texts[] = {nullptr, U"", U"A", U"\u00E9\U0001F3AD"};
    const std::string content = GetWritten([&](StreamWriter& writer) {
        writer.WriteUInt8(1);
        writer.WriteUInt16(0x0203);
        writer.WriteUInt32(0x04050607);
        writer.WriteUuid(uuid);
        for (const String& text : texts)
            writer.WriteString(text);
        writer.WriteVector3({1, -2, 0});
        // A null text adds no bytes. The next one is written as 0xE9 with a zero after it, and the
        // UTF-8 text as its two bytes without one.
        writer.WriteUcs1Text(nullptr);
        writer.WriteUcs1Text(U"\u00E9");
        writer.WriteUtf8Text(U"\u00E9");
    });
    // Numbers are little-endian, 0x0203 becoming 3, 2, whereas the UUID keeps its bytes in order.
    // The floats 1 and -2 are 0x3F800000 and 0xC0000000.
    EXPECT_EQ(content,
              Bytes({1, 3, 2, 7, 6, 5, 4}) +
                  Bytes({0x00, 0x11, 0x22, 0x33, 0x44, 0x55, 0x66, 0x77, 0x88, 0x99, 0xAA, 0xBB,
                         0xCC, 0xDD, 0xEE, 0xFF}) +
                  Bytes({0,   0, 0, 0, 1, 0,    0,    0,    2,    0,    0,   0,
                         'A', 7, 0, 0, 0, 0xC3, 0xA9, 0xF0, 0x9F, 0x8E, 0xAD}) +
                  Bytes({0, 0, 0x80, 0x3F, 0, 0, 0, 0xC0, 0, 0, 0, 0, 0xE9, 0, 0xC3, 0xA9}));

    MemoryStreamReader memory(content.data(), static_cast<uint32_t>(content.size()));
    // The UUID fills the buffer of 16 exactly and has to be put together from several pieces.
    PiecewiseReader pieces(content, 16, 3);
    for (StreamReader* reader :
         {static_cast<StreamReader*>(&memory), static_cast<StreamReader*>(&pieces)}) {
        EXPECT_EQ(reader->ReadUInt8(), 1);
        EXPECT_EQ(reader->ReadUInt16(), 0x0203);
        EXPECT_EQ(reader->ReadUInt32(), 0x04050607u);
        EXPECT_EQ(reader->ReadUuid(), uuid);
        for (const String& text : texts)
            EXPECT_EQ(reader->ReadString(), text);
        // A null target skips bytes: 12 of the vector and 4 of the texts behind it.
        EXPECT_EQ(reader->Read(nullptr, 16), 16u);
        // Finding nothing left is no failure, even for the reader that must try its source to find
        // out.
        EXPECT_EQ(reader->GetRemaining(), 0u);
        EXPECT_FALSE(reader->HasFailed());
        EXPECT_EQ(reader->GetPosition(), content.size());
        // A value other than zero shows that a read past the end clears its target, so callers
        // never see stale data.
        uint32_t value = 77;
        EXPECT_EQ(reader->Read(&value, 4), 0u);
        EXPECT_EQ(value, 0u);
        EXPECT_TRUE(reader->HasFailed());
        EXPECT_EQ(reader->ReadString(), nullptr);
        EXPECT_TRUE(reader->ReadUuid().IsNil());
    }
}

std::vector<String> ReadLines(StreamReader& reader, TextEncoding encoding) {
    std::vector<String> lines;
    // Null ends the loop, not emptiness: an empty line is a string of length zero and has to be
    // collected.
    for (String line; !(line = reader.ReadLine(encoding)).IsNull();)
        lines.push_back(line);
    return lines;
}

// Puts a zero after each byte, which makes little-endian 16-bit text of characters below 0x100.
std::string Widen(const std::string& text) {
    std::string wide;
    for (const char c : text)
        wide.append({c, 0});
    return wide;
}

TEST(Stream, ReadsLinesWhateverEndsThem) {
    struct Case {
        std::string text;
        std::vector<String> lines;
    };
    // A carriage return, a line feed or the two together end one line, so "\r\r\n\n" holds three
    // empty lines. An ending at the very end of the text starts no further line. The long line
    // exceeds the buffer of 8 and has to be gathered over several fills.
    const Case cases[] = {
        {"a\r\nb\rc\n\nd", {U"a", U"b", U"c", U"", U"d"}},
        {"a\n", {U"a"}},
        {"a\r", {U"a"}},
        {"a\r\n", {U"a"}},
        {"\r\r\n\n", {U"", U"", U""}},
        {"a line longer than the buffer\r\nb", {U"a line longer than the buffer", U"b"}},
        {"", {}},
    };
    for (const Case& c : cases) {
        for (const auto encoding :
             {TextEncoding::Ucs1, TextEncoding::Utf8, TextEncoding::Utf16, TextEncoding::Ucs2}) {
            const std::string bytes = GetUnitSize(encoding) == 1 ? c.text : Widen(c.text);
            MemoryStreamReader memory(bytes.data(), static_cast<uint32_t>(bytes.size()));
            EXPECT_EQ(ReadLines(memory, encoding), c.lines);
            EXPECT_FALSE(memory.HasFailed());
            // Pieces of 1 part the two characters of a line ending and the two bytes of a wide
            // character; 100 is more than the buffer holds.
            for (const uint32_t piece : {1, 3, 100}) {
                PiecewiseReader buffered(bytes, 8, piece);
                EXPECT_EQ(ReadLines(buffered, encoding), c.lines) << c.text << " by " << piece;
                // This reader learns of the end by reading into it, which sets the flag; the
                // memory reader knows its length and stays unfailed.
                EXPECT_TRUE(buffered.HasFailed());
            }
        }
    }
}

TEST(Stream, ReadsTextUpToItsZero) {
    const std::string bytes = "one" + Bytes({0}) + "tw";
    MemoryStreamReader memory(bytes.data(), static_cast<uint32_t>(bytes.size()));
    PiecewiseReader buffered(bytes, 8, 1);
    EXPECT_EQ(memory.ReadUcs1Text(), U"one");
    EXPECT_EQ(buffered.ReadUcs1Text(), U"one");
    // "tw" has no zero behind it, so both give null instead of a cut text, but only the memory
    // reader marks this as a failure.
    EXPECT_EQ(memory.ReadUtf8Text(), nullptr);
    EXPECT_EQ(buffered.ReadUtf8Text(), nullptr);
    EXPECT_TRUE(memory.HasFailed());
    EXPECT_FALSE(buffered.HasFailed());

    // The zero byte before the text's own zero belongs to two units.
    const std::string wide = "x" + Widen("\x01") + Bytes({0, 1, 0, 0, 5});
    // After the "x" the units are 01 00, 00 01 and 00 00, then a lone 5. A search for two zero
    // bytes in a row would stop one byte into the text, so the search has to go by units.
    MemoryStreamReader wideMemory(wide.data(), static_cast<uint32_t>(wide.size()));
    PiecewiseReader wideBuffered(wide, 8, 1);
    for (StreamReader* reader :
         {static_cast<StreamReader*>(&wideMemory), static_cast<StreamReader*>(&wideBuffered)}) {
        // Moves to an odd position, so units are counted from where the text starts and not from
        // the start of the stream.
        reader->Read(nullptr, 1);
        EXPECT_EQ(reader->ReadUcs2Text(), U"\u0001\u0100");
        // The single byte left is half a unit: null, and a failure for both readers.
        EXPECT_EQ(reader->ReadUcs2Text(), nullptr);
        EXPECT_TRUE(reader->HasFailed());
    }
}

TEST(Stream, PeeksAndSkipsWithoutKnowingTheLength) {
    PiecewiseReader reader("0123456789", 8, 3);
    // One more than is peeked, so that the last zero ends the string for the comparison.
    char bytes[9] = {};
    EXPECT_EQ(reader.ReadUInt8(), '0');
    // As much as the buffer holds, with one byte already used: the rest has to be gathered from
    // several pieces, and the position must stay at 1.
    EXPECT_TRUE(reader.Peek(bytes, 8));
    EXPECT_STREQ(bytes, "12345678");
    // With true the position counts from the start, with false from the current place: 7, then
    // after reading one byte 8 + 1 = 9.
    reader.Seek(7, true);
    EXPECT_EQ(reader.ReadUInt8(), '7');
    reader.Seek(1, false);
    EXPECT_EQ(reader.ReadUInt8(), '9');
    EXPECT_EQ(reader.GetRemaining(), 0u);
    EXPECT_FALSE(reader.HasFailed());
    // Stepping back fails on this source, whereas the file reader in the next test allows it.
    reader.Seek(-1, false);
    EXPECT_TRUE(reader.HasFailed());
}

TEST(Stream, SeeksInFiles) {
    const TemporaryFolder folder;
    std::string content(100'000, 0);
    // The quotient shifts the pattern by one from each block of 256 to the next, so landing in a
    // wrong block gives a wrong byte.
    for (size_t i = 0; i < content.size(); ++i)
        content[i] = static_cast<char>(i * 7 + i / 256);
    folder.Put("file", content);
    File file(folder.Get("file"));
    {
        FileStreamReader reader(file);
        // Covers long jumps both ways, a step back by the one byte just read, the last byte, and
        // the end itself, which is a valid position where ReadSome returns 0 without failing.
        for (const int position : {0, 90'000, 3, 3, 16'390, 99'999, 100'000, 50}) {
            reader.Seek(position, true);
            EXPECT_EQ(reader.GetPosition(), static_cast<uint32_t>(position));
            EXPECT_EQ(reader.GetRemaining(), content.size() - position);
            char byte = 0;
            EXPECT_EQ(reader.ReadSome(&byte, 1), position < 100'000 ? 1u : 0u);
            EXPECT_EQ(byte, position < 100'000 ? content[position] : 0);
        }
        // The last round read the byte at 50, so reading goes on at 51.
        std::string all(content.size() - 51, 0);
        EXPECT_EQ(reader.Read(all.data(), static_cast<uint32_t>(all.size())), all.size());
        EXPECT_EQ(all, content.substr(51));
        EXPECT_FALSE(reader.HasFailed());
    }
    for (const int position : {-1, 100'001, 2'000'000'000}) {
        // A new reader for each position, so one failure cannot pass for the next. The valid range
        // is 0 to 100,000, and the second value is just one beyond it.
        FileStreamReader reader(file);
        reader.Seek(position, true);
        EXPECT_TRUE(reader.HasFailed()) << position;
        EXPECT_EQ(reader.GetRemaining(), 0u);
    }
}

TEST(Stream, TellsThatAFileGotShorterFromItsEnd) {
    const TemporaryFolder folder;
    folder.Put("file", std::string(400'000, 'x'));
    File file(folder.Get("file"));
    FileStreamReader reader(file);
    EXPECT_EQ(reader.ReadUInt8(), 'x');
    // Cuts the file behind the reader's back, after it has begun with the longer one.
    std::filesystem::resize_file(folder / "file", 200'000);
    // A short count ends the loop; the flag must then tell this end from an ordinary one, or a cut
    // file would pass as complete.
    while (reader.ReadSome(nullptr, 1000) == 1000) {
    }
    EXPECT_TRUE(reader.HasFailed());
}

TEST(Stream, WritesEverythingInOrderWhateverTheSizes) {
    const TemporaryFolder folder;
    File file(folder.Get("file"));
    FileStreamWriter writer(file);
    std::string expected;
    // The sizes lie around 16,384: the first two add up to it, the third equals it, 40,000 is more
    // than twice as much. Writing nothing must succeed too.
    for (const size_t size : {1, 16'383, 16'384, 5, 40'000, 16'379, 0, 7}) {
        // The letter depends on the position, so parts that change places or get lost show in the
        // comparison.
        const std::string part(size, static_cast<char>('a' + expected.size() % 26));
        EXPECT_TRUE(writer.Write(part.data(), static_cast<uint32_t>(size)));
        expected += part;
    }
    EXPECT_EQ(writer.GetPosition(), expected.size());
    // Finish comes before Close, so that what the writer still holds reaches the file.
    writer.Finish();
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(folder.Take("file"), expected);
}

TEST(TextFileReader, FindsOutHowAFileIsEncoded) {
    struct Case {
        std::string content;
        TextEncoding encoding;
        std::vector<String> lines;
    };
    // A byte order mark decides first and does not appear in the first line. Big-endian marks are
    // recognised but unsupported. Without a mark, text that is valid UTF-8 counts as such, also
    // when empty, and everything else as one byte per character: in "caf\xE9s" the byte 0xE9 would
    // need two continuation bytes. In the long case the flaw is the very last byte, so looking at
    // the beginning is not enough.
    const Case cases[] = {
        {"\xEF\xBB\xBFx\ny", TextEncoding::Utf8, {U"x", U"y"}},
        {"\xFF\xFE" + Widen("x\ny"), TextEncoding::Utf16, {U"x", U"y"}},
        {"\xFE\xFF" + Widen("x"), TextEncoding::Unsupported, {}},
        {Bytes({0, 0, 0xFE, 0xFF, 0, 0, 0, 'x'}), TextEncoding::Unsupported, {}},
        {"plain\r\ntext", TextEncoding::Utf8, {U"plain", U"text"}},
        {"caf\xC3\xA9", TextEncoding::Utf8, {U"caf\u00E9"}},
        {"caf\xE9s", TextEncoding::Ucs1, {U"caf\u00E9s"}},
        {"na\xEFve \xA9", TextEncoding::Ucs1, {U"na\u00EFve \u00A9"}},
        {std::string(200'000, 'a') + "\xC3", TextEncoding::Ucs1, {}},
        {"", TextEncoding::Utf8, {}},
    };
    const TemporaryFolder folder;
    for (const Case& c : cases) {
        folder.Put("file", c.content);
        File file(folder.Get("file"));
        TextFileReader reader(file);
        // Has to come before GetEncoding and the first line. The lines compared below show that
        // looking ahead consumes no text.
        reader.DetectEncoding();
        EXPECT_EQ(reader.GetEncoding(), c.encoding) << c.content.substr(0, 20);
        if (c.content.size() < 1000) {
            EXPECT_EQ(ReadLines(reader, reader.GetEncoding()), c.lines) << c.content;
        }
    }
}

TEST(Buffer, GrowsByDoublingFromWhatIsAsked) {
    // Small requests are rounded up, 5 to 8 and 9 to 16, while 100 is met exactly. The first pair
    // is spelled out to give the list its element type.
    for (const auto& [asked, capacity] : {std::pair(5u, 8u), {9u, 16u}, {100u, 100u}}) {
        Buffer buffer;
        EXPECT_TRUE(buffer.Reserve(asked));
        EXPECT_EQ(buffer.capacity, capacity);
        // Declares the buffer full without writing to it. Reserve counts from the length, so
        // asking for 1 more has to grow it, and the capacity doubles.
        buffer.length = capacity;
        EXPECT_TRUE(buffer.Reserve(1));
        EXPECT_EQ(buffer.capacity, 2 * capacity);
    }
}

TEST(ReadBuffer, TakesWholeElementsAndNoMoreMemoryThanArrives) {
    const auto read = [](const std::string& bytes, auto& target) {
        StreamingContext context;
        PiecewiseReader reader(bytes, 8, 5);
        const bool result = ReadBuffer(context, reader, target);
        // The result must agree with the two flags, so that a caller may rely on any of them.
        EXPECT_EQ(result, !context.HasFailed() && !reader.HasFailed());
        return result;
    };
    ValBuffer<uint16_t> values;
    // The leading number counts bytes, not elements: 4 bytes make the two values 1 and 0x0102.
    EXPECT_TRUE(read(Bytes({4, 0, 0, 0, 1, 0, 2, 1}), values));
    EXPECT_THAT(values, ElementsAre(1, 0x102));
    // Three bytes are no whole number of 16-bit elements. The target still holds the values from
    // before and must come back empty.
    EXPECT_FALSE(read(Bytes({3, 0, 0, 0, 1, 0, 2, 1}), values));
    EXPECT_TRUE(values.IsEmpty());
    EXPECT_TRUE(read(Bytes({0, 0, 0, 0}), values));

    for (const int highest : {0x7F, 0xFF}) {
        ValBuffer<uint8_t> bytes;
        // Announces about 2 or 4 GiB and delivers 3 bytes. Memory may grow only with what arrives,
        // hence the limit of 1 MiB on the capacity afterwards.
        EXPECT_FALSE(read(Bytes({0xFF, 0xFF, 0xFF, highest, 1, 2, 3}), bytes));
        EXPECT_TRUE(bytes.IsEmpty());
        EXPECT_LE(bytes.GetCapacity(), 1u << 20);
    }
}

}  // namespace
}  // namespace Core::IO
