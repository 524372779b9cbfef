#pragma once

#include <cstdint>
#include <span>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::Imaging {

// A picture as it stands in a PNG, JPEG or EXR file. Projects keep pictures in this form, and know
// equal ones by their identifiers. It never changes.
class ImageData : public ReferenceCounted {
public:
    using Bytes = Types::Collections::ValBuffer<uint8_t>;

    ImageData(const Types::Uuid& identifier, Bytes bytes, bool keepAlpha)
        : identifier(identifier), bytes(std::move(bytes)), keepAlpha(keepAlpha) {}

    // With the identifier that this content always has.
    static Types::Ref<ImageData> Create(Bytes bytes, bool keepAlpha);
    // Null when the file cannot be read, is empty or has 4 GiB. Does not look at the content.
    static Types::Ref<ImageData> LoadFromFile(const Types::String& path, bool keepAlpha = false);

    // u32 schema, always 1 | identifier | u8 keepAlpha | u32 size | bytes
    void Serialise(IO::StreamWriter& writer) const;
    // Null when the context or the reader has failed.
    static Types::Ref<ImageData> Deserialise(IO::StreamingContext& context,
                                             IO::StreamReader& reader);

    static Types::Uuid MakeContentId(std::span<const uint8_t> bytes, bool keepAlpha);

    const Types::Uuid identifier;
    const Bytes bytes;
    const bool keepAlpha;  // else a PNG file is laid over white; no matter for other files
};

}  // namespace Core::Imaging
