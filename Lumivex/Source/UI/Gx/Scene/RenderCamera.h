#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
class Camera;
}

namespace UI::Gx {

// What a frame needs of a camera.
struct RenderCamera {
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr float nearDistance = 0.1f;

    void SetFromCamera(const Model::Base::Camera& camera);

    Vector3f GetDirection() const { return (target - position).Normalized(); }
    // In cd/m² of ACEScg, as a white surface shows it.
    Vector3f GetAmbientLight() const { return ambientColor * (ambientLevel * 100); }
    bool HasAmbientLight() const { return ambientLevel > 0.001f; }
    bool HasFillLight() const { return fillLevel > 0.001f; }

    Core::Types::Composite::Matrix4f transformation;
    Vector3f position;
    Vector3f target{0, 0, -1};
    Vector3f up{0, 1, 0};
    float farDistance = 2000;
    float verticalFieldOfView = 45;  // degrees

    // With a ratio of its own, what a view shows beyond it is masked.
    bool hasAspectRatio = false;
    float aspectRatio = 1;
    Core::Types::Color maskColor;

    float ambientLevel = 0;
    Vector3f ambientColor{1, 1, 1};  // ACEScg
    float fillLevel = 1;
    bool automaticExposure = true;
    float exposure = 0;         // stops
    float whiteBalance = 6500;  // kelvin
    float hueClamp = 0.25f;
    float bloomAmount = 0.1f;
};

}  // namespace UI::Gx
