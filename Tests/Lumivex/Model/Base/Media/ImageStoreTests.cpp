/*
 * Checks that an image store keeps one entry for equal pictures, however many handles use it, and
 * that a written project embeds the picture only once. The tests make small pictures of 4 by 3
 * pixels, wrap them in encoded or decoded handles tied to the fixture's store, and watch its
 * count, the shared pointers and the pixels. A picture enters the store when a handle is created
 * and leaves with its last handle, so a test has to hold its handles for as long as it needs the
 * entry. Saving and loading go through one context per file, which lets a later record refer to a
 * picture embedded earlier.
 */
#include "Model/Base/Media/ImageStore.h"

#include <gtest/gtest.h>

#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Media/ImageStoredImage.h"
#include "Model/Base/Media/ImageStoredImageData.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {
namespace {

using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::IO::MemoryStreamReader;
using Core::IO::MemoryStreamWriter;
using Core::Types::Ref;
using Core::Types::Uuid;

// Only the encoded bytes and the alpha flag go into the result, so the random identifier of the
// drawn image is lost. That is what lets two calls with the same color count as the same picture.
Ref<ImageData> MakePicture(uint32_t color) {
    const Ref<Image> image = Image::Create(Uuid::CreateRandom(), 4, 3);
    std::fill_n(image->GetBgraPixels(), 12, color);
    const Ref<ImageData> encoded = image->GetImageData();
    return ImageData::Create(encoded->bytes, encoded->keepAlpha);
}

class ImageStoreTest : public testing::Test {
protected:
    const Ref<ImageStore> store{new ImageStore};
};

TEST_F(ImageStoreTest, KeepsEachPictureOnceUntilItsLastUse) {
    auto first = ImageStoredImageData::Create(MakePicture(0xFF102030), store.Get());
    auto second = ImageStoredImageData::Create(MakePicture(0xFF102030), store.Get());
    auto shown = ImageStoredImage::Create(first->GetImage(), store.Get());
    EXPECT_EQ(first->GetData(), second->GetData());
    EXPECT_EQ(store->GetCount(), 1u);
    EXPECT_EQ(first->GetImage(), shown->GetImage()) << "decoded again";

    // The decoded handle is now the only user, so the entry must outlive both encoded ones and go
    // only when that handle is cleared too.
    first = second = nullptr;
    EXPECT_EQ(store->GetCount(), 1u);
    EXPECT_EQ(shown->GetImage()->GetBgraPixels()[0], 0xFF102030u);
    shown = nullptr;
    EXPECT_EQ(store->GetCount(), 0u);
}

TEST_F(ImageStoreTest, TellsPicturesApartThatShareAnIdentifier) {
    const Ref<ImageData> white = MakePicture(0xFFFFFFFF);
    const Ref<ImageData> black = MakePicture(0xFF000000);
    // Carries the identifier of the white picture but the bytes of the black one, so a lookup by
    // identifier alone would show white.
    const Ref<ImageData> impostor(new ImageData(white->identifier, black->bytes, false));
    const auto first = ImageStoredImageData::Create(white, store.Get());
    const auto second = ImageStoredImageData::Create(impostor, store.Get());
    EXPECT_EQ(first->GetImage()->GetBgraPixels()[0], 0xFFFFFFFFu);
    EXPECT_EQ(second->GetImage()->GetBgraPixels()[0], 0xFF000000u);
    // The same clash on the way in through a decoded image, while the handles to both earlier
    // pictures are still alive.
    const auto shown =
        ImageStoredImage::Create(Image::CreateFromImageData(impostor, true), store.Get());
    EXPECT_EQ(shown->GetImage()->GetBgraPixels()[0], 0xFF000000u);
}

TEST_F(ImageStoreTest, FileHoldsEachPictureOnce) {
    const auto data = ImageStoredImageData::Create(MakePicture(0xFF00FF00), store.Get());
    const auto image = ImageStoredImage::Create(data->GetImage(), store.Get());
    Core::IO::Buffer file;
    MemoryStreamWriter writer(file);
    ProjectSerializationContext writing;
    data->Serialize(writing, writer);
    const uint32_t embedded = file.length;
    image->Serialize(writing, writer);
    // The second record is a mere reference of 17 bytes: one byte and the 16 of an identifier.
    EXPECT_EQ(file.length, embedded + 1 + 16);
    ASSERT_FALSE(writing.HasFailed());

    // A store of its own makes sure that the pictures come from the file. Both reads share the
    // context, because the second record holds no pixels and must be resolved through the first.
    const Ref<ImageStore> other(new ImageStore);
    ProjectDeserializationContext reading;
    MemoryStreamReader reader(file.data, file.length);
    const auto readData = ImageStoredImageData::Deserialize(reading, reader, other.Get());
    const auto readImage = ImageStoredImage::Deserialize(reading, reader, other.Get());
    EXPECT_EQ(readData->GetData()->identifier, data->GetData()->identifier);
    EXPECT_EQ(readImage->GetImage()->GetBgraPixels()[5], 0xFF00FF00u);
    EXPECT_EQ(other->GetCount(), 1u);
    EXPECT_EQ(reader.GetRemaining(), 0u);
}

// Spots with computed gobos took minutes to save. What is written into the pixels afterwards tells
// a second encoding from the first.
TEST_F(ImageStoreTest, ComputedPictureIsEncodedOnceForAllWhoShowIt) {
    const Ref<Image> gobo = Image::Create(Uuid::CreateRandom(), 4, 3);
    const auto first = ImageStoredImage::Create(gobo, store.Get());
    const auto encoded = store->GetImageData(gobo->identifier)->bytes;
    gobo->GetBgraPixels()[0] = 0xFFFFFFFF;
    const auto second = ImageStoredImage::Create(gobo, store.Get());
    EXPECT_EQ(store->GetCount(), 1u);

    Core::IO::Buffer file;
    MemoryStreamWriter writer(file);
    ProjectSerializationContext context;
    first->Serialize(context, writer);
    // The encoded bytes close the record, so its tail is compared with the encoding taken before
    // the pixel changed.
    EXPECT_TRUE(
        std::ranges::equal(std::span(file.data, file.length).last(encoded.GetCount()), encoded));
}

TEST_F(ImageStoreTest, MissingAndBrokenPicturesAreNoErrors) {
    // Read as a record, this is the byte 1 and an identifier that starts with 2, 3. No picture
    // with that identifier was embedded before, so the result is empty, yet the context has not
    // failed.
    const uint8_t elsewhere[17] = {1, 2, 3};
    MemoryStreamReader reader(elsewhere, sizeof elsewhere);
    ProjectDeserializationContext reading;
    EXPECT_FALSE(ImageStoredImageData::Deserialize(reading, reader, store.Get()));
    EXPECT_FALSE(reading.HasFailed());

    // Here the same bytes serve as picture data. They cannot be decoded, so the handle exists and
    // keeps its data while its image stays empty.
    Core::Types::Collections::ValBuffer<uint8_t> noise;
    noise.AppendRange(elsewhere, sizeof elsewhere);
    const auto broken = ImageStoredImageData::Create(ImageData::Create(noise, false), store.Get());
    EXPECT_FALSE(broken->GetImage());
    EXPECT_FALSE(store->FindImage(broken->GetData()->identifier));
}

}  // namespace
}  // namespace Model::Base
