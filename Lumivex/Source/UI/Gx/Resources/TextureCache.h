#pragma once

#include <compare>
#include <cstdint>
#include <map>

#include "Core/Clock.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector2i.h"
#include "Core/Types/Uuid.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace UI::Gx {

class RenderCommandEncoder;
class Renderer;
class TextureCache;

// Pixels in the program's memory, rows from the top without gaps. They are read only when the cache
// does not have this version yet.
struct TextureSource {
    // Colours: Bgra8Srgb or Rgba16Float, as the image is.
    static TextureSource FromImage(const Core::Imaging::Image& image);

    Core::Types::Uuid identifier;
    uint32_t version = 0;
    uint32_t width = 0, height = 0;
    const void* pixels = nullptr;
    Format format = Format::Bgra8Srgb;
    bool mipmaps = true;
};

// One version of a picture on the device.
struct CachedTexture {
    struct Key {
        Core::Types::Uuid identifier;
        Format format;
        auto operator<=>(const Key&) const = default;
    };

    TextureHandle texture;  // null when it could not be made
    uint32_t version = 0;
    uint32_t width = 0, height = 0;  // of the source; the texture may be smaller
};

// Stays in its cache for as long as somebody holds it. All holders see a newer version.
class RetainedTexture final : public Core::ReferenceCounted, public CachedTexture {
public:
    ~RetainedTexture() override;

private:
    friend TextureCache;
    RetainedTexture(TextureCache& cache, const Key& key) : cache(&cache), key(key) {}

    TextureCache* cache;  // null once that has gone
    const Key key;
};

// Keeps the textures of pictures while they are in use:
//
//   Request...       temporary   asked for in every frame, gone 20 seconds after the last time
//   GetRetained...   retained    asked for once, gone with the last reference
//
// A new version of a picture makes a new texture; one of a stream is written into the old texture.
// Pictures beyond the device's limit are scaled down. Uploads and mipmaps are recorded into the
// encoder, in order with its draws. Main thread only.
class TextureCache {
public:
    static constexpr int64_t gracePeriod = 20000;  // milliseconds
    using Clock = int64_t (*)();

    // Names are for those who debug the graphics; that of a request comes before the cache's.
    TextureCache(Renderer& renderer, const char* name, Clock clock = Core::Clock::GetMilliseconds)
        : renderer(renderer), name(name), clock(clock) {}
    ~TextureCache();
    TextureCache(const TextureCache&) = delete;

    // Null when the texture cannot be made, which is not tried again for this version.
    TextureHandle RequestTexture(RenderCommandEncoder& encoder, const TextureSource& source,
                                 const char* name = "");
    TextureHandle RequestImageTexture(RenderCommandEncoder& encoder,
                                      const Core::Imaging::Image& image, bool mipmaps,
                                      const char* name = "");
    // The picture of a stream must not change until the encoder's commands have been submitted.
    TextureHandle RequestStreamingTexture(RenderCommandEncoder& encoder,
                                          const Core::Types::Uuid& identifier, uint32_t version,
                                          const Core::Types::Ref<Core::Imaging::Image>& picture,
                                          const char* name = "");

    // These three never give null.
    Core::Types::Ref<RetainedTexture> GetRetainedTexture(RenderCommandEncoder& encoder,
                                                         const TextureSource& source,
                                                         const char* name = "");
    // With mipmaps. The format tells how 8-bit pixels are read; half floats stay what they are.
    Core::Types::Ref<RetainedTexture> GetRetainedImageTexture(RenderCommandEncoder& encoder,
                                                              const Core::Imaging::Image& image,
                                                              Format format, const char* name = "");
    Core::Types::Ref<RetainedTexture> GetRetainedStreamingTexture(
        RenderCommandEncoder& encoder, const Core::Types::Uuid& identifier, uint32_t version,
        const Core::Types::Ref<Core::Imaging::Image>& picture, bool mipmaps, const char* name = "");
    // Null when nobody holds it.
    Core::Types::Ref<RetainedTexture> FindRetainedTexture(const Core::Types::Uuid& identifier,
                                                          Format format) const;

    // Once a frame. Releases at most one expired texture, so that no frame stalls.
    void Update();
    void ReleaseAll() { temporary.clear(); }

private:
    friend RetainedTexture;

    struct TemporaryTexture : CachedTexture {
        int64_t lastUse = 0;
    };
    struct Request;

    TextureHandle Use(const Request& request);
    Core::Types::Ref<RetainedTexture> Retain(const Request& request);
    void Refresh(CachedTexture& entry, bool isNew, const Request& request);
    TextureHandle CreateTexture(const Request& request);

    Renderer& renderer;
    const char* const name;
    const Clock clock;
    std::map<CachedTexture::Key, TemporaryTexture> temporary;
    std::map<CachedTexture::Key, RetainedTexture*> retained;
};

// The size itself when it fits, else the largest of its shape that does, at least 1 by 1. Nothing
// fits into an empty room.
Core::Types::Composite::Vector2i FitSizeKeepingAspect(Core::Types::Composite::Vector2i size,
                                                      Core::Types::Composite::Vector2i room);

}  // namespace UI::Gx
