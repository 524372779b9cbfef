#pragma once

#include <cstdint>
#include <unordered_map>

#include "Core/Concurrency/CriticalSection.h"
#include "Core/Imaging/Image.h"
#include "Core/Imaging/ImageData.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"

namespace Core::IO {
class BlockTree;
class StreamingContext;
}  // namespace Core::IO

namespace Model::Base {

// Keeps each picture of a project once, however many objects show it.
//
//   identifier -> encoded bytes   for ImageStoredImageData, counted in dataUses
//              -> decoded image   for ImageStoredImage, counted in imageUses; made on first use
//
// An entry goes with its last use. Objects hold pictures through those two handles, which keep the
// store alive: steps of the history may outlast the project. All operations are safe on any thread.
class ImageStore : public Core::ReferenceCounted {
public:
    // Each of these counts a use, to be given back with the release below, and returns what the
    // store holds. That is another picture than the given one when the store had it already; a
    // different one of the same identifier gets an identifier of its own.
    Core::Types::Ref<Core::Imaging::ImageData> AddImageData(
        const Core::Types::Ref<Core::Imaging::ImageData>& data);
    // Null for an image without an encoded form.
    Core::Types::Ref<Core::Imaging::Image> AddImage(
        const Core::Types::Ref<Core::Imaging::Image>& image);

    // The same for a picture that should be there; null when it is not or cannot be decoded.
    Core::Types::Ref<Core::Imaging::ImageData> FindImageData(const Core::Types::Uuid& identifier);
    Core::Types::Ref<Core::Imaging::Image> FindImage(const Core::Types::Uuid& identifier);

    // The encoded form of a picture that is in use; counts no use.
    Core::Types::Ref<Core::Imaging::ImageData> GetImageData(
        const Core::Types::Uuid& identifier) const;

    void ReleaseImageData(const Core::Types::Uuid& identifier);
    void ReleaseImage(const Core::Types::Uuid& identifier);

    // The decoded picture of bytes that are in use. Decodes anew, on every call, when no handle
    // keeps a decoded one.
    Core::Types::Ref<Core::Imaging::Image> Decode(const Core::Imaging::ImageData& data);

    // Adds the pictures of an older project file, where they stand before what shows them. They
    // stay until ReleaseUnused, so that they survive objects that are read and dropped again.
    // False when the element is no store or a picture has failed.
    bool DeserializeBlockTree(Core::IO::StreamingContext& context,
                              const Core::IO::BlockTree& element);
    void ReleaseUnused();

    uint32_t GetCount() const;

private:
    struct Entry {
        Core::Types::Ref<Core::Imaging::ImageData> data;  // never null
        Core::Types::Ref<Core::Imaging::Image> image;
        uint32_t dataUses = 0;
        uint32_t imageUses = 0;
        bool pinned = false;        // until ReleaseUnused
        bool decodeFailed = false;  // not tried again

        bool IsUsed() const { return dataUses > 0 || imageUses > 0 || pinned; }
    };
    struct IdentifierHash {
        size_t operator()(const Core::Types::Uuid& identifier) const;
    };
    using Entries = std::unordered_map<Core::Types::Uuid, Entry, IdentifierHash>;

    // The entry of a picture that is in the store from then on.
    Entry& Add(const Core::Types::Ref<Core::Imaging::ImageData>& data);
    Core::Types::Ref<Core::Imaging::Image> UseImage(Entry& entry);

    mutable Core::Concurrency::CriticalSection lock;
    Entries entries;
};

}  // namespace Model::Base
