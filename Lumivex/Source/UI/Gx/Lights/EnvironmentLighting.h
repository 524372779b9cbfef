#pragma once

#include <memory>
#include <vector>

#include "Model/Base/Document/DocumentNodeExtension.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace Model::Base {
class EnvironmentImage;
}

namespace UI::Gx {

class CommandBuffer;
class EnvironmentLighting;
class RenderCommandEncoder;
class RenderResources;
struct RenderView;

// The maps of one panorama: cubes of linear ACEScg, in which 1 stands for 500 cd/m².
struct EnvironmentLightInstance final : Model::Base::DocumentNodeExtension {
    EnvironmentLightInstance(EnvironmentLighting& owner, Model::Base::EnvironmentImage& node);

    void OnNodeRemoved(Model::Base::DocumentNode& node) override;
    void OnPropertyChanged(Model::Base::DocumentNode& node,
                           Model::Base::PropertyChange change) override;

    bool IsReady() const { return cube && diffuse && specular; }

    EnvironmentLighting& owner;
    Model::Base::EnvironmentImage& node;
    bool areMapsStale = true;
    TextureHandle cube;
    TextureHandle diffuse;  // the mean around each direction, weighted by the cosine
    // As GGX blurs it, from roughness 0 in the first level to 1 in the last.
    TextureHandle specular;
};

// Lights the scene with a panorama, and shows that behind it. Main thread only, with the
// document held for reading.
//
//   if (environment.BindEnvironment(encoder, view))
//       ...                                  an additive draw that includes Lights/Environment.glsl
class EnvironmentLighting {
public:
    explicit EnvironmentLighting(RenderResources& resources) : resources(resources) {}
    ~EnvironmentLighting();

    void Add(Model::Base::EnvironmentImage& node);  // unless it is there; it leaves by itself

    // Makes the maps of new panoramas. One that is not of floats, or too large, gets none.
    void Update(CommandBuffer& commands);

    // Only the first that a view shows counts. Null without one, and when that has no maps.
    const EnvironmentLightInstance* FindLight(const RenderView& view) const;
    size_t CountVisibleLights(const RenderView& view) const;  // that have maps

    // At depth 1, with the encoder's view, depth test and blending.
    void DrawEnvironmentBox(RenderCommandEncoder& encoder, const RenderView& view) const;
    // Textures 11 to 13 and constants 3. False when it is dark.
    bool BindEnvironment(RenderCommandEncoder& encoder, const RenderView& view) const;

private:
    friend EnvironmentLightInstance;

    void BuildMaps(CommandBuffer& commands, EnvironmentLightInstance& light);
    TextureHandle ProjectPanorama(CommandBuffer& commands,
                                  const Model::Base::EnvironmentImage& node);
    void BuildBrdfTable(CommandBuffer& commands);

    RenderResources& resources;
    std::vector<std::unique_ptr<EnvironmentLightInstance>> instances;
    TextureHandle brdfTable;  // by the cosine towards the eye, and downwards by the roughness
};

}  // namespace UI::Gx
