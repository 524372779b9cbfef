/*
 * Handles to encoded pictures, shared through an ImageStore or held privately, which are decoded
 * only on request. Each handle with a store owns one counted data use, from AddImageData or
 * FindImageData until its destructor. Writing puts out either the whole picture or its identifier,
 * and reading resolves an identifier in the store first and through the context after that.
 */
#include "Model/Base/Media/ImageStoredImageData.h"

#include "Core/IO/BlockTree.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Media/ImageStore.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;

ImageStoredImageData::ImageStoredImageData(Ref<ImageData> data, ImageStore* store)
    : data(std::move(data)), store(store) {}

ImageStoredImageData::~ImageStoredImageData() {
    // Must match the one use that was counted when this handle was made; a private copy has none.
    if (store)
        store->ReleaseImageData(data->identifier);
}

Ref<ImageStoredImageData> ImageStoredImageData::Create(const Ref<ImageData>& data,
                                                       ImageStore* store) {
    if (!data)
        return {};
    // The handle keeps what the store returns, not what was given: the identifier may differ, and
    // the destructor releases by it.
    return new ImageStoredImageData(store ? store->AddImageData(data) : data, store);
}

Ref<ImageStoredImageData> ImageStoredImageData::Create(const Ref<ImageStoredImageData>& handle,
                                                       ImageStore* store) {
    // A handle is immutable, so objects of the same store can share it, and its single use, by
    // reference.
    if (!handle || handle->store == store)
        return handle;
    return Create(handle->data, store);
}

Ref<ImageStoredImageData> ImageStoredImageData::CreateFromResource(const char* name,
                                                                   bool keepAlpha) {
    const Core::Resource::Entry* entry = Core::Resource::Find(name);
    if (!entry)
        return nullptr;
    ImageData::Bytes bytes;
    // Copies the resource's bytes into a buffer that the picture then takes over.
    bytes.AppendRange(entry->data, entry->size);
    return Create(ImageData::Create(std::move(bytes), keepAlpha), nullptr);
}

Ref<Image> ImageStoredImageData::GetImage() const {
    // The handle keeps no decoded picture, so a caller that needs the pixels repeatedly should
    // hold on to the result.
    return store ? store->Decode(*data) : Image::CreateFromImageData(data, true);
}

void ImageStoredImageData::Serialize(ProjectSerializationContext& context,
                                     Core::IO::StreamWriter& writer) const {
    // With a sink the bytes go elsewhere and the stream gets only 1 and the identifier, the form
    // Deserialize resolves by lookup. Both are written before the sink runs, so the record is
    // complete even when the sink fails and sets the error.
    if (context.ImageSink) {
        writer.WriteUInt8(1);
        writer.WriteUuid(data->identifier);
        if (!context.ImageSink(*data))
            context.SetError(
                String::FormatWithString(U"Failed to store data externally for image '{0}'.",
                                         data->identifier.ToString())
                    .ToString());
        return;
    }
    if (!context.BeginImage(writer, data->identifier, store.Get()))
        return;
    data->Serialise(writer);
}

Ref<ImageStoredImageData> ImageStoredImageData::Deserialize(ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader,
                                                            ImageStore* store) {
    if (reader.ReadUInt8() == 0)
        return Create(ImageData::Deserialise(context, reader), store);
    const Uuid identifier = reader.ReadUuid();
    if (store) {
        // The use is counted by FindImageData, so the constructor is called directly; Create would
        // count another.
        if (const Ref<ImageData> data = store->FindImageData(identifier))
            return new ImageStoredImageData(data, store);
    }
    const Ref<Image> image = context.LookUpImage(identifier);
    if (!image)
        return {};
    const Ref<ImageData> data = image->GetImageData();
    // Here the picture was found but has no encoded form, which is an error, unlike a picture not
    // found at all. Create then turns the null data into a null handle.
    if (!data)
        context.SetError(
            String::FormatWithString(U"No data for external (imagestored image data) image '{0}'.",
                                     identifier.ToString())
                .ToString());
    return Create(data, store);
}

Ref<ImageStoredImageData> ImageStoredImageData::DeserializeBlockTree(
    ProjectDeserializationContext& context, const Core::IO::BlockTree& parent, const String& name,
    ImageStore* store) {
    const Core::IO::BlockTree* element = parent.FindChild(name);
    if (!element)
        return {};
    // An embedded picture is decoded as an Image first, and only its encoded form is kept. Without
    // one, the identifier in "I" must name a picture that the store has already.
    if (const Ref<Image> image = Image::Deserialise(context, *element, name)) {
        const Ref<ImageData> data = image->GetImageData();
        if (!data)
            context.SetError(U"No data for block tree (imagestored image data) image.");
        return Create(data, store);
    }
    Uuid identifier;
    if (!store || !element->ReadUuid(context, U"I", identifier))
        return {};
    const Ref<ImageData> data = store->FindImageData(identifier);
    return data ? new ImageStoredImageData(data, store) : nullptr;
}

}  // namespace Model::Base
