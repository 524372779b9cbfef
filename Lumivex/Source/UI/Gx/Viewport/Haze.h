#pragma once

#include "UI/Gx/Lights/AtmosphericLight.h"
#include "UI/Gx/Viewport/FrameContext.h"

namespace UI::Gx {

struct LightSourceGroup;

// Adds the light that the smoke scatters towards the eye. Live frames draw it small:
//
//   lights of many cells, fill light -> quarter size -> blur -+
//   other lights                     -> half size    -> blur -+-> by depth into the picture
//   lasers; everything in a still    -> the picture itself
//
// What lies in front of transparent bodies goes to second targets, and is added after those bodies.
class Haze {
public:
    // Once a lit frame, when the scene is prepared and the level is chosen. Pictures whose mean is
    // taken shift their samples, from 0 to 1, to lie between those of the others.
    void Update(const FrameContext& frame, float seconds, float sampleShift = 0);

    bool NeedsFullResolution(const FrameContext& frame) const;
    bool HasTooManySmokeBoxes() const { return atmosphere.HasTooManySmokeBoxes(); }
    void Render(FrameContext& frame) const;
    void AddInFrontOfTransparency(const FrameContext& frame) const;

private:
    enum class Resolution { Full, Half, Quarter };
    struct Layer;
    class Pass;

    static Resolution GetResolution(const LightSourceGroup& group, const RenderOptions& options);
    static bool HasLights(const FrameContext& frame, Resolution resolution);
    static Layer GetLayer(const FrameContext& frame, Resolution resolution);
    void DrawTransparentDepth(const FrameContext& frame) const;
    void RenderReduced(const FrameContext& frame) const;
    void RenderLayer(const FrameContext& frame, const Layer& layer, const Layer& larger) const;
    void RenderFullResolution(FrameContext& frame) const;

    float effectPhase = 0;  // how far the smoke has drifted
    AtmosphericLight atmosphere;
};

}  // namespace UI::Gx
