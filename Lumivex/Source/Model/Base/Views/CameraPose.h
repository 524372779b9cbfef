#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {

// Where a camera stands and what it looks at. The rows of its matrix are
//
//   right | up | back | position          and the focus point lies FocalDistance in front of it
//
// Navigation edits a pose and then sets it on the camera.
struct CameraPose {
    static constexpr float minFocalDistance = 0.1f;
    static constexpr float maxFocalDistance = 2000.0f;
    static constexpr float defaultFocalDistance = 20.0f;
    static bool IsFocalDistanceAllowed(float distance);  // false for NaN
    static float RepairFocalDistance(float stored);      // of files

    Core::Types::Composite::Vector3f GetFocusPoint() const;

    // Never rolls: its right axis is level. Straight down, the top of the picture is towards -z.
    void SetLookAt(const Core::Types::Composite::Vector3f& eye,
                   const Core::Types::Composite::Vector3f& target);
    void Orbit(float yaw, float pitch);       // about the focus point, in radians
    void LookAround(float yaw, float pitch);  // about itself
    void Translate(float right, float up);
    // Straightens a view that is nearly from the top, the front or the side.
    void SnapToAxisView();

    // From the top, the front (+z) and the side (-x).
    bool IsTopView(float tolerance) const;
    bool IsFrontView(float tolerance) const;
    bool IsSideView(float tolerance) const;
    void SetTopView();
    void SetFrontView();
    void SetSideView();

    Core::Types::Composite::Matrix4f Transformation;
    float FocalDistance = defaultFocalDistance;

private:
    void TurnAbout(const Core::Types::Composite::Vector3f& pivot, float yaw, float pitch);
    void LookAtFocusFrom(const Core::Types::Composite::Vector3f& direction);
};

}  // namespace Model::Base
