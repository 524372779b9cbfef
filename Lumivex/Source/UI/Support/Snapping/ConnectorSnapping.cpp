/*
 * Computes the matrix that brings a dragged connector to its place on a segment or on another
 * connector. Both functions build a rotation from the directions and pass it to MoveAndTurn, which
 * applies it with the dragged point at the origin, so the point lands on its goal whatever the
 * turn. Products apply their left factor first.
 */
#include "UI/Support/Snapping/ConnectorSnapping.h"

#include <cmath>
#include <numbers>

#include "Model/Base/Fixtures/Rotations.h"

namespace UI::Support {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::MakeRotation;

namespace {

constexpr float halfTurn = std::numbers::pi_v<float>, quarterTurn = halfTurn / 2;
constexpr float leastTwist = halfTurn / 200;
// Below this sine two directions are too nearly in line for their cross product to give an axis.
constexpr float leastSine = 0.001f;

bool IsPresent(const Vector3f& direction) {
    return direction != Vector3f{};
}

Matrix4f MoveAndTurn(const Vector3f& from, const Matrix4f& rotation, const Vector3f& to) {
    return Matrix4f::FromTranslation(-from) * rotation * Matrix4f::FromTranslation(to);
}

// The shortest turn from one unit vector to another. Between opposite ones every axis is as short;
// it takes the most upright, so that a truss swings round and stays the right way up.
Matrix4f TurnOnto(const Vector3f& from, const Vector3f& to) {
    const Vector3f axis = from.Cross(to);
    if (from.Dot(to) >= 0 || axis.GetLength() >= leastSine)
        return MakeRotation(axis, Vector3f::AngleBetween(from, to));

    // Up without its part along the direction is the most upright axis square to it. For a
    // vertical direction nothing is left, and x steps in.
    Vector3f upright = Vector3f{0, 1, 0} - from * from.y;
    if (upright.GetLength() < leastSine)
        upright = Vector3f{1, 0, 0} - from * from.x;
    // The half turn leads to the reverse of from, which almost equals to. The inner call then sees
    // a positive dot product and goes no deeper.
    return MakeRotation(upright, halfTurn) * TurnOnto(-from, to);
}

Matrix4f TurnSquareTo(const Vector3f& along, const Vector3f& direction, const Vector3f& secondary) {
    // The turn makes up what is missing to a right angle: 30 degrees more at 60, 30 back at 120.
    // In line, the cross product gives no axis, so the secondary direction helps out.
    const float angle = Vector3f::AngleBetween(along, direction);
    const bool isInLine = angle < 0.005f || angle > halfTurn - leastTwist;
    return MakeRotation((isInLine ? secondary : along).Cross(direction), quarterTurn - angle);
}

// To the nearest of along, across and against the segment.
Matrix4f TwistToQuarter(const Vector3f& along, const Vector3f& secondary) {
    const float angle = Vector3f::AngleBetween(along, secondary);
    if (angle <= leastTwist || angle >= halfTurn - leastTwist)
        return {};
    // At 30 degrees the nearest quarter is 0 and it turns back by 30; at 60 it is 90 and it turns
    // on by 30.
    return MakeRotation(along.Cross(secondary),
                        std::round(angle / quarterTurn) * quarterTurn - angle);
}

}  // namespace

Matrix4f SnapConnectorToSegment(const SnapSegment& segment, const SnapConnector& dragged) {
    const Vector3f along = (segment.end - segment.start).Normalized();
    Matrix4f rotation;
    if (IsPresent(along) && IsPresent(dragged.direction) && IsPresent(dragged.secondary)) {
        const Vector3f secondary = dragged.secondary.Normalized();
        rotation = TurnSquareTo(along, dragged.direction.Normalized(), secondary);
        // With a secondary direction square to the main one, this twist goes about the main
        // direction and leaves it square to the segment.
        rotation.Multiply(TwistToQuarter(along, rotation.TransformVector(secondary)));
    }
    return MoveAndTurn(dragged.point, rotation,
                       dragged.point.NearestPointOnSegment(segment.start, segment.end));
}

Matrix4f SnapConnectorToConnector(const SnapConnector& target, const SnapConnector& dragged) {
    if (!IsPresent(target.direction) || !IsPresent(dragged.direction))
        return Matrix4f::FromTranslation(target.point - dragged.point);

    const Vector3f axis = target.direction.Normalized();
    Matrix4f rotation = TurnOnto(dragged.direction.Normalized(), -axis);
    if (IsPresent(target.secondary) && IsPresent(dragged.secondary)) {
        const Vector3f wanted = target.secondary.Normalized();
        const Vector3f turned = rotation.TransformVector(dragged.secondary.Normalized());
        // The signed angle about the axis from the turned direction to the wanted one. The axis is
        // the line on which both connectors face each other, so the twist does not disturb that.
        const float twist = std::atan2(axis.Dot(turned.Cross(wanted)), wanted.Dot(turned));
        rotation.Multiply(MakeRotation(axis, twist));
    }
    return MoveAndTurn(dragged.point, rotation, target.point);
}

}  // namespace UI::Support
