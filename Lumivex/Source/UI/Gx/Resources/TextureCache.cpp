/*
 * Turns pictures into textures and keeps them under their identifier and format, in two maps. Use
 * serves temporary textures, which Update drops once they have gone unused for longer than the
 * grace period; Retain serves shared entries, which leave the map when they are destroyed. Both
 * pass a Request to Refresh, which does nothing while version and size are unchanged, and
 * otherwise overwrites the texture or has CreateTexture make one, scaled down if the adapter's
 * limit demands it.
 */
#include "UI/Gx/Resources/TextureCache.h"

#include <algorithm>
#include <vector>

#include "Core/Imaging/Resize.h"
#include "Core/Log.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Vector2i;

namespace {

constexpr int detailLogLevel = 5;

// Replaces the picture's own identifier and revision by those of the stream, so that successive
// pictures land in one entry and the caller's version decides when to upload.
TextureSource DescribeStream(const Uuid& identifier, uint32_t version, const Image& picture,
                             bool mipmaps) {
    TextureSource source = TextureSource::FromImage(picture);
    source.identifier = identifier;
    source.version = version;
    source.mipmaps = mipmaps;
    return source;
}

// Empty for a format that cannot be scaled.
std::vector<uint32_t> Resample(const TextureSource& source, Vector2i size) {
    const uint32_t texelSize = GetTexelSize(source.format);
    // In these formats each byte is scaled as a channel of its own, with the texel size as the
    // number of channels. Bgra8Srgb takes the other path, and Rgba16Float has none.
    const bool isBytes = source.format == Format::Rgba8 || source.format == Format::Bgra8 ||
                         source.format == Format::R8;
    if (!source.pixels || (!isBytes && source.format != Format::Bgra8Srgb))
        return {};
    // Rounds up to whole 32-bit words: 5 x 3 texels of R8 are 15 bytes and take 4 words.
    std::vector<uint32_t> pixels((size_t(size.x) * size.y * texelSize + 3) / 4);
    if (isBytes)
        Core::Imaging::ResizeBytes(static_cast<const uint8_t*>(source.pixels), source.width,
                                   source.height, reinterpret_cast<uint8_t*>(pixels.data()), size.x,
                                   size.y, texelSize);
    else
        Core::Imaging::ResizeBgra(static_cast<const uint32_t*>(source.pixels), source.width,
                                  source.height, pixels.data(), size.x, size.y);
    return pixels;
}

}  // namespace

// Carries the arguments of one public call down to Refresh and CreateTexture. It refers to the
// encoder and the pixels without owning them, so it must not be kept beyond that call.
struct TextureCache::Request {
    RenderCommandEncoder& encoder;
    TextureSource source;
    const char* name;
    String caller, failure;  // for the log
    Ref<Image> streamed;     // holds the source's pixels, when they may replace the texture's
};

// The source borrows the image's pixels, so the image must stay alive while the source is in use.
// The revision becomes the version, and a changed revision therefore leads to a new upload.
TextureSource TextureSource::FromImage(const Image& image) {
    const bool isHalf = image.format == Core::Imaging::PixelFormat::RgbaHalf;
    return {image.identifier, image.revision,    image.width,
            image.height,     image.GetPixels(), isHalf ? Format::Rgba16Float : Format::Bgra8Srgb};
}

RetainedTexture::~RetainedTexture() {
    if (cache)
        cache->retained.erase(key);
}

TextureCache::~TextureCache() {
    // Entries may outlive the cache through their other owners. Clearing the pointer keeps their
    // destructors from reaching into a map that is gone.
    for (const auto& [key, entry] : retained)
        entry->cache = nullptr;
}

TextureHandle TextureCache::RequestTexture(RenderCommandEncoder& encoder,
                                           const TextureSource& source, const char* name) {
    return Use({encoder, source, name, U"UI::Gx::TextureCache::RequestTexture",
                U"Could not create temporary texture."});
}

TextureHandle TextureCache::RequestImageTexture(RenderCommandEncoder& encoder, const Image& image,
                                                bool mipmaps, const char* name) {
    TextureSource source = TextureSource::FromImage(image);
    source.mipmaps = mipmaps;
    return RequestTexture(encoder, source, name);
}

TextureHandle TextureCache::RequestStreamingTexture(RenderCommandEncoder& encoder,
                                                    const Uuid& identifier, uint32_t version,
                                                    const Ref<Image>& picture, const char* name) {
    // Passing the picture along as well is what lets Refresh overwrite the existing texture. It is
    // dereferenced here, so it must not be null.
    return Use({encoder, DescribeStream(identifier, version, *picture, true), name,
                U"UI::Gx::TextureCache::RequestStreamingTexture",
                U"Could not create retained streaming texture.", picture});
}

Ref<RetainedTexture> TextureCache::GetRetainedTexture(RenderCommandEncoder& encoder,
                                                      const TextureSource& source,
                                                      const char* name) {
    return Retain({encoder, source, name, U"UI::Gx::TextureCache::GetRetainedTexture",
                   U"Could not create retained texture."});
}

Ref<RetainedTexture> TextureCache::GetRetainedImageTexture(RenderCommandEncoder& encoder,
                                                           const Image& image, Format format,
                                                           const char* name) {
    TextureSource source = TextureSource::FromImage(image);
    // The same bytes are read under another format, which works only if the texels are equally
    // large: Bgra8 can stand in for Bgra8Srgb, but not for the half floats. Otherwise the image's
    // own format stays and becomes part of the key, so FindRetainedTexture must be asked for that
    // one.
    if (GetTexelSize(format) == GetTexelSize(source.format))
        source.format = format;
    return GetRetainedTexture(encoder, source, name);
}

Ref<RetainedTexture> TextureCache::GetRetainedStreamingTexture(RenderCommandEncoder& encoder,
                                                               const Uuid& identifier,
                                                               uint32_t version,
                                                               const Ref<Image>& picture,
                                                               bool mipmaps, const char* name) {
    return Retain({encoder, DescribeStream(identifier, version, *picture, mipmaps), name,
                   U"UI::Gx::TextureCache::GetRetainedStreamingTexture",
                   U"Could not create retained streaming texture.", picture});
}

Ref<RetainedTexture> TextureCache::FindRetainedTexture(const Uuid& identifier,
                                                       Format format) const {
    // Only looks up. The texture may hold an older version, and it may be null if its creation
    // failed.
    const auto found = retained.find({identifier, format});
    return found == retained.end() ? nullptr : found->second;
}

void TextureCache::Update() {
    const int64_t now = clock();
    // At most one entry goes per call, so three expired textures need three calls. An entry
    // exactly as old as the grace period still stays.
    const auto expired = std::ranges::find_if(
        temporary, [now](const auto& entry) { return now > entry.second.lastUse + gracePeriod; });
    if (expired != temporary.end())
        temporary.erase(expired);
}

TextureHandle TextureCache::Use(const Request& request) {
    // Version and size are not in the key, so a changed picture renews its entry instead of adding
    // a second one.
    const auto [entry, isNew] =
        temporary.try_emplace({request.source.identifier, request.source.format});
    Refresh(entry->second, isNew, request);
    entry->second.lastUse = clock();
    return entry->second.texture;
}

Ref<RetainedTexture> TextureCache::Retain(const Request& request) {
    const auto [entry, isNew] =
        retained.try_emplace({request.source.identifier, request.source.format});
    if (isNew)
        entry->second = new RetainedTexture(*this, entry->first);
    Refresh(*entry->second, isNew, request);
    return entry->second;
}

void TextureCache::Refresh(CachedTexture& entry, bool isNew, const Request& request) {
    const TextureSource& source = request.source;
    // The size compared is that of the source, not of the texture, which may have been scaled
    // down. A new entry needs its own test, as its initial values could happen to match the
    // source.
    if (!isNew && entry.version == source.version && entry.width == source.width &&
        entry.height == source.height)
        return;
    const auto* old = entry.texture ? &entry.texture->device->GetDescription() : nullptr;
    // Overwriting needs a texture of exactly the source's size. One that was scaled down never
    // matches, so each new version of such a stream goes through CreateTexture and is scaled
    // again.
    if (request.streamed && old && old->width == source.width && old->height == source.height)
        request.encoder.SetTextureData(entry.texture, request.streamed);
    else
        entry.texture = CreateTexture(request);
    // Only the full-size level comes from the source, so the smaller ones must be made anew after
    // every upload.
    if (entry.texture && source.mipmaps)
        request.encoder.GenerateMipmaps(entry.texture);
    // Recorded even when no texture could be made, so a failure is not repeated on every request
    // but only once the version or size changes.
    entry.version = source.version;
    entry.width = source.width;
    entry.height = source.height;
}

TextureHandle TextureCache::CreateTexture(const Request& request) {
    const TextureSource& source = request.source;
    const auto limit = int32_t(renderer.GetAdapter().MaxTextureDimension);
    const Vector2i wanted{int32_t(source.width), int32_t(source.height)};
    const Vector2i size = FitSizeKeepingAspect(wanted, {limit, limit});
    std::vector<uint32_t> resampled;
    // An oversized picture in a format that Resample cannot handle ends here with no texture and
    // no log entry.
    if (size != wanted && (resampled = Resample(source, size)).empty())
        return nullptr;

    TextureDescription description{.format = source.format,
                                   .width = uint32_t(size.x),
                                   .height = uint32_t(size.y),
                                   .name = *request.name ? request.name : name};
    // The flag must be set at creation, because Refresh generates the levels on this texture
    // afterwards.
    if (source.mipmaps) {
        description.flags |= TextureDescription::Mipmaps;
        description.mipLevels = 0;
    }
    TextureHandle texture =
        renderer.CreateTexture(description, resampled.empty() ? source.pixels : resampled.data());
    if (!texture)
        Core::Log::Write(detailLogLevel, request.caller, request.failure);
    return texture;
}

// Shrinks but never enlarges. 4000 x 1000 in a room of 1000 x 1000 is limited by its width and
// becomes 1000 x 250. A room without area gives a zero size.
Vector2i FitSizeKeepingAspect(Vector2i size, Vector2i room) {
    if (room.x <= 0 || room.y <= 0)
        return {};
    if (size.x <= room.x && size.y <= room.y)
        return size;
    const auto scale = [](int64_t length, int64_t to, int64_t from) {
        // Division rounds down, so a very thin picture could lose a side: 1 x 40000 in a room of
        // 16384 would get width 0, and is held at 1.
        return int32_t(std::max<int64_t>(length * to / from, 1));
    };
    // Compares the aspect ratios by cross-multiplying, which avoids rounding. The products need 64
    // bits: 65536 * 65536 already exceeds 32.
    if (int64_t(size.x) * room.y > int64_t(size.y) * room.x)
        return {room.x, scale(size.y, room.x, size.x)};
    return {scale(size.x, room.y, size.y), room.y};
}

}  // namespace UI::Gx
