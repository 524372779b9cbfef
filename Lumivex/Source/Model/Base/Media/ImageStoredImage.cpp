/*
 * Handles to decoded pictures, either shared through an ImageStore or held privately. A shared
 * handle stands for one counted use in the store, taken when the handle is made and given back
 * when it is destroyed. The two reading methods take an embedded picture first or an identifier to
 * look up, and end in a shared handle, a private one or null.
 */
#include "Model/Base/Media/ImageStoredImage.h"

#include "Core/IO/BlockTree.h"
#include "Model/Base/Media/ImageStore.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;

ImageStoredImage::ImageStoredImage(Ref<Image> image, ImageStore* store)
    : image(std::move(image)), store(store) {}

ImageStoredImage::~ImageStoredImage() {
    // The identifier is that of the held picture, which the store may have changed or chosen
    // itself. The use given back is the one AddImage or FindImage counted for this handle.
    if (store)
        store->ReleaseImage(image->identifier);
}

Ref<ImageStoredImage> ImageStoredImage::Create(const Ref<Image>& image, ImageStore* store) {
    if (!image)
        return {};
    if (store) {
        if (const Ref<Image> stored = store->AddImage(image))
            return new ImageStoredImage(stored, store);
    }
    // The null store matters: no use was counted, so the destructor must give none back.
    return new ImageStoredImage(image, nullptr);
}

Ref<ImageStoredImage> ImageStoredImage::Create(const Ref<ImageStoredImage>& handle,
                                               ImageStore* store) {
    if (!handle || handle->store == store)
        return handle;
    return Create(handle->image, store);
}

void ImageStoredImage::Serialize(ProjectSerializationContext& context,
                                 Core::IO::StreamWriter& writer) const {
    // This handle's own use keeps the entry in the store, so its encoded bytes can be asked for
    // there.
    const Ref<ImageData> data =
        store ? store->GetImageData(image->identifier) : image->GetImageData();
    if (!data)
        context.SetError(U"(Imagestored image) image serialisation.");
    else if (context.BeginImage(writer, data->identifier, store.Get()))
        data->Serialise(writer);
}

Ref<ImageStoredImage> ImageStoredImage::Deserialize(ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader,
                                                    ImageStore* store) {
    // 0 means that the picture itself follows; with another value only its identifier does.
    if (reader.ReadUInt8() == 0) {
        const Ref<ImageData> data = ImageData::Deserialise(context, reader);
        return data ? Create(Image::CreateFromImageData(data, true), store) : nullptr;
    }
    const Uuid identifier = reader.ReadUuid();
    if (store) {
        // FindImage has counted the use already. Going through Create would count a second one
        // that no handle gives back.
        if (const Ref<Image> image = store->FindImage(identifier))
            return new ImageStoredImage(image, store);
    }
    return Create(context.LookUpImage(identifier), store);
}

Ref<ImageStoredImage> ImageStoredImage::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                             const Core::IO::BlockTree& parent,
                                                             const String& name,
                                                             ImageStore* store) {
    const Core::IO::BlockTree* element = parent.FindChild(name);
    if (!element)
        return {};
    // An embedded picture wins; the identifier in "I" is read only without one, and means nothing
    // without a store.
    if (const Ref<Image> image = Image::Deserialise(context, *element, name))
        return Create(image, store);
    Uuid identifier;
    if (!store || !element->ReadUuid(context, U"I", identifier))
        return {};
    const Ref<Image> image = store->FindImage(identifier);
    return image ? new ImageStoredImage(image, store) : nullptr;
}

}  // namespace Model::Base
