#pragma once

#include "Core/Imaging/Image.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Model::Base {

class ImageStore;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// A picture of an object that shows it all the time: as ImageStoredImageData, but decoded.
class ImageStoredImage : public Core::ReferenceCounted {
public:
    // Without a store, and for an image that has no encoded form, it is a private copy.
    static Core::Types::Ref<ImageStoredImage> Create(
        const Core::Types::Ref<Core::Imaging::Image>& image, ImageStore* store);
    static Core::Types::Ref<ImageStoredImage> Create(
        const Core::Types::Ref<ImageStoredImage>& handle, ImageStore* store);
    ~ImageStoredImage() override;

    const Core::Types::Ref<Core::Imaging::Image>& GetImage() const { return image; }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    static Core::Types::Ref<ImageStoredImage> Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader,
                                                          ImageStore* store);
    static Core::Types::Ref<ImageStoredImage> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& parent,
        const Core::Types::String& name, ImageStore* store);

private:
    ImageStoredImage(Core::Types::Ref<Core::Imaging::Image> image, ImageStore* store);

    const Core::Types::Ref<Core::Imaging::Image> image;
    const Core::Types::Ref<ImageStore> store;  // null for a private copy
};

}  // namespace Model::Base
