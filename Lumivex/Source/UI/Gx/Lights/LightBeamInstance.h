/*
 * Declares the light made from one beam of a fixture, which keeps two states to tell what changed
 * between frames. Snapshot, Derive and Upload are called in that order; the getters then show the
 * results to those who draw the beam's image and shadow.
 */
#pragma once

#include "Model/Base/Optics/LightBeamState.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Lights/LightInstance.h"

namespace Model::Base {
class LightingFixture;
}

namespace UI::Gx {

// One beam of a lighting fixture.
class LightBeamInstance final : public LightInstance {
public:
    LightBeamInstance(const Model::Base::LightingFixture& fixture,
                      const Model::Base::LightBeam& beam);

    void Snapshot() override;
    void Derive(bool hidden, const BodyShadowCasters& casters, bool recheckShadow) override;
    void Upload(LightList& list) override;

    const Model::Base::LightBeam& GetBeam() const { return *modelBeam; }
    // The state of the latest Snapshot, which the next one turns into the old state and the one
    // after overwrites.
    const Model::Base::LightBeamState& GetState() const { return states[current]; }
    const BeamLight& GetRecord() const { return record; }
    float GetExtentScale() const { return goboScale; }
    ViewTransform GetShadowView() const;
    int32_t GetShadowBlurRadius() const;  // texels; 0 for none

    // This class just raises these; whoever does the drawing has to lower them.
    bool needsProfile = false, needsImage = false;
    uint32_t imageRevision = 0;  // counts how often its image has been drawn

private:
    void DeriveGeometry();
    void PlaceShadowMap();
    void DerivePhotometry();
    void DeriveBarnDoors();
    float GetPeakCandela() const;
    float GetShadowShare() const;

    Model::Base::LightBeamState states[2];  // of this frame and of the one before, in turn
    int current = 0;
    bool hasGeometryChanged = true, haveColorsChanged = true, hasPhotometryChanged = true;

    BeamLight record;
    Core::Types::Cone cone;
    ViewTransform view;
    // Snapshot sets the first two, DeriveGeometry the angle, in degrees.
    float frost = 0, goboScale = 1, angle = 1;
};

}  // namespace UI::Gx
