#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/ShaderProgram.h"

namespace UI::Gx {

class BodyRenderInstance;
class RenderResources;
class TextureCache;
struct RenderView;

// What all passes of bodies do alike. It begins with a clean state that tests and writes depth, and
// gives the encoder its old state back when it ends.
class BodyDrawScope {
public:
    BodyDrawScope(RenderCommandEncoder& encoder, const RenderView& view, RenderResources& resources,
                  TextureCache& textures);
    ~BodyDrawScope();
    BodyDrawScope(const BodyDrawScope&) = delete;
    BodyDrawScope& operator=(const BodyDrawScope&) = delete;

protected:
    // Binds where the body stands, and its pose. False when the view does not see it.
    bool Place(const BodyRenderInstance& instance);
    bool BindMaterial(const BodyRenderInstance& instance);  // false when there is none
    void SetCulling(const BodyRenderInstance& instance);    // as its material wants it
    void SetPrograms(const ShaderProgram& vertex, const ShaderProgram& fragment);
    void SetDepthBias(float steps) { bound.depthBias = bound.slopeScaledDepthBias = steps; }

    // The face of an LED panel, through a mask of one cell.
    void DrawPanel(const BodyRenderInstance& instance, const ShaderProgram& fragment,
                   const Core::Imaging::Image* mask, const char* maskName);
    void DrawPanelPixelMask(const BodyRenderInstance& instance);

    RenderCommandEncoder& encoder;
    DrawRecord& bound;
    const RenderView& view;
    RenderResources& resources;

private:
    TextureCache& textures;
    const DrawRecord outerState;
};

}  // namespace UI::Gx
