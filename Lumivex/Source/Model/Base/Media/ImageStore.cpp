/*
 * Shares pictures between the objects that show them, with one entry for each identifier. An entry
 * holds the encoded data and, once asked for, the decoded image, and counts the uses of both
 * separately. Each successful add or find must be matched by the release of the same kind, and the
 * entry goes when nothing uses it any more. One lock guards the table, while encoding and some
 * decoding run outside it.
 */
#include "Model/Base/Media/ImageStore.h"

#include <algorithm>
#include <cstring>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamingContext.h"

namespace Model::Base {

using Core::Concurrency::CriticalSectionLock;
using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::Types::Ref;
using Core::Types::Uuid;

// Takes the leading bytes of the identifier as they are; memcpy avoids any demand on their
// alignment.
size_t ImageStore::IdentifierHash::operator()(const Uuid& identifier) const {
    size_t hash;
    std::memcpy(&hash, identifier.bytes.data(), sizeof hash);
    return hash;
}

// The caller holds the lock and counts the use itself. The entry returned may bear another
// identifier than the data passed in, so callers must go on with the entry's own.
ImageStore::Entry& ImageStore::Add(const Ref<ImageData>& data) {
    auto [found, isNew] = entries.try_emplace(data->identifier);
    if (isNew) {
        found->second.data = data;
        return found->second;
    }
    // Identifiers come from a hash of 32 bits, which two pictures may share.
    const ImageData& present = *found->second.data;
    // The same object needs no comparison of its bytes.
    if (&present == data.Get() || std::ranges::equal(present.bytes, data->bytes))
        return found->second;
    Ref<ImageData> renamed(new ImageData(Uuid::CreateRandom(), data->bytes, data->keepAlpha));
    Entry& entry = entries[renamed->identifier];
    entry.data = std::move(renamed);
    return entry;
}

// Release with the identifier of the returned data, which differs from the argument's after a
// clash.
Ref<ImageData> ImageStore::AddImageData(const Ref<ImageData>& data) {
    const CriticalSectionLock hold(lock);
    Entry& entry = Add(data);
    ++entry.dataUses;
    return entry.data;
}

Ref<Image> ImageStore::AddImage(const Ref<Image>& image) {
    {
        // One without an encoded form would make it anew for every object that shows it.
        const CriticalSectionLock hold(lock);
        const auto found = entries.find(image->identifier);
        if (found != entries.end() && found->second.image == image)
            return UseImage(found->second);
    }
    // Done without the lock, as encoding may take long. The table can change meanwhile, so Add
    // searches it again.
    const Ref<ImageData> data = image->GetImageData();
    if (!data)
        return {};
    const CriticalSectionLock hold(lock);
    Entry& entry = Add(data);
    // An entry renamed after a clash does not take this image, whose identifier would not match;
    // it decodes its own.
    if (!entry.image && entry.data->identifier == image->identifier)
        entry.image = image;
    return UseImage(entry);
}

Ref<ImageData> ImageStore::FindImageData(const Uuid& identifier) {
    const CriticalSectionLock hold(lock);
    const auto found = entries.find(identifier);
    if (found == entries.end())
        return {};
    ++found->second.dataUses;
    return found->second.data;
}

Ref<Image> ImageStore::FindImage(const Uuid& identifier) {
    const CriticalSectionLock hold(lock);
    const auto found = entries.find(identifier);
    return found == entries.end() ? Ref<Image>() : UseImage(found->second);
}

// Needs the lock held. Decodes on first use and remembers a failure, so a damaged picture is tried
// once per entry. When that leaves the entry unused it is erased, and the caller's reference is no
// longer valid.
Ref<Image> ImageStore::UseImage(Entry& entry) {
    if (!entry.image && !entry.decodeFailed) {
        entry.image = Image::CreateFromImageData(entry.data, true);
        entry.decodeFailed = !entry.image;
    }
    if (entry.image) {
        ++entry.imageUses;
        return entry.image;
    }
    if (!entry.IsUsed())
        entries.erase(entries.find(Uuid(entry.data->identifier)));
    return {};
}

Ref<ImageData> ImageStore::GetImageData(const Uuid& identifier) const {
    const CriticalSectionLock hold(lock);
    return entries.at(identifier).data;
}

// The identifier must belong to an entry with a counted data use; neither is checked.
void ImageStore::ReleaseImageData(const Uuid& identifier) {
    const CriticalSectionLock hold(lock);
    const auto found = entries.find(identifier);
    --found->second.dataUses;
    if (!found->second.IsUsed())
        entries.erase(found);
}

void ImageStore::ReleaseImage(const Uuid& identifier) {
    const CriticalSectionLock hold(lock);
    const auto found = entries.find(identifier);
    // The last image use frees the decoded picture, while the encoded data may live on for its own
    // users.
    if (--found->second.imageUses == 0)
        found->second.image = nullptr;
    if (!found->second.IsUsed())
        entries.erase(found);
}

// Counts no use and stores nothing: a stored image or a known failure is answered from the entry,
// otherwise the picture is decoded outside the lock for this caller alone.
Ref<Image> ImageStore::Decode(const ImageData& data) {
    {
        const CriticalSectionLock hold(lock);
        const Entry& entry = entries.at(data.identifier);
        if (entry.image || entry.decodeFailed)
            return entry.image;
    }
    return Image::DecodeWithId(data.identifier, data.bytes, data.keepAlpha, true);
}

bool ImageStore::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                      const Core::IO::BlockTree& element) {
    if (element.GetName() != U"ImageStore")
        return false;
    for (const auto& child : element.GetChildren()) {
        const Ref<Image> image = Image::Deserialise(context, *child, U"Image");
        if (!image)
            continue;
        const Ref<ImageData> data = image->GetImageData();
        if (!data) {
            context.SetError(U"No data for block tree (imagestore) image.");
            break;
        }
        const CriticalSectionLock hold(lock);
        // Nothing uses a freshly loaded picture yet; the pin keeps it until ReleaseUnused.
        Add(data).pinned = true;
    }
    return !context.HasFailed();
}

// Call this once the loaded objects have claimed their pictures, since it takes away every pin and
// erases the entries without uses.
void ImageStore::ReleaseUnused() {
    const CriticalSectionLock hold(lock);
    for (auto entry = entries.begin(); entry != entries.end();) {
        entry->second.pinned = false;
        entry = entry->second.IsUsed() ? std::next(entry) : entries.erase(entry);
    }
}

uint32_t ImageStore::GetCount() const {
    const CriticalSectionLock hold(lock);
    return uint32_t(entries.size());
}

}  // namespace Model::Base
