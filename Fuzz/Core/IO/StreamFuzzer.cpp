/*
 * Feeds arbitrary bytes to a stack of stream readers and runs a small program of read operations
 * on it. One input supplies both the program and the content. Wrap can first encode the content
 * with the matching writers, so that the readers get past their format checks. Besides crashes,
 * two rules are checked in ReadBy, and breaking either aborts.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "Core/IO/BlockTree.h"
#include "Core/IO/CrcStreamReader.h"
#include "Core/IO/CrcStreamWriter.h"
#include "Core/IO/DeflateStreamWriter.h"
#include "Core/IO/InflateStreamReader.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/IO/ReadBuffer.h"

// The input is: which layers, how much of the rest are read operations, the operations, the data.
// Checksums keep random bytes from the layers above them, so the data can also be written through
// the layers first and then be damaged in one place.

using namespace Core::IO;

namespace {

// Bits of the first input byte, free to combine.
enum Layers { Checked = 1, Compressed = 2, Written = 4, Tree = 8 };

// Compresses first and checksums the result, so a reader has to undo the checksum layer first.
void Wrap(Buffer& target, uint8_t layers, const uint8_t* data, uint32_t size) {
    MemoryStreamWriter memory(target);
    CrcStreamWriter checked(memory);
    StreamWriter& below = layers & Checked ? static_cast<StreamWriter&>(checked) : memory;
    DeflateStreamWriter compressed(below, 1);
    StreamWriter& top = layers & Compressed ? static_cast<StreamWriter&>(compressed) : below;
    top.Write(data, size);
    // The upper layer finishes first, as it may still write to the one below. Without compression
    // both are the same writer, which must not be finished twice.
    top.Finish();
    if (layers & Compressed)
        below.Finish();
}

void ReadBy(const uint8_t* operations, uint32_t count, StreamReader& reader) {
    StreamingContext context;
    Core::Types::Collections::ValBuffer<uint32_t> values;
    // Operations are pairs of code and operand; an odd last byte is ignored, so 5 bytes make two
    // operations.
    for (uint32_t i = 0; i + 1 < count; i += 2) {
        const uint8_t operand = operations[i + 1];
        const uint32_t position = reader.GetPosition();
        switch (operations[i] % 9) {
            case 0:
                reader.ReadString();
                break;
            case 1:
                reader.ReadText(static_cast<TextEncoding>(operand % 4 + 1));
                break;
            case 2:
                reader.ReadLine(static_cast<TextEncoding>(operand % 4 + 1));
                break;
            case 3:
                // The operand is signed here to allow steps back: 200 becomes -56.
                reader.Seek(static_cast<int8_t>(operand), false);
                break;
            case 4:
                reader.ReadUuid();
                break;
            case 5:
                ReadBuffer(context, reader, values);
                break;
            case 6:
                // No destination is given, and the count reaches 51000, well past the end of small
                // inputs.
                reader.Read(nullptr, operand * 200u);
                break;
            case 7:
                if (auto* buffered = dynamic_cast<BufferedStreamReader*>(&reader)) {
                    // Holds the largest operand, 255.
                    uint8_t bytes[255];
                    buffered->Peek(bytes, operand);
                }
                break;
            case 8:
                // At the end, a read of zero bytes must report zero. The pointer only has to be
                // non-null, as nothing is stored.
                if (reader.GetRemaining() == 0 && reader.ReadSome(&values, 0) != 0)
                    std::abort();
                break;
        }
        // Only a seek may move the position back.
        if (operations[i] % 9 != 3 && reader.GetPosition() < position)
            std::abort();
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 4)
        return 0;
    const uint8_t layers = data[0];
    // Clamped to what follows the four header bytes: with 10 bytes of input and a count of 200, 6
    // are operations and the content is empty.
    const uint32_t operationCount = std::min<uint32_t>(data[1], static_cast<uint32_t>(size - 4));
    const uint8_t damagePlace = data[2], damage = data[3];
    const uint8_t* operations = data + 4;
    const uint8_t* content = operations + operationCount;
    auto length = static_cast<uint32_t>(data + size - content);

    Buffer written;
    if (layers & Written) {
        Wrap(written, layers, content, length);
        if (written.length > 0)
            written.data[written.length * damagePlace / 256] ^= damage;
        content = written.data;
        length = written.length;
    }
    MemoryStreamReader memory(content, length);
    // Declared out here because the reader pointer and the upper layer refer to them until the
    // end.
    std::optional<CrcStreamReader> checked;
    std::optional<InflateStreamReader> compressed;
    StreamReader* reader = &memory;
    if (layers & Checked)
        reader = &checked.emplace(*reader);
    if (layers & Compressed)
        reader = &compressed.emplace(*reader);
    // The tree is read from the start of the content; the operations go on from wherever that
    // leaves the reader.
    if (layers & Tree)
        BlockTree::ReadFromStream(*reader);
    ReadBy(operations, operationCount, *reader);
    return 0;
}
