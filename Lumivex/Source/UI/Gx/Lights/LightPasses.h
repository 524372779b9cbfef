#pragma once

#include <functional>

#include "Core/Types/Composite/Vector2i.h"
#include "UI/Gx/Lights/LightSources.h"

namespace UI::Gx {

struct RenderView;
struct VolumetricParameters;

// A part of a still's haze that is small enough to be drawn at once.
struct VolumetricJob {
    Platform::Graphics::Rectangle area;
    int32_t firstSample = 0, sampleCount = 0;
};

// Records what the lights add to the passes of one view. The caller has bound what the pass reads,
// and its blending; the lists have been updated for this view.
class LightPasses {
public:
    LightPasses(const LightSources& lights, RenderResources& resources,
                RenderCommandEncoder& encoder)
        : lights(lights), resources(resources), encoder(encoder) {}
    ~LightPasses() { encoder.bound.lightList = nullptr; }

    void DrawDeferredLights();  // onto the G-buffer of Common/Deferred.glsl
    // These call `draw` for each group that gives light, with its program and its lights bound.
    void ShadeTransparentBody(const std::function<void()>& draw);
    void ShadeHeatmap(const std::function<void()>& draw);

    void DrawApertureGBuffer();  // the lenses as dark glass
    void DrawApertureEmissive();

    // With the haze, the depth as texture 6 and that of transparent bodies as texture 8 bound.
    void BindHaze(const VolumetricParameters& haze);
    // Of any group but lasers. Without a job, all samples over the whole viewport.
    void DrawVolumetricLights(const LightSourceGroup& group, const RenderView& view,
                              const VolumetricJob* job = nullptr);
    void DrawVolumetricLasers(const LightSourceGroup& group, const RenderView& view);

    // Calls the function for the jobs that together make the haze of a group in a still.
    static void ForEachVolumetricJob(const LightSourceGroup& group, const RenderView& view,
                                     Core::Types::Composite::Vector2i size,
                                     const std::function<void(const VolumetricJob&)>& function);

private:
    struct SurfacePrograms;

    void Shade(const SurfacePrograms& programs, const std::function<void()>& draw);
    void DrawApertures(bool emissive);

    const LightSources& lights;
    RenderResources& resources;
    RenderCommandEncoder& encoder;
    bool hasSeveralSmokeBoxes = false;
};

}  // namespace UI::Gx
