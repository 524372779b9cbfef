#pragma once

#include "UI/Gx/Bodies/BodyDrawScope.h"

namespace UI::Gx {

class ProjectRenderer;
struct TransparentInputs;

// Lights those bodies itself that cannot wait in the G-buffer, with one draw for each kind of
// light.
class BodyShadingPass final : private BodyDrawScope {
public:
    BodyShadingPass(RenderCommandEncoder& encoder, const RenderView& view,
                    RenderResources& resources, ProjectRenderer& scene);

    // Dims what lies behind the body, then adds its light.
    void DrawTransparent(const BodyRenderInstance& instance, const TransparentInputs& inputs);
    void DrawHeatmapShading(const BodyRenderInstance& receiver);

private:
    void DrawTransparentObscuring(const BodyRenderInstance& instance);
    void DrawTransparentBase(const BodyRenderInstance& instance, const TransparentInputs& inputs);
    void DrawTransparentLights(const BodyRenderInstance& instance);
    void DrawTransparentEnvironment(const BodyRenderInstance& instance);
    void DrawTransparentReflections(const BodyRenderInstance& instance,
                                    const TransparentInputs& inputs);

    ProjectRenderer& scene;
};

}  // namespace UI::Gx
