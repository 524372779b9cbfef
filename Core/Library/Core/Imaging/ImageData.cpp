/*
 * Builds pictures from bytes in memory, from a file or from a stream, and writes them to a stream.
 * Create, which LoadFromFile ends in, computes the identifier from the content, while Deserialise
 * takes the one that Serialise stored. Both readers give null when bytes or memory are lacking.
 */
#include "Core/Imaging/ImageData.h"

#include <algorithm>
#include <new>
#include <utility>

#include "Core/IO/File.h"
#include "Core/Types/Hash.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Imaging {

using Types::Ref;
using Types::String;
using Types::Uuid;

namespace {

// Deserialise accepts this number alone, so raising it shuts out whatever was stored under the old
// one.
constexpr uint32_t currentSchema = 1;

}  // namespace

Ref<ImageData> ImageData::Create(Bytes bytes, bool keepAlpha) {
    // Comes first, because the next line moves the bytes away.
    const Uuid identifier = MakeContentId({bytes.GetData(), bytes.GetCount()}, keepAlpha);
    return new ImageData(identifier, std::move(bytes), keepAlpha);
}

Ref<ImageData> ImageData::LoadFromFile(const String& path, bool keepAlpha) {
    IO::File file(path);
    // A file that does not open counts as empty, so one test covers both.
    const uint64_t size = file.OpenForReading() ? file.GetSize() : 0;
    if (size == 0 || size > 0xFFFFFFFF)
        return nullptr;
    Bytes bytes;
    try {
        bytes.SetCount(static_cast<uint32_t>(size));
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
    if (file.Read(bytes.GetData(), bytes.GetCount()) != bytes.GetCount())
        return nullptr;
    return Create(std::move(bytes), keepAlpha);
}

void ImageData::Serialise(IO::StreamWriter& writer) const {
    // Deserialise reads these fields in the same order, so the two must change together.
    writer.WriteUInt32(currentSchema);
    writer.WriteUuid(identifier);
    writer.WriteUInt8(keepAlpha);
    writer.WriteUInt32(bytes.GetCount());
    writer.Write(bytes.GetData(), bytes.GetCount());
}

Ref<ImageData> ImageData::Deserialise(IO::StreamingContext& context, IO::StreamReader& reader) {
    const uint32_t schema = reader.ReadUInt32();
    if (schema != currentSchema) {
        context.SetError(String::Formatter(U"Unexpected image data schema {0}.")
                             .AppendUnsigned(schema)
                             .ToString());
        return nullptr;
    }
    const Uuid identifier = reader.ReadUuid();
    const bool keepAlpha = reader.ReadUInt8() != 0;
    const uint32_t size = reader.ReadUInt32();

    // Memory grows with the bytes that arrive, whatever size is stated.
    Bytes bytes;
    try {
        while (bytes.GetCount() < size && !reader.HasFailed()) {
            const uint32_t count = bytes.GetCount();
            // Each piece doubles what is there, from 1 MiB up: 5 MiB arrive as 1, 1, 2 and 1 MiB.
            const uint32_t piece = std::min(size - count, std::max(count, 1u << 20));
            bytes.SetCount(count + piece);
            reader.Read(bytes.GetData() + count, piece);
        }
    } catch (const std::bad_alloc&) {
        context.SetError(
            String::Formatter(U"Image data {0} byte allocation.").AppendUnsigned(size).ToString());
        return nullptr;
    }
    if (reader.HasFailed())
        return nullptr;
    return new ImageData(identifier, std::move(bytes), keepAlpha);
}

Uuid ImageData::MakeContentId(std::span<const uint8_t> bytes, bool keepAlpha) {
    static const Uuid imageIdNamespace = Uuid::FromString(U"07c94369-22b2-449f-aa4f-97ad56aed71b");
    // Identifiers are stored, so another namespace, seed or order would give known pictures new
    // ones. The flag is hashed too, as the same bytes with and without alpha are different
    // pictures.
    uint32_t hash = Types::Hash::contentSeed;
    Types::Hash::AddBytes(hash, bytes.data(), bytes.size());
    Types::Hash::AddBytes(hash, &keepAlpha, 1);
    return Uuid::CreateNameBased(imageIdNamespace, hash);
}

}  // namespace Core::Imaging
