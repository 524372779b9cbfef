#pragma once

#include <memory>

#include "Model/Base/Optics/LightBeamState.h"
#include "Model/Base/Optics/LightSphere.h"
#include "UI/Gx/Lights/LightInstance.h"

namespace UI::Gx {

// A light that shines all round: a lighting shape, or a pixel tube of a lighting fixture.
class LightSphereInstance final : public LightInstance {
public:
    LightSphereInstance(const Model::Base::Fixture& shape,
                        Core::Types::Ref<Model::Base::LightSphere> sphere);
    LightSphereInstance(const Model::Base::Fixture& fixture, const Model::Base::LightBeam& tube);

    void Snapshot() override;
    void Derive(bool hidden, const BodyShadowCasters& casters, bool recheckShadow) override;
    void Upload(LightList& list) override;

    const OmniLight& GetRecord() const { return record; }

private:
    // Both return the lumens.
    float SnapshotSphere(OmniLight& light);
    float SnapshotTube(OmniLight& light);

    const Core::Types::Ref<Model::Base::LightSphere> sphere;    // null for a tube
    std::unique_ptr<Model::Base::LightBeamState[]> tubeStates;  // of this frame and the one before
    int current = 0;
    OmniLight record;
    Core::Types::Composite::Vector3f color;  // of a tube the mean
    bool throwsLight = false;
};

}  // namespace UI::Gx
