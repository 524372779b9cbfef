#pragma once

#include <memory>
#include <vector>

#include "UI/Gx/Lights/LightBeamTextureRenderer.h"
#include "UI/Gx/Lights/LightSourceGroup.h"
#include "UI/Gx/Lights/ShadowMapRenderer.h"

namespace Model::Base {
class FilterSet;
class LightingFixture;
class LightingShape;
}  // namespace Model::Base

namespace UI::Gx {

class FillLightingRenderer;

// The lights of one project on the device. LightPasses draws with them.
//
//   fixture -> its lights (LightInstance) -> by category into groups -> a LightList for each group
//
// Update does in each frame only what the changes since the last one ask for. Main thread, with the
// document held for reading; fixtures may leave on any thread that holds it for writing.
class LightSources {
public:
    LightSources(RenderResources& resources, TextureCache& textures);
    ~LightSources();

    // Unless it is there. Each leaves by itself.
    void AddLightingFixture(Model::Base::LightingFixture& fixture);
    void AddLightSphere(Model::Base::LightingShape& shape);

    // True when the shadows change with it, so that Update must run again.
    bool SetQualityPreset(int32_t preset);
    void RequestShadowRecheck() { isShadowRecheckRequested = true; }

    // Takes the lights' states, and draws the maps and images that are out of date. Only lights
    // within the filter, if there is one, are shown.
    void Update(const BodyShadowCasters& casters, const Model::Base::FilterSet* filter);
    // Before the draws of each view; those of the view before must have been submitted.
    void UpdateLightLists(const ViewTransform& view);

    std::span<const LightSourceGroup> GetGroups() const { return groups; }
    ShadowFilter GetShadowFilter() const { return shadowRenderer.GetFilter(); }
    void AddToFill(FillLightingRenderer& fill) const;  // all beams, after Update

private:
    class LightSourceInstance;

    LightSourceInstance* AddInstance(Model::Base::Fixture& fixture);
    void RemoveInstance(const LightSourceInstance& instance);
    bool PlaceLights();
    void RebuildGroups();
    void RenderOutdatedTextures(const LightSourceGroup& group, const BodyShadowCasters& casters);

    RenderResources& resources;
    LightBeamTextureRenderer textureRenderer;
    ShadowMapRenderer shadowRenderer;
    std::vector<std::unique_ptr<LightSourceInstance>> instances;
    std::vector<LightSourceGroup> groups;
    // Kept for their memory
    std::vector<const LightBeamInstance*> shadowless;  // of one group
    std::vector<LightList*> unclustered;
    ClusterGrid clusterGrid;  // of the last view
    bool areGroupsValid = true;
    bool isShadowRecheckRequested = true;
};

}  // namespace UI::Gx
