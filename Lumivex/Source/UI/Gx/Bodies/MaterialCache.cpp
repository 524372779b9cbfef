/*
 * Turns the materials of a document into device materials, and lets bodies with equal content
 * share one. Each getter fills a Recipe; Acquire looks up its bytes in the map, or makes a new
 * CachedMaterial and queues the pictures that have no texture yet. The device object does not
 * exist until FlushAndDestroyMaterialUpdateContext has decoded the queue, made the textures and
 * completed the materials, so the getters come first, then the flush, then drawing. Streams bypass
 * the queue: UpdateLivePicture puts their newest picture into the luminance slot.
 */
#include "UI/Gx/Bodies/MaterialCache.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/Material.h"
#include "Model/Base/Bodies/MaterialProperty.h"
#include "Model/Base/Media/ImageStoredImageData.h"
#include "Model/Base/Media/TextureGenerator.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::ImageStoredImageData;
using Model::Base::MaterialProperty;
using MaterialNode = Model::Base::Material;

namespace {

// Ties one texture slot to the property of a material that fills it. With a byte, that byte alone
// is cut from each BGRA pixel and uploaded as R8; without one, the whole pixel goes up in the
// given format.
struct Channel {
    const char* name;
    Model::Base::DocumentProperty<Ref<ImageStoredImageData>> MaterialNode::*image;
    Format format;
    std::optional<uint32_t> byte;  // of each pixel: blue, green or red, as glTF packs its maps
};

// In the order of MaterialDescription::textures
constexpr Channel channels[] = {
    {"BaseColor", &MaterialNode::BaseColorTexture, Format::Bgra8Srgb, {}},
    {"Normal", &MaterialNode::NormalTexture, Format::Bgra8, {}},
    {"Metallic", &MaterialNode::MetallicTexture, Format::R8, 0},
    {"Roughness", &MaterialNode::RoughnessTexture, Format::R8, 1},
    {"Occlusion", &MaterialNode::OcclusionTexture, Format::R8, 2},
    {"Luminance", &MaterialNode::EmissiveTexture, Format::Bgra8Srgb, {}},
    {"Fluorescence", &MaterialNode::FluorescenceTexture, Format::R8, 2},
};
// Positions in the table above, to be changed together with its order.
constexpr size_t baseColorChannel = 0, luminanceChannel = 5;

struct ParticleLook {
    String name;
    const char* picture;
    float luminance;  // cd/m²; flames would be black in a blackout
};

// In the order of BodyInstanceKind
const ParticleLook particleLooks[] = {
    {U"Gas Material", "Textures/GasParticle.png", 0},
    {U"Flame Material", "Textures/FireParticle.png", 3000},
    {U"Water Material", "Textures/WaterParticle.png", 0},
};

std::array<float, 3> ToArray(const Vector3f& v) {
    return {v.x, v.y, v.z};
}

std::array<float, 3> ToAp1(Color color) {
    const Vector3f srgb = Vector3f{float(color.red), float(color.green), float(color.blue)} / 255;
    return ToArray(Core::Types::AcesColor::XyzToAp1(Color::SrgbToXyz(srgb)));
}

MaterialDescription DescribeDefault() {
    const auto grey = ToAp1({200, 200, 200});
    return {.baseColor = grey, .luminanceColor = grey, .roughness = 0.8f};
}

bool HasLiveSource(const MaterialNode& material) {
    // A screen without a picture of its own is black until its stream comes.
    return material.TextureGenerator || material.Broker.IsLive() ||
           (!material.VideoStream->Name.IsEmpty() && !material.BaseColorTexture.Get());
}

// A picture from the broker wins over that of the generator. The result is null when neither has
// one, and UpdateLivePicture then shows black.
Ref<Image> GetCurrentImage(const MaterialNode& material) {
    const Ref<Image> streamed = material.Broker.GetImage();
    return streamed || !material.TextureGenerator ? streamed
                                                  : material.TextureGenerator->GetImage();
}

bool HasSharpPixels(const MaterialNode& material) {
    const Model::Base::TextureGenerator* generator = material.TextureGenerator.Get();
    return generator && generator->Type == Model::Base::TextureGenerator::Types::Matrix;
}

// Rows of pictures run down, texture coordinates up.
Matrix4f FitPicture(float width, float height) {
    Matrix4f matrix;
    // Scales coordinates so that a picture spans its width and height: 2 by 0.5 gives the factors
    // 0.5 and -2. A width or height of zero would mean a division by zero, and skips the fitting.
    if (width != 0 && height != 0) {
        matrix.m[0][0] = 1 / width;
        matrix.m[1][1] = -1 / height;
    }
    return matrix;
}

// One byte of a picture is the same texture for whichever channel wants it.
Uuid DeriveChannelKey(const Uuid& image, const Channel& channel) {
    // Occlusion and fluorescence both take byte 2, so from one image they get the same key and
    // share an R8 texture. Whole pictures keep the image's identifier, and there the format tells
    // a normal map from a colour.
    return channel.byte ? Uuid::CreateNameBased(image, *channel.byte) : image;
}

Ref<Image> CreateBlackPixel() {
    const Ref<Image> image = Image::Create(Uuid::CreateRandom(), 1, 1);
    image->GetBgraPixels()[0] = 0xFF000000;
    return image;
}

void Warn(const String& message, const String& name) {
    Core::Log::Write(Core::Log::warning,
                     U"UI::Gx::MaterialCache::FlushAndDestroyMaterialUpdateContext",
                     String::FormatWithString(message, name).ToString());
}

}  // namespace

// All that a material is made of.
struct MaterialCache::Recipe {
    // Appends the raw bytes of each value in a fixed order, so equal content gives equal keys
    // without separators. Whatever changes how a material looks or behaves has to be added here,
    // or two that differ in it would share the one made first.
    std::string GetKey() const {
        std::string key;
        const auto add = [&key](const auto&... values) {
            (key.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
        };
        const MaterialDescription& d = description;
        add(d.baseColor, d.luminanceColor, d.roughness, d.metallic, d.luminance, d.transparency,
            d.backprojection, d.occlusionStrength, d.fluorescence, d.tint, d.frost, d.forwardise,
            d.alphaCutoff, d.sampler, d.normalScaleX, d.normalScaleY, d.isMappedManually,
            d.textureMatrix, isDoubleSided, isTransparent, followsStream, liveSource);
        // An absent image still adds a nil identifier, so that the same picture in another channel
        // gives another key.
        for (const Ref<ImageStoredImageData>& image : images)
            add(image ? image->GetData()->identifier : Uuid());
        return key;
    }

    // Not part of the key: of materials that differ in name alone, the first one gives its name to
    // all.
    String name;
    MaterialDescription description;  // without its textures
    std::array<Ref<ImageStoredImageData>, std::size(channels)> images{};
    bool isDoubleSided = true;
    bool isTransparent = false;
    bool followsStream = false;
    Uuid liveSource{};  // nil without a live picture
};

// One picture to decode, and the textures that wait for it.
struct MaterialCache::ImageDataWork {
    // The pointer does not own its material; the map and the list of incomplete materials keep it
    // alive until the flush is over.
    struct TextureWork {
        CachedMaterial* material;
        size_t channel;
    };

    Ref<ImageStoredImageData> source;
    std::vector<TextureWork> textures{};
    Ref<Image> image{};
    std::array<std::vector<uint8_t>, 3>
        planes{};  // those bytes of its pixels that are wanted alone
};

TextureHandle CachedMaterial::GetPicture() const {
    const TextureHandle& baseColor = description.textures[baseColorChannel];
    return baseColor ? baseColor : description.textures[luminanceChannel];
}

TextureHandle CachedMaterial::GetLitPicture() const {
    const TextureHandle& light = description.textures[luminanceChannel];
    return light ? light : description.textures[baseColorChannel];
}

MaterialCache::MaterialCache(Renderer& renderer, TextureCache& textures)
    : renderer(renderer), textures(textures), blackPixel(CreateBlackPixel()) {}

// Defined here because the unique pointers to ImageDataWork need the complete type to delete it.
MaterialCache::~MaterialCache() = default;

MaterialCache::Recipe MaterialCache::Describe(const MaterialNode& material) {
    using AlphaModes = MaterialNode::AlphaModes;
    const float normalScale = material.NormalScale;
    Recipe recipe{
        .name = material.Name,
        .description = {.baseColor = ToArray(material.BaseColor.Get().ToColor3f()),
                        .luminanceColor = ToArray(material.EmissiveColor.Get().ToColor3f()),
                        .roughness = material.Roughness,
                        .metallic = material.Metallic,
                        .luminance = material.Luminance,
                        .transparency = material.Transparency,
                        .backprojection = material.Backprojection,
                        .occlusionStrength = material.OcclusionStrength,
                        .fluorescence = material.Fluorescence,
                        .tint = material.Tint,
                        .frost = material.Frost,
                        .forwardise = material.Forwardise,
                        .alphaCutoff =
                            material.AlphaMode == AlphaModes::Mask ? material.AlphaCutoff.Get() : 1,
                        .sampler = HasSharpPixels(material) ? MaterialSampler::Sharp
                                                            : MaterialSampler::Smooth,
                        .normalScaleX = normalScale,
                        .normalScaleY = material.NormalYFlip ? -normalScale : normalScale,
                        .textureMatrix = FitPicture(material.Width, material.Height)},
        .isDoubleSided = material.DoubleSided,
        .isTransparent = material.Transparency > 0 || material.Backprojection > 0 ||
                         material.AlphaMode == AlphaModes::Blend,
        .followsStream = !material.VideoStream->Name.IsEmpty()};
    for (size_t i = 0; i < std::size(channels); ++i)
        recipe.images[i] = material.*channels[i].image;
    if (HasLiveSource(material)) {
        // The copies of a material, which show the same source, share its identifier.
        recipe.liveSource = material.Identifier;
        // With this slot empty, CachedMaterial::GetPicture falls back to the luminance slot, which
        // is where the live picture goes.
        recipe.images[baseColorChannel] = nullptr;
    } else if (recipe.followsStream && !recipe.images[luminanceChannel]) {
        // Its light is that of the stream, and until then that of its own picture.
        recipe.images[luminanceChannel] = recipe.images[baseColorChannel];
    }
    return recipe;
}

MaterialCache::Handle MaterialCache::GetMaterial(const MaterialProperty& slot) {
    Recipe recipe = Describe(*slot.Material.Get());
    if (slot.MappingStyle == MaterialProperty::MappingStyles::Manual) {
        recipe.description.isMappedManually = true;
        // The inverse of the mapping is combined with the scale of FitPicture. If the
        // transformation has no inverse, that scale stays alone, while the material still counts
        // as mapped manually.
        if (Matrix4f toPicture = slot.MappingTransformation; toPicture.Invert())
            recipe.description.textureMatrix.PreMultiply(toPicture);
    }
    return Acquire(recipe);
}

MaterialCache::Handle MaterialCache::GetMaterial(const MaterialNode& material) {
    return Acquire(Describe(material));
}

MaterialCache::Handle MaterialCache::GetColorMaterial(const ColorMaterial& color) {
    return Acquire({.name = U"Color material",
                    .description = {.baseColor = ToAp1(color.color),
                                    .luminanceColor = {1, 1, 1},
                                    .roughness = color.roughness,
                                    .metallic = color.metallic,
                                    .tint = 0}});
}

MaterialCache::Handle MaterialCache::GetImageMaterial(const Ref<ImageStoredImageData>& image,
                                                      Vector2f size) {
    const String identifier = image->GetData()->identifier.ToString();
    return Acquire(
        {.name = String::FormatWithString(U"Image {0}", identifier).ToString(),
         .description = {.baseColor = {1, 1, 1}, .textureMatrix = FitPicture(size.x, size.y)},
         .images = {image}});
}

// Expects one of the three particle kinds, which must be consecutive: GasParticles gives index 0,
// the next kind 1. Another kind would reach outside both arrays.
MaterialCache::Handle MaterialCache::GetParticleMaterial(BodyInstanceKind kind) {
    const size_t index = size_t(kind) - size_t(BodyInstanceKind::GasParticles);
    const ParticleLook& look = particleLooks[index];
    Ref<ImageStoredImageData>& picture = particlePictures[index];
    if (!picture)
        picture = ImageStoredImageData::CreateFromResource(look.picture, true);
    Recipe recipe{.name = look.name,
                  .description = DescribeDefault(),
                  .images = {picture},
                  .isTransparent = true};
    recipe.description.alphaCutoff = 1;
    recipe.description.luminance = look.luminance;
    // Flames, at 3000, use their picture as light too. Both slots have the same key and format,
    // and the picture is decoded once for them.
    if (look.luminance > 0)
        recipe.images[luminanceChannel] = picture;
    return Acquire(recipe);
}

MaterialCache::Handle MaterialCache::GetDefaultMaterial() {
    return Acquire({.name = U"Default Material", .description = DescribeDefault()});
}

MaterialCache::Handle MaterialCache::Acquire(const Recipe& recipe) {
    // Inserts an empty handle for a new key. The reference stays valid while the material is
    // filled in, as an unordered map does not move its elements.
    Handle& material = materials[recipe.GetKey()];
    if (material)
        return material;
    material = std::make_shared<CachedMaterial>();
    material->serial = nextSerial++;
    material->name = recipe.name;
    material->description = recipe.description;
    material->isDoubleSided = recipe.isDoubleSided;
    material->isTransparent = recipe.isTransparent;
    material->followsStream = recipe.followsStream;
    material->isLive = !recipe.liveSource.IsNil();
    // A still picture of its light comes before the live one.
    material->isStreaming = material->isLive && !recipe.images[luminanceChannel];
    for (size_t channel = 0; channel < recipe.images.size(); ++channel) {
        if (recipe.images[channel])
            RequestTexture(*material, channel, recipe.images[channel]);
    }
    // Materials without a picture wait here too, since it is the flush that makes the device
    // object.
    incomplete.push_back(material);
    return material;
}

void MaterialCache::RequestTexture(CachedMaterial& material, size_t channel,
                                   const Ref<ImageStoredImageData>& image) {
    const Uuid& identifier = image->GetData()->identifier;
    const Uuid key = DeriveChannelKey(identifier, channels[channel]);
    Ref<RetainedTexture>& texture = material.textures[channel];
    texture = textures.FindRetainedTexture(key, channels[channel].format);
    // A picture without BGRA pixels keeps its own format in CreateTextures instead of the
    // channel's, so a float texture under the same key counts as found.
    if (!texture)
        texture = textures.FindRetainedTexture(key, Format::Rgba16Float);
    if (texture)
        return;
    // Keyed by the image and not by the channel key: a glTF map used for metallic, roughness and
    // occlusion gives one work with three textures, and is decoded once.
    std::unique_ptr<ImageDataWork>& work = imageWorks[identifier];
    if (!work)
        work.reset(new ImageDataWork{image});
    work->textures.push_back({&material, channel});
}

void MaterialCache::FlushAndDestroyMaterialUpdateContext(RenderCommandEncoder& encoder) {
    // A few at a time: the pictures of a large show, all decoded, may not fit into the memory.
    constexpr size_t batchSize = 16;
    // With 40 pictures the rounds hold 16, 16 and 8. The decoded pixels of a round are let go with
    // its batch, before the next one is decoded.
    while (!imageWorks.empty()) {
        std::vector<std::unique_ptr<ImageDataWork>> batch;
        while (!imageWorks.empty() && batch.size() < batchSize)
            batch.push_back(std::move(imageWorks.extract(imageWorks.begin()).mapped()));
        // Each call changes its own work only, so no lock is needed here. The encoder is used
        // afterwards, on the calling thread.
        Core::Concurrency::ParallelFor(uint32_t(batch.size()),
                                       [&batch](uint32_t i) { DecodeImageWork(*batch[i]); });
        for (const auto& work : batch)
            CreateTextures(encoder, *work);
    }
    // Comes after all rounds, because the pictures of one material may lie in different ones.
    for (const Handle& material : incomplete)
        CompleteMaterial(*material);
    incomplete.clear();
}

// Fills the image and those planes that some channel wants. A picture without BGRA pixels gets no
// planes, and CreateTextures decides what can still be done with it.
void MaterialCache::DecodeImageWork(ImageDataWork& work) {
    work.image = work.source->GetImage();
    if (!work.image || !work.image->GetBgraPixels())
        return;
    const uint8_t* pixels = work.image->GetPixels();
    for (const ImageDataWork::TextureWork& texture : work.textures) {
        const std::optional<uint32_t> byte = channels[texture.channel].byte;
        if (!byte || !work.planes[*byte].empty())
            continue;
        std::vector<uint8_t>& plane = work.planes[*byte];
        plane.resize(size_t(work.image->width) * work.image->height);
        // Pixels have four bytes and are read without gaps between rows: roughness, byte 1, of
        // pixel 3 is at 4 * 3 + 1 = 13.
        for (size_t i = 0; i < plane.size(); ++i)
            plane[i] = pixels[4 * i + *byte];
    }
}

void MaterialCache::CreateTextures(RenderCommandEncoder& encoder, const ImageDataWork& work) {
    // The slots stay empty, and the materials are completed without them. There is a front
    // element, because RequestTexture adds a texture to each work that it makes.
    if (!work.image)
        return Warn(U"Could not decode image for {0}.", work.textures.front().material->name);
    for (const auto& [material, index] : work.textures) {
        const Channel& channel = channels[index];
        String::Formatter formatter(channel.byte ? String(U"{0} {1} {2}") : String(U"{0} {1}"));
        const String name = formatter.AddArgument(material->name)
                                .AddAsciiArgument(channel.name)
                                .AddPrintfArgument("%u", channel.byte.value_or(0))
                                .ToString();
        TextureSource source = TextureSource::FromImage(*work.image);
        // The same key as in RequestTexture, or later requests would not find the texture and
        // would decode the picture again.
        source.identifier = DeriveChannelKey(work.source->GetData()->identifier, channel);
        if (work.image->GetBgraPixels()) {
            source.format = channel.format;
            if (channel.byte)
                source.pixels = work.planes[*channel.byte].data();
        } else if (channel.byte) {
            Warn(U"Could not extract image channel for {0}.", name);
            continue;
        }
        material->textures[index] =
            textures.GetRetainedTexture(encoder, source, name.ToAscii().get());
    }
}

// Copies the handles of the retained textures into the description, null for empty slots, and
// makes the device object from it. UpdateLivePicture calls it again when the luminance slot gets
// another texture.
void MaterialCache::CompleteMaterial(CachedMaterial& material) {
    std::ranges::transform(material.textures, material.description.textures.begin(),
                           [](const Ref<RetainedTexture>& retained) {
                               return retained ? retained->texture : nullptr;
                           });
    material.device = renderer.CreateMaterial(material.name.ToAscii().get(), material.description);
}

// Compares how the material was made with how its node would be described now. One made while the
// broker was live is outdated once the stream ends, if the node has a base colour texture; without
// one the node still counts as live.
bool MaterialCache::IsOutdated(const CachedMaterial& material, const MaterialNode& source) {
    return material.followsStream && material.isLive != HasLiveSource(source);
}

// Meant for materials with isStreaming set, since it replaces whatever the luminance slot holds.
void MaterialCache::UpdateLivePicture(RenderCommandEncoder& encoder, CachedMaterial& material,
                                      const MaterialNode& source) {
    Ref<Image> picture = GetCurrentImage(source);
    if (!picture)
        picture = blackPixel;
    Ref<RetainedTexture>& retained = material.textures[luminanceChannel];
    retained = textures.GetRetainedStreamingTexture(encoder, picture->identifier, picture->revision,
                                                    picture, true, "Luminance (Streaming)");
    // The device object was made with the old handle. New content in the same texture needs
    // nothing more; another texture needs a new object.
    if (retained->texture != material.description.textures[luminanceChannel])
        CompleteMaterial(material);
}

void MaterialCache::ReleaseUnusedMaterials() {
    // One owner means the map alone. Materials that wait for a flush are also held by the
    // incomplete list, so the pointers in the queued works stay valid.
    std::erase_if(materials, [](const auto& entry) { return entry.second.use_count() == 1; });
}

}  // namespace UI::Gx
