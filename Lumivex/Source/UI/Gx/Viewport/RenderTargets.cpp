/*
 * Keeps the textures of one view in step with the keys they were made for. One table, worked out
 * afresh from the stored keys, gives each texture its group, format and size, and both making and
 * releasing walk it. An update with an unchanged key returns at once; otherwise it releases its
 * group and the later ones, stores the key, then creates and clears what the group needs. Updates
 * therefore have to run in the order native, internal, transparency, picking, since one that
 * rebuilds drops the results of those after it.
 */
#include "UI/Gx/Viewport/RenderTargets.h"

#include "Core/Windows/Direct3D11/Adapter.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Gx/Viewport/FrameSizes.h"

namespace UI::Gx {

namespace {

bool IsDepth(Format format) {
    return format == Format::Depth32 || format == Format::Depth32Stencil8;
}

// Binds the texture as depth or as colour, by its format, in an output command without any draw.
// Colours go to zero; the depth value is whatever the descriptor starts with.
void Clear(CommandBuffer& commands, const TextureHandle& texture, Format format) {
    RenderOutputDescriptor output;
    (IsDepth(format) ? output.depth.texture : output.colors[0].texture) = texture;
    output.colors[0].clearColor = {};
    commands.commands.emplace_back(SetOutputCommand{output, "Clear"});
}

}  // namespace

// One line of the table. The target is a pointer to a member, not to a texture, so the const
// GetTable can name it and Rebuild and Release can apply it to their own object.
struct RenderTargets::Row {
    Group group;
    TextureHandle RenderTargets::*target;
    const char* name;
    Format format;
    Size size;
    // A row that is not needed leaves its texture null, which is how GetReadableDepth knows to
    // fall back on the depth buffer itself.
    bool isNeeded = true;
    uint32_t sampleCount = 1, mipLevels = 1;
};

// Derives every row from the keys held at the moment, so a key has to be stored before Rebuild
// asks for the table. Of the mirror levels, a height of 32 gives six: 32, 16, 8, 4, 2 and 1; lower
// pictures get four, which need a side of at least 8.
std::vector<RenderTargets::Row> RenderTargets::GetTable() const {
    using enum Format;
    using enum Group;
    using T = RenderTargets;
    // A group without a key counts as one with a default key, so the table can be built at any
    // time, even while everything is released. The names are bound by position and depend on the
    // order of the members in the key.
    const auto [view, multisampled, hdr] = native.value_or(NativeKey());
    const InternalKey key = internal.value_or(InternalKey());
    const Size full = key.size, half = Divide(full, 2), quarter = Divide(full, 4),
               eighth = Divide(full, 8);
    const Format scene = key.offline ? Rgba16Float : R11G11B10Float;
    // Devices may round down at each write. Haze is written up to five times on its way into the
    // picture, and has its distance in alpha; a still adds every batch of every light by itself.
    const Format haze = Rgba16Float, sum = key.offline ? Rgba32Float : scene;
    // Reflections need the stencil for the marks of the mirrors, and the separate readable copies
    // below go with it.
    const Format stenciled = key.reflections ? Depth32Stencil8 : Depth32;
    // No depth buffer can be read while it is drawn into.
    const bool copies = key.reflections;
    // When transparency is not wanted, no row of its group is needed; when it is, the two
    // full-size rows still wait for full resolution.
    const auto [transparent, fullResolution] = transparency.value_or(TransparencyKey());
    const bool fullTransparent = transparent && fullResolution;
    const Size pickSize = picking.value_or(Size());
    const int32_t grid = PrimitiveRenderer::pickGridSize;
    // Rough mirrors read smaller levels; there must be as many as the size allows.
    const uint32_t mirrorLevels = !key.reflections ? 1 : full.y >= 32 ? 6 : 4;

    // clang-format off
    return {
        {Native, &T::nativeDepth,      "Native Depth Buffer", Depth32, view, !multisampled},
        {Native, &T::multisampleDepth, "MSAA Depth",          Depth32, view, multisampled, 4},
        {Native, &T::multisampleColor, "MSAA Color", hdr ? Rgba16Float : Bgra8Srgb, view, multisampled, 4},

        {Internal, &T::baseColor,        "GBuffer0 (Base Color)",         R11G11B10Float, full},
        {Internal, &T::normals,          "GBuffer1 (Normals)",            Rg16Float,      full},
        {Internal, &T::surface, "GBuffer2 (Met Rough/Fluor Occ Flags)",   Rgba8,          full},
        {Internal, &T::emissive,         "GBuffer3 (Emissive)",           R11G11B10Float, full},
        {Internal, &T::light,            "Main Live Output",              sum,            full},
        {Internal, &T::reflections,      "Reflections", Rgba16Float, full, true, 1, mirrorLevels},
        {Internal, &T::depth,            "Live Depth/Stencil Buffer",     stenciled, full},
        {Internal, &T::halfDepth,        "Half Resolution Depth",         stenciled, half},
        {Internal, &T::quarterDepth,     "Quarter Resolution Depth",      stenciled, quarter},
        {Internal, &T::depthCopy,        "Live Depth Buffer Read",        R32Float,  full,    copies},
        {Internal, &T::halfDepthCopy,    "Half Resolution Depth Read",    R32Float,  half,    copies},
        {Internal, &T::quarterDepthCopy, "Quarter Resolution Depth Read", R32Float,  quarter, copies},
        {Internal, &T::halfNormals,      "Half Resolution Normals",       Rg16Float, half},
        {Internal, &T::occlusion,        "SSAO Buffer",                   R8,        half},
        {Internal, &T::occlusionScratch, "SSAO Processing Buffer",        R8,        half},
        {Internal, &T::halfHaze,         "Half Resolution Color",         haze,      half},
        {Internal, &T::halfFrontHaze,    "Half Resolution Color 2",       haze,      half},
        {Internal, &T::halfScratch,      "Half Resolution Processing",    haze,      half},
        {Internal, &T::quarterHaze,      "Quarter Resolution Color",      haze,      quarter},
        {Internal, &T::quarterFrontHaze, "Quarter Resolution Color 2",    haze,      quarter},
        {Internal, &T::quarterScratch,   "Quarter Resolution Processing", haze,      quarter},
        {Internal, &T::blurredOpaque,    "Blurred Opaque",                scene,     quarter},
        {Internal, &T::bloom4,           "Bloom 1/4",                     scene,     quarter},
        {Internal, &T::bloom4Scratch,    "Bloom 1/4 Processing",          scene,     quarter},
        {Internal, &T::bloom8,           "Bloom 1/8",                     scene,     eighth},
        {Internal, &T::bloom8Scratch,    "Bloom 1/8 Processing",          scene,     eighth},
        {Internal, &T::luminance64,      "Luminance Buffer",              R16Float,  {64, 64}},
        {Internal, &T::luminance16,      "Luminance Buffer",              R16Float,  {16, 16}},
        {Internal, &T::luminance4,       "Luminance Buffer",              R16Float,  {4, 4}},
        {Internal, &T::luminance1,       "Luminance Buffer",              R16Float,  {1, 1}},
        {Internal, &T::toned,       "FXAA Input Buffer",  key.hdrOutput ? Rgba16Float : Rgba8,     full},
        {Internal, &T::antialiased, "FXAA Output Buffer", key.hdrOutput ? Rgba16Float : Rgba8Srgb, full},

        {Transparency, &T::frontHaze,               "Volumetric Full Res 2", sum,     full,    fullTransparent},
        {Transparency, &T::transparentDepth,        "Transparent Depth 1/1", Depth32, full,    fullTransparent},
        {Transparency, &T::halfTransparentDepth,    "Transparent Depth 1/2", Depth32, half,    transparent},
        {Transparency, &T::quarterTransparentDepth, "Transparent Depth 1/4", Depth32, quarter, transparent},

        {Picking, &T::pickDepth, "Pick Depth Buffer", Depth32, pickSize},
        {Picking, &T::ids,       "ID Buffer",         R32UInt, pickSize},
        {Picking, &T::activeIds, "Active IDs Buffer", R8UInt,  {grid, 2 * grid}},
    };
    // clang-format on
}

// A new native key empties all four groups. After a resize, for example, the internal,
// transparency and picking updates find no key of their own and make their textures again, even if
// what they ask for has not changed.
bool RenderTargets::UpdateNative(CommandBuffer& commands, const NativeKey& key) {
    if (native == key)
        return true;
    // Has to come before the key is stored, because Release also resets the key.
    Release(Group::Native);
    native = key;
    return Rebuild(commands, Group::Native);
}

// Leaves the native group alone, but takes transparency and picking away with the old internal
// textures.
bool RenderTargets::UpdateInternal(CommandBuffer& commands, const InternalKey& key) {
    if (internal == key)
        return true;
    Release(Group::Internal);
    internal = key;
    return Rebuild(commands, Group::Internal);
}

// The sizes come from the internal key, so that group has to be up to date first. If transparency
// is not wanted, nothing is made, yet the key is stored and the next equal call returns at once.
bool RenderTargets::UpdateTransparency(CommandBuffer& commands, const TransparencyKey& key) {
    if (transparency == key)
        return true;
    Release(Group::Transparency);
    transparency = key;
    return Rebuild(commands, Group::Transparency);
}

// The last group, so a new size here costs no other group its textures.
bool RenderTargets::UpdatePicking(CommandBuffer& commands, Size view) {
    if (picking == view)
        return true;
    Release(Group::Picking);
    picking = view;
    return Rebuild(commands, Group::Picking);
}

// Makes the needed textures of one group, whose old ones the caller has already released. It is
// all or nothing: a failure leaves no part of the group behind.
bool RenderTargets::Rebuild(CommandBuffer& commands, Group group) {
    for (const Row& row : GetTable()) {
        if (row.group != group || !row.isNeeded)
            continue;
        // Counts once for each texture, not once for each group, and before the outcome is known.
        // Compare generations for equality only; the distance between two of them means little.
        ++generation;
        TextureHandle& target = this->*row.target;
        target = renderer.CreateTexture(
            {.flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
             .format = row.format,
             .width = uint32_t(row.size.x),
             .height = uint32_t(row.size.y),
             .mipLevels = row.mipLevels,
             .sampleCount = row.sampleCount,
             .name = row.name});
        // Releasing also resets the key just stored. Without that, the next update would find its
        // key unchanged and report success with null textures.
        if (!target) {
            Release(group);
            return false;
        }
        Clear(commands, target, row.format);
    }
    return true;
}

// Empties this group and the later ones, keys included, by relying on the order in which Group
// declares them. Starting at Transparency, for example, clears transparency and picking and keeps
// native and internal.
void RenderTargets::Release(Group first) {
    // Only the groups and the member pointers are used here, and neither depends on the keys. Rows
    // that are not needed are emptied too, so nothing stays from an earlier key that did need
    // them.
    for (const Row& row : GetTable()) {
        if (row.group >= first)
            this->*row.target = nullptr;
    }
    // Picking is the last group, so every release includes it and no test is needed.
    picking.reset();
    if (first <= Group::Transparency)
        transparency.reset();
    if (first <= Group::Internal)
        internal.reset();
    if (first == Group::Native)
        native.reset();
}

}  // namespace UI::Gx
