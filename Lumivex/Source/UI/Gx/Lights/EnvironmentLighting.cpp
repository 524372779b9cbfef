/*
 * Turns a panoramic picture into light and a backdrop. The picture is projected onto a cube, which
 * is then filtered into a small diffuse cube and a specular one with a roughness for each level.
 * Every node carries an extension that marks its maps stale when the picture changes, and Update
 * records the passes for the stale ones, so it has to run before draws that should show the
 * change. Drawing the box and binding the lighting both go through FindLight, so the two show the
 * same panorama.
 */
#include "UI/Gx/Lights/EnvironmentLighting.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Core/Windows/Direct3D11/Adapter.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Resources/FullScreenPass.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ExtensionKind.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Model::Base::EnvironmentImage;
using Platform::Graphics::Primitive;

namespace {

constexpr float unitLuminance = 500;  // cd/m² of a texel of 1
constexpr uint32_t minCubeSize = 1024;
constexpr uint32_t diffuseSize = 32;  // diffuse light has no finer detail
constexpr uint32_t specularSize = 256;
// Gives roughness 0, 0.25, 0.5, 0.75 and 1, as DrawCube divides the level by 5 - 1.
constexpr uint32_t specularLevels = 5;
constexpr uint32_t brdfTableSize = 256;

constexpr uint32_t targetFlags =
    TextureDescription::ShaderResource | TextureDescription::RenderTarget;

// As Environment/Parameters.glsl has it
struct EnvironmentParameters {
    float cosine, sine;  // of its rotation
    float luminance;
    float level;  // that the box shows; for lighting, the last of the specular map
};

// Rotation is in degrees: 90 becomes cosine 0 and sine 1. With a factor of 1 and an intensity of
// 2, a texel of 1 shines with 1000 cd/m².
EnvironmentParameters MakeParameters(const EnvironmentImage& node, float factor, float level) {
    const float angle = node.Rotation * std::numbers::pi_v<float> / 180;
    return {std::cos(angle), std::sin(angle), factor * node.Intensity * unitLuminance, level};
}

// With 0 levels it has all, for the device to fill.
TextureHandle CreateCube(Renderer& renderer, uint32_t size, uint32_t levels, const char* name) {
    return renderer.CreateTexture(
        {.kind = TextureKind::Cube,
         .flags = levels == 0 ? targetFlags | TextureDescription::Mipmaps : targetFlags,
         .format = Format::Rgba16Float,
         .width = size,
         .height = size,
         .mipLevels = levels,
         .name = name});
}

// Takes a pass for each face, as a pass draws into one slice of one level. Size and roughness
// follow from the level: level 2 of a cube of 256 has 64 texels and roughness 2 / 4 = 0.5.
void DrawCube(CommandBuffer& commands, RenderResources& resources, const ShaderProgram& program,
              const TextureHandle& source, const TextureHandle& cube, uint32_t level = 0) {
    for (uint32_t face = 0; face < 6; ++face) {
        // As Environment/CubeFace.glsl has it
        const struct {
            uint32_t face;
            float size, roughness;
        } block{face, float(cube->device->GetDescription().width >> level),
                level / (specularLevels - 1.0f)};
        DrawFullScreenPass(commands, resources,
                           {.program = resources.GetProgram(program),
                            .inputs = {source},
                            .target = cube,
                            .slice = face,
                            .mipLevel = level,
                            .parameters = AsParameters(block)});
    }
}

}  // namespace

EnvironmentLightInstance::EnvironmentLightInstance(EnvironmentLighting& owner,
                                                   EnvironmentImage& node)
    : DocumentNodeExtension(ExtensionKind::environmentLight), owner(owner), node(node) {}

// Erasing the pointer destroys this very object, so nothing may touch a member afterwards. The
// search counts on the instance being in the list, where Add puts it before the node learns of it.
void EnvironmentLightInstance::OnNodeRemoved(Model::Base::DocumentNode&) {
    auto& instances = owner.instances;
    instances.erase(
        std::ranges::find(instances, this, &std::unique_ptr<EnvironmentLightInstance>::get));
}

void EnvironmentLightInstance::OnPropertyChanged(Model::Base::DocumentNode&,
                                                 Model::Base::PropertyChange change) {
    // Only the picture goes into the maps. Rotation, intensity and blur are read at each draw, so
    // a change of them rebuilds nothing.
    if (change.id == node.PanoramicImage.GetId())
        areMapsStale = true;
}

// The instances belong to this object while their nodes know them as extensions, so each is
// detached before the vector frees it.
EnvironmentLighting::~EnvironmentLighting() {
    for (const auto& light : instances)
        light->node.RemoveExtension(*light);
}

// A second call for the same node finds the extension and does nothing. The list holds pointers,
// so an instance stays in place for its node when the list grows.
void EnvironmentLighting::Add(EnvironmentImage& node) {
    if (!node.FindExtension(ExtensionKind::environmentLight))
        node.AddExtension(
            *instances.emplace_back(std::make_unique<EnvironmentLightInstance>(*this, node)));
}

void EnvironmentLighting::Update(CommandBuffer& commands) {
    for (const auto& light : instances) {
        // The flag is cleared before the attempt, so a picture that yields no maps is not tried
        // again in every frame, but only once it changes.
        if (std::exchange(light->areMapsStale, false))
            BuildMaps(commands, *light);
    }
}

void EnvironmentLighting::BuildMaps(CommandBuffer& commands, EnvironmentLightInstance& light) {
    // Dropping the old maps first leaves the light not ready if a step below fails, instead of lit
    // by the former picture.
    light.cube = light.diffuse = light.specular = nullptr;
    light.cube = ProjectPanorama(commands, light.node);
    if (!light.cube)
        return;
    light.diffuse = CreateCube(resources.renderer, diffuseSize, 1, "Diffuse Environment Map");
    light.specular =
        CreateCube(resources.renderer, specularSize, specularLevels, "Specular Environment Map");
    // Stops before a pass would draw into a map that could not be created.
    if (!light.IsReady())
        return;
    // Both filters read the cube, so they are recorded after its faces and mipmaps.
    DrawCube(commands, resources, Shaders::IBLPrefilterDiffuseEnvFS, light.cube, light.diffuse);
    for (uint32_t level = 0; level < specularLevels; ++level)
        DrawCube(commands, resources, Shaders::IBLPrefilterSpecularEnvFS, light.cube,
                 light.specular, level);
    // The table does not depend on the picture, so the first light with maps builds it and the
    // others share it. If its creation fails, the next rebuild of maps tries again.
    if (!brdfTable)
        BuildBrdfTable(commands);
}

TextureHandle EnvironmentLighting::ProjectPanorama(CommandBuffer& commands,
                                                   const EnvironmentImage& node) {
    // The pixels are uploaded as they are into a half float texture, so a picture in another
    // format gives no cube.
    const auto image = node.PanoramicImage.Get() ? node.PanoramicImage.Get()->GetImage() : nullptr;
    if (!image || image->format != Core::Imaging::PixelFormat::RgbaHalf)
        return nullptr;
    Renderer& renderer = resources.renderer;
    // The cube is about as fine, so the panorama needs no mipmaps; they would spread its NaNs.
    const TextureHandle panorama = renderer.CreateTexture({.format = Format::Rgba16Float,
                                                           .width = image->width,
                                                           .height = image->height,
                                                           .name = "HDRI Panorama"},
                                                          image->GetPixels());
    // A height of 4096 gives faces of 2048 texels, and one of 1000 gives 500, raised to 1024. The
    // lower bound is applied last, so it wins over the limit of the adapter.
    const uint32_t size = std::max(
        minCubeSize, std::min(image->height / 2, renderer.GetAdapter().MaxTextureDimension));
    const TextureHandle cube =
        panorama ? CreateCube(renderer, size, 0, "Environment Cube Map") : nullptr;
    if (cube) {
        DrawCube(commands, resources, Shaders::IBLPanoramaToCubeFaceFS, panorama, cube);
        // The passes fill only the first level. The others are made from it, so this command has
        // to follow all six faces.
        commands.commands.emplace_back(GenerateMipmapsCommand{cube, 0});
    }
    return cube;
}

void EnvironmentLighting::BuildBrdfTable(CommandBuffer& commands) {
    brdfTable = resources.renderer.CreateTexture({.flags = targetFlags,
                                                  .format = Format::Rgba16Float,
                                                  .width = brdfTableSize,
                                                  .height = brdfTableSize,
                                                  .name = "IBL BRDF"});
    if (brdfTable)
        DrawFullScreenPass(commands, resources,
                           {.program = resources.GetProgram(Shaders::IBLPrecalculateBRDFLUTFS),
                            .target = brdfTable});
}

// The first is the one added earliest. Readiness is checked only after the search, so a visible
// light without maps does not hand over to the next.
const EnvironmentLightInstance* EnvironmentLighting::FindLight(const RenderView& view) const {
    const auto first = std::ranges::find_if(
        instances, [&](const auto& light) { return view.IsObjectVisible(light->node); });
    return first != instances.end() && (*first)->IsReady() ? first->get() : nullptr;
}

// Looks at all lights, so it can give 2 where just one of them lights the scene.
size_t EnvironmentLighting::CountVisibleLights(const RenderView& view) const {
    return std::ranges::count_if(instances, [&](const auto& light) {
        return light->IsReady() && view.IsObjectVisible(light->node);
    });
}

void EnvironmentLighting::DrawEnvironmentBox(RenderCommandEncoder& encoder,
                                             const RenderView& view) const {
    const EnvironmentLightInstance* const light = FindLight(view);
    if (!light)
        return;
    const float blur = light->node.Blur;
    // A sharp picture comes from the large cube. Above that, the blur picks a level of the
    // specular map: 0.5 gives 0.5 * 4 = 2, and 0.6 gives 2.4, between two levels.
    const bool isSharp = blur <= 0.01f;
    encoder.bound.vertexProgram = resources.GetProgram(Shaders::IBLEnvironmentMapBoxVS);
    encoder.bound.fragmentProgram = resources.GetProgram(Shaders::IBLEnvironmentMapBoxFS);
    encoder.bound.textures[0] = isSharp ? light->cube : light->specular;
    // The factor is 1 here, so LightingIntensity changes the light on the scene but not the
    // picture behind it.
    encoder.bound.fragmentParameters3 = encoder.WriteParameters(
        MakeParameters(light->node, 1, isSharp ? 0 : blur * (specularLevels - 1)));
    encoder.Draw(Primitive::Triangles, 3);
}

bool EnvironmentLighting::BindEnvironment(RenderCommandEncoder& encoder,
                                          const RenderView& view) const {
    const EnvironmentLightInstance* const light = FindLight(view);
    // Without a light the slots are emptied too, or the maps of an earlier draw would stay bound.
    encoder.bound.textures[5] = light ? light->diffuse : nullptr;
    encoder.bound.textures[6] = light ? light->specular : nullptr;
    encoder.bound.textures[7] = light ? brdfTable : nullptr;
    encoder.bound.fragmentParameters3 =
        light ? encoder.WriteParameters(
                    MakeParameters(light->node, light->node.LightingIntensity, specularLevels - 1))
              : ParameterBlock();
    return light;
}

}  // namespace UI::Gx
