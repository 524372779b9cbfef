#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "Core/Types/String.h"
#include "UI/Gx/Bodies/BodyInstanceDescription.h"
#include "UI/Gx/Resources/TextureCache.h"

namespace Model::Base {
class ImageStoredImageData;
class Material;
}  // namespace Model::Base

namespace UI::Gx {

// A material on the graphics device, shared by all bodies that look the same.
struct CachedMaterial {
    bool IsEmissive() const { return description.luminance > 0; }
    TextureHandle GetPicture() const;  // the base colour's texture, else the light's; may be null
    TextureHandle GetLitPicture() const;  // the other way round: what an LED panel shows

    Core::Types::Ref<Material> device;  // null until the cache has been flushed
    uint32_t serial = 0;                // in the order in which they were made
    bool isDoubleSided = true;
    bool isTransparent = false;
    bool followsStream = false;  // which may come and go
    bool isLive = false;         // made for a live source, and without its own base colour texture
    bool isStreaming = false;    // its light is a live picture

    Core::Types::String name;
    MaterialDescription description;
    std::array<Core::Types::Ref<RetainedTexture>, 7> textures;  // as those of the description
};

// Makes the materials of bodies, one for each distinct content. They are asked for first and
// completed together, so that each picture is decoded once, and all of them side by side:
//
//   material = cache.GetMaterial(slot);  ...
//   cache.FlushAndDestroyMaterialUpdateContext(encoder);
class MaterialCache {
public:
    using Handle = std::shared_ptr<CachedMaterial>;

    MaterialCache(Renderer& renderer, TextureCache& textures);
    ~MaterialCache();

    Handle GetMaterial(const Model::Base::MaterialProperty& slot);  // which holds a material
    Handle GetMaterial(const Model::Base::Material& material);      // mapped automatically
    Handle GetColorMaterial(const ColorMaterial& color);
    // The picture covers `size` in the mesh's texture coordinates.
    Handle GetImageMaterial(const Core::Types::Ref<Model::Base::ImageStoredImageData>& image,
                            Core::Types::Composite::Vector2f size);
    Handle GetParticleMaterial(BodyInstanceKind kind);
    Handle GetDefaultMaterial();

    void FlushAndDestroyMaterialUpdateContext(RenderCommandEncoder& encoder);
    // Whether its stream has come or gone since this one was made of it.
    static bool IsOutdated(const CachedMaterial& material, const Model::Base::Material& source);
    // Takes the newest picture of a streaming material from a node that it was made of.
    void UpdateLivePicture(RenderCommandEncoder& encoder, CachedMaterial& material,
                           const Model::Base::Material& source);
    void ReleaseUnusedMaterials();

private:
    struct Recipe;
    struct ImageDataWork;

    static Recipe Describe(const Model::Base::Material& material);
    Handle Acquire(const Recipe& recipe);
    void RequestTexture(CachedMaterial& material, size_t channel,
                        const Core::Types::Ref<Model::Base::ImageStoredImageData>& image);
    static void DecodeImageWork(ImageDataWork& work);
    void CreateTextures(RenderCommandEncoder& encoder, const ImageDataWork& work);
    void CompleteMaterial(CachedMaterial& material);

    Renderer& renderer;
    TextureCache& textures;
    const Core::Types::Ref<Core::Imaging::Image> blackPixel;  // until a stream has a picture
    std::unordered_map<std::string, Handle> materials;  // by the bytes of all that they are made of
    std::array<Core::Types::Ref<Model::Base::ImageStoredImageData>, 3> particlePictures;

    uint32_t nextSerial = 0;

    // Until the next flush
    std::vector<Handle> incomplete;
    std::map<Core::Types::Uuid, std::unique_ptr<ImageDataWork>> imageWorks;
};

}  // namespace UI::Gx
