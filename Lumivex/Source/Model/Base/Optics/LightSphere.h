#pragma once

#include <mutex>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {

// The look of a glowing sphere at this moment.
struct LightSphereRealTimeParameters {
    bool ThrowsLight = true;
    Core::Types::Composite::Matrix4f Transformation;  // into the world
    Core::Types::Composite::Vector3f Color;           // linear AP1, with the dimmer in it
    float Lumen = 0;
    float Radius = 0;  // metres
};

// The light of a lighting shape, as the renderers get it. They may keep it longer than the shape.
class LightSphere final : public Core::ReferenceCounted {
public:
    LightSphereRealTimeParameters Snapshot() const {
        const std::scoped_lock guard(lock);
        return parameters;
    }
    void SetParameters(const LightSphereRealTimeParameters& newParameters) {
        const std::scoped_lock guard(lock);
        parameters = newParameters;
    }

private:
    mutable std::mutex lock;
    LightSphereRealTimeParameters parameters;
};

}  // namespace Model::Base
