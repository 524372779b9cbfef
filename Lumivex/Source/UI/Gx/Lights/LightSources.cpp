/*
 * Ties lights to the fixtures of a document and keeps their data on the device up to date. Each
 * fixture gets an extension that owns its lights, and the groups point to those lights without
 * owning them. Update takes snapshots in parallel, sorts the lights into groups when members or
 * categories have changed, allocates what lacks resources and redraws outdated textures.
 * UpdateLightLists then assigns clusters for a view and uploads the lists. Additions and removals
 * just mark groups or resources as outdated and leave the device work to Update.
 */
#include "UI/Gx/Lights/LightSources.h"

#include <algorithm>
#include <atomic>

#include "Core/Concurrency/WorkerThread.h"
#include "Model/Base/Dmx/DmxUniverse.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Lights/FillLightingRenderer.h"
#include "UI/Gx/Lights/LightBeamInstance.h"
#include "UI/Gx/Lights/LightSphereInstance.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ExtensionKind.h"

namespace UI::Gx {

using namespace Model::Base;
using Core::Concurrency::ParallelFor;

namespace {

bool IsHidden(const Fixture& fixture, const FilterSet* filter) {
    if (fixture.IsHidden())
        return true;
    // A fixture without a layer passes the layer test, but the universe test still applies.
    // Without a filter, the fixture's own flag alone decides.
    return filter && ((fixture.Layer && !filter->Contains(*fixture.Layer.Get())) ||
                      !fixture.TestPatchedUniverses(
                          [&](const DmxUniverse& universe) { return filter->Contains(universe); }));
}

// Behind a prism each facet has the profile for itself, in the beam image. One profile over them
// all would leave only the middle facet bright.
void RenderProfile(CommandBuffer& commands, LightBeamTextureRenderer& textureRenderer,
                   const LightBeamInstance& beam, const TextureHandle& profiles) {
    if (beam.category.imageSize == 0 || !beam.GetState().HasSegmentedGobos())
        return textureRenderer.RenderBeamIntensity(commands, beam.GetState(), profiles, beam.slot);
    // No draw follows. The pass is opened for its clear, which sets the slice to one and wipes a
    // profile drawn there earlier.
    RenderOutputDescriptor even;
    even.colors[0] = {.texture = profiles, .slice = beam.slot, .clearColor = {1, 1, 1, 1}};
    const RenderCommandEncoder clear(commands, even);
}

}  // namespace

// The lights of one fixture.
class LightSources::LightSourceInstance final : public DocumentNodeExtension {
public:
    LightSourceInstance(LightSources& owner, Fixture& fixture)
        : DocumentNodeExtension(ExtensionKind::lightSource), owner(owner), fixture(fixture) {}

    // This destroys the extension itself, so nothing of it may be touched after the call.
    void OnNodeRemoved(DocumentNode&) override { owner.RemoveInstance(*this); }

    LightSources& owner;
    Fixture& fixture;
    std::vector<std::unique_ptr<LightInstance>> lights;
};

LightSources::LightSources(RenderResources& resources, TextureCache& textures)
    : resources(resources), textureRenderer(resources, textures), shadowRenderer(resources) {}

LightSources::~LightSources() {
    // The remaining fixtures were given these extensions by reference and must let go of them
    // before they are freed.
    for (const auto& instance : instances)
        instance->fixture.RemoveExtension(*instance);
}

// Null when the fixture has one.
LightSources::LightSourceInstance* LightSources::AddInstance(Fixture& fixture) {
    if (fixture.FindExtension(ExtensionKind::lightSource))
        return nullptr;
    // The fixture gets a reference to the instance, which stays good when the vector grows, since
    // the vector holds pointers.
    fixture.AddExtension(
        *instances.emplace_back(std::make_unique<LightSourceInstance>(*this, fixture)));
    areGroupsValid = false;
    return instances.back().get();
}

void LightSources::AddLightingFixture(LightingFixture& fixture) {
    LightSourceInstance* const instance = AddInstance(fixture);
    if (!instance)
        return;
    for (const auto& beam : fixture.GetBeams()) {
        if (beam->Cells.empty())
            continue;
        if (beam->ApertureType == ApertureType::PixelTube)
            instance->lights.push_back(std::make_unique<LightSphereInstance>(fixture, *beam));
        else
            instance->lights.push_back(std::make_unique<LightBeamInstance>(fixture, *beam));
    }
}

void LightSources::AddLightSphere(LightingShape& shape) {
    if (LightSourceInstance* const instance = AddInstance(shape))
        instance->lights.push_back(std::make_unique<LightSphereInstance>(shape, shape.Sphere));
}

// This may be any thread, so the device's resources stay until the next update.
void LightSources::RemoveInstance(const LightSourceInstance& instance) {
    for (LightSourceGroup& group : groups) {
        // The members point into the instance, so they leave before it is destroyed. Those that
        // remain can equal the members of a rebuilt group, which would then take over resources
        // with a gap in the slots; the unknown format makes PlaceLights allocate them again.
        if (std::erase_if(group.members, [&](const LightInstance* light) {
                return &light->fixture == &instance.fixture;
            }))
            group.shadowFormat = Format::Unknown;
    }
    areGroupsValid = false;
    // Last, since it frees the instance that the argument refers to.
    std::erase_if(instances, [&](const auto& other) { return other.get() == &instance; });
}

bool LightSources::SetQualityPreset(int32_t preset) {
    if (!shadowRenderer.SetQualityPreset(preset))
        return false;
    // The filter can stay the same, as from preset 2 to 3, where just the samples change, and the
    // maps must still be drawn again.
    for (LightSourceGroup& group : groups)
        group.shadowFormat = Format::Unknown;
    return true;
}

void LightSources::Update(const BodyShadowCasters& casters, const FilterSet* filter) {
    std::atomic<bool> hasCategoryChanged = false;
    const auto derive = [&](uint32_t index) {
        const bool hidden = IsHidden(instances[index]->fixture, filter);
        for (const auto& light : instances[index]->lights)
            light->Derive(hidden, casters, isShadowRecheckRequested);
    };
    // Both at once, while the snapshot is in the cache of its processor.
    ParallelFor(uint32_t(instances.size()), [&](uint32_t index) {
        for (const auto& light : instances[index]->lights) {
            const LightSourceCategory before = light->category;
            light->Snapshot();
            if (light->category != before)
                hasCategoryChanged = true;
        }
        derive(index);
    });
    // An addition or a removal since the last frame has already cleared the flag, and unchanged
    // categories must not set it again.
    areGroupsValid = areGroupsValid && !hasCategoryChanged;
    // New places need a second derivation, so the request for a shadow recheck is cleared after it
    // and not before.
    if (PlaceLights())
        ParallelFor(uint32_t(instances.size()), std::cref(derive));
    isShadowRecheckRequested = false;
    for (const LightSourceGroup& group : groups) {
        if (group.lightList)
            RenderOutdatedTextures(group, casters);
    }
}

// True when some have got a new place, where everything is made anew.
bool LightSources::PlaceLights() {
    if (!areGroupsValid)
        RebuildGroups();
    bool hasPlaced = false;
    for (LightSourceGroup& group : groups) {
        // A group whose resources RebuildGroups took over still has the current format and is
        // passed over; a new one starts with an unknown format and gets its resources here.
        if (group.shadowFormat == shadowRenderer.GetFormat())
            continue;
        group.AllocateResources(resources.renderer, shadowRenderer.GetFormat());
        hasPlaced = true;
    }
    return hasPlaced;
}

// A group that keeps its members keeps its resources too.
void LightSources::RebuildGroups() {
    std::vector<LightSourceGroup> earlier = std::exchange(groups, {});
    for (const auto& instance : instances) {
        for (const auto& light : instance->lights) {
            // A cube map takes six layers.
            constexpr size_t maxLights = LightClusters::maxLights;
            const size_t capacity = light->category.IsOmni() ? maxLights / 6 : maxLights;
            // A light goes into the first group of its category that has room, so a full group is
            // followed by another of the same category.
            auto group = std::ranges::find_if(groups, [&](const LightSourceGroup& other) {
                return other.members.size() < capacity && other.category == light->category;
            });
            if (group == groups.end())
                group = groups.insert(group, {light->category});
            // An index stays right when an earlier group is moved into this place below. AddToFill
            // finds the light list with it.
            light->group = uint32_t(group - groups.begin());
            group->members.push_back(light.get());
        }
    }
    for (LightSourceGroup& group : groups) {
        // Equal means the same lights in the same order, since the slots follow that order. The
        // category is compared as well: all members may have changed theirs together, and the old
        // textures would not suit them.
        const auto same = std::ranges::find(earlier, group.members, &LightSourceGroup::members);
        if (same != earlier.end() && same->category == group.category)
            group = std::move(*same);
    }
    areGroupsValid = true;
}

// A command buffer for each group, so that the device can begin while the rest is recorded.
void LightSources::RenderOutdatedTextures(const LightSourceGroup& group,
                                          const BodyShadowCasters& casters) {
    LightList& list = *group.lightList;
    CommandBuffer& commands = resources.renderer.AcquireCommandBuffer();
    // What a dark light lacks is drawn when it comes on.
    const auto takes = [](bool isNeededNow, bool& isOutdated, const TextureHandle& array) {
        // The flag is cleared as the last condition, so it stays set while the light is dark or
        // the array is missing.
        return isNeededNow && array && std::exchange(isOutdated, false);
    };
    shadowless.clear();
    for (LightInstance* light : group.members) {
        light->Upload(list);
        const bool drawsShadow = takes(light->emits, light->needsShadowMap, list.shadows);
        if (group.category.IsOmni()) {
            if (drawsShadow)
                shadowRenderer.RenderOmniShadow(
                    commands, casters, static_cast<LightSphereInstance&>(*light), list.shadows);
            continue;
        }
        auto& beam = static_cast<LightBeamInstance&>(*light);
        // Collected here and drawn after the loop, so that many maps can share an atlas.
        if (drawsShadow)
            shadowless.push_back(&beam);
        if (takes(beam.isLit, beam.needsProfile, list.profiles))
            RenderProfile(commands, textureRenderer, beam, list.profiles);
        if (takes(beam.isLit, beam.needsImage, list.images)) {
            textureRenderer.RenderBeamImage(commands, {beam.GetBeam(), beam.GetState()},
                                            list.images, beam.slot);
            ++beam.imageRevision;
        }
    }
    shadowRenderer.RenderBeamShadows(commands, casters, shadowless, list.shadows);
    commands.Submit();
}

void LightSources::UpdateLightLists(const ViewTransform& view) {
    // The grid must have the new view before the lists are asked whether they need clusters.
    clusterGrid.SetView(view.view, view.projection);
    unclustered.clear();
    for (const LightSourceGroup& group : groups) {
        if (group.lightList && group.lightList->NeedsClusters(clusterGrid))
            unclustered.push_back(group.lightList.Get());
    }
    ParallelFor(uint32_t(unclustered.size()),
                [&](uint32_t index) { unclustered[index]->AssignClusters(clusterGrid); });
    // Lists that needed no new clusters are uploaded as well.
    for (const LightSourceGroup& group : groups) {
        if (group.lightList)
            group.lightList->Upload();
    }
}

void LightSources::AddToFill(FillLightingRenderer& fill) const {
    for (const auto& instance : instances) {
        const auto* lamp = As<LightingFixture>(instance->fixture);
        if (!lamp || instance->lights.empty())
            continue;
        fill.AddFixture(*lamp);
        for (const auto& light : instance->lights) {
            if (light->category.IsOmni())
                continue;
            const auto& beam = static_cast<const LightBeamInstance&>(*light);
            // Valid after Update, which sets the index along with the groups. A dark beam is still
            // added, with a zero colour and no image; one that is lit but throws no light keeps
            // its image.
            const LightList* const list = groups[beam.group].lightList.Get();
            fill.AddBeam({beam.GetBeam().Kind, beam.GetState(),
                          beam.isLit && beam.GetState().ThrowsLight
                              ? beam.GetRecord().meanCellColor
                              : Core::Types::Composite::Vector3f(),
                          beam.isLit && list ? list->images : nullptr, beam.slot,
                          beam.imageRevision, beam.GetExtentScale()});
        }
    }
}

}  // namespace UI::Gx
