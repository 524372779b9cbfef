#include "Core/Types/Triangle.h"

#include <algorithm>

namespace Core::Types {

using Composite::Matrix4f;
using Composite::Vector3f;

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
    const Vector3f across = edge.Cross(sourceEdge);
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
