#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Imaging/ImageData.h"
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

// A picture of an object that needs its pixels now and then: the encoded form, shared with all
// other objects of the project that show it. A project property holds it by reference.
class ImageStoredImageData : public Core::ReferenceCounted {
public:
    // Without a store the picture is a private copy.
    static Core::Types::Ref<ImageStoredImageData> Create(
        const Core::Types::Ref<Core::Imaging::ImageData>& data, ImageStore* store);
    // A private copy of a picture of the resource pack, not yet decoded. Null when there is none.
    static Core::Types::Ref<ImageStoredImageData> CreateFromResource(const char* name,
                                                                     bool keepAlpha);
    // For an object that comes to another project; the same handle when its store is this one.
    static Core::Types::Ref<ImageStoredImageData> Create(
        const Core::Types::Ref<ImageStoredImageData>& handle, ImageStore* store);
    ~ImageStoredImageData() override;

    const Core::Types::Ref<Core::Imaging::ImageData>& GetData() const { return data; }
    Core::Types::Ref<Core::Imaging::Image> GetImage() const;  // null when it cannot be decoded

    // u8 0 and the picture, or 1 and its identifier alone when the file has it already.
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null for a picture that is nowhere to be found, which is no error.
    static Core::Types::Ref<ImageStoredImageData> Deserialize(
        ProjectDeserializationContext& context, Core::IO::StreamReader& reader, ImageStore* store);
    // From the first child of that name.
    static Core::Types::Ref<ImageStoredImageData> DeserializeBlockTree(
        ProjectDeserializationContext& context, const Core::IO::BlockTree& parent,
        const Core::Types::String& name, ImageStore* store);

private:
    ImageStoredImageData(Core::Types::Ref<Core::Imaging::ImageData> data, ImageStore* store);

    const Core::Types::Ref<Core::Imaging::ImageData> data;
    const Core::Types::Ref<ImageStore> store;  // null for a private copy
};

}  // namespace Model::Base
