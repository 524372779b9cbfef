/*
 * Creates image data from bytes, files and streams and checks which identifier and content come
 * out. Equal bytes with an equal alpha flag share an identifier, whereas a stream brings its own.
 * The round trip then damages the written buffer step by step, so its checks depend on their
 * order.
 */
#include "Core/Imaging/ImageData.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string_view>

#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Core::Imaging {

using Types::Ref;
using Types::Uuid;

namespace {

ImageData::Bytes MakeBytes(std::string_view text) {
    ImageData::Bytes bytes;
    bytes.AppendRange(reinterpret_cast<const uint8_t*>(text.data()), uint32_t(text.size()));
    return bytes;
}

}  // namespace

TEST(ImageDataTests, KnowsEqualContentByItsIdentifier) {
    const Ref<ImageData> opaque = ImageData::Create(MakeBytes("abc"), false);
    // From uuidgen --sha1.
    EXPECT_EQ(opaque->identifier.ToString(), U"4e2d9867-229c-5d93-9554-08d22972ebe6");
    // These two hold fresh results against each other, so only the fixed value above would notice
    // a change of the whole scheme.
    EXPECT_EQ(ImageData::Create(MakeBytes("abc"), false)->identifier, opaque->identifier);
    EXPECT_NE(ImageData::Create(MakeBytes("abc"), true)->identifier, opaque->identifier);
}

TEST(ImageDataTests, ReadsWhatItWrote) {
    const Uuid identifier = Uuid::CreateRandom();  // not that of the content
    IO::Buffer stream;
    IO::MemoryStreamWriter writer(stream);
    Ref<ImageData>(new ImageData(identifier, MakeBytes("abc"), true))->Serialise(writer);
    // The last 7 of the 28 bytes are the size, at offset 21, and the three bytes of content.
    ASSERT_EQ(stream.length, 28u);

    IO::StreamingContext context;
    IO::MemoryStreamReader reader(stream.data, stream.length);
    const Ref<ImageData> read = ImageData::Deserialise(context, reader);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->identifier, identifier);
    EXPECT_TRUE(read->keepAlpha);
    ASSERT_EQ(read->bytes.GetCount(), 3u);
    EXPECT_EQ(std::memcmp(read->bytes.GetData(), "abc", 3), 0);

    // A size of 4 GiB takes no more memory than there are bytes.
    std::memset(stream.data + 21, 0xFF, 4);
    IO::MemoryStreamReader huge(stream.data, stream.length);
    EXPECT_FALSE(ImageData::Deserialise(context, huge));
    // A size beyond the data fails the reader but leaves the context without an error, as the
    // message check below needs.
    EXPECT_TRUE(huge.HasFailed());
    EXPECT_FALSE(context.HasFailed());

    stream.data[0] = 2;
    IO::MemoryStreamReader newer(stream.data, stream.length);
    EXPECT_FALSE(ImageData::Deserialise(context, newer));
    EXPECT_EQ(context.GetMessage(), U"Unexpected image data schema 2.");
}

TEST(ImageDataTests, LoadsAnyFileThatIsNotEmpty) {
    const TemporaryFolder folder;
    // The bytes need not be a picture, as loading does not decode them.
    folder.Put("Picture", "abc");
    folder.Put("Empty", "");
    const Ref<ImageData> loaded = ImageData::LoadFromFile(folder.Get("Picture"));
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->identifier, ImageData::Create(MakeBytes("abc"), false)->identifier);
    EXPECT_FALSE(ImageData::LoadFromFile(folder.Get("Empty")));
    EXPECT_FALSE(ImageData::LoadFromFile(folder.Get("Missing")));
}

}  // namespace Core::Imaging
