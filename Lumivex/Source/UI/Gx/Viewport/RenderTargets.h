#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "Core/Types/Composite/Vector2i.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace UI::Gx {

class CommandBuffer;
class Renderer;

// The textures that one view draws into; the table in RenderTargets.cpp has their formats and
// sizes. They come in groups, each made anew when what it was made for changes.
class RenderTargets {
public:
    using Size = Core::Types::Composite::Vector2i;

    // At the size of the view: overlays and plans
    struct NativeKey {
        Size size;
        bool multisampled = false, hdrOutput = false;
        bool operator==(const NativeKey&) const = default;
    };
    // At the internal size: the lit frame
    struct InternalKey {
        Size size;
        bool offline = false;  // light is kept with more digits
        bool hdrOutput = false;
        bool reflections = false;  // depth buffers have a stencil
        bool operator==(const InternalKey&) const = default;
    };
    // Likewise: the haze in front of transparent bodies
    struct TransparencyKey {
        bool wanted = false, fullResolution = false;
        bool operator==(const TransparencyKey&) const = default;
    };

    explicit RenderTargets(Renderer& renderer) : renderer(renderer) {}

    // False when the device cannot make a group, which is then tried again the next time. New
    // targets are cleared by the commands. Each group that is made takes the later ones away.
    bool UpdateNative(CommandBuffer& commands, const NativeKey& key);
    bool UpdateInternal(CommandBuffer& commands, const InternalKey& key);
    bool UpdateTransparency(CommandBuffer& commands, const TransparencyKey& key);
    bool UpdatePicking(CommandBuffer& commands, Size view);

    Size GetInternalSize() const { return internal ? internal->size : Size(); }
    uint32_t GetGeneration() const { return generation; }  // rises whenever targets are made

    // A depth buffer cannot be read while its stencil is tested; these are copies then, and else
    // the buffers themselves.
    const TextureHandle& GetReadableDepth() const { return depthCopy ? depthCopy : depth; }
    const TextureHandle& GetReadableHalfDepth() const {
        return halfDepthCopy ? halfDepthCopy : halfDepth;
    }

    TextureHandle nativeDepth;                         // null with multisampling
    TextureHandle multisampleColor, multisampleDepth;  // null without

    TextureHandle baseColor, normals, surface, emissive;  // the G-buffer
    TextureHandle light;                                  // the picture in cd/m²
    TextureHandle reflections;                            // and the lux of the heat map
    TextureHandle depth, halfDepth, quarterDepth;
    TextureHandle depthCopy, halfDepthCopy, quarterDepthCopy;
    TextureHandle halfNormals, occlusion, occlusionScratch;
    // The haze behind transparent bodies, and that in front of them
    TextureHandle halfHaze, halfFrontHaze, halfScratch;
    TextureHandle quarterHaze, quarterFrontHaze, quarterScratch;
    TextureHandle blurredOpaque;  // what frosted bodies show
    TextureHandle bloom4, bloom4Scratch, bloom8, bloom8Scratch;
    TextureHandle luminance64, luminance16, luminance4, luminance1;
    TextureHandle toned, antialiased;

    TextureHandle frontHaze;
    TextureHandle transparentDepth, halfTransparentDepth, quarterTransparentDepth;

    TextureHandle pickDepth, ids, activeIds;

private:
    enum class Group { Native, Internal, Transparency, Picking };
    struct Row;

    std::vector<Row> GetTable() const;
    bool Rebuild(CommandBuffer& commands, Group group);
    void Release(Group first);

    Renderer& renderer;
    std::optional<NativeKey> native;
    std::optional<InternalKey> internal;
    std::optional<TransparencyKey> transparency;
    std::optional<Size> picking;
    uint32_t generation = 0;
};

}  // namespace UI::Gx
