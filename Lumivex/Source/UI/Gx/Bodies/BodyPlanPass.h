#pragma once

#include <optional>

#include "Core/Types/Color.h"
#include "UI/Gx/Bodies/BodyDrawScope.h"
#include "UI/Gx/Bodies/BodyMesh.h"

namespace UI::Gx {

// Draws bodies in the colours of their layers: for wireframes, solid plans and plots, and the
// outlines of the selection over a lit picture.
class BodyPlanPass final : private BodyDrawScope {
public:
    BodyPlanPass(RenderCommandEncoder& encoder, const RenderView& view, RenderResources& resources,
                 TextureCache& textures);

    void DrawInstance(const BodyRenderInstance& instance);

private:
    using Color = Core::Types::Color;

    struct Style {
        Color line, fill;
        float width;  // of lines in pixels, where they have one
        bool isAccented;
    };

    // Edges lie in their faces, so these are drawn farther back. The eye of an orthographic view
    // stands thousands of metres away, where rounding takes several steps of the depth; and those
    // differ between the layers of a plot.
    struct Retreat {
        float steps;   // of the depth, and as many pixels of a slope
        float metres;  // in orthographic views
    };
    static constexpr Retreat behindEdges{1, 0.005f};

    Style GetStyle(const BodyRenderInstance& instance) const;
    void DrawPlot(const BodyRenderInstance& instance, const Style& style);
    void DrawScreen(const BodyRenderInstance& instance, const Style& style);
    void DrawFilledWithOutline(const BodyMesh& mesh, const Style& style);
    void DrawOutlineBehind(const BodyMesh& mesh, const Style& style);
    void DrawWireframe(const BodyMesh& mesh, const Style& style);
    void DrawImageQuad(const BodyRenderInstance& instance);
    void DrawMaterialMapping(const BodyRenderInstance& instance);

    void DrawFaces(const BodyMesh& mesh, Color color, const Retreat& retreat);
    void DrawSegments(const BodyMesh::Segments& segments, Color color, float width);
    void SetColor(Color color);

    const bool isPlot, isOverlay;
    const Program *fillVertex, *fillFragment, *lineVertex, *lineFragment;
    // What the bound parameters hold
    std::optional<Color> boundColor;
    std::optional<float> boundWidth;
};

}  // namespace UI::Gx
