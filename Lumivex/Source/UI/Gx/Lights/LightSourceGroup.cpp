/*
 * Packs the lights of a group into one shared light list and makes the list and its texture arrays
 * just large enough for them. Places follow the order of the members, so a change of members or of
 * the shadow format calls for a new allocation.
 */
#include "UI/Gx/Lights/LightSourceGroup.h"

#include <algorithm>
#include <bit>

#include "Model/Base/Optics/LuminosityImage.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Lights/ShadowMapRenderer.h"

namespace UI::Gx {

void LightSourceGroup::AllocateResources(Renderer& renderer, Format newShadowFormat) {
    // Set before anything can fail: LightSources::PlaceLights compares this format, so a refused
    // allocation is not tried again in the next frame.
    shadowFormat = newShadowFormat;
    const auto count = uint32_t(members.size());
    cellCount = 0;
    for (const LightInstance* light : members)
        cellCount += light->GetCellCount();
    // Cells fill the table from 0 and the lights' own emitters follow. Two lights with 3 and 5
    // cells and 2 own emitters each get cells from 0 and 3, emitters from 8 and 10, and a table of
    // 12.
    uint32_t slot = 0, nextCell = 0, nextEmitter = cellCount;
    for (LightInstance* light : members) {
        light->Place(slot++, nextCell, nextEmitter);
        nextCell += light->GetCellCount();
        nextEmitter += light->GetOwnEmitterCount();
    }

    lightList = nullptr;  // first, or both sets of textures would need room
    lightList = category.IsOmni() ? LightList::Create<OmniLight>(renderer, count, nextEmitter)
                                  : LightList::Create<BeamLight>(renderer, count, nextEmitter);
    if (!lightList)
        return;
    const auto createArray = [&](TextureKind kind, Format format, uint32_t size, uint32_t levels,
                                 uint32_t layers, const char* name) {
        return renderer.CreateTexture(
            {.kind = kind,
             .flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
             .format = format,
             .width = size,
             .height = size,
             .mipLevels = levels,
             .arraySize = layers,
             .name = name});
    };
    if (category.kind == LightSourceCategory::Kinds::Beam)
        lightList->profiles =
            createArray(TextureKind::Array, Format::R8, Model::Base::LuminosityImage::Size, 1,
                        count, "Beam Intensity Array");
    // The smallest level has 32 texels, as many as the coarsest haze can tell apart.
    if (category.imageSize > 0)
        lightList->images =
            createArray(TextureKind::Array, Format::R11G11B10Float, category.imageSize,
                        std::bit_width(category.imageSize / 32), count, "Beam Image Array");
    // A layer holds columns times columns maps: with 4 columns, 16 lights need one layer and 17
    // need two. The group must have a member, or count - 1 would wrap round; RebuildGroups makes
    // no empty groups.
    const uint32_t columns = ShadowMapRenderer::GetColumns(category.shadowSize);
    if (category.IsOmni())
        lightList->shadows = createArray(TextureKind::CubeArray, shadowFormat, category.shadowSize,
                                         1, count, "Shadow Map Cube Array");
    else if (category.kind != LightSourceCategory::Kinds::Glow)
        lightList->shadows =
            createArray(TextureKind::Array, shadowFormat, ShadowMapRenderer::layerSize, 1,
                        (count - 1) / (columns * columns) + 1, "Shadow Map 2D Array");
}

uint32_t LightSourceGroup::CountEmittingLights() const {
    // Without a list nothing can be drawn, so the members' flags do not count then.
    return lightList ? uint32_t(std::ranges::count(members, true, &LightInstance::emits)) : 0;
}

}  // namespace UI::Gx
