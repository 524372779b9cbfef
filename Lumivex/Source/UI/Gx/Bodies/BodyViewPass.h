#pragma once

#include <span>

#include "Core/Types/Frustum.h"
#include "UI/Gx/Bodies/BodyDrawScope.h"

namespace Model::Base {
class Object;
}

namespace UI::Gx {

struct BodyMesh;

// Draws bodies for the passes of lit views and for picks, as the view's pass kind wants them.
class BodyViewPass final : private BodyDrawScope {
public:
    BodyViewPass(RenderCommandEncoder& encoder, const RenderView& view, RenderResources& resources,
                 TextureCache& textures);

    void DrawInstance(const BodyRenderInstance& instance);
    // Over all else, so that a depth pick finds the focus planes that the user sees.
    void DrawHeatmapReceivers(std::span<BodyRenderInstance* const> receivers);

private:
    void DrawGBuffer(const BodyRenderInstance& instance);
    void DrawEmissive(const BodyRenderInstance& instance);
    void DrawLightingShape(const BodyRenderInstance& instance);
    void DrawTransparentDepth(const BodyRenderInstance& instance);
    void DrawRegionSelection(const BodyRenderInstance& instance);
    void DrawPick(const BodyRenderInstance& instance);
    void DrawPickFaces(const BodyMesh& mesh);

    // The bodies of one object follow each other, and share the answer.
    const Model::Base::Object* classifiedObject = nullptr;
    Core::Types::Frustum::Side classifiedSide{};
};

}  // namespace UI::Gx
