#include "Model/Base/Lighting/Gimbal.h"

#include <algorithm>
#include <cmath>

#include "Model/Base/Fixtures/Rotations.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float fullTurn = 360 * radiansPerDegree;
constexpr float longPan = 135 * radiansPerDegree;
constexpr float reachTolerance = 1e-4f;
// Each round allows for where the pan has taken a pivot that lies beside its axis.
constexpr int roundCount = 6;

struct Angles {
    float pan, tilt;
};

float GetAngle(const Gimbal::Joint& joint, float value) {
    return joint.Middle + joint.Reach * value;
}

Matrix4f Turn(const Gimbal::Joint& joint, float angle) {
    return MakeRotation(joint.Axis, angle, joint.Origin);
}

// That turns one direction towards the other. Any angle does for those along the axis.
float GetAngleAbout(const Vector3f& axis, const Vector3f& from, const Vector3f& to,
                    float anyAngle) {
    const Vector3f a = axis.Cross(from.Normalized()), b = axis.Cross(to.Normalized());
    if (std::min(a.GetLength(), b.GetLength()) < 1e-6f)
        return anyAngle;
    return std::atan2(axis.Dot(a.Cross(b)), a.Dot(b));
}

// From the pivot to the point of the resting beam that lies at that distance from it.
Vector3f GetBeamPoint(const Gimbal& gimbal, float distance) {
    const Vector3f direction = gimbal.BeamDirection.Normalized();
    const Vector3f origin = gimbal.BeamOrigin - gimbal.Tilt.Origin;
    const Vector3f aside = origin - direction * origin.Dot(direction);
    return aside + direction * std::sqrt(std::max(distance * distance - aside.Dot(aside), 1e-12f));
}

// The direction that tilting reaches from `from`, and from which panning reaches `to`. There is one
// on either side of the plane of the two axes (the second subproblem of Paden and Kahan).
Vector3f GetWaypoint(const Gimbal& gimbal, Vector3f from, Vector3f to, float side) {
    const Vector3f &pan = gimbal.Pan.Axis, &tilt = gimbal.Tilt.Axis;
    from.Normalize();
    to.Normalize();
    const float cosine = pan.Dot(tilt);
    const float sine2 = std::max(1 - cosine * cosine, 1e-6f);
    const float alongPan = (pan.Dot(to) - cosine * tilt.Dot(from)) / sine2;
    const float alongTilt = (tilt.Dot(from) - cosine * pan.Dot(to)) / sine2;
    const Vector3f offAxis = pan.Cross(to);
    const float across2 = offAxis.Dot(offAxis) / sine2 - alongTilt * alongTilt;
    return pan * alongPan + tilt * alongTilt +
           pan.Cross(tilt) * (side * std::sqrt(std::max(across2, 0.f)));
}

Angles Solve(const Gimbal& gimbal, const Vector3f& target, Angles angles, float side) {
    const auto& [pan, tilt, origin, direction] = gimbal;
    for (int round = 0; round < roundCount; ++round) {
        const Vector3f to = target - Turn(pan, angles.pan).TransformPoint(tilt.Origin);
        const Vector3f from = GetBeamPoint(gimbal, to.GetLength());
        Vector3f waypoint;
        if (pan.Reach == 0)
            waypoint = Turn(pan, -angles.pan).TransformVector(to);
        else if (tilt.Reach == 0)
            waypoint = Turn(tilt, angles.tilt).TransformVector(from);
        else
            waypoint = GetWaypoint(gimbal, from, to, side);
        angles = {GetAngleAbout(pan.Axis, waypoint, to, angles.pan),
                  GetAngleAbout(tilt.Axis, from, waypoint, angles.tilt)};
    }
    return angles;
}

float GetExcess(float value) {
    return std::max(std::abs(value) - 1 - reachTolerance, 0.f);
}

// Of the values that give the angle, the one in reach that is nearest to the current one.
float GetValue(const Gimbal::Joint& joint, float angle, float current) {
    if (joint.Reach == 0)
        return 0;
    const float nearest =
        current + std::remainder(angle - GetAngle(joint, current), fullTurn) / joint.Reach;
    const float turn = fullTurn / joint.Reach;
    return std::ranges::min({nearest, nearest - turn, nearest + turn}, {}, GetExcess);
}

float GetMiss(const Gimbal& gimbal, const Vector3f& target, Gimbal::Values values) {
    const Matrix4f pose = Turn(gimbal.Tilt, GetAngle(gimbal.Tilt, values.Tilt)) *
                          Turn(gimbal.Pan, GetAngle(gimbal.Pan, values.Pan));
    return Vector3f::AngleBetween(pose.TransformVector(gimbal.BeamDirection),
                                  target - pose.TransformPoint(gimbal.BeamOrigin));
}

Gimbal::Values Clamp(Gimbal::Values values) {
    return {std::clamp(values.Pan, -1.f, 1.f), std::clamp(values.Tilt, -1.f, 1.f)};
}

}  // namespace

Gimbal::Values Gimbal::Aim(const Vector3f& target, Values current, float restingSide) const {
    current = Clamp(current);
    const auto solve = [&](float side) {
        const Angles start{GetAngle(Pan, current.Pan), GetAngle(Tilt, current.Tilt)};
        const Angles angles = Solve(*this, target, start, side);
        return Values{GetValue(Pan, angles.pan, current.Pan),
                      GetValue(Tilt, angles.tilt, current.Tilt)};
    };
    const auto isInReach = [](Values way) { return GetExcess(way.Pan) + GetExcess(way.Tilt) == 0; };
    const auto getTravel = [&](Values way) {
        return std::abs((way.Pan - current.Pan) * Pan.Reach);
    };
    const auto keepsSide = [&](Values way) {
        return way.Tilt * (current.Tilt != 0 ? current.Tilt : restingSide) > 0 &&
               getTravel(way) <= longPan;
    };

    const Values a = solve(1), b = solve(-1);
    bool takesA;
    if (isInReach(a) != isInReach(b))
        takesA = isInReach(a);
    else if (!isInReach(a))
        takesA = GetMiss(*this, target, Clamp(a)) <= GetMiss(*this, target, Clamp(b));
    else if (keepsSide(a) != keepsSide(b))
        takesA = keepsSide(a);
    else
        takesA = getTravel(a) <= getTravel(b);
    return Clamp(takesA ? a : b);
}

}  // namespace Model::Base
