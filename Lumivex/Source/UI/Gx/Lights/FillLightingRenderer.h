#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Core/Types/Composite/Vector2f.h"
#include "UI/Gx/Device/RenderObjects.h"
#include "UI/Gx/Lights/FillClusters.h"

namespace Model::Base {
class LightingFixture;
enum class LightSourceKind : int32_t;
struct LightBeamState;
}  // namespace Model::Base

namespace UI::Gx {

class BodyRenderInstance;
class CommandBuffer;
class RenderCommandEncoder;
class RenderResources;

struct FillBeam {
    Model::Base::LightSourceKind kind;
    const Model::Base::LightBeamState& state;
    Core::Types::Composite::Vector3f color;  // the mean of its cells; black unless it throws light
    TextureHandle images = nullptr;          // an array; null when it projects none
    uint32_t slice = 0;
    uint32_t imageRevision = 0;
    float extentScale = 1;  // how many times wider a prism makes it
};

// The light that the rig spills into the venue, as a few soft lights in front of the fixtures.
//
//   fill.Clear();                                          in every frame
//   fill.AddFixture(fixture);  fill.AddBeam(beam); ...     always in the same order, lit or not
//   fill.AddPanel(panel); ...
//   fill.Update(commands);                                 after the images of the beams
//   fill.BindClusters(encoder, level);                     for draws with Lights/Fill.glsl
//
// The colour of a cluster is what the processor knows, plus what only pictures tell: for that each
// adds its mean to the cluster's texel of "Cluster Average Color".
class FillLightingRenderer {
public:
    explicit FillLightingRenderer(RenderResources& resources);

    void Clear();
    void AddFixture(const Model::Base::LightingFixture& fixture);
    void AddPoint(const FillPoint& point) { points.push_back(point); }
    void AddBeam(const FillBeam& beam);  // of the last fixture or point
    void AddPanel(const BodyRenderInstance& panel);
    // Clusters anew only when the points are not those of the last time, and draws only when a
    // picture or its weight has changed.
    void Update(CommandBuffer& commands);

    // Texture 11 and constants 4.
    void BindClusters(RenderCommandEncoder& encoder, float fillLevel) const;

private:
    using Vector3f = Core::Types::Composite::Vector3f;

    // As Lights/FillLightClusterVS.vert has it
    struct Share {
        Vector3f lumens;  // times the mean of the picture, if there is one
        uint32_t cluster = 0;
        uint32_t slice = 0;                            // of a beam
        Core::Types::Composite::Vector2f region = {};  // of a panel
        float regionSize = 0;
        bool operator==(const Share&) const = default;
    };
    // A beam or a panel.
    struct Emitter {
        bool IsPanel() const { return share.regionSize > 0; }
        // Whether it adds the same to its texel. Nobody tells when a panel's picture changes.
        bool LooksLike(const Emitter& other) const {
            return !IsPanel() && share == other.share && picture == other.picture &&
                   revision == other.revision;
        }

        uint32_t point;
        Vector3f place;  // that it shines on
        Share share;
        TextureHandle picture;
        uint32_t revision = 0;
    };
    // As Lights/Fill.glsl has it
    struct Cluster {
        alignas(16) Vector3f position;
        alignas(16) Vector3f lumens;
    };

    void UpdateClusterPositions();
    void AddKnownColors();
    void RenderClusterColors(CommandBuffer& commands);

    RenderResources& resources;
    const TextureHandle averageColors;
    std::vector<FillPoint> points, clusteredPoints;
    std::vector<Emitter> emitters, earlierEmitters;
    FillClusters clustering;
    std::array<Cluster, FillClusters::maxCount> clusters{};
    bool hasTexels = false;
};

}  // namespace UI::Gx
