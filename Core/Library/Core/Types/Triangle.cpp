#include "Core/Types/Triangle.h"

#include <algorithm>

namespace Core::Types {

using Composite::Matrix4f;
using Composite::Vector3f;

namespace {

// Without rounding, which would be all that is left of vectors that are nearly opposite.
Vector3f CrossExactly(const Vector3f& a, const Vector3f& b) {
    const auto get = [](double a1, double b2, double a2, double b1) {
        return float(a1 * b2 - a2 * b1);
    };
    return {get(a.y, b.z, a.z, b.y), get(a.z, b.x, a.x, b.z), get(a.x, b.y, a.y, b.x)};
}

}  // namespace

void Triangle::UpdateNormal() {
    const Vector3f normal = (corners[1] - corners[0]).Cross(corners[2] - corners[0]).Normalized();
    std::ranges::fill(normals, normal);
}

Matrix4f Triangle::AlignmentTransform(const Triangle& target, const Triangle& source) {
    const auto& a = target.corners;
    const auto& b = source.corners;

    // First the side from corner 0 to corner 1. When both are parallel already, or opposite, any
    // perpendicular axis will do.
    const Vector3f edge = a[1] - a[0], sourceEdge = b[1] - b[0];
    const Vector3f across = CrossExactly(edge, sourceEdge);
    const Vector3f axis =
        across.GetLength() != 0 ? across.Normalized() : sourceEdge.Cross(b[2] - b[0]).Normalized();
    Matrix4f turnEdge;
    turnEdge.SetRotation(axis, std::atan2(axis.Dot(across), edge.Dot(sourceEdge)));

    // Then corner 2 about that side, by the angle between the parts that are perpendicular to it.
    const Vector3f side = edge.Normalized(), third = a[2] - a[0];
    const Vector3f sourceThird = turnEdge.TransformPoint(b[2] - b[0]);
    Matrix4f turnFace;
    turnFace.SetRotation(
        side, std::atan2(side.Dot(third.Cross(sourceThird)),
                         third.Dot(sourceThird) - third.Dot(side) * sourceThird.Dot(side)));
    return Matrix4f::FromTranslation(-b[0]) * turnEdge * turnFace * Matrix4f::FromTranslation(a[0]);
}

}  // namespace Core::Types
