/*
 * Draws shadow maps many at a time into a shared atlas and copies them from there into the layers
 * of a texture array. An Atlas gathers the views and places of its maps; Render then draws the
 * casters' depth, turns it into moments, blurs them if a map asks for it, and writes each map to
 * its layer. The three targets between these steps are made when first needed and used again for
 * the next atlas, so one atlas must be finished before the next begins. Beams share layers, while
 * the faces of a cube take one each.
 */
#include "UI/Gx/Lights/ShadowMapRenderer.h"

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "UI/Gx/Bodies/BodyShadowCasters.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Lights/LightBeamInstance.h"
#include "UI/Gx/Lights/LightSphereInstance.h"
#include "UI/Gx/Resources/GaussianBlur.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::Object;
using Platform::Graphics::Primitive;

namespace {

constexpr String logName = U"UI::Gx::ShadowMapRenderer";

// Where each face of a cube looks, and what is up in it.
constexpr Vector3f cubeFaces[6][2] = {{{1, 0, 0}, {0, 1, 0}},  {{-1, 0, 0}, {0, 1, 0}},
                                      {{0, 1, 0}, {0, 0, -1}}, {{0, -1, 0}, {0, 0, 1}},
                                      {{0, 0, 1}, {0, 1, 0}},  {{0, 0, -1}, {0, 1, 0}}};

constexpr uint32_t atlasSize = 1024;  // texels
// Eight by eight maps of 128 texels. A smaller map size would give an atlas more places than its
// arrays have.
constexpr uint32_t maxCells = 64;     // of the smallest size

// The choices among the defines of Shadows/ShadowCellVS.vert
enum CellTarget : size_t { intoAtlas, intoOneLayer, intoLayers };

// One map of the atlas, as Shadows/ShadowCellVS.vert has it.
struct ShadowCell {
    int32_t x = 0, y = 0;  // its first texel
    int32_t map = 0;       // the slot of its light, or the face of its cube
    int32_t blurRadius = 0;
    float near = 0;          // metres; the depth is this over the distance along the view's axis
    float start = 0;         // what of that distance does not count
    float farDistance = 0;   // from the start
    float blurVariance = 0;  // texels squared
};

// It is drawn with a depth from 1 at the near distance towards 0 far away, where floats are finest.
ShadowView MakeShadowView(const ViewTransform& light, const Object* fixture,
                          const Object* frontMount = nullptr) {
    // Depth becomes near over distance: with near at 0.1 m it is 1 at 0.1 m, 0.1 at 1 m and 0.01
    // at 10 m. This matrix has no far plane, so the frustum is taken from the projection as given.
    Matrix4f reversed = light.projection;
    reversed.m[2][2] = 0;
    reversed.m[3][2] = light.nearDistance;
    return {light.view * reversed,
            Core::Types::Frustum::FromMatrix(light.view * light.projection),
            {fixture, frontMount}};
}

template <typename Cells>
void DrawCells(RenderCommandEncoder& encoder, const Program* vertexProgram,
               const Program* fragmentProgram, const TextureHandle& source, const Cells& cells,
               uint32_t count, uint32_t first = 0) {
    encoder.bound.vertexProgram = vertexProgram;
    encoder.bound.fragmentProgram = fragmentProgram;
    encoder.bound.textures[0] = source;
    encoder.bound.vertexParameters6 = encoder.WriteParameters(cells);
    encoder.Draw(Primitive::Triangles, 6 * count, 6 * first);
}

RenderOutputDescriptor DrawOver(const TextureHandle& target, uint32_t slice = 0) {
    RenderOutputDescriptor output;
    // The cells may cover just a part of the target, and a layer may hold the maps of other
    // lights, which a clear would wipe.
    output.colors[0] = {.texture = target, .slice = slice, .load = LoadAction::Keep};
    return output;
}

}  // namespace

// Maps of one size that are drawn together.
struct ShadowMapRenderer::Atlas {
    // block.columns counts the maps across a layer of the array, which is one for a cube, and
    // GetColumns those across the atlas.
    explicit Atlas(uint32_t mapSize, bool isCube = false)
        : block{mapSize, atlasSize, isCube ? 1 : ShadowMapRenderer::GetColumns(mapSize), isCube} {}

    uint32_t GetColumns() const { return atlasSize / block.mapSize; }
    uint32_t GetCapacity() const { return GetColumns() * GetColumns(); }
    uint32_t GetLayer(uint32_t cell) const {
        // With 4 columns a layer holds 16 maps, so slot 17 lies in layer 1. For a cube the divisor
        // is 1, and face 2 of slot 3 is layer 20.
        return firstLayer + block.cells[cell].map / (block.columns * block.columns);
    }

    Core::Types::Composite::Vector2i GetFilledSize() const {
        // Needs at least one map. Five maps of 256 texels fill four columns and two rows, so 1024
        // by 512.
        const uint32_t columns = std::min(count, GetColumns());
        const uint32_t rows = (count - 1) / GetColumns() + 1;
        return {int32_t(columns * block.mapSize), int32_t(rows * block.mapSize)};
    }

    void Add(ShadowCell cell, ShadowView view) {
        // The caller must see to it that a place is left; nothing is checked here.
        const uint32_t column = count % GetColumns(), row = count / GetColumns();
        const float scale = 1.0f / GetColumns();
        cell.x = int32_t(column * block.mapSize);
        cell.y = int32_t(row * block.mapSize);
        cell.blurVariance = GetGaussianVariance(cell.blurRadius);
        // Centre and half size of the place in clip coordinates, with y upwards. Map 5 of a 4 by 4
        // atlas lies in column 1 and row 1, which gives -0.25, 0.25 and 0.25.
        view.userData = {(2 * column + 1) * scale - 1, 1 - (2 * row + 1) * scale, scale};
        isBlurred |= cell.blurRadius > 0;
        block.cells[count] = cell;
        views[count++] = view;
    }

    struct {
        uint32_t mapSize, atlasSize, columns, isCube;
        alignas(16) ShadowCell cells[maxCells] = {};
    } block;
    ShadowView views[maxCells];
    uint32_t count = 0;
    uint32_t firstLayer = 0;  // of its cube
    bool isBlurred = false;
};

bool ShadowMapRenderer::SetQualityPreset(int32_t preset) {
    const bool isFast = preset == 0 || preset == 1;
    const std::pair wanted(isFast ? ShadowFilter::Vsm : ShadowFilter::Msm32,
                           isFast                       ? 1u
                           : preset >= 3 && preset <= 5 ? 4u
                                                        : 2u);
    // Compared with the samples asked for, not those in use: after a fallback the same preset
    // would otherwise count as a change each time.
    if (wanted == std::pair(filter, requestedSamples))
        return false;
    std::tie(filter, requestedSamples) = wanted;
    Core::Log::Write(Core::Log::information, logName,
                     String::FormatWithString(U"Using {0} shadow maps with {1} samples",
                                              isFast ? String(U"VSM") : String(U"32-bit MSM"))
                         .AppendUnsigned(requestedSamples)
                         .ToString());
    ChooseSampleCount();
    // Dropped here and made again by CreateTargets, with the new format and sample count, when the
    // next map is drawn.
    depth = moments = processing = nullptr;
    return true;
}

void ShadowMapRenderer::ChooseSampleCount() {
    const auto isSupported = [&] {
        // Tests the current value of samples, which changes between the calls.
        return samples == 1 || resources.renderer.SupportsMultisample(Format::Depth32, samples);
    };
    samples = requestedSamples;
    if (isSupported())
        return;
    // No warning, which would reach the user: four samples in place of two lose nothing.
    Core::Log::Write(Core::Log::information, logName,
                     U"Device does not support multisample format, using fallback");
    samples = 4;
    if (isSupported())
        return;
    Core::Log::Write(Core::Log::warning, logName,
                     U"Device does not support multisample format, disabling");
    samples = 1;
}

bool ShadowMapRenderer::CreateTargets() {
    const auto create = [&](TextureHandle& target, Format format, uint32_t sampleCount,
                            const char* name) {
        // What exists is kept, so after a failure the next call makes just what is still missing.
        if (!target)
            target = resources.renderer.CreateTexture(
                {.flags = TextureDescription::RenderTarget | TextureDescription::ShaderResource,
                 .format = format,
                 .width = atlasSize,
                 .height = atlasSize,
                 .sampleCount = sampleCount,
                 .name = name});
        return bool(target);
    };
    return create(depth, Format::Depth32, samples, "Shadow Map Depth Buffer") &&
           create(moments, GetFormat(), 1, "VSM Resolve") &&
           create(processing, GetFormat(), 1, "VSM Processing");
}

void ShadowMapRenderer::RenderBeamShadows(CommandBuffer& commands, const BodyShadowCasters& casters,
                                          std::span<const LightBeamInstance* const> lights,
                                          const TextureHandle& array) {
    // The inner loop moves next on until an atlas is full: with maps of 256 texels it holds 16, so
    // 20 lights take two rounds. The first light sets the map size for its atlas, so the lights
    // must share one shadow size.
    for (size_t next = 0; next < lights.size();) {
        Atlas atlas(lights[next]->category.shadowSize);
        while (next < lights.size() && atlas.count < atlas.GetCapacity()) {
            const LightBeamInstance& light = *lights[next++];
            // Beam instances are made in AddLightingFixture, from a lighting fixture, so the cast
            // holds.
            const auto& fixture = static_cast<const Model::Base::LightingFixture&>(light.fixture);
            const ViewTransform view = light.GetShadowView();
            atlas.Add({.map = int32_t(light.slot),
                       .blurRadius = light.GetShadowBlurRadius(),
                       .near = view.nearDistance,
                       .start = view.nearDistance,
                       .farDistance = view.farDistance - view.nearDistance},
                      MakeShadowView(view, &fixture, fixture.FrontMount.Get()));
        }
        Render(commands, casters, atlas, array);
    }
}

void ShadowMapRenderer::RenderOmniShadow(CommandBuffer& commands, const BodyShadowCasters& casters,
                                         const LightSphereInstance& light,
                                         const TextureHandle& cubeArray) {
    const OmniLight& record = light.GetRecord();
    const Vector3f& position = record.position;
    // What is within a bulb or a tube throws no shadow, but the board that it lies on does.
    const bool isTube = light.category.kind == LightSourceCategory::Kinds::PixelTube;
    const float size = std::clamp(isTube ? record.tubeRadius : record.radius, 0.01f, 0.1f);
    // Near stays at or below half the range, as the projection below divides by near - far. A
    // range of 0.1 m with a size of 0.1 m gives 0.05. The range is above 0, since the caller
    // passes lights that emit.
    const float far = record.range, near = std::min(size, far / 2);
    // The faces of a cube map are as seen from outside, hence the turned x.
    ViewTransform view{.projection = {{{-1, 0, 0, 0},
                                       {0, 1, 0, 0},
                                       {0, 0, far / (near - far), -1},
                                       {0, 0, near * far / (near - far), 0}}},
                       .nearDistance = near};
    // Six faces need three columns in the atlas, so these maps may have at most 341 texels a side.
    Atlas atlas(light.category.shadowSize, true);
    atlas.firstLayer = 6 * light.slot;
    for (int32_t face = 0; face < 6; ++face) {
        view.view.SetLookAt(position, position + cubeFaces[face][0], cubeFaces[face][1]);
        atlas.Add({.map = face, .near = near, .farDistance = far},
                  MakeShadowView(view, &light.fixture));
    }
    Render(commands, casters, atlas, cubeArray);
}

void ShadowMapRenderer::Render(CommandBuffer& commands, const BodyShadowCasters& casters,
                               const Atlas& atlas, const TextureHandle& array) {
    if (!CreateTargets())
        return;
    RecordCasterPass(commands, casters, atlas);
    const auto process = [&](const Program* program, const TextureHandle& source,
                             const TextureHandle& target) {
        // The encoder ends with the lambda, so the target can be the source of the next pass.
        RenderCommandEncoder encoder(commands, DrawOver(target));
        DrawCells(encoder, resources.GetProgram(Shaders::ShadowCellVS, {intoAtlas}), program,
                  source, atlas.block, atlas.count);
    };
    // Turns the depth, with one sample or several, into moments with a single sample, which can be
    // blurred.
    process(resources.GetProgram(Shaders::RenderMomentsFS, {samples > 1, size_t(filter)}), depth,
            moments);
    if (atlas.isBlurred)
        process(resources.GetProgram(Shaders::ShadowBlurFS, {false}), moments, processing);
    // Runs for maps without blur too, since this pass also carries them from the atlas to their
    // layers.
    BlurIntoLayers(commands, atlas, atlas.isBlurred ? processing : moments, array);
}

void ShadowMapRenderer::RecordCasterPass(CommandBuffer& commands, const BodyShadowCasters& casters,
                                         const Atlas& atlas) {
    RenderOutputDescriptor output;
    output.region = atlas.GetFilledSize();
    // In this depth 0 is infinitely far and greater is nearer, hence the comparison below.
    output.depth = {.texture = depth, .clearDepth = 0};
    RenderCommandEncoder encoder(commands, output);
    encoder.bound.depthWrite = true;
    encoder.bound.depthCompare = DepthCompare::Greater;
    // The maps lie side by side in one target, so what reaches past the edge of its map must be
    // cut off, or it would land in the next one.
    encoder.bound.clipDistances = true;
    casters.DrawShadowCasters(encoder, {resources.GetProgram(Shaders::ShadowMapVS, {false}),
                                        resources.GetProgram(Shaders::ShadowMapVS, {true}),
                                        {atlas.views, atlas.count}});
}

void ShadowMapRenderer::BlurIntoLayers(CommandBuffer& commands, const Atlas& atlas,
                                       const TextureHandle& source, const TextureHandle& array) {
    const Program* const blur = resources.GetProgram(Shaders::ShadowBlurFS, {true});
    // With this ability one draw serves all cells; otherwise the layer is fixed for a pass, and
    // each cell needs a pass of its own.
    if (resources.renderer.GetAdapter().Device->CanChooseLayerInVertexShader()) {
        RenderOutputDescriptor output = DrawOver(array, atlas.firstLayer);
        output.layers = array->device->GetSliceCount();
        RenderCommandEncoder encoder(commands, output);
        return DrawCells(encoder, resources.GetProgram(Shaders::ShadowCellVS, {intoLayers}), blur,
                         source, atlas.block, atlas.count);
    }
    for (uint32_t cell = 0; cell < atlas.count; ++cell) {
        RenderCommandEncoder encoder(commands, DrawOver(array, atlas.GetLayer(cell)));
        // The whole table is written again, and the last argument picks the cell to draw.
        DrawCells(encoder, resources.GetProgram(Shaders::ShadowCellVS, {intoOneLayer}), blur,
                  source, atlas.block, 1, cell);
    }
}

}  // namespace UI::Gx
