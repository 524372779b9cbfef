/*
 * Finds the pan and tilt that bring a beam onto a point of the world, and applies them. AimAt
 * first passes the request to a yoke or a moving front mount, so that the fixture with the joints
 * does the work. ComputeAimValues gets those joints from GetGimbal, takes the target into their
 * frame and lets the gimbal solve for the values. A conventional lamp has no use for this: its
 * scene transformation is rewritten instead.
 */
#include <algorithm>
#include <cmath>

#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingFixturePart.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"

// From a point of the world to pan and tilt: the inverse of the pose.
namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

using AngleFromValue = float (LightingFixture::*)(float value, float range) const;

Gimbal::Joint MakeJoint(const LightingFixture& driver, AngleFromValue getAngle, float range,
                        const Vector3f& origin, const Vector3f& axis) {
    // Two samples describe the joint, which holds only while the angle is linear in the value. If
    // 0 gives 10 degrees and 1 gives 280, the joint gets a middle of 10 and a reach of 270, in
    // radians. The reach keeps its sign, as an end below the middle turns the other way.
    const float middle = (driver.*getAngle)(0, range), end = (driver.*getAngle)(1, range);
    return {origin, axis.Normalized(), middle * radiansPerDegree,
            (end - middle) * radiansPerDegree};
}

Gimbal::Joint MakePan(const LightingFixture& driver, const LightingFixturePart& part) {
    return MakeJoint(driver, &LightingFixture::PanAngleFromValue, part.HostAxisRange,
                     part.HostAxisOrigin, -part.HostAxisDirection);
}

Gimbal::Joint MakeTilt(const LightingFixture& driver, float range, const Vector3f& origin,
                       const Vector3f& axis) {
    return MakeJoint(driver, &LightingFixture::TiltAngleFromValue, range, origin, axis);
}

}  // namespace

// `frame` gets how the gimbal stands in the frame of the lamp.
std::optional<Gimbal> LightingFixture::GetGimbal(const LightingFixture& lamp,
                                                 Matrix4f& frame) const {
    Gimbal gimbal{.Pan = {{}, yAxis}, .Tilt = {}, .BeamOrigin = {}, .BeamDirection = -yAxis};
    if (!lamp.GetBeams().empty()) {
        gimbal.BeamOrigin = lamp.GetBeams().front()->GetCenter();
        gimbal.BeamDirection = lamp.GetBeams().front()->GetDirection();
    }

    // This covers a lamp with a mirror of its own as well as a mirror mounted on a host. Both
    // joints pass through the centre of the first beam, and the frame follows the part that
    // carries its source, as the mirror moves along with it.
    if (lamp.GetMirror() == this) {
        gimbal.Pan = MakeJoint(*this, &LightingFixture::PanAngleFromValue, PanRange,
                               gimbal.BeamOrigin, GetMirrorPanAxis());
        gimbal.Tilt = MakeTilt(*this, TiltRange, gimbal.BeamOrigin, xAxis);
        if (const auto* part = lamp.GetBeams().empty()
                                   ? nullptr
                                   : lamp.FindPart(lamp.LightSources[0]->HostPartIndex))
            frame = part->LivePoseTransformation;
        return gimbal;
    }
    if (TiltRange == 0)
        return {};
    if (const LightingFixturePart* arms = GetYokeArms()) {
        gimbal.Pan = MakePan(*this, *arms);
        gimbal.Tilt = MakeTilt(*this, TiltRange, {}, xAxis);
        return gimbal;
    }

    const auto [panning, tilting] = FindHead();
    if (!tilting)
        return {};
    const bool pans = panning && PanRange != 0;
    if (pans)
        gimbal.Pan = MakePan(*this, *panning);
    gimbal.Tilt = MakeTilt(*this, tilting->HostAxisRange, tilting->HostAxisOrigin,
                           tilting->HostAxisDirection);
    // The joints are given relative to the part that carries the first of them, so its live pose
    // is the frame. The pose of the moving part itself would count its present turn twice.
    frame = Parts[(pans ? panning : tilting)->HostPartIndex]->LivePoseTransformation;
    return gimbal;
}

std::optional<LightingFixture::AimValues> LightingFixture::ComputeAimValues(
    const Vector3f& target) const {
    const LightingFixture& lamp = Host ? *Host.Get() : *this;
    Matrix4f frame;
    const std::optional<Gimbal> gimbal = GetGimbal(lamp, frame);
    Matrix4f fromWorld = frame * lamp.GetWorldTransformation();
    if (!gimbal || !fromWorld.Invert())
        return {};

    const AimValues current{GetFeatureValue(Feature::Pan, 0).value_or(0),
                            GetFeatureValue(Feature::Tilt, 0).value_or(0)};
    const AimValues values =
        gimbal->Aim(fromWorld.TransformPoint(target), current, InvertTilt ? 1 : -1);
    // The sum is finite only if both values are, since opposite infinities add up to NaN.
    return std::isfinite(values.Pan + values.Tilt) ? std::optional(values) : std::nullopt;
}

void LightingFixture::AimAt(const Vector3f& target, DmxUniverseFeedbackBuffer* buffer,
                            bool recordUndo) {
    // The order matters: a yoke goes before a front mount, and both before the lamp itself. A
    // front mount that cannot move, such as a scroller, is passed over. Only the conventional
    // branch makes use of recordUndo.
    if (Yoke) {
        Yoke->AimAt(target, buffer, recordUndo);
    } else if (FrontMount && FrontMount->CanMove()) {
        FrontMount->AimAt(target, buffer, recordUndo);
    } else if (Type == Types::Conventional) {
        TurnTowards(target, recordUndo);
    } else if (const std::optional<AimValues> values = ComputeAimValues(target)) {
        if (buffer)
            RecordAim(*values, *buffer);
        if (PanRange > 0)
            SetFeatureValue(Feature::Pan, 0, values->Pan, buffer);
        if (TiltRange > 0)
            SetFeatureValue(Feature::Tilt, 0, values->Tilt, buffer);
    }
}

void LightingFixture::TurnTowards(const Vector3f& target, bool recordUndo) {
    Matrix4f fromWorld = MotionTransformation;
    const Vector3f position = GetSceneTransformation().GetTranslation();
    if (!fromWorld.Invert())
        return;
    const Vector3f way = fromWorld.TransformPoint(target) - position;
    if (!way.IsFinite() || way == Vector3f())
        return;
    const float aside = std::hypot(way.x, way.z);
    // For a target straight below or above, atan2 could be given two negative zeros and return
    // half a turn, so pan is set to 0.
    const float pan = aside > 0 ? std::atan2(-way.x, -way.z) : 0;

    // A drag aims it many times, and is taken back in one.
    const DocumentWriteTransactionLock lock(GetDocument(), Document::AcquireMode::Reopen);
    // Tilt is 0 for a target straight below, 90 degrees for one level with the lamp and 180 for
    // one overhead. It comes first, about X, and pan then swings it about Y. Only the position is
    // kept from the old transformation; an earlier roll is lost.
    SetSceneTransformation(MakeRotation(xAxis, std::atan2(aside, -way.y)) *
                               MakeRotation(yAxis, pan) * Matrix4f::FromTranslation(position),
                           recordUndo);
}

void LightingFixture::RecordAim(const AimValues& values, DmxUniverseFeedbackBuffer& buffer) const {
    const auto isKnown = [&](const auto& record) { return record.Channel == Channel; };
    // The first record of a channel stays, and later aims do not replace it. A fixture that lacks
    // either pan or tilt is not recorded.
    if (Channel <= 0 || Channel > UINT16_MAX || PanRange <= 0 || TiltRange <= 0 ||
        std::ranges::any_of(buffer.FixtureValues, isKnown))
        return;
    // One controller whose active mode is coarse is enough to clear the last field of the record.
    const bool isCoarse = Controllers.Find([](const FixtureController& controller) {
        return controller.GetActiveMode() && controller.GetActiveMode()->HasCoarsePanOrTilt;
    });
    const auto toLevel = [](float value) {
        // Maps -1 to 0, 0 to 32768 and 1 to 65535; clamping first keeps the result within 16 bits.
        return uint16_t(std::lround((std::clamp(value, -1.f, 1.f) + 1) / 2 * UINT16_MAX));
    };
    buffer.FixtureValues.push_back(
        {uint16_t(Channel), toLevel(values.Pan), toLevel(values.Tilt), !isCoarse});
}

}  // namespace Model::Base
