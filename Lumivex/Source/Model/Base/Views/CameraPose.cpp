/*
 * Computes where a camera stands and looks, as a matrix and a focal distance, without touching a
 * camera itself. SetLookAt builds both from two points, and the axis views reach it through
 * LookAtFocusFrom. Orbit and LookAround share TurnAbout and differ only in the pivot. The focus
 * point is not stored but derived from the matrix and the distance, so it follows from whatever
 * was last written to them.
 */
#include "Model/Base/Views/CameraPose.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float snapTolerance = 0.061086524f;  // 3.5 degrees

// An axis without a length stands in every direction.
bool IsAlong(const Vector3f& axis, const Vector3f& direction, float tolerance) {
    const float length = axis.GetLength();
    // Dividing by the length allows for a scaled axis; the direction must have length 1. Without
    // the clamp, rounding could push the cosine just past 1 and acos would give NaN.
    return length == 0.0f ||
           std::acos(std::clamp(axis.Dot(direction) / length, -1.0f, 1.0f)) < tolerance;
}

}  // namespace

bool CameraPose::IsFocalDistanceAllowed(float distance) {
    return distance >= minFocalDistance && distance <= maxFocalDistance;
}

float CameraPose::RepairFocalDistance(float stored) {
    return std::clamp(stored, minFocalDistance, maxFocalDistance);
}

Vector3f CameraPose::GetFocusPoint() const {
    return Transformation.TransformPoint({0.0f, 0.0f, -FocalDistance});
}

void CameraPose::SetLookAt(const Vector3f& eye, const Vector3f& target) {
    const Vector3f forward = (target - eye).Normalized();
    Vector3f right{1.0f, 0.0f, 0.0f};
    Vector3f up{0.0f, 0.0f, forward.y < 0.0f ? -1.0f : 1.0f};
    Vector3f back = -forward;
    // The right axis is taken from the horizontal share of forward. Looking along y there is none,
    // and the values set above stay: for forward (0, -1, 0) right is +x, up is -z and back is +y.
    if (forward.x != 0.0f || forward.z != 0.0f) {
        right = Vector3f{-forward.z, 0.0f, forward.x}.Normalized();
        up = right.Cross(forward).Normalized();
    } else if (forward.y == 0.0f) {
        back = {0.0f, -1.0f, 0.0f};  // the eye lies on the target; any direction will do
    }
    Transformation = {};
    Transformation.SetRow(0, right);
    Transformation.SetRow(1, up);
    Transformation.SetRow(2, back);
    Transformation.SetTranslation(eye);
    FocalDistance = (target - eye).GetLength();
}

void CameraPose::TurnAbout(const Vector3f& pivot, float yaw, float pitch) {
    const Vector3f backwards = Transformation.GetTranslation() - GetFocusPoint();
    // Up crossed with the way back from the focus gives the camera's right axis, provided the
    // focal distance is not 0.
    const Vector3f axis = Transformation.GetRow(1).Cross(backwards).Normalized();
    Matrix4f pitching, yawing;
    pitching.SetRotation(axis, pitch);
    yawing.SetRotationY(yaw);
    // Works from left to right: pivot to the origin, pitch, yaw, and back again. As the yaw comes
    // last and turns about the world's y axis, a level right axis stays level.
    Transformation = Transformation * Matrix4f::FromTranslation(-pivot) * pitching * yawing *
                     Matrix4f::FromTranslation(pivot);
}

void CameraPose::Orbit(float yaw, float pitch) {
    TurnAbout(GetFocusPoint(), yaw, pitch);
}

void CameraPose::LookAround(float yaw, float pitch) {
    TurnAbout(Transformation.GetTranslation(), yaw, pitch);
}

void CameraPose::Translate(float right, float up) {
    Transformation.PreMultiply(Matrix4f::FromTranslation({right, up, 0.0f}));
}

// Back and up must both be within the tolerance, so a view from straight above that is turned by
// 10 degrees stays as it is.
void CameraPose::SnapToAxisView() {
    if (IsTopView(snapTolerance))
        SetTopView();
    else if (IsFrontView(snapTolerance))
        SetFrontView();
    else if (IsSideView(snapTolerance))
        SetSideView();
}

bool CameraPose::IsTopView(float tolerance) const {
    return IsAlong(Transformation.GetRow(2), {0.0f, 1.0f, 0.0f}, tolerance) &&
           IsAlong(Transformation.GetRow(1), {0.0f, 0.0f, -1.0f}, tolerance);
}

bool CameraPose::IsFrontView(float tolerance) const {
    return IsAlong(Transformation.GetRow(2), {0.0f, 0.0f, 1.0f}, tolerance) &&
           IsAlong(Transformation.GetRow(1), {0.0f, 1.0f, 0.0f}, tolerance);
}

bool CameraPose::IsSideView(float tolerance) const {
    return IsAlong(Transformation.GetRow(2), {-1.0f, 0.0f, 0.0f}, tolerance) &&
           IsAlong(Transformation.GetRow(1), {0.0f, 1.0f, 0.0f}, tolerance);
}

void CameraPose::LookAtFocusFrom(const Vector3f& direction) {
    const Vector3f focus = GetFocusPoint();
    // SetLookAt replaces the distance by one computed from the two points; putting the old one
    // back keeps rounding out of it.
    const float distance = FocalDistance;
    SetLookAt(focus + direction * distance, focus);
    FocalDistance = distance;
}

void CameraPose::SetTopView() {
    LookAtFocusFrom({0.0f, 1.0f, 0.0f});
}
void CameraPose::SetFrontView() {
    LookAtFocusFrom({0.0f, 0.0f, 1.0f});
}
void CameraPose::SetSideView() {
    LookAtFocusFrom({-1.0f, 0.0f, 0.0f});
}

}  // namespace Model::Base
