#pragma once

#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

namespace UI::Gx {

struct RenderView;

// The lines behind an orthographic view, and its two axes through the origin.
class ReferenceGrid {
public:
    explicit ReferenceGrid(RenderResources& resources)
        : primitives(resources, PrimitiveRenderer::Flavour::Scene) {}

    void Draw(RenderCommandEncoder& encoder, const RenderView& view);  // sets the view's transform

private:
    Support::PrimitiveBuffer buffer;
    PrimitiveRenderer primitives;
};

}  // namespace UI::Gx
